#pragma once
// Between which terminals of the multiplexer a channel is measured.

#include "framework/attributes/catalogue/common_values.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

struct tTerminalNumbers {
    // These stand for a channel that takes no part in the scan.
    u32 first = nBoards::nTerminal::ghost, second = nBoards::nTerminal::ghost;

    friend bool operator==(const tTerminalNumbers&, const tTerminalNumbers&) = default;
};

// Some front ends can measure an internal source in place of the external signal; raises kUndefined when they don't
// have that source.
tTerminalNumbers computeTerminalNumbers(const nBoards::tAnalogInput& input, const nBoards::tInputChannel& channel,
                                        tTerminalConfiguration configuration, std::u16string_view inputSource,
                                        tStatus2& status);

}
