/*
 * Reads a run of scans from the buffer while copying out the last one. It first empties what is
 * unread, then reads one scan more to see whether the buffer starts again, and if so skips whole
 * rounds by arithmetic.
 */
#include "simulation/timing/take_scans.h"

#include <algorithm>

namespace nSimulation {

u64 takeScans(tScanBuffer& buffer, u64 count, std::span<u8> lastScan) {
    const auto take = [&](u64 scans) {
        return buffer.read(scans, [&](std::span<const u8> found) {
            std::ranges::copy(found.last(buffer.getBytesPerScan()), lastScan.begin());
        });
    };
    if (count <= 1) return take(count);
    u64 done = take(std::min(count, buffer.getUnread()));
    if (done == count) return done;

    // With the next scan a buffer that regenerates goes back by one round.
    const u64 end = buffer.getPosition();
    if (take(1) == 0) return done;
    ++done;
    // The position falls back only if the buffer regenerates; otherwise round is 0 and nothing is
    // skipped. With end = 10, a position of 1 after the extra scan, count = 35 and done = 11,
    // round is 10, so 20 scans are skipped and the last 4 are read.
    if (const u64 round = end + 1 - buffer.getPosition(); round != 0) done += (count - done) / round * round;
    return done + take(count - done);
}

}
