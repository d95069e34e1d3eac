#pragma once
// The code of the DAC that shifts the phase of the VCXO.

#include "plugin/digitizer/builders/conversions.h"

namespace nZVHSDE4QLR100 {

constexpr double kAttosecondsPerSecond = 1e18;

struct tPhaseDac {
    u32 zeroCode;
    u32 attosecondsPerCode;
    double phaseStep; // s
    u32 stepsPerWrap;
};

// Adds the delay, in whole steps, to what the user's code holds below one step. Returns nothing when the length of a
// step or of a code is 0.
inline std::optional<u16> computePhaseDacCode(double delay, u32 userCode, const tPhaseDac& dac) {
    const i64 step = truncateTo<i64>(dac.phaseStep * kAttosecondsPerSecond);
    if (step <= 0 || dac.attosecondsPerCode == 0 || dac.stepsPerWrap == 0) return std::nullopt;
    const u32 steps = static_cast<u32>(truncateTo<i64>(std::floor(delay / dac.phaseStep + 0.5))) % dac.stepsPerWrap;
    const u64 whole = truncateTo<i64>(steps * dac.phaseStep * kAttosecondsPerSecond);
    const i64 fraction = static_cast<i64>(u64{userCode - dac.zeroCode} * dac.attosecondsPerCode) % step;
    const u64 codes = static_cast<i64>(whole + fraction) / dac.attosecondsPerCode;
    return static_cast<u16>(codes + dac.zeroCode);
}

}
