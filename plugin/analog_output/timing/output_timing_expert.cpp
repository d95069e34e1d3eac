#include "plugin/analog_output/timing/output_timing_expert.h"

#include "framework/status/catalogue/output.h"
#include "framework/status/catalogue/timing.h"
#include "framework/status/catalogue/triggers.h"
#include "plugin/boards/attributes/initializers.h"

namespace nZVQLX100 {

using nBoards::kLargestOutputDivisor;
using nTerminals::kAOSampleClock;

tOutputTimingExpert::tSignals::tSignals(const tRouteContext& context, const tDeviceDescriptor& board, tStatus2& status)
    : comparator(context, board, status), startTrigger(context, nTerminals::kAOStartTrigger, comparator, status),
      pauseTrigger(context, nTerminals::kAOPauseTrigger, comparator, status) {
    sampleClockExport.initialize(context, kSampleClockDestinations, status);
}

void tOutputTimingExpert::_initialize(const tOutputDevice& device, const IwqsObjectEZPtr& configuration,
                                      const tAttributeHash& hash, tStatus2& status) {
    if (status.isNotFatal() && !device.board.analogOutput) raise(status, kUnknownProduct);
    initialize(&device.task, configuration, device.terminals, device.guid, &device.board, hash, kAOSampleClock, status);
    if (status.isFatal()) return;
    task = &device.task;
    attributes.addAttributes({&samples, &acquisition, &timingType, &highestRate, &simultaneous, &transferBlock, &unused,
                              &waitCount, &waitOption, &waitMode},
                             status);
    highestRate.setDefaultValue(0.0, status);
    auto created = std::make_unique<tSignals>(
        tRouteContext{task, device.terminals, device.guid, &parameterBlock, attributes}, *board, status);
    if (const auto setDefaults = getAOTimingInitializer(*board, status); status.isNotFatal())
        setDefaults(attributes, status);
    if (status.isNotFatal())
        signals = std::move(created);
    else
        attributes.initialize(task, {}); // most of them go with the signals
}

nZVMEL200::iAttribute* tOutputTimingExpert::getAttribute(u32 id, tStatus2& status) {
    if (!signals || (!board->analogOutput->hasClock() && id != kTimingType)) return nullptr;
    return tTimingExpert::getAttribute(id, status);
}

tOutputTiming tOutputTimingExpert::getTiming() const {
    return {timingType.getRequestedValue(), acquisition.getRequestedValue(), samples.getRequestedValue(),
            transferBlock.getRequestedValue(), simultaneous.getRequestedValue()};
}

bool tOutputTimingExpert::_beginCompile(tStatus2& status) {
    if (status.isNotFatal() && !signals) raise(status, kInternal);
    if (status.isFatal() || !board->analogOutput->hasClock()) return false;
    timing = getTiming();
    externalSource = nullptr;
    rate.setCommittalStrategy(nullptr);
    rateChanges.reset();
    divisor.setActualValue(divisor.getRequestedValue());
    waitCount.setActualValue(waitCount.getRequestedValue());
    sampleClock->chooseSource(sampleClock->getSource().getRequestedValue());

    const nBoards::tTimebase& timebases = *board->timebase;
    const double lowest = std::floor(timebases.frequency / timebases.divisors.back() / kLargestOutputDivisor);
    if (rate.getRequestedValue() < lowest && status.getCode() == 0) raise(status, kUpdateRateTooLow);
    rate.setActualValue(std::max(rate.getRequestedValue(), lowest));

    if (timing.type == tSampleTimingType::onDemand && timing.isSinglePoint())
        raise(status, kSinglePointNeedsSampleClock,
              tReport().listed(kTimingType, timing.type).listed(kAcquisitionType, timing.acquisition));
    if (referenceClock) referenceClock->resolve(status);
    exportReferenceClock(status);
    return status.isNotFatal();
}

void tOutputTimingExpert::_checkSimultaneousUpdate(tStatus2& status) {
    if (timing.isSimultaneous && timing.type != tSampleTimingType::onDemand)
        raise(status, kSimultaneousNeedsOnDemand,
              conflict(kSimultaneousUpdate, timing.isSimultaneous).with(kTimingType, timing.type));
}

void tOutputTimingExpert::_chooseTimebase(tStatus2& status) {
    const nBoards::tAnalogOutput& output = *board->analogOutput;
    const f64k wanted = divisor.isDefault() ? f64k(getRate()) : f64k();
    const f64k delayRate = signals->startTrigger._convertWidthUnits(wanted, status);
    tTimebaseDivisors candidates = board->timebase->divisors;
    _findClockDivisor(wanted, output.smallestDivisor, kLargestOutputDivisor, candidates, status);
    const u32 chosen = _findClockDivisor(delayRate, output.shortestInterval, kLargestOutputDivisor, candidates, status);
    const bool isUsed = timing.isHardwareTimed() && !timing.isSimultaneous;
    _applyTimebase(chosen, nTerminals::kAOSampleClockTimebase, isUsed ? tTimebaseUse::chosen : tTimebaseUse::none,
                   false, status);
}

void tOutputTimingExpert::_resolveSampleClock(tStatus2& status) {
    if (!timing.isHardwareTimed()) return releaseSampleClock(status);
    const tDivisorLimits limits{board->analogOutput->smallestDivisor, kLargestOutputDivisor,
                                [](double ratio) { return floorWithToleranceToU32({ratio}); }};
    externalSource = resolveTimebase(limits, kAOSampleClock, getRate(), status).externalSource;
    // This judges the rate that the user has declared.
    if (hasExternalClock && !rate.isDefault()) getSampleRate(status);
}

tAttribute<double>* tOutputTimingExpert::getTimebaseRate(tStatus2& status) {
    return castToAttribute<tAttribute<double>>(attributes.getAttribute(kTimebaseRate, status), status);
}

void tOutputTimingExpert::_applyUpdateRateLimits(bool warnsOfSettling, tStatus2& status) {
    auto* const timebaseRate = getTimebaseRate(status);
    if (!timebaseRate) return;
    highestRate.setActualValue(getHighestUpdateRate(*board, timebaseRate->getActualValue(status)));
    if (warnsOfSettling && getSettlingRate(*board) < getRate() && status.getCode() == 0)
        raise(status, kAboveUpdateRate,
              about(kSampleClockRate).value(getRate()).add(tReportKey::highestRate, getSettlingRate(*board)));
}

void tOutputTimingExpert::_allowRateChanges(std::optional<u32> request, u32 smallestDivisor, tStatus2& status) {
    auto* const timebaseRate = getTimebaseRate(status);
    if (!timebaseRate || !request || hasExternalClock || !timing.isHardwareTimed() || timing.isSimultaneous) return;
    if (!timebase->getRate(status).isKnown()) return; // so no divisor is known to give the new one
    rateChanges.emplace(*task, tControlOperation{getPrimitiveID(), *request}, *timebaseRate, divisor, getRate(),
                        smallestDivisor, kLargestOutputDivisor, status);
    rate.setCommittalStrategy(&*rateChanges);
}

u32 tOutputTimingExpert::_compileSignals(tStatus2& status) {
    if (status.isFatal()) return 0;
    u32 startDelay = nBoards::kShortestOutputDelay;
    signals->comparator._restoreDefaults();
    if (timing.isHardwareTimed()) {
        const tDelayCounter counter{getRate(), timebase->getRate(status), nBoards::kShortestOutputDelay,
                                    nBoards::kLongestOutputDelay};
        startDelay = signals->startTrigger.compile(timingType, nullptr, counter, externalSource, status);
        signals->pauseTrigger.compile(timingType, nullptr, status);
    } else {
        refuseTrigger(signals->startTrigger, status);
        refuseTrigger(signals->pauseTrigger, status);
        signals->startTrigger.release(status);
        signals->pauseTrigger.release(status);
    }
    std::u16string_view externalTerminal;
    if (externalSource) externalTerminal = externalSource->getActualValue(status);
    signals->sampleClockExport.setDestinationTerminal(kAOSampleClock, tSignalModifiers::kNone, externalTerminal,
                                                      status);
    signals->comparator.compile(status);
    return startDelay;
}

void tOutputTimingExpert::refuseTrigger(tTriggerExpert& trigger, tStatus2& status) {
    if (trigger.getTriggerType().getType(status) == tTriggerType::none) return;
    tReport report;
    trigger.getTriggerType().describe(report);
    timingType.describe(report);
    raise(status, kTriggerOnDemand, report);
}

tUpdateBlocks tOutputTimingExpert::_countUpdates(u64 bufferSamples, u64 mostUpdates, tStatus2& status) {
    if (!timing.isFinite() || timing.isSimultaneous || bufferSamples == 0) return kEndlessBlocks;
    constexpr u64 fewest = nBoards::kFewestUpdates;
    if (timing.samples < fewest || timing.samples > mostUpdates)
        raise(status, kValueNotAllowed, samples.refused().between(fewest, mostUpdates));
    return countBlocks(timing.samples);
}

tOutputTimingExpert::tWaitParameters tOutputTimingExpert::_getWaitParameters() {
    constexpr tWaitMode modes[]{tWaitMode::block, tWaitMode::poll, tWaitMode::yield,
                                tWaitMode::sleep}; // by their codes
    const auto* const mode = std::ranges::find(modes, waitMode.getRequestedValue());
    constexpr u32 lowestCount = 10;
    waitCount.setActualValue(std::max(waitCount.getRequestedValue(), lowestCount));
    return {waitCount.getActualValue(), waitOption.getRequestedValue(),
            mode == std::end(modes) ? 0 : static_cast<i32>(mode - modes)};
}

void tOutputTimingExpert::addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    tTimingExpert::addCommitControlOperations(operations, status);
    if (!_usesController()) return;
    signals->startTrigger.addCommitControlOperations(operations, status);
    signals->pauseTrigger.addCommitControlOperations(operations, status);
    signals->comparator.addCommitControlOperations(operations, status);
    signals->sampleClockExport.addCommitControlOperation(operations, status);
    operations.add({getPrimitiveID(), tControlOperation::kCommit}, status);
}

void tOutputTimingExpert::addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    if (_usesController()) {
        operations.add({getPrimitiveID(), tControlOperation::kUncommit}, status);
        signals->startTrigger.addUncommitControlOperations(operations, status);
        signals->pauseTrigger.addUncommitControlOperations(operations, status);
        signals->sampleClockExport.addUncommitControlOperation(operations, status);
        signals->comparator.addUncommitControlOperations(operations, status);
    }
    tTimingExpert::addUncommitControlOperations(operations, status);
}

}
