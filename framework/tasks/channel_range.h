#pragma once
// Several channels in one expression: "Dev1/ai0:2" stands for "Dev1/ai0", "Dev1/ai1" and "Dev1/ai2".

#include "framework/status/status.h"

#include <string>
#include <vector>

namespace nZVMEL200 {

class tMeasurementTask;

// A range may count down. Text that is no range, or one of more than 1024 channels, is a single name.
std::vector<std::u16string> expandChannelRange(std::u16string_view expression);

// Gives the names of the new channels; without names they are called after their physical channels. Raises kOutOfRange
// when the two expressions differ in length. After an error the task has none of them.
std::vector<std::u16string> addChannels(tMeasurementTask& task, std::u16string_view physicalChannels,
                                        std::u16string_view names, tStatus2& status);

}
