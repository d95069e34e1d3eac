/*
 * Learns, when it is bound to a connection, which board and accessory are at its ends and which
 * channel measures the sensor, then hands this to an expert for each channel it wraps, so
 * initialize has to succeed before _wrapChannel is called.
 */
#include "plugin/accessories/cjc_device_expert.h"

#include "plugin/accessories/cjc_channel_expert.h"

REGISTER_CLASS(nZVQLX100, tCJCAccessoryDeviceExpert);

namespace nZVQLX100 {

void tCJCAccessoryDeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr connection,
                                           tStatus2& status) {
    tAccessoryDeviceExpert::initialize(owner, connection, status);
    guarded(status, [&] {
        const auto getProduct = [&](u32 end) {
            return connection.getObjectProperty(end, status).getU32Property(tDeviceProperty::kProductNumber, status);
        };
        board = findDeviceDescriptor(getProduct(tConnectionProperty::kBoard), status);
        const u32 connector = connection.getU32Property(tConnectionProperty::kConnectorNumber, status);
        productID = getProduct(tConnectionProperty::kAccessory);
        // The board is dereferenced here, so this waits until the lookups above are known not to
        // have failed.
        if (status.isNotFatal()) cjcChannel = getCJCChannelName(productID, connector, *board);
    });
}

std::unique_ptr<tAccessoryChannelExpert>
tCJCAccessoryDeviceExpert::_wrapChannel(std::u16string_view name, iChannelExpert& parentChannel,
                                        const tPhysicalChannelConfiguration& physical, tStatus2& status) {
    // The first physical channel alone selects the entry; at() throws when the configuration has
    // none.
    const tCJCChannelEntry* const entry = findCJCChannelEntry(productID, physical.channels.at(0), *board);
    return std::make_unique<tCJCAccessoryChannelExpert>(*task, parentChannel, name, entry, cjcChannel, status);
}

}
