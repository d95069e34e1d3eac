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
    if (timeout == seconds) {
        if (!task->control({primitive, tWaitRequest::kWait}, nullptr, nullptr, status)) raise(status, kWrongState);
        return saysLate(status.getCode());
    }
    auto in = tFixedSizeControlParameterBlock::fromFields(convertTimeout(seconds, status));
    if (!task->control({primitive, tWaitRequest::kSetTimeoutAndWait}, &in, nullptr, status)) raise(status, kWrongState);
    if (status.getCode() == kTimedOut) {
        status.clear();
        raise(status, kSampleClockTimedOut);
    }
    if (status.isFatal()) return false;
    timeout = seconds;
    return saysLate(status.getCode());
}

}
