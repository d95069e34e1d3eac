/*
 * Provides the checks that the builders share: one holds a value against limits with a tolerance
 * for rounding, the other makes sure that a clock rate is finite and positive before anything is
 * divided by it.
 */
#include "plugin/digitizer/processing/osp_builder.h"

namespace nZVHSDE4QLR100 {

// At most one error is raised. NaN counts as too low only if checkedFirst is lower; otherwise
// valueApproxGreater decides.
void tOspBuilder::checkRange(const tAttributeAccessor<double>& attribute, double value, double lowest, double highest,
                             tBound checkedFirst, tStatus2& status) const {
    if (valueApproxLess(value, {lowest}) || (std::isnan(value) && checkedFirst == tBound::lower))
        raise(status, kValueNotAllowed, refusal(attribute, value).atLeast(lowest));
    else if (valueApproxGreater(value, {highest}))
        raise(status, kValueNotAllowed, refusal(attribute, value).atMost(highest));
}

// The rate is returned even after an error, so callers have to look at the status before they rely
// on it.
double tOspBuilder::getClockRate(const tReads<double>& clock, tStatus2& status) {
    const double rate = clock.getValue(status);
    if (!std::isfinite(rate) || rate <= 0.0) raise(status, kDigitizerInternal);
    return rate;
}

}
