#pragma once
// One expression can name several channels: "Dev1/ai0:2" stands for "Dev1/ai0", "Dev1/ai1" and "Dev1/ai2".

#include "framework/status/status.h"

#include <string>
#include <vector>

namespace nZVMEL200 {

class tMeasurementTask;

// A range may count down. Text that is no range, or one of more than 1024 channels, is a single name.
std::vector<std::u16string> expandChannelRange(std::u16string_view expression);

// The result has the names of the new channels, by default those of their physical channels. Expressions that differ in
// length raise kOutOfRange. After an error the task has none of them, but is unverified if it has had one meanwhile.
std::vector<std::u16string> addChannels(tMeasurementTask& task, std::u16string_view physicalChannels,
                                        std::u16string_view names, tStatus2& status);

}
