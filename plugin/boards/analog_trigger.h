#pragma once
// What the comparator behind a board's analog triggers can watch. It compares with levels that a converter makes.

#include "framework/types.h"

#include <span>
#include <string_view>

namespace nBoards {

struct tAnalogTrigger {
    std::span<const std::string_view> terminals = {}; // besides the channels of the task
    double lowest = 0.0, highest = 0.0;               // volts at the terminals
};

// These values are the same on every board.
constexpr u32 kTriggerLevels = 1024;
inline constexpr std::string_view kAnalogTriggerSupervisorClass = "nZVQLR100::tBaseAnalogTriggerSupervisor",
                                  kChipAnalogTriggerClass = "nZVQLX100::tATXFAnalogTriggerSubExpert";

}
