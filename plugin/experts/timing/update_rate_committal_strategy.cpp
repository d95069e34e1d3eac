#include "plugin/experts/timing/update_rate_committal_strategy.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/runtime/control_block.h"
#include "framework/status/catalogue/timing.h"
#include "plugin/support/rounding.h"

namespace nZVQLX100 {

tUpdateRateCommittalStrategy::tUpdateRateCommittalStrategy(nZVMEL200::iTaskFacade& owner,
                                                           const tControlOperation& divisorRequest,
                                                           tAttribute<double>& timebase, tAttribute<u32>& clockDivisor,
                                                           double rateInForce, u32 smallestDivisor, u32 largestDivisor,
                                                           tStatus2& status)
    : task(owner), request(divisorRequest), timebaseRate(timebase), divisor(clockDivisor), committedRate(rateInForce) {
    const double master = timebaseRate.getActualValue(status);
    if (status.isNotFatal()) limits = {master / largestDivisor, master / smallestDivisor};
}

u32 tUpdateRateCommittalStrategy::commit(nZVMEL200::iAttribute& attribute, tStatus2& status) {
    if (status.isFatal() || attribute.getID(status) != kSampleClockRate) return 0;
    auto* rate = castTo<tAttribute<double>>(&attribute);
    if (!rate) return 0;

    double wanted = rate->getActualValue(status);
    const double highest = limits.getMaximum(status), lowest = limits.minimum.getValue(status);
    const double master = timebaseRate.getActualValue(status);
    if (status.isFatal()) return 1;
    if (!(wanted <= highest)) { // or no number
        raise(status, kUpdateRateTooHigh,
              about(timebaseRate.getID())
                  .value(master)
                  .add(tReportKey::rate, wanted)
                  .add(tReportKey::lowestRate, lowest)
                  .add(tReportKey::highestRate, highest));
        return 1;
    }
    if (wanted < lowest) {
        wanted = lowest;
        raise(status, kUpdateRateTooLow);
    }
    if (wanted != committedRate) {
        const u32 newDivisor = roundToU32(master / wanted);
        if (!send(newDivisor, status)) {
            rate->_storeValue(rate->getState(), committedRate, status);
            return 1;
        }
        divisor.setActualValue(newDivisor);
        committedRate = master / newDivisor;
    }
    rate->setActualValue(committedRate);
    return 0;
}

// Whether the runtime takes the divisor.
bool tUpdateRateCommittalStrategy::send(u32 newDivisor, tStatus2& status) {
    auto in = tFixedSizeControlParameterBlock::fromFields(newDivisor);
    tFixedSizeControlParameterBlock out(4);
    task.control(request, &in, &out, status);
    return out.readU32(status) != 0;
}

}
