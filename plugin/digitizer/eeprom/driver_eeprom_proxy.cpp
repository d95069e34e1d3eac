#include "plugin/digitizer/eeprom/driver_eeprom_proxy.h"

#include "framework/runtime/usb4471_driver_client.h"

namespace nZVHSDR4QLR100 {

void tDriverEepromProxy::read(u32 offset, std::span<u8> bytes, tStatus2& status) {
    if (status.isFatal() || !channel) return;
    auto request = tFixedSizeControlParameterBlock::fromFields(offset, static_cast<u32>(bytes.size()));
    tFixedSizeControlParameterBlock answer(bytes.size());
    channel->control(nDriverRequest::kReadDigitizerEEPROM, &request, &answer, status);
    answer.readBytes(bytes, status);
}

void tDriverEepromProxy::write(u32 offset, std::span<const u8> bytes, tStatus2& status) {
    if (status.isFatal() || !channel) return;
    tFixedSizeControlParameterBlock request(2 * sizeof(u32) + bytes.size());
    request.writeU32(offset, status);
    request.writeU32(static_cast<u32>(bytes.size()), status);
    request.writeBytes(bytes, status);
    channel->control(nDriverRequest::kWriteDigitizerEEPROM, &request, nullptr, status);
}

}
