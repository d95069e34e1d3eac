#include "plugin/module/identity_check.h"

#include "framework/status/catalogue/devices.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/hardware/eeprom/runtime_manager.h"
#include "plugin/module/child_devices/remote_disabler.h"
#include "plugin/module/driver_settings.h"

namespace nZVQLR100 {
namespace {

struct tIdentity {
    u16 product = 0;
    std::u16string maker;
};

tIdentity readIdentity(const tDriverProxy& device, tStatus2& status) {
    tQIOEEPROMRuntimeManager storage;
    storage.initialize(device, status);
    const auto session = openStorage(storage, status);
    // never committed: reading has to show what the EEPROM holds, not what is staged
    storage.writeWord(nEEPROMRequest::kStage, tEEPROMLayout::kProductAddress, 0, status);
    if (status.isFatal()) return {};
    const auto disabler = createChildDeviceDisabler(device);
    const auto children = disableChildren(*disabler, status);
    const auto hold = holdDevice(device, status);
    const auto access = accessEEPROM(device, status);
    const auto reading = accessStorage(storage, tAccess::reading, status);

    tIdentity identity;
    identity.product = storage.readWord(nEEPROMRequest::kRead, tEEPROMLayout::kProductAddress, status);
    identity.maker = storage.readStringItem(kVendorText, kLongestText, status);
    return identity;
}

// A tag that is not set matches nothing.
bool isMaker(const std::u16string& text) {
    for (const auto getTag : {getMakerTag, getShortMakerTag}) {
        tStatus2 unset;
        const std::u16string tag = getTag(unset);
        if (unset.isNotFatal() && text == tag) return true;
    }
    return false;
}

}

void checkDeviceIdentity(const tDriverProxy& device, const tDeviceDescriptor& board, tStatus2& status) {
    if (board.bus == nBoards::tBus::usb)
        return device.control(nDriverRequest::kCheckIdentity, nullptr, nullptr, status);
    const tIdentity identity = readIdentity(device, status);
    if (status.isNotFatal() && identity.product != static_cast<u16>(board.productID) && !isMaker(identity.maker))
        raise(status, kIdentityMismatch);
}

}
