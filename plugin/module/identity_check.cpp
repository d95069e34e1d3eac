#include "plugin/module/identity_check.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/devices.h"
#include "plugin/hardware/eeprom/runtime_manager.h"
#include "plugin/module/driver_settings.h"

namespace nZVQLR100 {
namespace {

struct tIdentity {
    u16 product = 0;
    std::u16string maker;
};

tIdentity readIdentity(const tDriverProxy& device, tStatus2& status) {
    const auto send = [&device](u32 request) {
        return [&device, request](tStatus2& own) { device.control(request, nullptr, nullptr, own); };
    };
    tQIOEEPROMRuntimeManager storage;
    storage.initialize(device, status);
    const tHold session(
        status, [&](tStatus2& own) { storage.open(own); }, [&](tStatus2& own) { storage.close(own); });
    // never committed: reading has to show what the EEPROM holds, not what is staged
    storage.writeWord(nEEPROMRequest::kStage, tEEPROMLayout::kProductAddress, 0, status);
    const tHold hold(status, send(nDriverRequest::kBeginHold), send(nDriverRequest::kEndHold));
    const tHold access(status, send(nDriverRequest::kBeginEEPROMAccess), send(nDriverRequest::kEndEEPROMAccess));
    const tHold reading(
        status, [&](tStatus2& own) { storage.beginReadAccess(own); }, [&](tStatus2& own) { storage.endAccess(own); });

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
