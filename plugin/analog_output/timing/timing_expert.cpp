/*
 * Works out the sample clock, rate limits, triggers and update counts of an output task and hands
 * them to the timing controller. Unlike its sibling for the second generation, it commits the
 * controller within compile(), so the fields must be complete by then. The number of channels
 * plays no part in its limits.
 */
#include "plugin/analog_output/timing/timing_expert.h"

#include "plugin/analog_output/attribute_lists.h"
#include "plugin/settings/fields/ao_codes.h"
#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tAOTimingExpert);

namespace nZVQLX100 {

void tAOTimingExpert::initializeForDevice(const tOutputDevice& device, const IwqsObjectEZPtr& configuration,
                                          tStatus2& status) {
    _initialize(device, configuration, kAOTimingAttributes, status);
    if (status.isFatal()) return;
    controller.initialize(device.task, {tEnvironmentID::kKernel}, std::string(board->outputPath->timingController),
                          status);
    controller.settings.identifier = {device.guid, std::string(nPrimitives::kAOTiming), 0};
}

void tAOTimingExpert::compile(u32, u64 bufferSamples, tStatus2& status) {
    if (!_beginCompile(status)) return;
    _chooseTimebase(status);
    _checkSimultaneousUpdate(status);
    if (timing.isSimultaneous)
        routeSampleClockFrom(nTerminals::kLow, nTerminals::kAOSampleClock, tSignalModifiers::kNone, status);
    else
        _resolveSampleClock(status);
    _applyUpdateRateLimits(timing.type != tSampleTimingType::onDemand, status);
    _allowRateChanges(nZVQLR100::tAORequest::kSetDivisor, board->analogOutput->smallestDivisor, status);
    const u32 startDelay = _compileSignals(status);
    // Without hardware timing the controller is uncommitted, so that settings from an earlier
    // compile do not stay in force.
    if (timing.isHardwareTimed())
        _buildTimingControllerSettings(bufferSamples, startDelay, status);
    else
        controller.uncommit(status);
}

void tAOTimingExpert::_buildTimingControllerSettings(u64 bufferSamples, u32 startDelay, tStatus2& status) {
    using nZVQLR100::tOutputMode;
    const tUpdateBlocks blocks = _countUpdates(bufferSamples, kMostUpdates, status);
    if (status.isFatal()) return;
    const tWaitParameters wait = _getWaitParameters();
    // A single-point task counts as unbuffered even if it has a buffer, while hasBuffer below
    // still reports the buffer itself.
    const bool isBuffered = bufferSamples != 0 && !timing.isSinglePoint();

    // Starting from new fields keeps values of the last compile out, but the identifier has to be
    // carried over from the settings.
    nZVQLR100::tAOTimingControllerFields fields{.identifier = controller.settings.identifier, .reserved1 = 0};
    if (!hasExternalClock) fields.divisor = divisor.getActualValue(status);
    fields.hasExternalClock = hasExternalClock;
    fields.updatesInLastBlock = blocks.last;
    fields.updatesPerBlock = blocks.size;
    fields.blocks = blocks.count;
    fields.outputMode = !isBuffered         ? tOutputMode::kUnbuffered
                        : timing.isFinite() ? tOutputMode::kFinite
                                            : tOutputMode::kContinuous;
    fields.startDelay = startDelay;
    fields.hasBuffer = bufferSamples != 0;
    // A simultaneous update goes past the FIFO even when the output mode is a buffered one.
    fields.bypassesFIFO = !isBuffered || timing.isSimultaneous;
    fields.waitCount = wait.count;
    fields.lateIsWarning = wait.lateIsWarning;
    fields.waitMode = static_cast<u32>(wait.mode);
    fields.isWithoutHardware = isWithoutHardware;
    controller.settings.fields() = std::move(fields);
    controller.commit(status);
}

}
