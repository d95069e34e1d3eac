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
    if (status.isNotFatal() && !task) raise(status, kInternal);
    if (status.isFatal()) return false;
    tStatus2 outcome; // an earlier warning says nothing about this wait
    wait(seconds, outcome);
    if (outcome.getCode() == kTimedOut) {
        outcome.clear();
        raise(outcome, kSampleClockTimedOut);
    }
    status.merge(outcome);
    return saysLate(outcome.getCode());
}

void tWaitForNextSampleClockExpert::wait(double seconds, tStatus2& status) {
    u32 request = tWaitRequest::kWait;
    std::optional<tFixedSizeControlParameterBlock> in;
    if (timeout != seconds) {
        in = tFixedSizeControlParameterBlock::fromFields(convertTimeout(seconds, status));
        if (status.isFatal()) return;
        request = tWaitRequest::kSetTimeoutAndWait;
        timeout.reset(); // a request that fails may not have arrived
    }
    if (!task->control({primitive, request}, in ? &*in : nullptr, nullptr, status)) raise(status, kWrongState);
    if (status.isNotFatal()) timeout = seconds;
}

}
