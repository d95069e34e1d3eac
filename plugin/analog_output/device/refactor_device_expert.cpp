#include "plugin/analog_output/device/refactor_device_expert.h"

#include "plugin/analog_output/attribute_lists.h"
#include "plugin/settings/fields/transfer_words.h"
#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tAORefactorDeviceExpert);

namespace nZVQLX100 {
namespace {

using nBoards::kOutputSampleBytes;
using nZVQLR100::tDACUpdateMode;

const tAORefactorChannelExpert& own(const tOutputChannelExpert& channel) {
    return static_cast<const tAORefactorChannelExpert&>(channel);
}

}

tAORefactorDeviceExpert::tAORefactorDeviceExpert()
    : tRegisteredDerived(tOutputGeneration::second, kAORefactorDeviceAttributes, kSecondGenerationLists) {}

tOwned<tOutputTimingExpert> tAORefactorDeviceExpert::_createTiming(std::string_view className, tStatus2& status) {
    auto created = createInstanceOf<tAORefactorTimingExpert>(className, status);
    ownTiming = created.get();
    return created;
}

u32 tAORefactorDeviceExpert::_createPrimitives(tStatus2& status) {
    const tDeviceDescriptor& board = device->board;
    const nBoards::tOutputPath& path = *board.outputPath;
    _initializeManager(dacs, path.dac, status);
    _initializeManager(immediateTransfer, path.immediateTransfer, status);
    immediateTransfer.settings.dacPrimitive = dacs.getPrimitiveID();
    immediateTransfer.settings.isWithoutHardware = device->isWithoutHardware;
    _initializeManager(waiting, path.waitForNextSampleClock, status);
    waiting.settings.timingPrimitive = timing->getPrimitiveID();
    waiting.settings.isWithoutHardware = device->isWithoutHardware;
    _initializeManager(interruptTransfer, path.interruptTransfer, status);
    interruptTransfer.settings.name = path.interruptTransferPrimitive;
    interruptTransfer.settings.streamPrimitive = stream.getKernelPrimitiveID();
    interruptTransfer.settings.timingPrimitive = timing->getPrimitiveID();
    _initializeManager(dmaTransfer, path.dmaTransfer, status);
    dmaTransfer.settings.timingPrimitive = timing->getPrimitiveID();
    if (!board.isPlugIn())
        dmaTransfer.settings.identifier = {device->guid, std::string(nPrimitives::kEndpointManager),
                                           board.getOutputEndpoint()};

    conditions.emplace(device->task, dacs.getPrimitiveID(), channels, attributes, status);
    if (board.isLabBoard())
        labRoute.emplace(tRouteContext{&device->task, device->terminals, device->guid, &routeParameters, attributes},
                         status);
    return dacs.getPrimitiveID();
}

std::unique_ptr<tOutputChannelExpert> tAORefactorDeviceExpert::_createChannel(const tOutputChannelOrigin& origin,
                                                                              tStatus2& status) {
    return std::make_unique<tAORefactorChannelExpert>(origin, status);
}

void tAORefactorDeviceExpert::_compileTransfer(tStatus2& status) {
    if (labRoute) compileLabRoute(status);
    plan.isBuffered ? _compileBufferedTransfer(status) : _compileUnbufferedTransfer(status);
    ownTiming->commit(status);
}

void tAORefactorDeviceExpert::compileLabRoute(tStatus2& status) {
    using namespace nTerminals;
    constexpr std::pair<std::u16string_view, std::u16string_view> sources[]{{u"ao0", kLabGenerator},
                                                                            {u"_ao0Impedance", kLabGeneratorImpedance}};
    for (const auto& channel : channels)
        for (const auto& [name, source] : sources)
            if (compareCaseInsensitive(own(*channel).getPhysicalName(), name) == 0)
                return labRoute->routeToDestination(source, kLabGeneratorInternal, tSignalModifiers::kNone, status);
    labRoute->releaseRoute(status);
}

void tAORefactorDeviceExpert::compileDACs(i32 updateMode, tStatus2& status) {
    dacs.settings.channels.clear();
    for (const auto& channel : channels) dacs.settings.channels.push_back(own(*channel).getDACRecord(updateMode));
    dacs.commit(1, status);
}

void tAORefactorDeviceExpert::_compileBufferedTransfer(tStatus2& status) {
    immediateTransfer.uncommit(status);
    waiting.uncommit(status);
    compileDACs(tDACUpdateMode::kFromFIFO, status);
    _describeStream(nZVQLR100::tAORequest::kRefactorCountScans);
    plan.usesInterrupts() ? _compileInterruptTransfer(status) : _compileDMATransfer(status);

    // The driver of the transfer has the condition now; the FIFO itself is always kept full.
    if (plan.usesDMA()) plan.condition = tOutputRequest::tCondition::notFull;
    nZVQLR100::tOutputTimingRecord& record = ownTiming->getRecord();
    record.usesFIFO = 1;
    record.requestCondition = getConditionCode(plan.condition);
    record.onboardMemoryOnly = request.onboardOnly;
    record.channels = _getChannelIndexes();
    _compileScaling(stream.getStreamPrimitiveID(), status);
}

void tAORefactorDeviceExpert::_compileInterruptTransfer(tStatus2& status) {
    dmaTransfer.uncommit(status);
    const u32 scanBytes = request.getBytesPerScan();
    const bool isContinuous = request.timing.isContinuous();
    const u64 totalBytes = std::min(request.timing.samples, std::numeric_limits<u64>::max() / scanBytes) * scanBytes;
    // No more than a finite task has; the onboard memory takes the whole buffer, which is known to fit.
    const auto limit = [&](u32 bytes) {
        if (request.onboardOnly) return static_cast<u32>(plan.bufferSize * scanBytes);
        return isContinuous ? bytes : static_cast<u32>(std::min<u64>(bytes, totalBytes));
    };
    stream.getStream().fifoRequestBytes = limit(stream.getStream().fifoRequestBytes);
    stream.configure(status);

    auto& fields = interruptTransfer.settings;
    fields.totalBytes = totalBytes;
    fields.transferSize = kOutputSampleBytes * plan.interruptSamples;
    fields.granularity = kOutputSampleBytes * device->board.analogOutput->granularity;
    fields.constantWord = 100000;
    fields.continuous = isContinuous;
    fields.onboardOnly = request.onboardOnly;
    fields.fifoFill = !request.onboardOnly && plan.condition == tOutputRequest::tCondition::empty
                          ? scanBytes * plan.interruptSamples
                          : limit(scanBytes * plan.fifoSize);
    fields.fillUntilNotFull = plan.condition == tOutputRequest::tCondition::notFull;
    interruptTransfer.commit(status);
}

void tAORefactorDeviceExpert::_compileDMATransfer(tStatus2& status) {
    using nZVQLR100::tTransferWordID;
    interruptTransfer.uncommit(status);
    const tDeviceDescriptor& board = device->board;
    auto& words = stream.getTransfer().words;
    words.insert(words.end(),
                 {{tTransferWordID::kOnboardBytes, plan.fifoSize * request.getBytesPerScan()},
                  {tTransferWordID::kGranularityBytes, kOutputSampleBytes * board.analogOutput->granularity}});
    if (!board.isPlugIn()) {
        words.insert(words.end(), {{tTransferWordID::kUSBFixed58, 255},
                                   {tTransferWordID::kUSBFixed59, 2},
                                   {tTransferWordID::kUSBSampleBytes, kOutputSampleBytes}});
        if (board.busSubKind <= 2) words.push_back({tTransferWordID::kUSBSubKind, board.busSubKind});
        words.insert(words.end(), {{tTransferWordID::kUSBRequestBytes, plan.usbRequestBytes},
                                   {tTransferWordID::kUSBRequests, plan.usbRequests}});
    }
    stream.configure(status);

    auto& fields = dmaTransfer.settings;
    fields.continuous = request.timing.isContinuous();
    fields.onboardOnly = request.onboardOnly;
    fields.bytesPerSample = kOutputSampleBytes;
    fields.sourcePrimitive = stream.getKernelPrimitiveID();
    fields.streamPrimitive = stream.getStreamPrimitiveID();
    dmaTransfer.commit(1, status);
}

void tAORefactorDeviceExpert::_compileUnbufferedTransfer(tStatus2& status) {
    stream.release(status);
    interruptTransfer.uncommit(status);
    dmaTransfer.uncommit(status);

    const tDeviceDescriptor& board = device->board;
    const tOutputTiming& wanted = request.timing;
    const bool usesFIFO = wanted.isHardwareTimed() && !board.getFPGAImages().empty();
    auto& fields = immediateTransfer.settings;
    fields.mode = 2;
    fields.isSimultaneous = wanted.isSimultaneous;
    fields.timingPrimitive = wanted.isSimultaneous ? timing->getPrimitiveID() : kNoPrimitive;
    fields.factoryClassName =
        usesFIFO ? "nZVQLR100::tAOImmedUsingFIFOTransferPrimitiveFactory" : board.outputPath->immediateTransferFactory;
    ownTiming->getRecord().usesFIFO = usesFIFO;
    if (usesFIFO) ownTiming->getRecord().channels = _getChannelIndexes();

    if (wanted.hasSampleClock() && board.isPlugIn()) {
        ownTiming->getWaitForNextSampleClockParameters(waiting.settings);
        waiting.commit(1, status);
        _waitWith(waiting.getPrimitiveID());
    } else {
        waiting.uncommit(status);
    }
    _compileScaling(immediateTransfer.getPrimitiveID(), status);
    compileDACs(wanted.isHardwareTimed() ? tDACUpdateMode::kHeld : tDACUpdateMode::kAtOnce, status);
    immediateTransfer.commit(1, status);
    _writeThrough(immediateTransfer.getPrimitiveID());
}

void tAORefactorDeviceExpert::_addOperation(tOutputPart part, u32 kind, tOperations& operations, tStatus2& status) {
    const auto add = [&](const auto& manager) { _addIfCommitted(manager, kind, operations, status); };
    switch (part) {
    case tOutputPart::dacs: return add(dacs);
    case tOutputPart::sampleClockWait: return add(waiting);
    case tOutputPart::immediateTransfer: return add(immediateTransfer);
    case tOutputPart::interruptTransfer: return add(interruptTransfer);
    case tOutputPart::dmaTransfer: return add(dmaTransfer);
    case tOutputPart::timing:
        if (ownTiming->startsController()) operations.add({timing->getPrimitiveID(), kind}, status);
        return;
    case tOutputPart::labRoute:
        if (labRoute && kind == tControlOperation::kCommit) labRoute->addCommitControlOperation(operations, status);
        if (labRoute && kind == tControlOperation::kUncommit) labRoute->addUncommitControlOperation(operations, status);
        return;
    default: raise(status, kInternal);
    }
}

}
