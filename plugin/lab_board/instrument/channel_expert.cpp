#include "plugin/lab_board/instrument/channel_expert.h"

namespace nZVQLX100 {

void tInstrumentChannelExpert::initializeChannel(const tInstrumentDevice& boundDevice, std::u16string_view name,
                                                 const tPhysicalChannelConfiguration& physical,
                                                 iChannelExpert* parentExpert, tStatus2& status) {
    if (status.isFatal()) return;
    initialize(name, *boundDevice.task, parentExpert, status);
    device = &boundDevice;
    physicalName = physical.channels.front();
    physicalChannel.setOwner(task);
    fullName = device->name + u'/' + physicalName.getText();
    physicalChannel.setDefaultValue(fullName, status);
    _setUp(status);
    onlyThisChannel = oneOf(std::u16string_view(fullName));
    physicalChannel.setRange(&onlyThisChannel);
}

nZVMEL200::iAttribute* tInstrumentChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    auto* const own = id == kPhysicalChannel ? &physicalChannel : attributes.getAttribute(id, status);
    return own || !parent ? own : parent->queryChannelAttributePtr(id, status);
}

void tInstrumentChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    attributes.exportAttributes(writer, status);
}

}
