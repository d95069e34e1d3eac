// The exported functions that are one request to a device's driver: flash memory, firmware and messages.

#include "framework/devices/driver_requests.h"
#include "framework/status/guard.h"
#include "plugin/calibration/service/named_device.h"
#include "plugin/module/image_download.h"
#include "plugin/public/zvqlru_service.h"

namespace {

using tBlock = tFixedSizeControlParameterBlock;

template <class Send> void serve(const char* name, i32* code, Send send) {
    tStatus2 status(code ? *code : 0);
    guarded(status, [&] {
        const tDriverProxy device(nZVQLR100::findNamedDevice(name, status).guid);
        if (status.isNotFatal()) send(device, status);
    });
    if (code) *code = status.getCode();
}

void forceUpdate(const char* name, u32 request, i32* code) {
    serve(name, code,
          [&](const tDriverProxy& device, tStatus2& status) { device.control(request, nullptr, nullptr, status); });
}

}

void downloadFlash(const char* name, i32 region, const u8* data, u32 length, i32* code) {
    serve(name, code, [&](const tDriverProxy& device, tStatus2& status) {
        if (!data && length != 0) return raise(status, kNullPointer);
        nZVQLR100::downloadImage(device, region, {data, length}, nullptr, status);
    });
}

void forceBootstrapUpdate(const char* name, i32* code) { forceUpdate(name, nDriverRequest::kUpdateBootstrap, code); }
void forceFirmwareUpdate(const char* name, i32* code) { forceUpdate(name, nDriverRequest::kUpdateFirmware, code); }

void sendNessardMessage(const char* name, u8 headerByte, u16 headerWord1, u16 headerWord2, u16 headerWord3,
                        u16 requestLength, u16 replyLength, const u8* request, u8* reply, i32* code) {
    serve(name, code, [&](const tDriverProxy& device, tStatus2& status) {
        if (!request && requestLength != 0) return raise(status, kNullPointer);
        tBlock message(nDriverRequest::kMessageHeaderSize + requestLength);
        message.writeU8(headerByte, status);
        for (const u16 word : {headerWord1, headerWord2, headerWord3, requestLength, replyLength})
            message.writeU16(word, status);
        message.writeBytes({request, requestLength}, status);

        tBlock answer(reply ? replyLength : 0);
        device.control(nDriverRequest::kSendMessage, &message, answer.getSize() != 0 ? &answer : nullptr, status);
        answer.readBytes({reply, answer.getSize()}, status);
    });
}
