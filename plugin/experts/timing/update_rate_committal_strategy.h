#pragma once
// Sends a new sample rate to an output that is running. The runtime gets the divisor and may refuse it.

#include "framework/attributes/attribute.h"
#include "framework/runtime/control_operation.h"
#include "plugin/support/f64k.h"

namespace nZVQLX100 {

class tUpdateRateCommittalStrategy final
    : public nZVORB100::tInterface<tUpdateRateCommittalStrategy, nZVMEL200::iAttributeCommittalStrategy> {
  public:
    // The request is the one that changes the divisor. The rate in force is that of the last compile. The objects live
    // longer than the strategy.
    tUpdateRateCommittalStrategy(nZVMEL200::iTaskFacade& task, const tControlOperation& request,
                                 tAttribute<double>& timebaseRate, tAttribute<u32>& divisor, double rateInForce,
                                 u32 smallestDivisor, u32 largestDivisor, tStatus2& status);

    // Serves only kSampleClockRate. A rate that is too high raises kUpdateRateTooHigh; one that is too low is coerced
    // to the lowest rate, with the warning kUpdateRateTooLow. Returns 1 when the runtime did not take the rate; the
    // attributes then show what is still in force.
    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

  private:
    bool send(u32 newDivisor, tStatus2& status);

    nZVMEL200::iTaskFacade& task;
    const tControlOperation request;
    tAttribute<double>& timebaseRate;
    tAttribute<u32>& divisor;
    double committedRate;
    f64kRange limits;
};

}
