#pragma once
// Text of name=value pairs, each ended by a semicolon:
// "IOConnectorAnalogDelayInSec=1.5e-8;numberOfJClkPipelineStages=3;"

#include "framework/status/status.h"

#include <span>
#include <string>
#include <vector>

namespace nZVHSDE4QLR100 {

struct tAutomagicAttributeParser {
    struct tEntry {
        std::string name, value;

        friend bool operator==(const tEntry&, const tEntry&) = default;
    };

    // Characters are narrowed to their low byte and nothing is trimmed. Text after the last semicolon is ignored, and a
    // semicolon at the very start belongs to the first name.
    static std::vector<tEntry> parse(std::u16string_view text);

    // Compares without regard to case.
    static bool namesMatch(std::string_view first, std::string_view second);
    static bool hasName(std::span<const tEntry> entries, std::string_view name);
    // The index of the first entry of that name; raises kUndefined and returns 0 when there is none.
    static u32 findPair(std::span<const tEntry> entries, std::string_view name, tStatus2& status);
};

}
