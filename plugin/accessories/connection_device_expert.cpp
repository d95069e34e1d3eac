/*
 * Takes the board's descriptor from the parent expert and gives each channel an expert that tells
 * where its wires go. The parent has to be set first, since the lookup of the accessory and
 * getCaps both use that descriptor. Other experts can get at the board through
 * queryExpertInterface.
 */
#include "plugin/accessories/connection_device_expert.h"

#include "plugin/accessories/connection_channel_expert.h"

REGISTER_CLASS(nZVQLX100, tConnectionDeviceExpert);

namespace nZVQLX100 {

void tConnectionDeviceExpert::setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) {
    tAccessoryDeviceExpert::setParentExpert(parentExpert, status);
    // Only the address of the parent's descriptor is kept, so the descriptor must live as long as
    // this expert uses it.
    if (const auto* provider = nZVMEL200::queryInterface<iCapsProvider>(parentExpert, status))
        board = &provider->getCaps();
    else
        raise(status, kNullPointer);
}

nZVORB100::tObject* tConnectionDeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    // getCaps dereferences the board, so the interface is withheld until there is one.
    if (status.isFatal() || !board || wanted != &iCapsProvider::___classID) return nullptr;
    return static_cast<iCapsProvider*>(this);
}

std::unique_ptr<tAccessoryChannelExpert> tConnectionDeviceExpert::_wrapChannel(std::u16string_view name,
                                                                               iChannelExpert& parentChannel,
                                                                               const tPhysicalChannelConfiguration&,
                                                                               tStatus2& status) {
    const u32 productID = device.getU32Property(tDeviceProperty::kProductNumber, status);
    return std::make_unique<tConnectionChannelExpert>(*task, parentChannel, name,
                                                      findAccessoryDescription(productID, board), status);
}

}
