// Digital input that is sampled when a line changes.

#include "tests/allocations.h"
#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

// The tests choose lines to watch, change the simulated levels with apply and compare the samples
// with the changes that should have caused them.
class ChangeDetection : public DigitalFixture {
  protected:
    ChangeDetection() { plug(kNarrow); }

    // Lines 0 and 4 go up and down, one at a time.
    static constexpr u32 kLevels[]{0x01, 0x11, 0x10, 0x00};
};

TEST_F(ChangeDetection, TakesASampleAtTheChosenEdges) {
    const struct {
        const char16_t *channel, *rising, *falling;
        tValues samples;
    } cases[]{
        {u"port0", u"port0", u"port0/line4:0", {0x01, 0x11, 0x10, 0x00}},
        {u"port0", u"port0/line0:4", u"", {0x01, 0x11}},
        {u"port0", u"", u"port0/line0", {0x10}},
        {u"port0/line0:1", u"port0/line4", u"port0/line4", {1, 0}}, // a line that is not in the task
    };
    for (const auto& [channel, rising, falling, samples] : cases)
        for (const std::optional<u64> buffer : {std::optional<u64>(), {0}}) {
            const auto task = makeInput({channel});
            watchLines(*task, rising, falling);
            // Each case runs with the default buffer and with none, and must give the same
            // samples.
            if (buffer) task->set(kInputBufferSize, *buffer, status);
            task->start(status);
            ASSERT_OK(status);
            tValues seen;
            for (const u32 levels : kLevels) {
                apply(0, levels);
                for (const double value : read(*task, 1, 1)) seen.push_back(value);
                // A step that changes no watched line leaves the read without a sample and with an
                // error, which must not reach the next step.
                status = {};
            }
            EXPECT_EQ(seen, samples) << toUtf8(rising) << ' ' << toUtf8(falling) << ' ' << buffer.has_value();
            EXPECT_EQ(task->get(kChangeDetectionOverflow, status), 0u);
        }
}

TEST_F(ChangeDetection, ABufferKeepsAllChangesOfAFiniteTask) {
    for (const tMechanism mechanism : {tMechanism::dma, tMechanism::interrupts}) {
        const auto task = makeInput({u"port0"});
        watchLines(*task, u"port0", u"port0");
        task->set(kDITransferMechanism, u"port0", mechanism, status);
        task->set(kAcquisitionType, tAcquisitionType::finite, status);
        task->set(kSamplesPerChannel, 3u, status);
        task->start(status);
        for (const u32 levels : kLevels) apply(0, levels), pass(3'600'000); // hours cost nothing
        // The fourth change comes after the last of the three samples and is not kept, so asking
        // for four returns three and an error.
        EXPECT_EQ(read(*task, 4), (tValues{0x01, 0x11, 0x10}));
        EXPECT_EQ(takeCode(), -200278);
    }
}

TEST_F(ChangeDetection, WithoutABufferItSpansPortsAndReportsAnOverflow) {
    const auto task = makeInput({u"port2/line4:7", u"port0/line0:1"});
    watchLines(*task, u"port0/line0:1", u"");
    task->set(kAcquisitionType, tAcquisitionType::singlePoint, status);
    task->commit(status);
    task->get(kChangeDetectionOverflow, status);
    // The overflow can only be asked for once the task has started; being committed is not enough.
    EXPECT_EQ(takeCode(), -200973);

    task->start(status);
    apply(2, 0x90);
    apply(0, 1);
    apply(2, 0x60);
    EXPECT_EQ(read(*task, 1), (tValues{9, 1}));
    apply(0, 3);
    apply(0, 2);
    EXPECT_EQ(task->get(kChangeDetectionOverflow, status), 0u);
    apply(0, 3);
    EXPECT_EQ(task->get(kChangeDetectionOverflow, status), 1u);
    EXPECT_EQ(read(*task, 1), (tValues{6, 3}));
    task->stop(status);
    task->start(status);
    // A restart clears the overflow.
    EXPECT_EQ(task->get(kChangeDetectionOverflow, status), 0u);
    ASSERT_OK(status);
}

TEST_F(ChangeDetection, OtherTasksSendNoOverflowRequest) {
    const auto task = makeInput({u"port0"});
    task->start(status);
    // Cleared after the start, so that any request in the log would come from the query itself.
    board->log.clear();
    EXPECT_EQ(task->get(kChangeDetectionOverflow, status), 0u);
    EXPECT_TRUE(board->log.getRequests().empty());
    ASSERT_OK(status);
}

TEST_F(ChangeDetection, TheExportedEventClocksAnOutputWhoseLinesAreWatched) {
    const auto detector = makeInput({u"port0/line0"}), output = makeOutput({u"port0/line4:7"});
    watchLines(*detector, u"port0/line0", u"port0/line7");
    detector->set(kChangeDetectionDestinations, tTexts{u"TXF6"}, status);
    setClock(*output, 0, status);
    output->set(kSampleClockSource, u"TXF6", status);
    detector->start(status);
    write(*output, {1, 2, 3});
    output->start(status);
    for (const u32 levels : {1, 0, 1}) apply(0, levels, 1);
    EXPECT_EQ(look(0), 0x21u);
    ASSERT_OK(status);
}

TEST_F(ChangeDetection, NeedsNoMoreMemoryTheLongerItRuns) {
    const auto detector = makeInput({u"port0/line0"}), output = makeOutput({u"port0/line7"});
    watchLines(*detector, u"port0/line7", u"port0/line7");
    setClock(*output, 0, status);
    detector->start(status);
    write(*output, {1, 0});
    output->start(status);
    runClock(1e5);
    double values[1000];
    const auto run = [&](int blocks) {
        while (blocks-- > 0) ASSERT_EQ(detector->read(1000, 100, values, nullptr, status), 1000u);
    };
    // A few blocks first let the memory in use settle before it is counted.
    run(3);
    const std::ptrdiff_t before = getLiveAllocations();
    largestAllocation = 0;
    run(30);
    EXPECT_EQ(getLiveAllocations(), before);
    // Ten times as many samples as before must leave the number of allocations unchanged and need
    // no single large one.
    EXPECT_LT(largestAllocation, 20'000u);
}

TEST_F(ChangeDetection, SeesEachUpdateOfAClockedOutput) {
    const auto detector = makeInput({u"port0/line0"}), output = makeOutput({u"port0/line7"});
    watchLines(*detector, u"port0/line7", u"");
    setClock(*output, 1000, status);
    detector->start(status);
    write(*output, {1, 0});
    output->start(status);
    runClock(1e4);
    pass(1000);
    // The 1000 updates alternate between 1 and 0 and only rises are watched, so half of them give
    // a sample.
    EXPECT_EQ(read(*detector, 1000, 0).size(), 500u);
}

}
