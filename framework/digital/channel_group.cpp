/*
 * Passes the steps of a compile on to the channels of a task and settles the one direction they
 * share. The group holds only pointers to the capabilities, the channel list and the tree, so a
 * channel added or disabled between two compiles counts in the next one. What isOutput reports is
 * set by compile.
 */
#include "framework/digital/channel_group.h"

#include "framework/status/catalogue/channels.h"

namespace nZVCDX100 {

void tChannelGroup::initialize(const tDigDeviceCapabilities& device, const tDigChannelExperts& experts,
                               tLineTree& lines, tStatus2&) {
    capabilities = &device;
    channels = &experts;
    tree = &lines;
}

void tChannelGroup::compile(tStatus2& status) {
    direction = channels->empty() ? tDigDirection::input : channels->front()->getChannelType(status);
    // Directions are compared before the first channel is compiled, so a mixed group raises its
    // error with no channel compiled.
    for (const auto& channel : *channels)
        if (channel->getChannelType(status) != direction)
            return raise(status, kChannelsDiffer,
                         about(kChannelType).ofDevice(capabilities->getGUID()).onChannel(channel->getName()));
    for (const auto& channel : *channels) channel->compile(status);
}

void tChannelGroup::setCoercedAndMarkVerified(tStatus2& status) {
    for (const auto& channel : *channels) channel->setCoercedAndMarkVerified(status);
}

void tChannelGroup::setInputStreamID(u32 primitive, tStatus2& status) {
    if (status.isFatal()) return;
    for (const auto& channel : *channels) channel->setInputStreamID(primitive);
}

void tChannelGroup::setOutputStreamID(u32 primitive, tStatus2& status) {
    if (status.isFatal()) return;
    for (const auto& channel : *channels) channel->setOutputStreamID(primitive);
}

}
