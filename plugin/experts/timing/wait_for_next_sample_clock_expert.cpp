#include "plugin/experts/timing/wait_for_next_sample_clock_expert.h"

#include "framework/runtime/control_block.h"
#include "framework/status/catalogue/timing.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"
#include "plugin/settings/fields/wait_requests.h"

#include <cmath>
#include <limits>

REGISTER_CLASS(nZVQLX100, tWaitForNextSampleClockExpert);

namespace nZVQLX100 {
namespace {

using nZVQLR100::tWaitRequest;

// The codes that say that the sample clock had come already have these bits in common, be they errors or warnings.
constexpr bool saysLate(i32 code) {
    constexpr u32 bits = kLateReadWarning;
    const auto warning = static_cast<u32>(code), error = 0 - warning;
    return (warning & bits) == bits || (error & bits) == bits;
}

}

u32 convertTimeout(double seconds, tStatus2& status) {
    constexpr u32 forever = std::numeric_limits<u32>::max();
    if (status.isFatal()) return 0;
    if (seconds == -1.0 || seconds == std::numeric_limits<double>::infinity()) return forever;
    const double milliseconds = std::ceil(seconds * 1000.0);
    if (seconds >= 0.0 && milliseconds < forever) return static_cast<u32>(milliseconds);
    raise(status, kInvalidTimeout, tReport().add(tReportKey::timeout, seconds));
    return 0;
}

bool tWaitForNextSampleClockExpert::waitForNextSampleClock(double seconds, tStatus2& status) {
    if (status.isFatal()) return false;
    if (!task) {
        raise(status, kInternal);
        return false;
    }
    tStatus2 waiting; // without the warnings of earlier calls, which say nothing about this one
    const bool isNew = timeout != seconds;
    auto in = tFixedSizeControlParameterBlock::fromFields(isNew ? convertTimeout(seconds, waiting) : 0);
    if (isNew) timeout.reset(); // the primitive takes the new one even if the wait fails
    const u32 request = isNew ? tWaitRequest::kSetTimeoutAndWait : tWaitRequest::kWait;
    if (!task->control({primitive, request}, isNew ? &in : nullptr, nullptr, waiting)) raise(waiting, kWrongState);
    if (waiting.getCode() == kTimedOut) {
        waiting.clear();
        raise(waiting, kSampleClockTimedOut);
    }
    status.merge(waiting);
    if (isNew && waiting.isFatal()) return false;
    timeout = seconds;
    return saysLate(waiting.getCode());
}

}
