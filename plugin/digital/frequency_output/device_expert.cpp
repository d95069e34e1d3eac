/*
 * Carries the one frequency output of a board through the life of a task. initialize finds the
 * board and fills the manager, createChannel builds the channel on it, compile settles the channel
 * and then the reference clock, and the four control-operation methods queue their work through
 * addOperations. The manager holds the timing attributes, output route and reference clock that
 * these steps share, so initialize has to come first. A parent expert, when set, gets a channel of
 * its own and answers the interface queries that this expert does not.
 */
#include "plugin/digital/frequency_output/device_expert.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/output.h"
#include "plugin/boards/attributes/fixed_lists.h"
#include "plugin/support/terminal_names.h"

REGISTER_CLASS(nZVQLX100, tTarskFREQOUTDeviceExpert);
REGISTER_CLASS(nZVQLX100, tTarskFREQOUTTimingExpert);

namespace nZVQLX100 {

void tTarskFREQOUTDeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr configuration,
                                           tStatus2& status) {
    guarded(status, [&] {
        const nZVORB100::tGUID device = configuration.getDeviceGUID(status);
        board = findDeviceDescriptor(configuration.getU32Property(tDeviceProperty::kProductNumber, status), status);
        if (board && !board->timebase) raise(status, kUnknownProduct, aboutDevice(device));
        task = castToPrimitiveSettingsManager(&owner, status);
        // The manager needs both the task and the timebase, so a failed lookup or cast has to end
        // the work before either pointer is dereferenced.
        if (status.isFatal()) return;
        manager.initialize(*task, device, *board->timebase, status);
        // The timing expert keeps a pointer into the manager. The manager is declared before it in
        // the class and is therefore destroyed after it.
        timing.setAttributes(manager.timingAttributes);
        if (manager.referenceClock)
            initFreqOutTimingAttributes(manager.timingAttributes, status);
        else
            initializeFrequencyOutputTimingAttributes(manager.timingAttributes, status);
    });
}

iChannelExpert* tTarskFREQOUTDeviceExpert::createChannel(std::u16string_view name,
                                                         const tPhysicalChannelConfigurationItr& connectedTo,
                                                         tStatus2& status) {
    const tPhysicalChannelConfiguration& physical = connectedTo.getPhysicalChannelConfigurationRef();
    iChannelExpert* parentChannel = nullptr;
    guarded(status, [&] {
        // This check comes before the parent is asked, so a refused second channel leaves the
        // first one and the parent's channel as they are.
        if (channel)
            return raise(status, kPhysicalChannelUsedTwice,
                         tReport()
                             .onChannel(channel->getName())
                             .add(tReportKey::connectedChannels, physical.channels)
                             .onChannel(std::u16string(name))
                             .add(tReportKey::connectedChannels, physical.channels));
        if (parent)
            parentChannel = parent->createChannel(name, connectedTo.getParentPhysicalChannelConfigurationItr(), status);
        if (status.isFatal()) return;
        // The new channel stays in a local pointer until the parent's channel has accepted it as a
        // child. If either step fails, it is destroyed and the member stays empty.
        auto created =
            std::make_unique<tTarskFREQOUTChannelExpert>(*task, name, physical, parentChannel, manager, *board, status);
        if (parentChannel && status.isNotFatal()) parentChannel->setChildChannelExpert(created.get(), status);
        if (status.isNotFatal()) channel = std::move(created);
    });
    if (status.isNotFatal()) return channel.get();
    // Takes back the parent's channel after a failure. The call gets a status of its own, because
    // an implementation like the one below does nothing when it is handed a fatal status.
    if (parentChannel) always(status, [&](tStatus2& own) { parent->disableChannel(name, own); });
    return nullptr;
}

void tTarskFREQOUTDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    if (status.isFatal()) return;
    // There is at most one channel, so the name is not compared here; it only matters to the
    // parent.
    channel.reset();
    if (parent) parent->disableChannel(name, status);
}

void tTarskFREQOUTDeviceExpert::compile(tStatus2& status) {
    guarded(status, [&] {
        if (!channel) return raise(status, kNullPointer);
        channel->compile(status);
        if (!manager.referenceClock) return;
        // The clock has to be resolved before its source route is asked for the terminal that the
        // export passes on.
        manager.referenceClock->resolve(status);
        manager.referenceClockExport->setDestinationTerminal(
            nTerminals::k10MHzRefClock, tSignalModifiers::kNone,
            manager.referenceClock->getSourceRoute().getExternalTerminal(status), status);
    });
}

nZVORB100::tObject* tTarskFREQOUTDeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (wanted == &iControlProviderExpert::___classID) return static_cast<iControlProviderExpert*>(this);
    if (wanted == &nZVMEL200::iTimingExpert::___classID) return &timing;
    return parent ? parent->queryExpertInterface(wanted, status) : nullptr;
}

std::array<tRouteExpert*, 3> tTarskFREQOUTDeviceExpert::getReferenceClockRoutes() {
    if (!manager.referenceClock) return {};
    return {&manager.referenceClock->getRateRoute(), &manager.referenceClock->getSourceRoute(),
            &*manager.referenceClockExport};
}

void tTarskFREQOUTDeviceExpert::addOperations(u32 kind, tOperations& operations, tStatus2& status) {
    guarded(status, [&] {
        if (!channel) return raise(status, kNullPointer);
        if (kind == tControlOperation::kCommit) {
            collectCommitOperations(getReferenceClockRoutes(), operations, status);
            manager.outputRoute->addCommitControlOperation(operations, status);
        }
        if (kind == tControlOperation::kUncommit) manager.outputRoute->addUncommitControlOperation(operations, status);
        // The order depends on the kind. Commit adds the clock routes, the output route and then
        // the channel; uncommit adds the output route, the channel and the clock routes last.
        // Start and stop add the channel's operation alone.
        operations.add({channel->getPrimitiveID(), kind}, status);
        if (kind == tControlOperation::kUncommit)
            collectUncommitOperations(getReferenceClockRoutes(), operations, status);
        channel->_addChannelNameToStatus(status);
    });
}

void tTarskFREQOUTDeviceExpert::addCommitControlOperations(tOperations& operations, tStatus2& status) {
    addOperations(tControlOperation::kCommit, operations, status);
}

void tTarskFREQOUTDeviceExpert::addStartControlOperations(tOperations& operations, tStatus2& status) {
    addOperations(tControlOperation::kStart, operations, status);
}

void tTarskFREQOUTDeviceExpert::addStopControlOperations(tOperations& operations, tStatus2& status) {
    addOperations(tControlOperation::kStop, operations, status);
}

void tTarskFREQOUTDeviceExpert::addUncommitControlOperations(tOperations& operations, tStatus2& status) {
    addOperations(tControlOperation::kUncommit, operations, status);
}

}
