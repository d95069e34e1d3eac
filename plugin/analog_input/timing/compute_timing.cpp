// What becomes of a user's timing: tAIConversionLevelTimingExpert::computeTiming and its steps.

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/catalogue/timing.h"
#include "framework/status/catalogue/triggers.h"
#include "plugin/analog_input/timing/conversion_level_timing_expert.h"

#include <cmath>

namespace nZVQLX100 {
namespace {

// Of a finite acquisition.
constexpr u64 kFewestSamples = 2, kMostPosttriggerSamples = 4294967295, kMostSamples = 2 * kMostPosttriggerSamples;

f64k getIfSet(const tAttribute<double>& attribute) {
    return attribute.isDefault() ? f64k() : f64k(attribute.getRequestedValue());
}

// For a warning of judgeConvertRate. The limit holds for the convert clock, and for the conversions of all channels
// in a second.
tReport describeConversions(const tScanClocks& clocks, i32 warning) {
    tReport report = about(kConvertClockRate).value(*clocks.convertRate);
    if (clocks.sampleRate.isKnown()) report.attributeID(kSampleClockRate).value(*clocks.sampleRate);
    report.add(tReportKey::channelCount, clocks.scan.channels);
    if (warning == kAboveSettlingRate)
        report.add(tReportKey::scanRateOfSeveralChannels, clocks.masterRate / clocks.input.nextChannelTicks);
    if (warning == kAboveSpecifiedRate) report.add(tReportKey::scanRateOfConverter, clocks.highestConvertRate);
    return report;
}

}

tScanTiming tAIConversionLevelTimingExpert::computeTiming(const tScan& scan, tStatus2& status) {
    tScanTiming timing = readTiming(status);
    if (status.isNotFatal() && !signals) raise(status, kInternal);
    if (status.isFatal()) return timing;

    tScanClocks clocks = readClocks(scan, timing, status);
    limitRates(clocks);
    if (referenceClock) referenceClock->resolve(status);
    exportReferenceClock(status);

    const double fastest = getFastestSampleRate(clocks);
    clocks.sampleRate = timing.isHardwareTimed() ? getWantedSampleRate(status).getValueOr(fastest) : fastest;
    const tTimebaseDivisors convertTimebases = compileConvertTimebase(clocks, status);
    auto* externalSource = compileSampleClock(clocks, convertTimebases, timing.isHardwareTimed(), status);
    compileConvertClock(clocks, timing, status);
    checkSampleRate(clocks, status);
    exportSampleClock(externalSource, status);

    timing.sampleRate = timing.isHardwareTimed() ? clocks.sampleRate : fastest;
    const tDelayCounter counter{timing.sampleRate, clocks.sampleTimebaseRate, kFewestInputTicks, kMostInputTicks};
    const u32 startDelay = compileTriggers(scan.triggerChannel, counter, externalSource, timing, status);
    checkSampleCount(timing, status);
    if (status.isFatal()) return timing;

    timing.highestSampleRate = clocks.highestSampleRate;
    timing.convertRate = clocks.convertRate;
    timing.convertDelay = clocks.convertDelay;
    highestSampleRate.setActualValue(getHighestSettableRate(clocks));
    highestConvertRate.setActualValue(clocks.highestConvertRate);
    configure(scan, clocks, timing, startDelay);
    return timing;
}

f64k tAIConversionLevelTimingExpert::estimateSampleClockRate(u32 channels, tStatus2& status) {
    if (status.isFatal() || !signals || board->analogInput->conditioning.timingModes.empty()) return {};
    const tScanTiming timing = readTiming(status);
    if (!timing.isHardwareTimed()) return {};
    tScanClocks clocks = readClocks({.channels = channels}, timing, status);
    limitRates(clocks);
    return getWantedSampleRate(status).getValueOr(getFastestSampleRate(clocks));
}

tScanTiming tAIConversionLevelTimingExpert::readTiming(tStatus2& status) {
    tScanTiming timing;
    timing.transferBlock = transferBlock.getActualValue(); // whatever has failed before
    timing.type = timingType.getActualValue(status);
    timing.samples = samples.getActualValue(status);
    const tAcquisitionType wanted = acquisition.getActualValue(status);
    timing.isContinuous = wanted != tAcquisitionType::finite;
    timing.isSinglePoint = wanted == tAcquisitionType::singlePoint && timing.isHardwareTimed();
    if (wanted == tAcquisitionType::singlePoint && !timing.isHardwareTimed())
        raise(status, kSinglePointNeedsSampleClock,
              tReport().listed(timingType.getID(), timing.type).listed(acquisition.getID(), wanted));

    timing.pulseSelector = pulseSelector.getActualValue(status);
    if (timing.pulseSelector != kNoPulse)
        timing.pulseCode = pulseKind.getActualValue(status) == tSignal::convertPulse ? kConvertPulse : kOtherPulse;
    return timing;
}

tScanClocks tAIConversionLevelTimingExpert::readClocks(const tScan& scan, const tScanTiming& timing, tStatus2& status) {
    tScanClocks clocks{*board->analogInput, board->timebase->frequency, scan};
    clocks.isSinglePoint = timing.isSinglePoint;
    clocks.hasExternalConvertClock = !signals->convertClock.isSourceValid(status);
    if (!clocks.hasExternalConvertClock && !convertDivisor.isDefault())
        clocks.wantedDivisor = convertDivisor.getRequestedValue();
    clocks.wantedConvertRate = getIfSet(convertRate);
    clocks.wantedDelay = getIfSet(convertDelay);
    clocks.delayUnits = convertDelayUnits.getActualValue(status);
    clocks.usualDelay = convertDelay.getDefaultValue();
    return clocks;
}

// Not known when it is left to the convert clock.
f64k tAIConversionLevelTimingExpert::getWantedSampleRate(tStatus2& status) {
    const bool isOwnClock = sampleClock->isSourceValid(status);
    if (isOwnClock && !divisor.isDefault()) {
        const f64k timebaseRate = timebase->getSourceRate(status);
        return timebaseRate.isKnown() ? f64k(*timebaseRate / divisor.getRequestedValue()) : f64k();
    }
    return isOwnClock || !rate.isDefault() ? f64k(rate.getRequestedValue()) : f64k();
}

tTimebaseDivisors tAIConversionLevelTimingExpert::compileConvertTimebase(tScanClocks& clocks, tStatus2& status) {
    tTimebaseDivisors candidates = board->timebase->divisors;
    std::u16string_view terminal = board->timebase->names.front();
    f64k timebaseRate;
    if (!clocks.hasExternalConvertClock) {
        candidates = findConvertTimebases(clocks, candidates);
        if (convertTimebase.isDefault())
            convertTimebase.setActualValue(candidates.front() == 1 ? tConvertTimebase::timebase20MHz
                                                                   : tConvertTimebase::sampleClockTimebase);
        if (convertTimebase.getActualValue(status) == tConvertTimebase::sampleClockTimebase) {
            terminal = nTerminals::kAISampleClockTimebase;
            timebaseRate = timebase->getSourceRate(status);
        }
    }
    signals->convertTimebase.routeToDestination(terminal, nTerminals::kAIConvertClockTimebase, tSignalModifiers::kNone,
                                                status);
    limitSampleRate(clocks, timebaseRate.getValueOr(clocks.masterRate / candidates.front()));
    return candidates;
}

tInputRouteExpert::tTerminalAttribute*
tAIConversionLevelTimingExpert::compileSampleClock(tScanClocks& clocks, tTimebaseDivisors convertTimebases,
                                                   bool isHardwareTimed, tStatus2& status) {
    // A default rate gives way to the convert clock.
    tDivisorLimits limits = kInputDivisors;
    double wantedRate = rate.getRequestedValue();
    if (rate.isDefault() && wantedRate > clocks.sampleRateLimit) {
        wantedRate = clocks.sampleRateLimit;
        limits.round = roundUp;
    }
    rate.setActualValue(wantedRate);
    const f64k wanted = divisor.isDefault() ? f64k(wantedRate) : f64k();

    const bool isShared = convertTimebase.getActualValue(status) == tConvertTimebase::sampleClockTimebase;
    tTimebaseDivisors candidates = isShared ? convertTimebases : board->timebase->divisors;
    _findClockDivisor(wanted, kFewestInputTicks, kMostInputTicks, candidates, status);
    const f64k startDelayRate = signals->startTrigger._convertWidthUnits(wanted, status);
    const u32 chosen = _findClockDivisor(startDelayRate, kFewestInputTicks, kMostInputTicks, candidates, status);
    clocks.sampleTimebaseRate =
        _applyTimebase(chosen, nTerminals::kAISampleClockTimebase, tTimebaseUse::chosen, isShared, status);
    if (isShared) clocks.convertTimebaseRate = clocks.sampleTimebaseRate;

    clocks.sampleRate = {};
    if (!isHardwareTimed) {
        divisor.setActualValue(divisor.getRequestedValue());
        routeSampleClockFrom(nTerminals::kSoftware, nTerminals::kAISampleClock, tSignalModifiers::kNone, status);
        return nullptr;
    }
    const tSampleClock clock = resolveTimebase(limits, nTerminals::kAISampleClock, wanted, status);
    if (const double reached = getSampleRate(status).getValueOr(0.0); reached > 0.0) clocks.sampleRate = reached;
    return clock.externalSource;
}

void tAIConversionLevelTimingExpert::compileConvertClock(tScanClocks& clocks, const tScanTiming& timing,
                                                         tStatus2& status) {
    if (clocks.hasExternalConvertClock) {
        if (!convertDelay.isDefault() || !convertDelayUnits.isDefault()) {
            tReport report;
            convertDelay.describe(report);
            convertDelayUnits.describe(report);
            raise(status, kDelayWithExternalConvertClock, report);
        }
        convertDelay.setActualValue(convertDelay.getRequestedValue());
        convertDivisor.setActualValue(convertDivisor.getRequestedValue());
        setConvertRate(clocks, clocks.wantedConvertRate);
    } else {
        compileDelay(clocks, status);
        compileConvertDivisor(clocks, status);
        if (timing.pulseCode == kConvertPulse && clocks.scan.channels > 1) {
            if (!clocks.convertRate.isKnown()) reportUnknownTimebase(kPulseNeedsConvertRate, status);
            clocks.pulseWidth = roundDown(1e6 / *clocks.convertRate);
        }
    }
    if (status.isFatal()) return;
    convertRate.setActualValue(clocks.convertRate.getValueOr(convertRate.getRequestedValue()));
    if (const i32 warning = judgeConvertRate(clocks)) raise(status, warning, describeConversions(clocks, warning));
    if (const f64k highest = getExceededScanRate(clocks); highest.isKnown())
        reportExceededScanRate(clocks, *highest, status);

    signals->convertClock.routeFromSourceWithEdge(nTerminals::kAIConvertClock, status);
    signals->convertClockExport.setDestinationTerminal(nTerminals::kAIConvertClock, tSignalModifiers::kNone,
                                                       signals->convertClock.getExternalTerminal(status), status);
    signals->holdCompleteExport.setDestinationTerminalWithPolarity(nTerminals::kAIHoldCompleteEvent, status);
}

void tAIConversionLevelTimingExpert::compileDelay(tScanClocks& clocks, tStatus2& status) {
    if (status.isFatal()) return;
    if (!clocks.convertTimebaseRate.isKnown() && isTimebaseNeededForDelay(clocks))
        return reportUnknownTimebase(kTimebaseRateNeededForDelay, status);
    const tDivisor::tFit fit = chooseDelay(clocks);
    const bool isInSeconds = clocks.delayUnits == tDigitalWidthUnits::seconds;
    const double reached = isInSeconds ? *clocks.convertDelay : clocks.delayTicks;
    convertDelay.setActualValue(reached);
    if (fit == tDivisor::tFit::inside || convertDelay.isDefault()) return;

    const bool isTooShort = fit == tDivisor::tFit::belowSmallest;
    raise(status, isTooShort ? kConvertDelayTooShort : kConvertDelayTooLong,
          about(convertDelay.getID())
              .value(convertDelay.getRequestedValue())
              .add(isTooShort ? tReportKey::lowerBound : tReportKey::upperBound, reached));
}

void tAIConversionLevelTimingExpert::compileConvertDivisor(tScanClocks& clocks, tStatus2& status) {
    if (status.isFatal()) return;
    if (!clocks.convertTimebaseRate.isKnown() && isTimebaseNeededForDivisor(clocks))
        return reportUnknownTimebase(kTimebaseRateNeededForRate, status);
    const tDivisor::tFit fit = chooseConvertDivisor(clocks);
    convertDivisor.setActualValue(clocks.convertDivisor);
    if (fit == tDivisor::tFit::inside || convertRate.isDefault()) return;

    if (fit == tDivisor::tFit::aboveLargest) return raise(status, kConvertRateTooLow);
    raise(status, kConvertRateTooHigh,
          about(convertRate.getID())
              .value(convertRate.getRequestedValue())
              .add(tReportKey::upperBound, *clocks.convertRate));
}

void tAIConversionLevelTimingExpert::reportUnknownTimebase(i32 code, tStatus2& status, std::source_location where) {
    tReport report = conflict(convertTimebase.getID(), convertTimebase.getActualValue());
    report.with(kTimebaseRate, std::nan(""));
    if (code == kTimebaseRateNeededForDelay) report.with(convertDelayUnits.getID(), convertDelayUnits.getActualValue());
    raise(status, code, report, where);
}

void tAIConversionLevelTimingExpert::reportExceededScanRate(const tScanClocks& clocks, double highest,
                                                            tStatus2& status) {
    const u32 channels = clocks.scan.channels;
    raise(status, kScanRateTooHigh,
          tReport()
              .add(tReportKey::channelCount, channels)
              .add(tReportKey::rate, rate.getRequestedValue())
              .add(tReportKey::highestScanRate, highest)
              .attributeID(convertDelayUnits.getID())
              .value(convertDelayUnits.getRequestedValue())
              .attributeID(convertDelay.getID())
              .value(convertDelay.getRequestedValue())
              .add(tReportKey::scanRateOfSeveralChannels, clocks.masterRate / clocks.input.nextChannelTicks / channels)
              .add(tReportKey::scanRateOfConverter, clocks.highestSampleRate));
}

void tAIConversionLevelTimingExpert::checkSampleRate(const tScanClocks& clocks, tStatus2& status) {
    if (status.isFatal()) return;
    const i32 code = judgeSampleRate(clocks);
    if (code == 0) return;
    const double highest = code == kAboveSpecifiedRate ? clocks.highestSampleRate : clocks.sampleRateLimit;
    raise(status, code, about(rate.getID()).value(rate.getRequestedValue()).add(tReportKey::upperBound, highest));
}

void tAIConversionLevelTimingExpert::exportSampleClock(tInputRouteExpert::tTerminalAttribute* externalSource,
                                                       tStatus2& status) {
    signals->sampleEnd.routeToDestination(nTerminals::kAISampleEnd, nTerminals::kAISampleStop, tSignalModifiers::kNone,
                                          status);
    const bool isLevel = sampleClockExport.getActualValue(status) == tExportAction::level;
    std::u16string_view externalTerminal;
    if (externalSource) externalTerminal = externalSource->getActualValue(status);
    signals->sampleClockExport->setDestinationTerminal(isLevel ? nTerminals::kAIScanInProgress
                                                               : nTerminals::kAISampleStart,
                                                       tSignalModifiers::kNone, externalTerminal, status);
}

u32 tAIConversionLevelTimingExpert::compileTriggers(const tTriggerSource* channel, const tDelayCounter& counter,
                                                    nZVMEL200::tAttributeBase* externalSource, tScanTiming& timing,
                                                    tStatus2& status) {
    signals->comparator._restoreDefaults();
    const u32 startDelay = signals->startTrigger.compile(timingType, channel, counter, externalSource, status);
    timing.pretriggerSamples = signals->referenceTrigger.compile(timingType, acquisition, channel, status);
    timing.hasReferenceTrigger = signals->referenceTrigger.getTriggerType().getType(status) != tTriggerType::none;
    signals->pauseTrigger.compile(timingType, channel, status);
    signals->comparator.compile(status);
    return startDelay;
}

void tAIConversionLevelTimingExpert::checkSampleCount(const tScanTiming& timing, tStatus2& status) {
    if (status.isFatal() || timing.isContinuous) return;
    if (timing.samples < kFewestSamples || timing.samples > kMostSamples)
        return raise(status, kValueNotAllowed, samples.refused().between(kFewestSamples, kMostSamples));
    if (!timing.isHardwareTimed()) return;

    const u64 pretrigger = timing.pretriggerSamples;
    const u32 pretriggerID = kPretriggerSamples, samplesID = samples.getID();
    if (timing.samples < kFewestSamples + pretrigger)
        return raise(status, kTooFewPosttriggerSamples,
                     about(pretriggerID)
                         .value(pretrigger)
                         .attributeID(samplesID)
                         .value(timing.samples)
                         .add(tReportKey::fewestSamples, kFewestSamples));
    if (timing.samples - pretrigger <= kMostPosttriggerSamples) return;
    tReport report;
    if (pretrigger != 0)
        report.attributeID(pretriggerID)
            .value(pretrigger)
            .add(tReportKey::mostPosttriggerSamples, kMostPosttriggerSamples);
    report.attributeID(samplesID).value(timing.samples);
    raise(status, pretrigger == 0 ? kTooManySamples : kTooManyPosttriggerSamples,
          report.add(tReportKey::mostSamples, kMostPosttriggerSamples + pretrigger));
}

void tAIConversionLevelTimingExpert::configure(const tScan& scan, const tScanClocks& clocks, const tScanTiming& timing,
                                               u32 startDelay) {
    using nZVQLR100::tAITimingMode;
    nZVQLR100::tAITimingConfiguration settings;
    settings.timingMode = timing.isHardwareTimed() ? tAITimingMode::kBySampleClock : tAITimingMode::kBySoftware;
    settings.softwareTimed = !timing.isHardwareTimed();
    settings.pulseCode = timing.pulseCode;
    settings.pulseWidth = clocks.pulseWidth;
    settings.convertDelay = clocks.delayTicks;
    settings.convertDivisor = clocks.convertDivisor;
    settings.isGrouped = scan.groupingPeriod > 1;
    settings.groupingPeriod = scan.groupingPeriod;
    const u32 milliseconds = roundDown(controllerTime.getActualValue() * 1000.0);
    settings.encodedTime = 0x80000000 | (milliseconds & 0x3FFFFFFF);
    if (timing.isHardwareTimed()) {
        settings.sampleDivisor = divisor.getActualValue();
        settings.startDelay = startDelay;
    }
    if (timing.isHardwareTimed() && !timing.isContinuous) {
        settings.acquisitionSize = nZVQLR100::tAIAcquisitionSize::kFinite;
        settings.pretriggerSamples = static_cast<u32>(timing.pretriggerSamples);
        settings.posttriggerSamples = static_cast<u32>(timing.samples - timing.pretriggerSamples);
    }
    controller.settings.configuration = settings;
    controller.settings.pulseSelector = timing.pulseSelector;
}

}
