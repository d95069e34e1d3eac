#include "plugin/experts/triggers/trigger_source.h"

#include <limits>

namespace nZVQLX100 {

using nZVMEL200::tScaling;

constexpr u32 kValue = 1, kOfValue = 0; // selector and parameter of a scaler

tTriggerSource::tVolts tTriggerSource::toVolts(double value) const {
    if (!scaler) return {value};
    u32 isReversed = 0;
    tStatus2 failure;
    const double volts = scaler->scale(value, kValue, tScaling::fromLastChildToHere, kOfValue, &isReversed, failure);
    return {failure.isFatal() ? std::numeric_limits<double>::quiet_NaN() : volts, isReversed != 0};
}

double tTriggerSource::toUser(double volts, tStatus2& status) const {
    u32 ignored = 0;
    return scaler ? scaler->scale(volts, kValue, tScaling::fromHereToLastChild, kOfValue, &ignored, status) : volts;
}

}
