#include "simulation/board.h"

#include "framework/devices/driver_requests.h"
#include "framework/runtime/usb4471_driver_client.h"
#include "simulation/eeprom/factory_image.h"

namespace nSimulation {

u64 digestOf(std::span<const u8> bytes) {
    u64 digest = 0xCBF29CE484222325;
    for (const u8 byte : bytes) digest = (digest ^ byte) * 0x100000001B3;
    return digest;
}

tBoard::tBoard(const tGUID& identity, tBoardOptions wanted, tScheduler& computer)
    : eeprom(wanted.blankEEPROM ? makeBlankImage(wanted.productID) : makeFactoryImage(wanted.productID)),
      digitizerEEPROM(tDigitizerEEPROM::make(wanted.productID, wanted.blankEEPROM)), terminals(computer),
      guid(identity), options(std::move(wanted)), answers{{nDriverRequest::kGetProductID, options.productID},
                                                          {nDriverRequest::kIsWithoutHardware, options.withoutHardware},
                                                          {nDriverRequest::kGetDeviceID, 0xFFFFFFFF},
                                                          {nDriverRequest::kDownloadImage, 0},
                                                          {nDriverRequest::kGetDeviceState, 0},
                                                          {nDriverRequest::kGetBusSpeed, nDriverRequest::kHighSpeed},
                                                          {nDriverRequest::kNeedsNoSetup, 0}} {}

void tBoard::controlDriver(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                           tStatus2& status) {
    const std::lock_guard guard(lock);
    log.run({tRequest::tReceiver::driver, request}, status, [&](tStatus2& own) {
        switch (request) {
        case nDriverRequest::kCompatibilityOpen:
        case nDriverRequest::kBeginHold:
        case nDriverRequest::kBeginEEPROMAccess: return take(this, request);
        case nDriverRequest::kCompatibilityClose: return giveBack(this, nDriverRequest::kCompatibilityOpen);
        case nDriverRequest::kEndHold: return giveBack(this, nDriverRequest::kBeginHold);
        case nDriverRequest::kEndEEPROMAccess: return giveBack(this, nDriverRequest::kBeginEEPROMAccess);
        case nDriverRequest::kReadDigitizerEEPROM:
            return digitizerEEPROM ? digitizerEEPROM->read(in, out, own) : raise(own, kOutOfRange);
        case nDriverRequest::kWriteDigitizerEEPROM:
            return digitizerEEPROM ? digitizerEEPROM->write(in, own) : raise(own, kOutOfRange);
        case nDriverRequest::kReset:
        case nDriverRequest::kFinishBringUp:
        case nDriverRequest::kAnnounceCalibrationManager:
        case nDriverRequest::kCheckIdentity: return;
        case nDriverRequest::kUpdateFirmware: ++firmware.firmwareUpdates; return;
        case nDriverRequest::kUpdateBootstrap: ++firmware.bootstrapUpdates; return;
        case nDriverRequest::kSendMessage: return firmware.receiveMessage(in, out, own);
        case nDriverRequest::kCountChildren:
            return out ? out->writeU32(static_cast<u32>(children.size()), own) : raise(own, kNullPointer);
        case nDriverRequest::kListChildren: return listChildren(out, own);
        case nDriverRequest::kDownloadImage:
            if (!in) return raise(own, kNullPointer);
            receiveImage(*in, own);
            break;
        default: break;
        }
        const auto answer = answers.find(request);
        if (answer == answers.end()) return raise(own, kOutOfRange);
        if (out) out->writeU32(answer->second, own);
    });
}

std::size_t tBoard::getHeldCount() const {
    return holds.size() + router.getConnectionCount() + comparator.has_value() +
           (analogOutput ? analogOutput->getHeldCount() : 0) +
           (slot ? static_cast<std::size_t>(slot->getMappings()) : 0);
}

bool tBoard::isDisabled() const { return holds.contains({this, nDriverRequest::kCompatibilityOpen}); }

void tBoard::listChildren(tFixedSizeControlParameterBlock* out, tStatus2& status) const {
    if (!out || out->getSize() != nDriverRequest::kBytesForChild * children.size()) return raise(status, kOutOfRange);
    for (const tGUID& child : children) out->writeBytes(child.bytes, status);
}

void tBoard::receiveImage(tFixedSizeControlParameterBlock& in, tStatus2& status) {
    const i32 kind = in.readI32(status);
    const u32 size = in.readU32(status);
    if (size != in.getSize() - 8) return raise(status, kOutOfRange);
    images.push_back({kind, size, digestOf(in.getBytes().subspan(8))});
}

}
