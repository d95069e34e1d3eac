#pragma once
// How fast a board can update its outputs, and how its timing controller counts the updates.

#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

// The rate up to which the outputs settle between two updates.
double getSettlingRate(const tDeviceDescriptor& board);
// The highest rate at or below the settling rate that can be made from the timebase.
double getHighestUpdateRate(const tDeviceDescriptor& board, double timebaseRate);
// Ticks of the board's fastest timebase that the second generation needs to load so many DACs.
u32 getTicksPerScan(const tDeviceDescriptor& board, u32 channels);

struct tUpdateBlocks {
    u32 last, size, count; // the size is 0 when there is one block alone

    friend bool operator==(const tUpdateBlocks&, const tUpdateBlocks&) = default;
};

// The blocks of an output that never ends.
constexpr tUpdateBlocks kEndlessBlocks{nBoards::kUpdatesPerBlock - 1, nBoards::kUpdatesPerBlock - 1,
                                       nBoards::kMostUpdateBlocks - 1};
constexpr u64 kMostUpdates = u64(nBoards::kUpdatesPerBlock) * nBoards::kMostUpdateBlocks - 1;

tUpdateBlocks countBlocks(u64 updates);

}
