#include "plugin/lab_board/instrument/device_expert.h"

#include "framework/experts/supported_sync_strategies.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/channels.h"
#include "framework/streaming/terminal.h"
#include "plugin/experts/routes/route_specifier_strategy.h"

namespace nZVQLX100 {
namespace {

constexpr tRange<i32> kOnDemandOnly = oneOf(i32(tSampleTimingType::onDemand));

// For each step, in their order; 0 is none.
constexpr u32 kOperationKinds[][2]{{tControlOperation::kCommit},
                                   {tControlOperation::kPrepareStart, tControlOperation::kStart},
                                   {tControlOperation::kStop, tControlOperation::kFinishStop},
                                   {tControlOperation::kUncommit}};

}

void tInstrumentDeviceExpert::initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr object, tStatus2& status) {
    guarded(status, [&] {
        configuration = object;
        device.task = &task;
        device.board = findDeviceDescriptor(object.getU32Property(tDeviceProperty::kProductNumber, status), status);
        device.guid = object.getDeviceGUID(status);
        device.isWithoutHardware = object.getU32Property(tDeviceProperty::kIsWithoutHardware, status) != 0;
        if (status.isNotFatal() && !device.board->isLabBoard())
            raise(status, kUnknownProduct, aboutDevice(device.guid));
        const auto* manager = castToPrimitiveSettingsManager(&task, status);
        const auto* store = manager ? tConfigurationStore::find(manager->getHostName(), status) : nullptr;
        if (!store) return;
        device.name = store->getDeviceName(device.guid, status);

        timingType.setOwner(&task);
        timingType.setDefaultValue(tSampleTimingType::onDemand, status);
        timingType.setRange(&kOnDemandOnly);
        if (status.isNotFatal()) _setUp(status);
    });
}

void tInstrumentDeviceExpert::_loadConstants(std::string_view retrieverClass, tStatus2& status) {
    if (!device.retriever) device.retriever = createInstanceOf<iCalibrationDataRetriever>(retrieverClass, status);
    if (status.isFatal()) return;
    device.retriever->initialize(configuration, *device.board, status);
    device.retriever->loadCalibrationData(status);
}

iChannelExpert* tInstrumentDeviceExpert::createChannel(std::u16string_view name,
                                                       const tPhysicalChannelConfigurationItr& connectedTo,
                                                       tStatus2& status) {
    const tPhysicalChannelConfiguration& physical = connectedTo.getPhysicalChannelConfigurationRef();
    iChannelExpert* parentChannel = nullptr;
    guarded(status, [&] {
        auto channel = _makeChannel(name, physical, status);
        if (parent && status.isNotFatal())
            parentChannel = parent->createChannel(name, connectedTo.getParentPhysicalChannelConfigurationItr(), status);
        if (status.isFatal()) return;
        channel->initializeChannel(device, name, physical, parentChannel, status);
        if (status.isNotFatal()) channels.push_back(std::move(channel));
    });
    if (status.isNotFatal()) return channels.back().get();
    if (parentChannel) always(status, [&](tStatus2& own) { parent->disableChannel(name, own); });
    return nullptr;
}

void tInstrumentDeviceExpert::_refuseSecondChannel(std::u16string_view name,
                                                   const tPhysicalChannelConfiguration& physical,
                                                   tStatus2& status) const {
    if (channels.empty()) return;
    raise(status, kInputUsedTwice,
          tReport()
              .onChannel(channels.front()->getName())
              .add(tReportKey::requestedChannelName, name)
              .add(tReportKey::connectedChannels, physical.channels.front())
              .ofDevice(device.guid));
}

void tInstrumentDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    const auto found = std::ranges::find_if(channels, [&](const auto& channel) { return channel->getName() == name; });
    if (status.isFatal() || found == channels.end()) return;
    channels.erase(found);
    if (parent) parent->disableChannel(name, status);
}

void tInstrumentDeviceExpert::analyzeChannels(tStatus2& status) {
    for (const auto& channel : channels)
        if (status.isNotFatal()) channel->analyzeChannel(status);
}

nZVORB100::tObject* tInstrumentDeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    const bool isOffered =
        wanted == &iControlProviderExpert::___classID || wanted == &nZVMEL200::iTimingExpert::___classID ||
        wanted == &iTerminalProviderExpert::___classID || wanted == &nZVMEL200::iSupportedSyncStrategies::___classID;
    return status.isNotFatal() && isOffered && ___CPPKRLDynamicCast(wanted) ? this : nullptr;
}

nZVMEL200::iAttribute* tInstrumentDeviceExpert::getAttribute(u32 id, tStatus2& status) {
    return status.isNotFatal() && id == kTimingType ? &timingType : nullptr;
}

void tInstrumentDeviceExpert::exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    timingType.exportUserDesiredValue(writer, status);
}

void tInstrumentDeviceExpert::_addOperationsOf(u32 primitiveID, tStep step, tOperations& operations, tStatus2& status) {
    for (const u32 kind : kOperationKinds[static_cast<std::size_t>(step)])
        if (kind != 0) operations.add({primitiveID, kind}, status);
}

}
