#include "plugin/experts/triggers/comparator.h"

#include "plugin/boards/analog_trigger.h"
#include "plugin/support/rounding.h"

namespace nZVQLX100 {
namespace {

const f64kRange kCodes{0.0, double(nBoards::kTriggerLevels)};
constexpr u32 kLastCode = nBoards::kTriggerLevels - 1;

}

tComparatorLevel getNearestLevel(double volts, const f64kRange& range, tStatus2& status) {
    const u32 code = std::min(saturateToU32(interpolateLinear(volts, range, kCodes, status) + 0.5), kLastCode);
    return {code, interpolateLinear(code, kCodes, range, status)};
}

tLimits getReachedVolts(const f64kRange& range, tStatus2& status) {
    return {range.minimum.getValue(status), interpolateLinear(kLastCode, kCodes, range, status)};
}

}
