// Copies of a digital signal, inverted, shifted and filtered, compared with the original moment by moment.

#include "simulation/timing/edge_counter.h"

#include <gtest/gtest.h>
#include <random>

namespace nSimulation {
namespace {

constexpr tBoardTime kLength = 300;

// A few changes, a clock that may have been stopped, or one after the other.
tDigitalSignal makeSignal(std::mt19937& random) {
    // Changes begin in the first half of kLength only, but a clock that comes last runs on through
    // the second. The generator has its default seed, so a failing run can be repeated.
    tDigitalSignal signal;
    for (tBoardTime time = 1; time < kLength / 2; time += 1 + random() % 60) {
        if (random() % 2 == 0)
            signal.change(!signal.isHigh(time), time);
        else
            signal.continueWith(tDigitalSignal::clock(2 + random() % 15, random() % 80), random() % 2, time, time);
    }
    return signal;
}

TEST(DigitalSignal, ACopyHasTheLevelsAndEdgesOfItsOriginal) {
    std::mt19937 random;
    for (int run = 0; run < 100; ++run) {
        const tDigitalSignal before = makeSignal(random), original = makeSignal(random);
        const tBoardTime when = random() % 100, lead = random() % 50;
        const bool isInverted = random() % 2;
        tDigitalSignal copy = before;
        // From when on, the copy shows the original lead ticks ahead: with when 40 and lead 10,
        // its level at 45 is that of the original at 55.
        copy.continueWith(original, isInverted, when, when + lead);
        for (tBoardTime time = 0; time < kLength; ++time)
            ASSERT_EQ(copy.isHigh(time),
                      time < when ? before.isHigh(time) : original.isHigh(time + lead) != isInverted);
        // A rise of the inverted copy is a fall of the original. kNever has to stay as it is,
        // since less lead it would look like a real time.
        const tBoardTime edge = original.findEdge(!isInverted, when + lead, 3);
        ASSERT_EQ(copy.findEdge(true, when, 3), edge == kNever ? kNever : edge - lead);
    }
}

TEST(EdgeCounter, LeavesOutEdgesAtTheMomentFromWhichItCounts) {
    for (const u64 count : {1, 3, 50}) {
        tDigitalSignal pulses;
        // Rise and fall share one moment, so a pulse leaves the level as it was and only its edges
        // can be counted.
        const auto pulse = [&](tBoardTime time) { pulses.change(true, time), pulses.change(false, time); };
        pulse(10);
        tEdgeCounter counter({&pulses});
        // Pulses at 10 do not count, whether they came before this call or come after it. For a
        // count of 3 the pulses at 11, 12 and 13 do, and the result is 13.
        counter.await(count, 10);
        pulse(10);
        for (u64 edge = 1; edge <= count; ++edge) {
            EXPECT_EQ(counter.getTime(), kNever);
            pulse(10 + edge);
            // The counter must manage without old edges, as they are dropped while it is still
            // counting.
            pulses.forgetBefore(10 + edge);
        }
        EXPECT_EQ(counter.getTime(), 10 + count);
    }
}

TEST(DigitalSignal, AFilterPassesTheLevelsThatLast) {
    std::mt19937 random;
    for (int run = 0; run < 100; ++run) {
        const tDigitalSignal input = makeSignal(random);
        const tBoardTime width = 1 + random() % 8;
        tDigitalSignal output;
        // The output is extended piece by piece, and a later call must join on to what the earlier
        // ones have decided.
        for (tBoardTime when = 0; when < kLength / 2; when += 1 + random() % 150)
            output.continueFiltered(input, width, when);
        bool expected = false;
        for (tBoardTime time = width; time < kLength; ++time) {
            // A level passes once it has lasted width ticks; until then the former one stays. With
            // width 3 a rise at 10 shows at 13, when the changes up to 12 and up to 10 are equally
            // many.
            if (input.countChanges(time - 1) == input.countChanges(time - width)) expected = input.isHigh(time - 1);
            ASSERT_EQ(output.isHigh(time), expected) << "run " << run << " at " << time;
        }
    }
}

TEST(DigitalSignal, AFilterTakesALongBurstAsAWhole) {
    // Far too many pulses to filter one at a time.
    constexpr u64 pulses = 1'000'000'000'000;
    tDigitalSignal input = tDigitalSignal::clock(10, 10), output;
    input.change(false, 10 * pulses + 2); // the last pulse is too short
    output.continueFiltered(input, 3, 0);
    // The last pulse lasts 2 ticks of the 3 it needs, so one rise is missing. The others come 3
    // ticks late.
    EXPECT_EQ(output.countRises(20 * pulses), pulses - 1);
    EXPECT_EQ(output.findRise(pulses - 1), 10 * (pulses - 1) + 3);
}

}
}
