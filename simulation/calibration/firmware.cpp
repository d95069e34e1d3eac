/*
 * Takes a message apart, checks its lengths and hands it to a replaceable function, whose reply
 * goes into the output block.
 */
#include "simulation/calibration/firmware.h"

#include "framework/devices/driver_requests.h"

namespace nSimulation {

void tFirmware::receiveMessage(tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                               tStatus2& status) const {
    if (!in) return raise(status, kNullPointer);
    tDeviceMessage message;
    message.headerByte = in->readU8(status);
    for (u16& word : message.headerWords) word = in->readU16(status);
    message.request.resize(in->readU16(status));
    const u16 replyLength = in->readU16(status);
    // Both lengths have to fit exactly: a request of 10 bytes needs a block of kMessageHeaderSize
    // + 10.
    if (in->getSize() != nDriverRequest::kMessageHeaderSize + message.request.size() ||
        (out && out->getSize() != replyLength))
        raise(status, kOutOfRange);
    in->readBytes(message.request, status);
    // The answering function gets whole messages, as a bad length or a failed read ends here.
    if (status.isFatal()) return;

    std::vector<u8> reply = answer(message);
    reply.resize(replyLength);
    if (out) out->writeBytes(reply, status);
}

}
