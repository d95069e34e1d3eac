/*
 * Owns the parts of a digital task on one device and drives them. createChannel turns a physical
 * channel name into lines and a channel; compile settles the channels through the group and then
 * lets the immediate builder and the stream builder work from the line tree. The control provider
 * is refilled in each compile. Interface queries that the expert does not answer itself, and all
 * queries for device attributes, go to the parent expert if there is one.
 */
#include "framework/digital/device_expert.h"

#include "framework/digital/on_demand_stream_builder.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/output.h"

namespace nZVCDX100 {

std::unique_ptr<tDigDeviceCapabilities> tDigDeviceExpert::_createDeviceCapabilities() {
    return std::make_unique<tDigDeviceCapabilities>();
}
std::unique_ptr<tImmedDigSettingsBuilder> tDigDeviceExpert::_createImmedSettingsBuilder() {
    return std::make_unique<tImmedDigSettingsBuilder>();
}
tOwned<iDigStreamBuilder> tDigDeviceExpert::_createStreamBuilder() {
    return tOwned<iDigStreamBuilder>(new tOnDemandStreamBuilder);
}
tOwned<tDigChannelExpert> tDigDeviceExpert::_createChannelExpert(tStatus2&) {
    return tOwned<tDigChannelExpert>(new tDigChannelExpert);
}
std::unique_ptr<tLineTree> tDigDeviceExpert::_createLineTree() { return std::make_unique<tLineTree>(); }
std::unique_ptr<tChannelGroup> tDigDeviceExpert::_createChannelGroup() { return std::make_unique<tChannelGroup>(); }

void tDigDeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) {
    guarded(status, [&] {
        task = castTo<iPrimitiveSettingsManager>(&owner, status);
        if (!task) return;
        capabilities = _createDeviceCapabilities();
        capabilities->initialize(task->getHostName(), device, status);
        if (status.isFatal()) return;
        tree = _createLineTree();
        tree->initialize();
        group = _createChannelGroup();
        group->initialize(*capabilities, channels, *tree, status);
        // _getBuilderContext dereferences the capabilities, the tree and the group, so all three
        // must have been made by now.
        immediateBuilder = _createImmedSettingsBuilder();
        immediateBuilder->initialize(_getBuilderContext(), nZVCDR110::kImmedDigPrimName);
        auto builder = _createStreamBuilder();
        builder->initialize(_getBuilderContext(), status);
        // The member is set only after the builder's own initialization has succeeded, because
        // createChannel and _beginCompile take a non-null pointer as the sign that the expert is
        // ready.
        if (status.isNotFatal()) streamBuilder = std::move(builder);
    });
}

nZVMEL200::iChannelExpert* tDigDeviceExpert::createChannel(std::u16string_view name,
                                                           const tPhysicalChannelConfigurationItr& connectedTo,
                                                           tStatus2& status) {
    nZVMEL200::iChannelExpert* parentChannel = nullptr;
    guarded(status, [&] {
        if (!streamBuilder) return raise(status, kNullPointer);
        const std::u16string& physical = connectedTo.getPhysicalChannelConfigurationRef().channels.front();
        const auto lines = capabilities->expand(physical, status);
        // This must come before the channel is initialized: each tDigLineInfo puts its line into
        // the tree, after which the channel's own lines would count as taken.
        checkFree(lines, name, status);
        if (parent && status.isNotFatal())
            parentChannel = parent->createChannel(name, connectedTo.getParentPhysicalChannelConfigurationItr(), status);
        auto channel = status.isFatal() ? nullptr : _createChannelExpert(status);
        if (!channel) return;
        channel->initialize({*task, *capabilities, *tree, parentChannel, name, physical, lines}, status);
        if (parentChannel && status.isNotFatal()) parentChannel->setChildChannelExpert(channel.get(), status);
        if (status.isNotFatal()) channels.push_back(std::move(channel));
    });
    if (status.isNotFatal()) return channels.back().get();
    // The parent's channel was made before the failure and has to go again. It gets a status of
    // its own, since a disableChannel such as the one below does nothing when the status is
    // already fatal.
    if (parentChannel) always(status, [&](tStatus2& own) { parent->disableChannel(name, own); });
    return nullptr;
}

void tDigDeviceExpert::checkFree(std::span<const tLineCaps* const> lines, std::u16string_view name,
                                 tStatus2& status) const {
    for (const tLineCaps* line : lines) {
        if (!tree->find(line->port, line->line)) continue;
        const auto& user = *std::ranges::find_if(channels, [&](const auto& known) { return known->hasLine(*line); });
        return raise(status, kPhysicalChannelUsedTwice,
                     tReport()
                         .add(tReportKey::physicalChannel, line->name)
                         .onChannel(user->getName())
                         .onChannel(std::u16string(name)));
    }
}

void tDigDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    if (status.isFatal()) return;
    // The channel goes before the parent's channel, to which it holds a pointer. Its tDigLineInfo
    // objects take their nodes out of the tree when they are destroyed, which frees the lines for
    // another channel.
    std::erase_if(channels, [&](const auto& channel) { return channel->getName() == name; });
    if (parent) parent->disableChannel(name, status);
}

nZVORB100::tObject* tDigDeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (wanted == &iControlProviderExpert::___classID) return &controlProvider;
    if (wanted == &iTerminalProviderExpert::___classID) return streamBuilder.get();
    return parent ? parent->queryExpertInterface(wanted, status) : nullptr;
}

iAttribute* tDigDeviceExpert::queryDeviceAttributePtr(u32 id, tStatus2& status) {
    return parent && status.isNotFatal() ? parent->queryDeviceAttributePtr(id, status) : nullptr;
}

void tDigDeviceExpert::compile(tStatus2& status) {
    guarded(status, [&] {
        _beginCompile(status);
        if (status.isNotFatal()) group->compile(status);
        _compileBuilders(status);
    });
}

void tDigDeviceExpert::_beginCompile(tStatus2& status) {
    if (!streamBuilder || channels.empty()) return raise(status, kNullPointer);
    // The builders are told first, while the nodes still exist, because removeSubdevice reads the
    // port number from the node. On an error the nodes stay in the tree.
    for (const tSubdeviceNode* unused : tree->getUnusedSubdevices()) {
        immediateBuilder->removeSubdevice(*unused, status);
        streamBuilder->removeSubdevice(*unused, status);
    }
    if (status.isFatal()) return;
    tree->removeUnusedSubdevices();
    // The immediate builder adds itself again in each compile; without the reset its operations
    // would be added twice.
    controlProvider.reset();
}

void tDigDeviceExpert::_compileBuilders(tStatus2& status) {
    if (status.isFatal()) return;
    group->setCoercedAndMarkVerified(status);
    // The immediate builder goes first: it gives each subdevice its primitive ID and registers
    // ahead of whatever registers later, so its primitives are committed first and uncommitted
    // last.
    immediateBuilder->compile(status);
    streamBuilder->compile(status);
}

}
