/*
 * Creates the primitives of first-generation outputs and compiles them for one of two kinds of
 * transfer. A buffered task sends samples from a stream through the FIFO; an unbuffered one uses
 * the DAC transfer, or the channels' terminals when it is memory mapped. Each path uncommits what
 * only the other needs, so a task can change from one to the other between compiles. The control
 * lists given to the base class are turned into operations on these primitives by _addOperation.
 */
#include "plugin/analog_output/device/deprecated_device_expert.h"

#include "plugin/analog_output/attribute_lists.h"
#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tDeprecatedAODeviceExpert);

namespace nZVQLX100 {
namespace {

using nZVQLR100::tDACUpdateMode;

// The cast is not checked at run time; it relies on _createChannel making nothing but
// tAOChannelExpert.
tAOChannelExpert& own(tOutputChannelExpert& channel) { return static_cast<tAOChannelExpert&>(channel); }

}

tDeprecatedAODeviceExpert::tDeprecatedAODeviceExpert()
    : tRegisteredDerived(tOutputGeneration::first, kAODeviceAttributes, kFirstGenerationLists) {}

tOwned<tOutputTimingExpert> tDeprecatedAODeviceExpert::_createTiming(std::string_view className, tStatus2& status) {
    auto created = createInstanceOf<tAOTimingExpert>(className, status);
    // The caller receives the ownership; this plain pointer keeps the derived type at hand for
    // getController.
    ownTiming = created.get();
    return created;
}

// The board must have an output path. The identifiers set here are needed again at each compile,
// and the primitive of the ground reference is the one reported to the caller.
u32 tDeprecatedAODeviceExpert::_createPrimitives(tStatus2& status) {
    const nBoards::tOutputPath& path = *device->board.outputPath;
    _initializeManager(groundReference, path.groundReference, status);
    groundReference.settings.identifier = {device->guid, std::string(nPrimitives::kAOGroundReference), 0};
    groundReference.settings.isWithoutHardware = device->isWithoutHardware;
    _initializeManager(fifo, path.fifo, status);
    fifo.settings.identifier = {device->guid, std::string(nPrimitives::kAOFIFO), 0};
    _initializeManager(dacTransfer, path.dacTransfer, status);
    return groundReference.getPrimitiveID();
}

std::unique_ptr<tOutputChannelExpert> tDeprecatedAODeviceExpert::_createChannel(const tOutputChannelOrigin& origin,
                                                                                tStatus2& status) {
    return std::make_unique<tAOChannelExpert>(origin, status);
}

void tDeprecatedAODeviceExpert::_releaseChannel(tOutputChannelExpert& channel, tStatus2& status) {
    own(channel).releaseSettings(status);
}

void tDeprecatedAODeviceExpert::_compileTransfer(tStatus2& status) {
    request.mayGround ? groundReference.commit(status) : groundReference.uncommit(status);
    plan.isBuffered ? _compileBufferedTransfer(status) : _compileUnbufferedTransfer(status);
}

void tDeprecatedAODeviceExpert::_compileBufferedTransfer(tStatus2& status) {
    dacTransfer.uncommit(status);
    for (const auto& channel : channels) own(*channel).compileSettings(tDACUpdateMode::kFromFIFO, status);
    _describeStream(nZVQLR100::tAORequest::kCountScans);
    // The stream is configured before the FIFO settings are filled in, because they take its
    // primitive IDs.
    stream.configure(status);

    // With onboard memory only, the buffer is the whole generation, so its size replaces the
    // requested number of samples, even for a continuous task.
    const u64 scans = request.onboardOnly ? plan.bufferSize : request.timing.samples;
    const u64 endless = std::numeric_limits<u64>::max();
    // The division tests for overflow without causing it: scans * channels exceeds 64 bits exactly
    // when scans is above endless / channels. Such a total is treated as endless. 1000 scans on 2
    // channels stay finite and give 2000 samples.
    const bool isEndless =
        (request.timing.isContinuous() && !request.onboardOnly) || scans > endless / request.channels;
    // The whole structure is replaced, so members not named here return to their defaults; the
    // identifier has to be carried over from the old value.
    fifo.settings.fields() = {.identifier = fifo.settings.identifier,
                              .channels = _getChannelIndexes(),
                              .depth = device->board.analogOutput->fifoSamples,
                              .requestCondition = getConditionCode(plan.condition),
                              .interruptTransfer = plan.usesInterrupts(),
                              .onboardMemoryOnly = request.onboardOnly,
                              .regenerationAllowed = request.regenerates,
                              .sourcePrimitive = stream.getKernelPrimitiveID(),
                              .streamPrimitive =
                                  plan.usesInterrupts() ? stream.getKernelPrimitiveID() : stream.getStreamPrimitiveID(),
                              .interruptTransferSize = plan.interruptSamples,
                              .totalSamples = isEndless ? endless : scans * request.channels};
    fifo.commit(1, status);
    _compileScaling(stream.getStreamPrimitiveID(), status);
}

void tDeprecatedAODeviceExpert::_compileUnbufferedTransfer(tStatus2& status) {
    // The FIFO settings name primitives of the stream, so the FIFO is uncommitted before the
    // stream is released.
    fifo.uncommit(status);
    stream.release(status);

    const tOutputTiming& wanted = request.timing;
    // Clearing the fields first keeps the DAC primitives of an earlier compile from staying in the
    // list that the loop below extends.
    auto& fields = dacTransfer.settings.fields() = {};
    fields.immediateMode = !device->isWithoutHardware && !wanted.isHardwareTimed();
    fields.isSimultaneous = wanted.isSimultaneous;
    fields.waitForSampleClock = plan.waitsForSampleClock;
    // The timing primitive is named only when the transfer depends on it, for a simultaneous
    // update or a wait for the sample clock.
    if (wanted.isSimultaneous || plan.waitsForSampleClock) fields.timingPrimitive = timing->getPrimitiveID();
    if (plan.waitsForSampleClock) _waitWith(timing->getPrimitiveID());

    for (const auto& channel : channels) {
        // With hardware timing the DACs hold a written value; without it they update at once.
        own(*channel).compileSettings(wanted.isHardwareTimed() ? tDACUpdateMode::kHeld : tDACUpdateMode::kAtOnce,
                                      status);
        fields.dacPrimitives.push_back(own(*channel).getDAC().getPrimitiveID());
        if (plan.memoryMapped) terminals.push_back(own(*channel).getTerminal());
    }
    _compileScaling(dacTransfer.getPrimitiveID(), status);
    // Memory-mapped writes go through the terminals collected above, so the transfer is not
    // committed and does not become the write path.
    if (plan.memoryMapped) return dacTransfer.uncommit(status);
    dacTransfer.commit(status);
    _writeThrough(dacTransfer.getPrimitiveID());
}

void tDeprecatedAODeviceExpert::_addOperation(tOutputPart part, u32 kind, tOperations& operations, tStatus2& status) {
    const auto add = [&](const auto& manager) { _addIfCommitted(manager, kind, operations, status); };
    switch (part) {
    case tOutputPart::timing: return add(ownTiming->getController());
    case tOutputPart::ground: return add(groundReference);
    case tOutputPart::dacTransfer: return add(dacTransfer);
    case tOutputPart::fifo: return add(fifo);
    // For two channels, a step for channels adds DAC, writer, DAC, writer, while a step for
    // writers leaves the DACs out. The first-generation stop list uses the latter.
    case tOutputPart::channels:
    case tOutputPart::writers:
        for (const auto& channel : channels) {
            if (part == tOutputPart::channels) add(own(*channel).getDAC());
            add(own(*channel).getWriter());
        }
        return;
    // A part without a case gives kInternal, so a new one of the first generation needs its case
    // here unless it is handled before this call.
    default: raise(status, kInternal);
    }
}

}
