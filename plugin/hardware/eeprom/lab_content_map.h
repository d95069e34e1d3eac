#pragma once
// The lab board keeps the constants of its instruments by what they are for: a channel, a kind of constant, and for the
// multimeter what it measures.

#include "framework/calibration/calibration_context.h"
#include "framework/calibration/procedure_values.h"
#include "plugin/boards/instrument_items.h"
#include "plugin/hardware/eeprom/content_map.h"

#include <optional>

namespace nZVQLP100 {

struct tInstrumentConstant {
    static constexpr u32 kGain = kGainCoefficient, kOffset = kOffsetCoefficient;

    std::u16string_view channel = {}; // "Dev1/scopeCh0"
    u32 item = 0;                     // which of the channel's constants
    u32 kind = kGain;
    u32 function = 0;                    // of the multimeter
    double minimum = 0.0, maximum = 0.0; // the range that the multimeter is in
};

// The item of the EEPROM's header that the context names, if any. Only the presence of attributes counts.
std::optional<u32> getHarlo2HeaderItemForContext(const tCalibrationContext& context);

class tHarloEEPROMContentMap : public tDCalEEPROMContentMap {
  public:
    tHarloEEPROMContentMap();

    // The address always counts from the start of the EEPROM. Raises kOutOfRange for a constant that the board does not
    // have, kUndefined for an area or a function that is not known. One item of the multimeter has no size of its own:
    // there it is 0.
    tEEPROMLocation locateCalibrationItem(const tInstrumentConstant& wanted, tStatus2& status) const;
    // Locates the constant that a context describes. Raises kUndefined when a required attribute is missing.
    tEEPROMLocation locateCalibrationItem(const tCalibrationContext& context, tStatus2& status) const;
};

}
