#include "plugin/analog_output/device/output_device_expert.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/output.h"
#include "plugin/boards/attributes/initializers.h"

namespace nZVQLX100 {

void tOutputDeviceExpert::initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr configuration, tStatus2& status) {
    const u32 productID = configuration.getU32Property(tDeviceProperty::kProductNumber, status);
    if (const auto* board = findDeviceDescriptor(productID, status))
        initializeForBoard(task, configuration, *board, status);
}

void tOutputDeviceExpert::initializeForBoard(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& configuration,
                                             const tDeviceDescriptor& board, tStatus2& status) {
    guarded(status, [&] {
        if (device) return raise(status, kInternal);
        if (!board.analogOutput) return raise(status, kUnknownProduct);
        const auto guid = configuration.getDeviceGUID(status);
        const bool isWithoutHardware = configuration.getU32Property(tDeviceProperty::kIsWithoutHardware, status) != 0;
        const auto* const manager = castToPrimitiveSettingsManager(&task, status);
        const auto* const store = manager ? tConfigurationStore::find(manager->getHostName(), status) : nullptr;
        if (status.isFatal()) return;
        storeObject = configuration;
        terminalUtilities = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities(manager->getHostName());
        device.emplace(tOutputDevice{task, board, *terminalUtilities, guid, store->getDeviceName(guid, status),
                                     isWithoutHardware, !manager->hasHostName()});

        attributes.initialize(&task, hash);
        attributes.addAttributes({&bufferSize, &fifoSize, &regenerationMode, &waitMode, &sleepTime}, status);
        if (const auto setDefaults = getAODeviceInitializer(board, status); status.isNotFatal())
            setDefaults(attributes, status);
        timing = _createTiming(board.outputPath->timingExpert, status);
        if (status.isFatal()) return;
        timing->initializeForDevice(*device, configuration, status);
        stream.initialize(task, status);
        const u32 groundPrimitive = _createPrimitives(status);
        if (status.isNotFatal()) ground.emplace(task, groundPrimitive);
    });
}

bool tOutputDeviceExpert::isReady(bool needsChannels, tStatus2& status) const {
    if (status.isNotFatal() && (!ground || (needsChannels && channels.empty()))) raise(status, kNullPointer);
    return status.isNotFatal();
}

void tOutputDeviceExpert::setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) {
    if (status.isNotFatal()) parent = &parentExpert;
}

iChannelExpert* tOutputDeviceExpert::createChannel(std::u16string_view name,
                                                   const tPhysicalChannelConfigurationItr& connectedTo,
                                                   tStatus2& status) {
    if (!isReady(false, status)) return nullptr;
    iChannelExpert* parentChannel = nullptr;
    guarded(status, [&] {
        const std::u16string& physicalName = connectedTo.getPhysicalChannelConfigurationRef().channels.front();
        const nBoards::tChannel* const physical = findFreeChannel(name, physicalName, status);
        if (parent && status.isNotFatal())
            parentChannel = parent->createChannel(name, connectedTo.getParentPhysicalChannelConfigurationItr(), status);
        loadRetriever(status);
        if (status.isFatal()) return;
        channels.reserve(channels.size() + 1);
        auto channel = _createChannel({*device, *retriever, name, physicalName, physical->index, parentChannel,
                                       channels.empty() ? nullptr : channels.front().get()},
                                      status);
        if (parentChannel && status.isNotFatal()) parentChannel->setChildChannelExpert(channel.get(), status);
        if (status.isNotFatal()) channels.push_back(std::move(channel));
    });
    if (status.isNotFatal()) return channels.back().get();
    tStatus2 dropped; // the caller learns why there is no channel
    if (parentChannel) parent->disableChannel(name, dropped);
    return nullptr;
}

const nBoards::tChannel* tOutputDeviceExpert::findFreeChannel(std::u16string_view name, const std::u16string& physical,
                                                              tStatus2& status) {
    const nBoards::tChannel* const found = findNamedEntryInList(device->board.channels.outputs, physical);
    const auto aboutChannel = [&] { return tReport().add(tReportKey::physicalChannel, physical); };
    if (!found)
        raise(status, kNoSuchPhysicalChannel, aboutDevice(device->guid).add(tReportKey::physicalChannel, physical));
    else if (std::ranges::count(_getChannelIndexes(), found->index) != 0)
        raise(status, kPhysicalChannelUsedTwice,
              aboutChannel().add(tReportKey::taskChannel, name).ofDevice(device->guid));
    else if (device->board.analogOutput->needsConsecutiveChannels && !channels.empty() &&
             found->index != channels.back()->getIndex() + 1)
        raise(status, kChannelsNotConsecutive, aboutChannel().ofDevice(device->guid));
    return found;
}

void tOutputDeviceExpert::loadRetriever(tStatus2& status) {
    if (retriever || status.isFatal()) return;
    auto created = createInstanceOf<iAOCalibrationDataRetriever>(
        device->board.calibration ? nBoards::kOutputRetrieverClass : "nZVQLX100::tDummyAOCalibrationDataRetriever",
        status);
    if (!created) return;
    created->initialize(storeObject, device->board, status);
    created->loadCalibrationData(status);
    if (status.isNotFatal()) retriever = std::move(created);
}

void tOutputDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    const auto found = std::ranges::find_if(
        channels, [&](const auto& channel) { return compareCaseInsensitive(channel->getName(), name) == 0; });
    if (status.isFatal() || found == channels.end()) return;
    guarded(status, [&] { _releaseChannel(**found, status); });
    channels.erase(found);
    if (parent) parent->disableChannel(name, status);
}

std::vector<u32> tOutputDeviceExpert::_getChannelIndexes() const {
    std::vector<u32> indexes;
    for (const auto& channel : channels) indexes.push_back(channel->getIndex());
    return indexes;
}

nZVORB100::tObject* tOutputDeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    using namespace nZVMEL200;
    if (status.isFatal() || !ground) return nullptr;
    if (wanted == &iTerminalProviderExpert::___classID) return static_cast<iTerminalProviderExpert*>(this);
    if (wanted == &iControlProviderExpert::___classID) return static_cast<iControlProviderExpert*>(this);
    if (wanted == &iTimingExpert::___classID) return timing.get();
    if (wanted == &iWaitForNextSampleClockExpert::___classID && waitPrimitive != kNoPrimitive) return &*sampleClockWait;
    return nullptr;
}

nZVMEL200::iAttribute* tOutputDeviceExpert::queryDeviceAttributePtr(u32 id, tStatus2& status) {
    return attributes.getAttribute(id, status);
}

void tOutputDeviceExpert::exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    attributes.exportAttributes(writer, status);
}

bool tOutputDeviceExpert::addTerminals(iItemAdder<nZVMSEL200::tTerminal>& adder, tStatus2& status) {
    if (!stream.addTerminals(adder, status))
        for (const nZVMSEL200::tTerminal& terminal : terminals) adder.add(terminal, status);
    return true;
}

void tOutputDeviceExpert::addCommitControlOperations(tOperations& operations, tStatus2& status) {
    _waitWith(waitPrimitive); // the primitive of a new runtime knows no timeout yet
    addOperations(lists.commit, operations, status);
}

void tOutputDeviceExpert::addStartControlOperations(tOperations& operations, tStatus2& status) {
    addOperations(lists.start, operations, status);
}

void tOutputDeviceExpert::addStopControlOperations(tOperations& operations, tStatus2& status) {
    addOperations(lists.stop, operations, status);
}

void tOutputDeviceExpert::addUncommitControlOperations(tOperations& operations, tStatus2& status) {
    addOperations(lists.uncommit, operations, status);
}

void tOutputDeviceExpert::addOperations(std::span<const tOutputStep> steps, tOperations& operations, tStatus2& status) {
    const auto addListOf = [&](auto& expert, u32 kind) {
        switch (kind) {
        case tControlOperation::kCommit: return expert.addCommitControlOperations(operations, status);
        case tControlOperation::kStart: return expert.addStartControlOperations(operations, status);
        case tControlOperation::kStop: return expert.addStopControlOperations(operations, status);
        default: return expert.addUncommitControlOperations(operations, status);
        }
    };
    if (!isReady(false, status)) return;
    for (const auto& [part, kind, when] : steps) {
        if (when == tOutputStep::withDMA && !plan.usesDMA()) continue;
        if (when == tOutputStep::withInterrupts && !plan.usesInterrupts()) continue;
        switch (part) {
        case tOutputPart::timingExpert: addListOf(*timing, kind); break;
        case tOutputPart::dmaExpert: addListOf(stream, kind); break;
        case tOutputPart::groundRequest: ground->addCommitControlOperation(operations, status); break;
        case tOutputPart::userStream: operations.add({stream.getStreamPrimitiveID(), kind}, status); break;
        case tOutputPart::kernelStream: operations.add({stream.getKernelPrimitiveID(), kind}, status); break;
        default: _addOperation(part, kind, operations, status);
        }
    }
}

}
