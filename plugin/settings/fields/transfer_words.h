#pragma once
// The numeric settings of the drivers of buffered transfers, and the keys of these words.

#include "framework/types.h"

namespace nZVQLR100 {

// How the samples lie in the FIFO and in the buffer.
struct tTransferLayout {
    static constexpr u32 kScanBytes = 0, kFIFOWordBytes = 2, kAlignment = 3;
    static constexpr u32 kDigitalOutputOption = 0x10004, kDigitalOutputValue = 0x1000F; // always this pair
};

struct tTransferWordID {
    static constexpr u32 kBlock = 22;          // scans that arrive together; 0 for any number
    static constexpr u32 kTransfersEarly = 38; // else everything comes at once, at the end
    static constexpr u32 kFixed53 = 53;        // always 3
    static constexpr u32 kRequestCondition = 57;
    static constexpr u32 kTotalScans = 72; // of digital input; 0 for no end

    static constexpr u32 kOnboardBytes = 70, kGranularityBytes = 71; // of output
    // over USB
    static constexpr u32 kUSBFixed58 = 58; // always 255
    static constexpr u32 kUSBRequestBytes = 60, kUSBRequests = 61, kUSBSampleBytes = 62, kUSBHasPretrigger = 65;
    static constexpr u32 kUSBFixed59 = 59; // always 2, of output
    static constexpr u32 kUSBSubKind = 63; // of the bus, of output
};

}
