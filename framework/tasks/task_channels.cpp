#include "framework/tasks/task_channels.h"

#include "framework/attributes/catalogue/channel.h"
#include "framework/experts/sensor_channel_expert.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/channels.h"

#include <algorithm>
#include <ranges>

namespace nZVMEL200 {
namespace {

constexpr std::u16string_view
    kNoTaskForCounters =
        u"No task serves counters; a task takes analog and digital channels, the frequency output and instruments",
    kNameIsTaken = u"The task has a channel of this name already";

// "port0/line0:3" is served like its first line. Empty when the name is no range of lines.
std::optional<tPhysicalChannelInfo> findLineRange(nZVMHWCF100::tDeviceConfiguration& devices,
                                                  const nZVORB100::tGUID& device, const std::u16string& name) {
    tStatus2 noRange;
    const auto lines = devices.expandPortPhysicalChannel(device, name, noRange);
    if (noRange.isFatal()) return {};
    tPhysicalChannelInfo range = *devices.findPhysicalChannel(device, lines.front(), noRange);
    range.name = name;
    return range;
}

}

iChannelExpert* tTaskChannels::add(const tLocalChannelSpecification& wanted, std::u16string_view owner,
                                   tStatus2& status) {
    if (task.isLocked(status)) {
        raise(status, kLocked, tReport().onChannel(wanted.name));
        return nullptr;
    }
    if (find(wanted.name)) {
        raise(status, kUndefined, because(kNameIsTaken).onChannel(wanted.name));
        return nullptr;
    }
    auto& devices = getDevices(wanted.device, status);
    const nZVORB100::tGUID device = devices.getDeviceGuidByDeviceIdentifier(wanted.device, status);
    const tPhysicalChannelInfo* physical = devices.findPhysicalChannel(device, wanted.physicalChannel, status);
    if (status.isFatal()) return nullptr;
    const auto range = physical ? std::nullopt : findLineRange(devices, device, wanted.physicalChannel);
    if (range) physical = &*range;
    if (!physical || physical->expertClass.empty()) {
        tReport report = physical ? because(kNoTaskForCounters) : tReport();
        raise(status, kNoSuchPhysicalChannel, report.ofDevice(wanted.device).onChannel(wanted.physicalChannel));
        return nullptr;
    }

    if (!experts.empty() && experts.front().device != device) {
        const std::u16string other = devices.getDeviceIdentifier(experts.front().device, status);
        raise(status, kChannelsDiffer, about(kPhysicalChannel).ofDevice(other).ofDevice(wanted.device));
        return nullptr;
    }

    const auto chain = devices.getExpertChain(device, *physical, status);
    if (status.isFatal()) return nullptr;

    // The entries are allocated first, so that nothing can fail once the expert has the channel.
    std::vector<tPhysicalChannelConfiguration> path; // from the last expert to the board
    path.reserve(chain.size());
    for (const auto& link : chain | std::views::reverse) path.push_back({link.device, link.channels});
    path.back().endpointDevice = wanted.device;
    tChannels entry{{nullptr, nullptr, {owner}}};
    tNames name{{wanted.name, entry.begin()}};
    tChannel& channel = entry.front();
    channel.device = guarded(status, [&] {
        tExpert* last = nullptr;
        for (const auto& link : chain) last = getExpert(link, last, status);
        return last;
    });
    if (channel.device) ++channel.device->users; // from now on, since the expert may add and remove other channels
    channel.expert = guarded(status, [&] {
        return channel.device->object->createChannel(wanted.name, tPhysicalChannelConfigurationItr(path), status);
    });
    if (channel.expert) complete(channel, wanted.name, status);
    if (status.isFatal()) {
        if (channel.device) --channel.device->users;
        dropIdleExperts();
        return nullptr;
    }
    channels.splice(channels.end(), entry);
    names.merge(name);
    return channel.expert;
}

// The task changes only now that the device expert has accepted the channel. After a failure the expert loses it again.
void tTaskChannels::complete(tChannel& channel, std::u16string_view name, tStatus2& status) {
    if (status.isFatal()) return;
    invalidateTask(status);
    guarded(status, [&] { channel.sensor = tSensorChannelExpert::createFor(*channel.expert, task, status); });
    if (channel.sensor) channel.expert = channel.sensor.get();
    if (status.isFatal()) always(status, [&](tStatus2& own) { channel.device->object->disableChannel(name, own); });
}

// A device may have come since the last channel was added.
nZVMHWCF100::tDeviceConfiguration& tTaskChannels::getDevices(std::u16string_view wanted, tStatus2& status) {
    tStatus2 unknown;
    if (host) host->getDeviceConfiguration().getDeviceGuidByDeviceIdentifier(wanted, unknown);
    if (!host || unknown.isFatal()) host = std::make_unique<tMHWConfiguration>(task.getHostName(), status);
    return host->getDeviceConfiguration();
}

tTaskChannels::tExpert* tTaskChannels::getExpert(const nZVMHWCF100::tExpertChainEntry& wanted, tExpert* parent,
                                                 tStatus2& status) {
    if (status.isFatal()) return nullptr;
    for (tExpert& known : experts)
        if (known.device == wanted.device && known.className == wanted.expertClass && known.parent == parent)
            return &known;
    const auto* configuration = tConfigurationStore::find(task.getHostName(), status);
    auto object = createInstanceOf<iDeviceExpert>(wanted.expertClass, status);
    if (!object) return nullptr;
    object->initialize(task, {*configuration, wanted.device}, status);
    if (status.isFatal()) return nullptr;
    tExpert& expert = experts.emplace_back(wanted.device, wanted.expertClass, std::move(object), parent);
    if (!parent) return &expert;
    ++parent->users;
    expert.object->setParentExpert(*parent->object, status);
    parent->object->addChildExpert(*expert.object, status);
    return &expert;
}

// From the back, so that a parent goes after its last child.
void tTaskChannels::dropIdleExperts() {
    for (auto expert = experts.end(); expert != experts.begin();) {
        if ((--expert)->users != 0) continue;
        if (tExpert* const parent = expert->parent) {
            parent->object->removeChildExpert(*expert->object);
            --parent->users;
        }
        expert = experts.erase(expert);
    }
}

void tTaskChannels::addOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) {
    if (status.isFatal()) return;
    tChannel* const channel = find(channelName);
    if (!channel) return raise(status, kUndefined, tReport().onChannel(std::u16string(channelName)));
    channel->owners.emplace(owner);
}

void tTaskChannels::removeOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) {
    if (status.isFatal()) return;
    tChannel* const channel = find(channelName);
    if (!channel) return raise(status, kUndefined, tReport().onChannel(std::u16string(channelName)));
    const tCaseInsensitiveBasicString leaving(owner);
    if (channel->owners.size() > channel->owners.count(leaving)) {
        channel->owners.erase(leaving);
        return;
    }
    if (task.isLocked(status)) return raise(status, kLocked, tReport().onChannel(std::u16string(channelName)));
    invalidateTask(status);
    if (status.isFatal()) return;
    tExpert& device = *channel->device;
    const auto last = names.extract(names.find(channelName));
    channels.erase(last.mapped()); // first, since its end may take others along
    guarded(status, [&] { device.object->disableChannel(last.key().getText(), status); });
    --device.users; // only now: the expert has to outlive the removal of those others
    dropIdleExperts();
}

tTaskChannels::tChannel* tTaskChannels::find(std::u16string_view name) {
    const auto found = names.find(name);
    return found == names.end() ? nullptr : &*found->second;
}

std::optional<std::size_t> tTaskChannels::findColumn(std::u16string_view name) const {
    const auto found = names.find(name);
    if (found == names.end()) return {};
    return static_cast<std::size_t>(std::distance(channels.begin(), tChannels::const_iterator(found->second)));
}

void tTaskChannels::clear() {
    names.clear(); // else experts would take theirs out one by one
    channels.clear();
    while (!experts.empty()) experts.pop_back();
}

std::u16string tTaskChannels::getName(const tChannel& channel) const {
    return std::ranges::find_if(names, [&](const auto& named) { return &*named.second == &channel; })->first;
}

}
