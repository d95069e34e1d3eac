#include "plugin/experts/triggers/start_trigger_expert.h"

#include "framework/status/catalogue/triggers.h"

namespace nZVQLX100 {

tStartTriggerExpert::tStartTriggerExpert(const tRouteContext& context, std::u16string_view terminal,
                                         tAnalogTriggerSubExpert& comparator, tStatus2& status)
    : tAnalogEdgeTriggerExpert(context, kStartTrigger, terminal, comparator, status) {
    context.attributes.addAttributes({&delay, &delayUnits}, status);
}

u32 tStartTriggerExpert::compile(tTimingAttribute& timing, const tTriggerSource* channel, const tDelayCounter& counter,
                                 nZVMEL200::tAttributeBase* externalClock, tStatus2& status) {
    tAnalogEdgeTriggerExpert::compile(timing, channel, status);
    if (externalClock) refuseDelay(*externalClock, status);
    return compileDelay(counter, status);
}

void tStartTriggerExpert::refuseDelay(nZVMEL200::tAttributeBase& externalClock, tStatus2& status) {
    if (status.isFatal() || (delay.isDefault() && delayUnits.isDefault())) return;
    tReport report;
    externalClock.describe(report);
    if (!delay.isDefault()) delay.describe(report);
    if (!delayUnits.isDefault()) delayUnits.describe(report);
    raise(status, kDelayWithExternalSampleClock, report);
}

u32 tStartTriggerExpert::compileDelay(const tDelayCounter& counter, tStatus2& status) {
    const tStartDelay counted =
        countStartDelay(delay.getRequestedValue(), delayUnits.getActualValue(status), counter, status);
    if (status.isFatal()) return 0;
    tReport report;
    switch (counted.fault) {
    case tStartDelay::none: delay.setActualValue(counted.delay); break;
    case tStartDelay::tooShort:
        delay.describe(report);
        raise(status, kStartDelayTooShort, report.add(tReportKey::lowerBound, counted.delay));
        break;
    case tStartDelay::tooLong:
        delay.describe(report);
        raise(status, kStartDelayTooLong, report.add(tReportKey::upperBound, counted.delay));
        break;
    }
    return counted.ticks;
}

f64k tStartTriggerExpert::_convertWidthUnits(const f64k& sampleRate, tStatus2& status) {
    const tDelayUnits units = delayUnits.getActualValue(status);
    const double wanted = delay.getRequestedValue();
    if (status.isFatal()) return {};
    if (units == tDelayUnits::seconds) return 1.0 / wanted;
    if (units == tDelayUnits::samplePeriods && sampleRate.isKnown()) return sampleRate.getValue(status) / wanted;
    return {};
}

}
