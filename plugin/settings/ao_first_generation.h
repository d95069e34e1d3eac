#pragma once
// Analog output of the first generation, as settings objects.

#include "plugin/settings/fields/ao_first_generation.h"

namespace nZVQLR100 {

class tAOMemoryMappedSettings final : public tSettings<tAOMemoryMappedSettings, tAOMemoryMappedFields> {};
class tAO_DACSettings final : public tSettings<tAO_DACSettings, tAO_DACFields> {};
class tAO_DACTransferSettings final : public tSettings<tAO_DACTransferSettings, tAO_DACTransferFields> {};
class tAO_FIFOSettings final : public tSettings<tAO_FIFOSettings, tAO_FIFOFields> {};
class tAOGroundRefSettings final : public tSettings<tAOGroundRefSettings, tAOGroundRefFields> {};
class tAOTimingControllerSettings final : public tSettings<tAOTimingControllerSettings, tAOTimingControllerFields> {};

}
