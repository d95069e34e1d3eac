#pragma once
// The firmware of a simulated board: it counts its updates and answers messages.

#include "framework/runtime/control_block.h"

#include <array>
#include <functional>

namespace nSimulation {

struct tDeviceMessage {
    u8 headerByte = 0;
    std::array<u16, 3> headerWords{};
    std::vector<u8> request;
};

struct tFirmware {
    // Blocks without the lengths that the message names give kOutOfRange. The reply block may be missing.
    void receiveMessage(tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                        tStatus2& status) const;

    u32 firmwareUpdates = 0, bootstrapUpdates = 0;
    // The reply is cut off, or filled up with zeros, to the length that was asked for.
    std::function<std::vector<u8>(const tDeviceMessage&)> answer = [](const tDeviceMessage& message) {
        return message.request;
    };
};

}
