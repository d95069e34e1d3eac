#pragma once
// The codes between which an instrument has to stay when its state byte is written.

#include "plugin/lab_board/storage/coefficient_pair.h"
#include "plugin/support/limits.h"

namespace nZVQLR100 {

struct tLimitCodes {
    i16 low, high;
    friend bool operator==(const tLimitCodes&, const tLimitCodes&) = default;
};

// The pair turns codes into volts. Codes are cut off toward zero; the low one is at least 0, the high one at most 1023.
inline tLimitCodes computeLimitCodes(const tLimits& volts, const tCoefficientPair& pair) {
    constexpr double lowest = std::numeric_limits<i16>::min(), highest = std::numeric_limits<i16>::max();
    return {static_cast<i16>(std::clamp(pair.solve(volts.low), 0.0, highest)),
            static_cast<i16>(std::clamp(pair.solve(volts.high), lowest, 1023.0))};
}

}
