#pragma once
// Finds the code of a DAC bit by bit, from the highest one down.

#include "framework/status/status.h"

#include <algorithm>
#include <cmath>

namespace nZVHSDC4QLR100 {

struct tTrial {
    u32 code = 0; // as it was applied
    double error = 1e30;
    bool isClipped = false; // its record reaches an end of the converter
};

struct tApproximation {
    u32 code = 0;                                            // the bits that stayed
    tTrial best;                                             // the first one with the smallest error
    double lowestError = HUGE_VAL, highestError = -HUGE_VAL; // of all trials

    void consider(const tTrial& trial) {
        lowestError = std::min(lowestError, trial.error);
        highestError = std::max(highestError, trial.error);
        if (std::abs(trial.error) < std::abs(best.error)) best = trial;
    }
};

// `measure(code, bit)` tries the bits that have stayed together with this one, and gives a tTrial. `keepsBit(error)`
// decides. The search ends as soon as the status holds an error.
template <class Measure, class Rule>
tApproximation approximateSuccessively(u32 bits, Measure measure, Rule keepsBit, const tStatus2& status) {
    tApproximation result;
    for (u32 bit = bits; bit-- > 0 && status.isNotFatal();) {
        const u32 code = result.code | 1u << bit;
        const tTrial trial = measure(code, bit);
        if (status.isFatal()) break;
        result.consider(trial);
        if (keepsBit(trial.error)) result.code = code;
    }
    return result;
}

}
