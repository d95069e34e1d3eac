#pragma once
// Analog output of the second generation, as settings objects.

#include "plugin/settings/fields/ao_second_generation.h"

namespace nZVQLR100 {

class tAORefactorDACSettings final : public tSettings<tAORefactorDACSettings, tAORefactorDACFields> {};
class tAOImmedTransferSettings final : public tSettings<tAOImmedTransferSettings, tAOImmedTransferFields> {};
class tAOInterruptTransferSettings final : public tSettings<tAOInterruptTransferSettings, tAOInterruptTransferFields> {
};
class tAOWaitForNextSampleClockSettings final
    : public tSettings<tAOWaitForNextSampleClockSettings, tAOWaitForNextSampleClockFields> {};
class tOutputDMATransferSettings final : public tSettings<tOutputDMATransferSettings, tOutputDMATransferFields> {};
class tOutputTimingControllerSettings final
    : public tSettings<tOutputTimingControllerSettings, tOutputTimingControllerFields> {};

}
