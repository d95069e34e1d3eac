#pragma once
// The EEPROM of a simulated digitizer, which its driver reads and writes by address.

#include "framework/runtime/control_block.h"

#include <array>
#include <optional>

namespace nSimulation {

inline constexpr std::u16string_view kScopeFactoryPassword = u"SI";

struct tDigitizerEEPROM {
    // Makes an EEPROM as it comes from the factory, or a blank one of all zeros. Returns nothing for a product that has
    // no digitizer.
    static std::optional<tDigitizerEEPROM> make(u32 productID, bool isBlank);

    // A range beyond the end or a block of another size than the request says gives kOutOfRange, and nothing changes.
    void read(tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out, tStatus2& status);
    void write(tFixedSizeControlParameterBlock* in, tStatus2& status);

    std::array<u8, 768> bytes{};
};

}
