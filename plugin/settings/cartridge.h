#pragma once
// Cartridge and sensor data sheets, as settings objects.

#include "plugin/settings/fields/cartridge.h"

namespace nZVQLR100 {

class tBROVOCartridgeMiscSettings final : public tSettings<tBROVOCartridgeMiscSettings, tBROVOCartridgeMiscFields> {};
class tBROVOCartridgeProcessorSettings final
    : public tSettings<tBROVOCartridgeProcessorSettings, tBROVOCartridgeProcessorFields> {};
class tBROVOCartridgeSPISettings final : public tSettings<tBROVOCartridgeSPISettings, tBROVOCartridgeSPIFields> {};
class tTEDSSettings final : public tSettings<tTEDSSettings, tTEDSFields> {};

}
