#pragma once
// Takes the scans of a run of updates out of an output buffer, when only the last one can be seen.

#include "framework/streaming/scan_buffer.h"

namespace nSimulation {

// Gives how many there were, and copies the last one. Whole rounds through a buffer that regenerates cost nothing.
u64 takeScans(tScanBuffer& buffer, u64 count, std::span<u8> lastScan);

}
