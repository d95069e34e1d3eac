/*
 * Turns the sample clock, trigger and buffer settings of a task into a record for the timing
 * controller, and holds the rate down to what the number of channels allows. A compile settles the
 * sample clock first, then the rate limits, the smallest divisor for changes while running, the
 * signals and last the record. It does not commit: the record stays open for additions in the
 * settings manager until commit() is called. The start and stop operations depend on one shared
 * condition, so a controller that is started is also stopped.
 */
#include "plugin/analog_output/timing/refactor_timing_expert.h"

#include "framework/status/catalogue/timing.h"
#include "plugin/analog_output/attribute_lists.h"
#include "plugin/settings/fields/ao_codes.h"
#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tAORefactorTimingExpert);

namespace nZVQLX100 {

void tAORefactorTimingExpert::initializeForDevice(const tOutputDevice& device, const IwqsObjectEZPtr& configuration,
                                                  tStatus2& status) {
    _initialize(device, configuration, kAORefactorTimingAttributes, status);
    if (status.isFatal()) return;
    controller.initialize(device.task, {tEnvironmentID::kKernel}, std::string(board->outputPath->timingController),
                          status);
    controller.settings.identifier = {device.guid, std::string(nPrimitives::kAOTiming), 0};
    controller.settings.isWithoutHardware = isWithoutHardware;
}

nZVMEL200::iAttribute* tAORefactorTimingExpert::getAttribute(u32 id, tStatus2& status) {
    if (id == kOutputTransferBlock && board && board->isSecondFamily) return nullptr;
    return tOutputTimingExpert::getAttribute(id, status);
}

void tAORefactorTimingExpert::compile(u32 channels, u64 bufferSamples, tStatus2& status) {
    if (!_beginCompile(status)) return;
    _checkSimultaneousUpdate(status);
    compileSampleClock(status);
    _applyUpdateRateLimits(true, status);
    limitRateToChannels(channels, status);
    std::optional<u32> request;
    if (board->analogOutput->changesRateWhileRunning) request = nZVQLR100::tAORequest::kRefactorSetDivisor;
    _allowRateChanges(request, getSmallestDivisor(channels, status), status);
    const u32 startDelay = _compileSignals(status);
    // The settings are only built here, not committed. A task without hardware timing takes back
    // what an earlier compile may have left committed, and commit() then does nothing for it.
    if (timing.isHardwareTimed())
        _buildTimingControllerSettings(bufferSamples, startDelay, status);
    else
        controller.uncommit(status);
}

void tAORefactorTimingExpert::compileSampleClock(tStatus2& status) {
    using namespace nTerminals;
    if (timing.isSimultaneous && !board->getFPGAImages().empty())
        _applyTimebase(0, kAOSampleClockTimebase, tTimebaseUse::low, false, status);
    else
        _chooseTimebase(status);
    if (timing.isSimultaneous)
        routeSampleClockFrom(kAOSampleClockTimebase, kAOSampleClock, tSignalModifiers::kNone, status);
    else
        _resolveSampleClock(status);
}

double tAORefactorTimingExpert::getMasterRate(tStatus2& status) {
    return timebase->getMasterRate(status).getValueOr(board->timebase->frequency);
}

void tAORefactorTimingExpert::limitRateToChannels(u32 channels, tStatus2& status) {
    if (status.isFatal()) return;
    // Four channels outside the second family need 3 * 4 + 2 = 14 ticks, so a master rate of 20
    // MHz allows about 1.43 MHz. In the second family 30 * 4 = 120 ticks leave about 166.7 kHz.
    const double limit = getMasterRate(status) / getTicksPerScan(*board, channels);
    // Outside the second family the limit may only lower the highest rate found so far, so this
    // has to run after the update rate limits.
    highestRate.setActualValue(board->isSecondFamily ? limit : std::min(highestRate.getActualValue(status), limit));
    if (!tTolerantValue{limit}.isLess(getRate())) return;

    tReport report = about(kSampleClockRate).value(rate.getRequestedValue());
    // When the user has set the divisor, the error names it and its lower bound instead of the
    // rate. Nothing is raised while the rate of the timebase is unknown.
    if (!board->isSecondFamily && divisor.getState() == tAttributeState::byUser) {
        if (!timebase->getRate(status).isKnown()) return;
        report = about(kSampleClockDivisor)
                     .value(divisor.getRequestedValue())
                     .add(tReportKey::lowerBound, getSmallestDivisor(channels, status));
    }
    raise(status, kSampleRateTooHigh,
          report.add(tReportKey::highestScanRate, limit).add(tReportKey::channelCount, channels));
}

u32 tAORefactorTimingExpert::getSmallestDivisor(u32 channels, tStatus2& status) {
    const double selected = timebase->getRate(status).getValueOr(0.0);
    // The 1e-12 keeps a quotient that rounding has left just above a whole number from going up by
    // one. With 14 ticks a scan, a timebase at half the master rate gives 7. An unknown rate
    // counts as 0 and leaves the board's own smallest divisor.
    const u32 ticks = ceilToU32(selected * getTicksPerScan(*board, channels) / getMasterRate(status) - 1e-12);
    return std::max(board->analogOutput->smallestDivisor, ticks);
}

void tAORefactorTimingExpert::_buildTimingControllerSettings(u64 bufferSamples, u32 startDelay, tStatus2& status) {
    // Half the range of a u64 is the smaller bound, so the size in bytes, at two a sample, still
    // fits in 64 bits.
    constexpr u64 most = std::min(std::numeric_limits<u64>::max() / nBoards::kOutputSampleBytes, kMostUpdates);
    const tUpdateBlocks blocks = _countUpdates(bufferSamples, most, status);
    if (status.isFatal()) return;
    // Clears the whole record, so whatever others have added to it must be added again after each
    // compile.
    nZVQLR100::tOutputTimingRecord& record = getRecord() = {};
    if (!hasExternalClock) record.divisor = divisor.getActualValue(status);
    record.updatesInLastBlock = blocks.last;
    record.updatesPerBlock = blocks.size;
    record.blocks = blocks.count;
    record.isContinuous = !timing.isFinite();
    record.startDelay = startDelay;
    record.hasBuffer = bufferSamples != 0;
    controller.settings.isClockedWithoutBuffer = timing.hasSampleClock() && bufferSamples == 0 && !board->isPlugIn();
}

void tAORefactorTimingExpert::commit(tStatus2& status) {
    if (timing.isHardwareTimed()) controller.commit(status);
}

void tAORefactorTimingExpert::getWaitForNextSampleClockParameters(nZVQLR100::tAOWaitForNextSampleClockFields& fields) {
    const tWaitParameters wait = _getWaitParameters();
    fields.waitCount = wait.count;
    fields.lateIsWarning = wait.lateIsWarning;
    fields.waitMode = wait.mode;
}

// For a simultaneous update the family decides here, but the FPGA images decide in
// startsController(), so the two answers can differ.
bool tAORefactorTimingExpert::_usesController() const {
    return timing.isHardwareTimed() && !(timing.isSimultaneous && board->isSecondFamily);
}

bool tAORefactorTimingExpert::startsController() const {
    return timing.isHardwareTimed() && !(timing.isSimultaneous && board->getFPGAImages().empty());
}

void tAORefactorTimingExpert::addStartControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    if (startsController()) operations.add({getPrimitiveID(), tControlOperation::kStart}, status);
}

void tAORefactorTimingExpert::addStopControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    if (startsController()) operations.add({getPrimitiveID(), tControlOperation::kStop}, status);
}

}
