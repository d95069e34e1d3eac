// The ring between a board and its reader: what both sides see, one after the other and at the same time.

#include "framework/streaming/scan_buffer.h"

#include <atomic>
#include <cstring>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

namespace {

using tWhenFull = tScanBuffer::tWhenFull;
using tScans = std::vector<u32>; // each scan is its own number

class tRing {
  public:
    explicit tRing(u32 scans, tWhenFull isFull = tWhenFull::wait, bool regenerates = false)
        : buffer(scans, sizeof(u32), isFull, regenerates) {}

    u64 write(u64 scans) {
        return buffer.write(scans, [&](std::span<u8> place) {
            for (std::size_t i = 0; i < place.size(); i += sizeof next, ++next)
                std::memcpy(&place[i], &next, sizeof next);
        });
    }
    tScans read(u64 scans) {
        tScans found;
        buffer.read(scans, [&](std::span<const u8> place) {
            const std::size_t before = found.size();
            found.resize(before + place.size() / sizeof(u32));
            std::memcpy(&found[before], place.data(), place.size());
        });
        return found;
    }

    tScanBuffer buffer;
    u32 next = 0;
};

TEST(ScanBuffer, KeepsScansInOrderAndRefusesWhatHasNoRoom) {
    tRing ring(4);
    EXPECT_EQ(ring.write(3), 3u);
    EXPECT_EQ(ring.read(2), (tScans{0, 1}));
    EXPECT_EQ(ring.write(9), 3u) << "two pieces, around the end of the memory";
    EXPECT_EQ(ring.write(1), 0u);
    EXPECT_EQ(ring.read(9), (tScans{2, 3, 4, 5}));
    EXPECT_EQ(ring.read(1), tScans());
    EXPECT_FALSE(ring.buffer.takeLoss());
}

TEST(ScanBuffer, TellsOfLossesBeforeItGivesWhatIsLeft) {
    tRing ring(4, tWhenFull::overwrite);
    EXPECT_EQ(ring.write(11), 11u);
    EXPECT_EQ(ring.read(4), tScans());
    EXPECT_TRUE(ring.buffer.takeLoss());
    EXPECT_EQ(ring.read(4), (tScans{7, 8, 9, 10}));
    ring.write(4);
    EXPECT_FALSE(ring.buffer.takeLoss());
}

TEST(ScanBuffer, SkipsOnlyWhatWouldBeOverwritten) {
    EXPECT_EQ(tRing(4).buffer.skipOverwritten(11), 0u);
    tRing ring(4, tWhenFull::overwrite);
    ring.write(2);
    EXPECT_EQ(ring.buffer.skipOverwritten(4), 0u);
    EXPECT_FALSE(ring.buffer.hasLostScans());
    EXPECT_EQ(ring.buffer.skipOverwritten(11), 7u);
    EXPECT_TRUE(ring.buffer.takeLoss());
    EXPECT_EQ(ring.read(4), tScans()) << "skipped scans have no values";
    EXPECT_EQ(ring.buffer.getPosition(), 9u);
}

TEST(ScanBuffer, BeginsBeforeTheTrigger) {
    for (const u32 before : {2, 9}) {
        tRing ring(4);
        ring.buffer.awaitTrigger(3);
        EXPECT_EQ(ring.write(before), before) << "the old ones may be overwritten";
        EXPECT_EQ(ring.read(4), tScans());
        ring.buffer.onTrigger();
        EXPECT_EQ(ring.write(9), before == 2 ? 2u : 1u) << "now they are kept";
        EXPECT_EQ(ring.read(9), before == 2 ? (tScans{0, 1, 2, 3}) : (tScans{6, 7, 8, 9}));
        EXPECT_EQ(ring.buffer.getPosition(), before == 2 ? 4u : 10u);
    }
}

TEST(ScanBuffer, PlaysAgainWhatStillLiesInIt) {
    tRing ring(4, tWhenFull::wait, true);
    EXPECT_EQ(ring.read(1), tScans());
    ring.write(3);
    EXPECT_EQ(ring.read(7), (tScans{0, 1, 2, 0, 1, 2, 0}));
    EXPECT_EQ(ring.write(9), 2u) << "1 and 2 are still to come";
    EXPECT_EQ(ring.read(5), (tScans{1, 2, 3, 4, 1}));
    ring.buffer.rewind();
    EXPECT_EQ(ring.read(4), (tScans{1, 2, 3, 4}));
}

TEST(ScanBuffer, RegeneratesWhileAllItsScansAreBeingReplaced) {
    tRing ring(4, tWhenFull::wait, true);
    ring.write(4);
    ring.read(4);
    const u64 written = ring.buffer.write(4, [&](std::span<u8> place) {
        std::ranges::fill(place, 0);
        EXPECT_EQ(ring.read(1).size(), 1u);
    });
    EXPECT_EQ(written, 4u);
}

// What a thread sanitizer should see: a writer that overwrites under the eyes of the reader.
TEST(ScanBuffer, ServesBothSidesAtTheSameTime) {
    constexpr u32 total = 200'000;
    for (const tWhenFull whenFull : {tWhenFull::wait, tWhenFull::overwrite}) {
        tRing ring(100, whenFull);
        std::atomic<bool> isDone = false;
        std::thread writer([&] {
            while (ring.next < total)
                if (ring.write(std::min<u32>(1 + ring.next % 70, total - ring.next)) == 0) std::this_thread::yield();
            isDone = true;
        });
        u32 expected = 0;
        while (expected < total) {
            const bool wasDone = isDone;
            const bool hasLost = ring.buffer.takeLoss();
            const tScans scans = ring.read(64);
            if (scans.empty() && wasDone && !hasLost) break;
            if (scans.empty()) continue;
            if (!hasLost) { ASSERT_EQ(scans.front(), expected); }
            for (std::size_t i = 1; i < scans.size(); ++i) ASSERT_EQ(scans[i], scans[0] + i);
            expected = scans.back() + 1;
        }
        writer.join();
        EXPECT_EQ(expected, total);
    }
}

TEST(ScanBuffer, IsSharedUnderAPrimitive) {
    const auto buffer = std::make_shared<tScanBuffer>(1, 1);
    {
        const tSharedScanBuffer shared(77, buffer);
        EXPECT_EQ(tSharedScanBuffer::find(77), buffer);
    }
    EXPECT_EQ(tSharedScanBuffer::find(77), nullptr);
}

TEST(ScanBuffer, HoldsASecondByDefault) {
    EXPECT_EQ(nZVMSEL200::getDefaultContinuousBufferSize(50'000.5), 50'001u);
    EXPECT_EQ(nZVMSEL200::getDefaultContinuousBufferSize(3.0), 1'000u);
}

}
