#pragma once
// From raw samples to what a caller wants: another width, volts, separate waveforms, sums and averages.
//
// Each function gives the number of target elements that it went over. A missing or too small buffer, a resolution
// above the width of the source, and a pair of types that it does not serve give kDigitizerFault before anything is
// written. Scaling to double multiplies and then adds. Buffers need no alignment.

#include "plugin/settings/fields/digitizer/data_type.h"

#include <span>

namespace nZVHSDR4QLR100 {

struct tScaling {
    double gain = 1, offset = 0;
};

struct tSourceSamples {
    std::span<const u8> bytes;
    tDataType type;
};

struct tTargetSamples {
    std::span<u8> bytes;
    tDataType type;
};

// The elements start, start + stride, and so on.
struct tSelection {
    u32 count;
    u32 start = 0, stride = 1;
};

// Integers stay right-justified; a narrower target keeps the top of the resolution. An I/Q pair counts as one value.
u32 interleaveNormalSignExt(tScaling scaling, tSourceSamples source, u32 bits, tSelection selection,
                            tTargetSamples target, tStatus2& status);

// Integers are left-justified in the target. Each component of an I/Q pair is an element.
u32 interleaveNormalLeftJustify(tScaling scaling, tSourceSamples source, tSelection selection, tTargetSamples target,
                                tStatus2& status);

// Shifts integers of that resolution to the top of their width; gives the factor that undoes it.
double convertRightToLeftJustify(tTargetSamples samples, u32 bits, std::size_t count, tStatus2& status);

// Splits I/Q pairs into two waveforms of the first one's type. Integers are left-justified.
u32 deinterleaveTwoWfmSignExt(tScaling scaling, tSourceSamples source, u32 count, tTargetSamples first,
                              std::span<u8> second, tStatus2& status);

// Converts as interleaveNormalSignExt does, and adds to every targetStride-th element. Integer sums wrap.
u32 interleaveAndSumSignExt(tScaling scaling, tSourceSamples source, u32 bits, u32 count, tTargetSamples target,
                            u32 targetStride, tStatus2& status);

// Averages sums from `start` on; element i was summed hits[i % hits.size()] times. An integer target spans the full
// scale and keeps its low bits. An element without hits gives 0, or NaN as a double.
u32 divideByArrayCorrectly(tScaling scaling, tSourceSamples sums, u32 start, u32 count, std::span<const u32> hits,
                           u32 fullScale, tTargetSamples target, tStatus2& status);

}
