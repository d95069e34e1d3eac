#include "plugin/experts/timing/timing_expert.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/timing.h"
#include "plugin/boards/fixed_clocks.h"
#include "plugin/support/terminal_names.h"

REGISTER_CLASS(nZVQLX100, tTimingExpert);

namespace nZVQLX100 {

using namespace nTerminals;

void tTimingExpert::initialize(nZVMEL200::iTaskFacade* task, const IwqsObjectEZPtr& configuration,
                               iTerminalUtilities& terminals, const nZVORB100::tGUID& device,
                               const tDeviceDescriptor* descriptor, const tAttributeHash& attributeHash,
                               std::u16string_view clockTerminal, tStatus2& status) {
    if (status.isFatal()) return;
    attributes.initialize(task, attributeHash);
    attributes.addAttributes({&rate, &divisor, &sampleClockTerminal}, status);
    if (!descriptor || !descriptor->timebase) return raise(status, kUndefined);
    board = descriptor;
    isWithoutHardware = configuration.getU32Property(tDeviceProperty::kIsWithoutHardware, status) != 0;
    if (device == nZVORB100::tGUID()) return;

    const nBoards::tTimebase& timebases = *board->timebase;
    const tRouteContext context{task, terminals, device, &parameterBlock, attributes};
    if (timebases.referenceClock != 0.0) {
        referenceClock = std::make_unique<tRefClkSubExpert>(context, timebases, status);
        referenceClockExport = std::make_unique<tOutputRouteExpert>();
        referenceClockExport->initialize(context, kReferenceClockDestinations, status);
    }
    timebase = createInstanceOf<tTimebaseSubExpert>(timebases.subExpertClass, status);
    if (timebase) timebase->initialize(context, timebases, status);
    sampleClock =
        std::make_unique<tEdgeInvertibleInputRouteExpert>(context, kSampleClockSource, kSampleClockEdge, true, status);
    sampleClockTerminal.setDefaultValue(terminals.getFullName(clockTerminal, device, status), status);
}

std::array<tRouteExpert*, 5> tTimingExpert::getRoutes() {
    return {referenceClockExport.get(), referenceClock ? &referenceClock->getRateRoute() : nullptr,
            referenceClock ? &referenceClock->getSourceRoute() : nullptr, timebase ? timebase->getRoute() : nullptr,
            sampleClock.get()};
}

void tTimingExpert::addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    collectCommitOperations(getRoutes(), operations, status);
}

void tTimingExpert::addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    collectUncommitOperations(getRoutes(), operations, status);
}

bool tTimingExpert::isReady(tStatus2& status) const {
    if (status.isNotFatal() && !timebase) raise(status, kInternal);
    return status.isNotFatal();
}

void tTimingExpert::exportReferenceClock(tStatus2& status) {
    if (referenceClockExport)
        referenceClockExport->setDestinationTerminal(k10MHzRefClock, tSignalModifiers::kNone,
                                                     referenceClock->getSourceRoute().getExternalTerminal(status),
                                                     status);
}

void tTimingExpert::routeSampleClockFrom(std::u16string_view source, std::u16string_view destination,
                                         u32 signalModifiers, tStatus2& status) {
    if (!isReady(status)) return;
    if (source.empty())
        sampleClock->routeFromSourceWithEdge(destination, status);
    else
        sampleClock->routeToDestination(source, destination, signalModifiers, status);
}

void tTimingExpert::releaseSampleClock(tStatus2& status) {
    if (isReady(status)) sampleClock->releaseRoute(status);
}

f64k tTimingExpert::_applyTimebase(u32 timebaseDivisor, std::u16string_view destination, tTimebaseUse use,
                                   bool keepsTimebase, tStatus2& status) {
    if (!isReady(status)) return {};
    hasExternalClock = !sampleClock->isSourceValid(status);
    if (hasExternalClock && !keepsTimebase && use != tTimebaseUse::none) use = tTimebaseUse::master;
    timebase->apply(timebaseDivisor, destination, use, status);
    return timebase->getRate(status);
}

tSampleClock tTimingExpert::resolveTimebase(const tDivisorLimits& limits, std::u16string_view destination,
                                            const f64k& wantedRate, tStatus2& status) {
    if (!isReady(status)) return {};
    routeSampleClockFrom({}, destination, tSignalModifiers::kNone, status);
    tSampleClock clock;
    if (hasExternalClock) {
        clock.externalSource = &sampleClock->getSource();
        divisor.setActualValue(divisor.getRequestedValue());
        rate.setActualValue(wantedRate.getValueOr(rate.getRequestedValue()));
    } else {
        chooseOwnDivisor(limits, wantedRate.getValueOr(rate.getRequestedValue()), clock, status);
    }
    return clock;
}

void tTimingExpert::chooseOwnDivisor(const tDivisorLimits& limits, double wantedRate, tSampleClock& clock,
                                     tStatus2& status) {
    const f64k known = timebase->getRate(status);
    if (status.isFatal()) return;
    const double timebaseRate = known.getValueOr(0.0);
    if (!divisor.isDefault()) {
        rate.setActualValue(timebaseRate / divisor.getActualValue(status));
        return;
    }
    if (!known.isKnown()) return _reportRateConflict(status);

    const tDivisor chosen = chooseDivisor(timebaseRate / wantedRate, limits);
    clock.factor = chosen.factor;
    divisor.setActualValue(chosen.value);
    rate.setActualValue(timebaseRate / chosen.value);
    if (chosen.fit == tDivisor::tFit::belowSmallest)
        raise(status, kSampleRateTooHigh,
              about(rate.getID()).value(wantedRate).add(tReportKey::upperBound, timebaseRate / limits.smallest));
    else if (chosen.fit == tDivisor::tFit::aboveLargest && limits.step == 0)
        raise(status, kSampleRateTooLow);
}

f64k tTimingExpert::getSampleRate(tStatus2& status) {
    if (status.isFatal()) return {};
    if (hasExternalClock) {
        if (rate.isDefault())
            rate.setActualValue(0.0);
        else
            checkExternalRate(status);
    }
    const double actual = rate.getActualValue(status);
    return status.isFatal() ? f64k() : f64k(actual);
}

void tTimingExpert::checkExternalRate(tStatus2& status) {
    const tCaseInsensitiveBasicString& source = sampleClock->getSource().getRequestedValue();
    const double actual = rate.getActualValue(status);
    const nBoards::tFixedClock* const clock = nBoards::findFixedClock(source);
    if (clock && tTolerantValue{actual, clock->tolerance}.differs(clock->rate))
        raise(status, kExternalClockRateConflict,
              tReport().add(tReportKey::rate, actual).add(tReportKey::terminal, source));
}

u32 tTimingExpert::_findClockDivisor(const f64k& wantedRate, double smallestDivisor, double largestDivisor,
                                     tTimebaseDivisors& candidates, tStatus2& status) {
    if (!isReady(status)) return 0;
    if (candidates.empty()) candidates = board->timebase->divisors;
    candidates =
        findTimebases(candidates, timebase->getMasterRate(status), wantedRate, smallestDivisor, largestDivisor);
    return candidates.front();
}

void tTimingExpert::_reportRateConflict(tStatus2& status, std::source_location where) {
    auto* timebaseRate = castToAttribute<tAttribute<double>>(attributes.getAttribute(kTimebaseRate, status), status);
    if (!timebaseRate) return;
    raise(status, kTimebaseRateNeededForRate,
          conflict(timebaseRate->getID(), timebaseRate->getActualValue())
              .with(rate.getID(), rate.getActualValue())
              .with(divisor.getID(), std::u16string(kDash)),
          where);
}

}
