#pragma once
// The rules of the frequency output: how a frequency is made, and where it comes out by default.

#include "plugin/boards/attributes/fixed_lists.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

// The generator divides half of the timebase, or a 200th of it, by 1 to 16.
struct tFrequencyPlan {
    u32 timebaseSelect;
    u16 divider; // 16 is stored as 0
    double frequency;
};

double getLowestFrequency(double timebase);
double getHighestFrequency(double timebase);

// Rounds up to the next frequency that the generator can make. Empty above the highest and below the lowest one.
std::optional<tFrequencyPlan> planFrequency(double timebase, double requested);

tFrequencyTerminal chooseFrequencyTerminal(const tDeviceDescriptor& board);

}
