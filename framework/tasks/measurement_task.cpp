#include "framework/tasks/measurement_task.h"

#include "framework/experts/control_provider_expert.h"
#include "framework/experts/timing_expert.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/transfer.h"

#include <algorithm>

DEFINE_IDENTITY(nZVMEL200::tMeasurementTask);

namespace nZVMEL200 {
tMeasurementTask::~tMeasurementTask() {
    tStatus2 dropped;
    uncommit(dropped);
    channelsByName.clear(); // else experts would take theirs out one by one
    channels.clear();
    experts.clear();
}

iChannelExpert* tMeasurementTask::addChannel(std::u16string_view physicalChannel, std::u16string_view name,
                                             tStatus2& status) {
    const std::size_t mark = std::min(physicalChannel.find(u'/'), physicalChannel.size());
    const std::u16string_view device = physicalChannel.substr(0, mark);
    physicalChannel.remove_prefix(std::min(mark + 1, physicalChannel.size()));
    return create({std::u16string(name), std::u16string(device), std::u16string(physicalChannel), {}}, {}, status);
}

void tMeasurementTask::createChannel(const tLocalChannelSpecification& channel, std::u16string_view owner,
                                     tStatus2& status) {
    create(channel, owner, status);
}

iChannelExpert* tMeasurementTask::create(const tLocalChannelSpecification& wanted, std::u16string_view owner,
                                         tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (findChannel(wanted.name)) {
        raise(status, kUndefined, tReport().onChannel(wanted.name));
        return nullptr;
    }
    auto& devices = getDevices(wanted.device, status);
    const nZVORB100::tGUID device = devices.getDeviceGuidByDeviceIdentifier(wanted.device, status);
    const tPhysicalChannelInfo* const physical = devices.findPhysicalChannel(device, wanted.physicalChannel, status);
    if (status.isFatal()) return nullptr;
    if (!physical || physical->expertClass.empty()) {
        raise(status, kNoSuchPhysicalChannel, aboutDevice(wanted.device).onChannel(wanted.physicalChannel));
        return nullptr;
    }

    iDeviceExpert* const expert = getExpert(device, physical->expertClass, status);
    if (!expert) return nullptr;
    const tPhysicalChannelConfiguration connection{device, {physical->name}, wanted.device};
    iChannelExpert* const channel =
        expert->createChannel(wanted.name, tPhysicalChannelConfigurationItr({&connection, 1}), status);
    if (status.isFatal()) {
        dropIdleExperts();
        return nullptr;
    }
    channelsByName.emplace(wanted.name, channels.insert(channels.end(), {channel, expert, {owner}}));
    return channel;
}

// A device may have come since the last channel was added.
nZVMHWCF100::tDeviceConfiguration& tMeasurementTask::getDevices(std::u16string_view wanted, tStatus2& status) {
    tStatus2 unknown;
    if (host) host->getDeviceConfiguration().getDeviceGuidByDeviceIdentifier(wanted, unknown);
    if (!host || unknown.isFatal()) host = std::make_unique<tMHWConfiguration>(getHostName(), status);
    return host->getDeviceConfiguration();
}

iDeviceExpert* tMeasurementTask::getExpert(const nZVORB100::tGUID& device, const std::string& className,
                                           tStatus2& status) {
    for (const tExpert& expert : experts)
        if (expert.device == device && expert.className == className) return expert.object.get();
    const auto* configuration = tConfigurationStore::find(getHostName(), status);
    auto expert = createInstanceOf<iDeviceExpert>(className, status);
    if (!expert) return nullptr;
    expert->initialize(*this, {*configuration, device}, status);
    if (status.isFatal()) return nullptr;
    return experts.emplace_back(device, className, std::move(expert)).object.get();
}

void tMeasurementTask::dropIdleExperts() {
    std::erase_if(experts, [&](const tExpert& expert) {
        return std::ranges::none_of(channels,
                                    [&](const tChannel& channel) { return channel.device == expert.object.get(); });
    });
}

void tMeasurementTask::removeChannel(std::u16string_view name, tStatus2& status) { removeOwner(name, {}, status); }

void tMeasurementTask::addOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) {
    if (status.isFatal()) return;
    tChannel* const channel = findChannel(channelName);
    if (!channel) return raise(status, kUndefined, tReport().onChannel(std::u16string(channelName)));
    channel->owners.emplace(owner);
}

void tMeasurementTask::removeOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) {
    if (status.isFatal()) return;
    tChannel* const channel = findChannel(channelName);
    if (!channel) return raise(status, kUndefined, tReport().onChannel(std::u16string(channelName)));
    channel->owners.erase(tCaseInsensitiveBasicString(owner));
    if (!channel->owners.empty()) return;
    if (isRunning) return raise(status, kLocked);
    iDeviceExpert* const device = channel->device;
    const auto last = channelsByName.extract(channelsByName.find(channelName));
    channels.erase(last.mapped()); // first, since its end may take others along
    device->disableChannel(last.key().getText(), status);
    dropIdleExperts();
}

std::vector<std::u16string> tMeasurementTask::getChannelNames() const {
    std::vector<std::u16string> names;
    for (const auto& [name, channel] : channelsByName) names.push_back(name);
    return names;
}

tMeasurementTask::tChannel* tMeasurementTask::findChannel(std::u16string_view name) {
    const auto found = channelsByName.find(name);
    return found == channelsByName.end() ? nullptr : &*found->second;
}

iChannelExpert* tMeasurementTask::getChannelExpert(std::u16string_view channelName, tStatus2& status) {
    const tChannel* const channel = status.isFatal() ? nullptr : findChannel(channelName);
    return channel ? channel->expert : nullptr;
}

iAttribute* tMeasurementTask::getAttribute(u32 id, tStatus2& status) {
    for (const tExpert& expert : experts) {
        auto* const timing = queryInterface<iTimingExpert>(*expert.object, status);
        if (iAttribute* attribute = timing ? timing->getAttribute(id, status) : nullptr) return attribute;
        if (iAttribute* attribute = expert.object->queryDeviceAttributePtr(id, status)) return attribute;
    }
    return nullptr;
}

iAttribute* tMeasurementTask::getAttribute(u32 id, std::u16string_view channelName, tStatus2& status) {
    iChannelExpert* const channel = getChannelExpert(channelName, status);
    return channel ? channel->queryChannelAttributePtr(id, status) : nullptr;
}

void tMeasurementTask::verify(tStatus2& status) {
    host.reset();
    for (const tExpert& expert : experts) expert.object->analyzeChannels(status);
    for (const tExpert& expert : experts) expert.object->analyzeTiming(status);
    for (const tExpert& expert : experts) expert.object->compile(status);
}

void tMeasurementTask::commit(tStatus2& status) {
    if (status.isFatal() || isRunning) return;
    verify(status);
    if (status.isNotFatal() && runtime && committedRevision == _getRevision()) return;
    tStatus2 dropped; // the caller learns how the new commit ends
    uncommit(dropped);
    if (status.isNotFatal()) runtime = tRuntime::create(getHostName(), status);
    if (status.isFatal()) return;
    apply(*runtime, status);
    runtime->reserve(status);
    runtime->commit(status);
    collectOperations(status);
    sequence.run(*runtime, operations.commit, status);
    committedRevision = _getRevision();
    if (status.isFatal()) giveBack();
}

void tMeasurementTask::start(tStatus2& status) {
    if (status.isNotFatal() && isRunning) return raise(status, kWrongState);
    commit(status);
    if (status.isFatal()) return;
    reader.reset();
    sequence.run(*runtime, operations.start, status);
    isRunning = status.isNotFatal();
    lock(isRunning);
    if (!isRunning) giveBack();
}

void tMeasurementTask::stop(tStatus2& status) {
    if (isRunning) sequence.finish(*runtime, operations.stop, status);
    isRunning = false;
    lock(false);
}

void tMeasurementTask::uncommit(tStatus2& status) {
    stop(status);
    if (!runtime) return;
    reader.reset();
    sequence.finish(*runtime, operations.uncommit, status);
    sequence.undo(*runtime, status);
    runtime->uncommit(status);
    runtime->unreserve(status);
    leaveRuntime();
    runtime.reset();
}

// After a failure on the way. The experts' own lists are for tasks that got to the end of it.
void tMeasurementTask::giveBack() {
    operations = {};
    tStatus2 dropped; // the caller learns what failed first
    uncommit(dropped);
}

void tMeasurementTask::collectOperations(tStatus2& status) {
    operations = {};
    for (const tExpert& expert : experts) {
        auto* const provider = queryInterface<iControlProviderExpert>(*expert.object, status);
        if (!provider) continue;
        provider->addCommitControlOperations(operations.commit, status);
        provider->addStartControlOperations(operations.start, status);
        provider->addStopControlOperations(operations.stop, status);
        provider->addUncommitControlOperations(operations.uncommit, status);
    }
}

nZVMSEL200::tTerminal tMeasurementTask::getInputTerminal(tStatus2& status) {
    struct : iItemAdder<nZVMSEL200::tTerminal> {
        void add(const nZVMSEL200::tTerminal& terminal, tStatus2& own) override {
            if (own.isNotFatal()) list.push_back(terminal);
        }
        std::vector<nZVMSEL200::tTerminal> list;
    } terminals;
    for (const tExpert& expert : experts)
        if (auto* provider = queryInterface<iTerminalProviderExpert>(*expert.object, status))
            provider->addTerminals(terminals, status);
    if (status.isFatal()) return {};
    const auto found = std::ranges::find_if(terminals.list, &nZVMSEL200::tTerminal::isInput);
    if (found != terminals.list.end()) return *found;
    raise(status, kNeedsBuffer);
    return {};
}

u32 tMeasurementTask::read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks,
                           tStatus2& status) {
    if (!reader) {
        auto* const stream = getInputStream(status);
        const auto terminal = getInputTerminal(status);
        std::vector<nZVMSEL200::iInputProviderExpert*> inputs;
        for (const tChannel& channel : channels)
            inputs.push_back(
                castTo<nZVMSEL200::iInputProviderExpert>(channel.expert->queryChannelExpertInterfaceChainToParent(
                                                             &nZVMSEL200::iInputProviderExpert::___classID, status),
                                                         status));
        if (status.isFatal()) return 0;
        auto made = std::make_unique<tInputReader>(
            *stream, nZVMSEL200::tRecordLayout{terminal.primitiveID, terminal.rawDataWidth}, std::move(inputs));
        made->update(status);
        if (status.isFatal()) return 0;
        reader = std::move(made);
    }
    return reader->read(scans, timeout, values, callbacks, status);
}

nZVMSRL100::iInputStream* tMeasurementTask::getInputStream(tStatus2& status) {
    if (status.isNotFatal() && !runtime) raise(status, kWrongState);
    const auto terminal = getInputTerminal(status);
    if (status.isFatal()) return nullptr;
    return castTo<nZVMSRL100::iInputStream>(runtime->getStream(terminal.primitiveID, status), status);
}

}
