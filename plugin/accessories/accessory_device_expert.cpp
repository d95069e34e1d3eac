#include "plugin/accessories/accessory_device_expert.h"

#include "framework/status/always.h"

#include <algorithm>

namespace nZVQLX100 {

void tAccessoryDeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr configuration,
                                        tStatus2& status) {
    if (status.isFatal()) return;
    task = &owner;
    device = configuration;
}

void tAccessoryDeviceExpert::setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) {
    if (status.isNotFatal()) parent = &parentExpert;
}

iChannelExpert* tAccessoryDeviceExpert::createChannel(std::u16string_view name,
                                                      const tPhysicalChannelConfigurationItr& connectedTo,
                                                      tStatus2& status) {
    if (!parent || !board) raise(status, kNullPointer);
    iChannelExpert* const parentChannel = guarded(status, [&] {
        return parent->createChannel(name, connectedTo.getParentPhysicalChannelConfigurationItr(), status);
    });
    if (status.isFatal()) return nullptr;
    guarded(status, [&] {
        auto channel = _wrapChannel(name, *parentChannel, connectedTo.getPhysicalChannelConfigurationRef(), status);
        if (status.isNotFatal()) parentChannel->setChildChannelExpert(channel.get(), status);
        if (status.isNotFatal()) channels.push_back(std::move(channel));
    });
    if (status.isNotFatal()) return channels.back().get();
    always(status, [&](tStatus2& own) { parent->disableChannel(name, own); });
    return nullptr;
}

// The parent's channel may take others along, so the own one is looked for afterwards.
void tAccessoryDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    if (parent) parent->disableChannel(name, status);
    if (status.isFatal()) return;
    const auto own = std::ranges::find_if(channels, [&](const auto& channel) { return channel->getName() == name; });
    if (own != channels.end()) channels.erase(own);
}

void tAccessoryDeviceExpert::exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    if (parent) parent->exportDeviceAttributes(writer, status);
}

void tAccessoryDeviceExpert::compile(tStatus2& status) {
    for (const auto& channel : channels) guarded(status, [&] { channel->compile(status); });
}

nZVMEL200::iAttribute* tAccessoryDeviceExpert::queryDeviceAttributePtr(u32 id, tStatus2& status) {
    return parent ? parent->queryDeviceAttributePtr(id, status) : nullptr;
}

}
