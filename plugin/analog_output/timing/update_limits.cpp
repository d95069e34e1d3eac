/*
 * Derives update rates from the board's timebase and splits long outputs into blocks that 32-bit
 * counters can hold.
 */
#include "plugin/analog_output/timing/update_limits.h"

#include "plugin/support/rounding.h"

namespace nZVQLX100 {

double getSettlingRate(const tDeviceDescriptor& board) {
    return board.timebase->frequency / board.analogOutput->shortestInterval;
}

double getHighestUpdateRate(const tDeviceDescriptor& board, double timebaseRate) {
    // The 1e-7 stops rounding from turning an exact divisor of 24 into 25.
    const u32 divisor = ceilToU32(timebaseRate / getSettlingRate(board) - 1e-7);
    return timebaseRate / std::max(divisor, board.analogOutput->smallestDivisor);
}

u32 getTicksPerScan(const tDeviceDescriptor& board, u32 channels) {
    return board.isSecondFamily ? 30 * channels : 3 * channels + 2;
}

tUpdateBlocks countBlocks(u64 updates) {
    constexpr u32 size = nBoards::kUpdatesPerBlock;
    if (updates <= size) return {static_cast<u32>(updates), 0, 1};
    // For 4294967296 updates this is 1, giving two blocks with a single update in the last.
    const u64 before = (updates - 1) / size; // whole blocks before the last one
    return {static_cast<u32>(updates - before * size), size, static_cast<u32>(before + 1)};
}

}
