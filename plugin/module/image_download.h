#pragma once
// Sends a device an image for its FPGA or for a region of its flash memory, in one request.

#include "framework/devices/driver_requests.h"
#include "framework/runtime/driver_proxy.h"

namespace nZVQLR100 {

// The block for the answer may be null.
inline void downloadImage(const tDriverProxy& device, i32 kind, std::span<const u8> image,
                          tFixedSizeControlParameterBlock* answer, tStatus2& status) {
    tFixedSizeControlParameterBlock block(8 + image.size());
    block.writeI32(kind, status);
    block.writeU32(static_cast<u32>(image.size()), status);
    block.writeBytes(image, status);
    device.control(nDriverRequest::kDownloadImage, &block, answer, status);
}

}
