#pragma once
// The lab board keeps the constants of its instruments by what they are for: a channel, a kind of constant, and for the
// multimeter what it measures.

#include "framework/calibration/calibration_context.h"
#include "plugin/hardware/eeprom/content_map.h"

namespace nZVQLP100 {

// The constants that tasks use. Each is a pair of offset and gain, but for the input resistance.
namespace nInstrumentItem {
constexpr u32 kRange = 14733, kInputResistance = 14814; // of the multimeter
constexpr u32 kAmplitude = 14783, kOffset = 14781;      // of sine and triangle
constexpr u32 kSquareAmplitude = 14786, kSquareOffset = 14784, kDutyCycle = 14787;
constexpr u32 kSupplyVoltage = 14763, kScopeAmplifier = 14744;
}

struct tInstrumentConstant {
    static constexpr u32 kGain = 14684, kOffset = 14685;

    std::u16string_view channel = {}; // "Dev1/scopeCh0"
    u32 item = 0;                     // which of the channel's constants
    u32 kind = kGain;
    u32 function = 0;                    // of the multimeter
    double minimum = 0.0, maximum = 0.0; // the range that the multimeter is in
};

class tHarloEEPROMContentMap : public tDCalEEPROMContentMap {
  public:
    tHarloEEPROMContentMap();

    // Always from the start of the EEPROM. -50003 for a constant that the board does not have, -50150 for an area or a
    // function that is not known. One item of the multimeter has no size of its own: there it is 0.
    tEEPROMLocation locateCalibrationItem(const tInstrumentConstant& wanted, tStatus2& status) const;
    // The same for a constant that a context describes; -50150 when an attribute is missing that is needed.
    tEEPROMLocation locateCalibrationItem(const tCalibrationContext& context, tStatus2& status) const;
};

}
