// Digital input and output on a sample clock, by each transfer mechanism.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/counter_output.h"
#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

struct tPath {
    const char* name;
    u32 product;
    std::optional<tMechanism> mechanism;
    u32 mask = 0xFF;
};

class ClockedPath : public DigitalFixture, public testing::WithParamInterface<tPath> {
  protected:
    tTaskPointer makeClocked(bool isOutput, u64 samples) {
        plug(GetParam().product);
        auto task = makeTask({u"port0"}, isOutput);
        setClock(*task, samples, status);
        if (const auto mechanism = GetParam().mechanism)
            task->set(isOutput ? kDOTransferMechanism : kDITransferMechanism, u"port0", *mechanism, status);
        return task;
    }
    static bool isImmediate() { return GetParam().mechanism == tMechanism::immediate; }
    static tValues makePattern(u32 count, u32 first = 0) {
        tValues values;
        for (u32 i = first; i < first + count; ++i) values.push_back((i + 1) * 0x9E3779B1 & GetParam().mask);
        return values;
    }
    void feed(const tValues& values) {
        for (const double value : values) apply(0, u32(value), GetParam().mask), tick();
    }
};

TEST_P(ClockedPath, FiniteInputEndsAfterItsCountInEachRun) {
    const auto task = makeClocked(false, 5);
    for (const u32 first : {0, 10}) {
        task->start(status);
        feed(makePattern(7, first));
        EXPECT_EQ(read(*task, 6), makePattern(5, first));
        EXPECT_EQ(takeCode(), -200278);
        task->stop(status);
    }
    ASSERT_OK(status);
}

TEST_P(ClockedPath, ContinuousInputRunsUntilItOverflows) {
    const auto task = makeClocked(false, 0);
    const u32 depth = isImmediate() ? 2047 : 40;
    if (!isImmediate()) task->set(kInputBufferSize, depth, status);
    task->start(status);
    for (u32 first = 0; first < 90; first += 30) {
        feed(makePattern(30, first));
        EXPECT_EQ(read(*task, 30), makePattern(30, first));
    }
    read(*task, 1, 5);
    EXPECT_EQ(takeCode(), -200474);
    runClock(1e6);
    pass(3);
    EXPECT_EQ(read(*task, 3000).size(), depth);
    EXPECT_EQ(takeCode(), -200010);
}

TEST_P(ClockedPath, InputHasTheIntervalOfTheRateOfItsClock) {
    struct tInterval final : nZVMSRL100::iReadCallbacks {
        void setTimestamp(const tFixedTime&, tStatus2&) override {}
        void setSampleInterval(const tFixedTime& time, tStatus2&) override { seconds = time.toSeconds(); }
        double seconds = -1.0;
    } interval;
    const auto task = makeClocked(false, 0);
    for (const double expected : {0.001, 0.002}) { // the default comes first
        if (expected != 0.001) task->set(kSampleClockRate, 1.0 / expected, status);
        task->start(status);
        tick();
        double value = 0.0;
        task->read(1, 10, {&value, 1}, &interval, status);
        EXPECT_NEAR(interval.seconds, expected, 1e-9);
        task->stop(status);
    }
    ASSERT_OK(status);
}

TEST_P(ClockedPath, FiniteOutputPutsOutItsCountAndNoMore) {
    const auto task = makeClocked(true, 5);
    record(GetParam().mask);
    write(*task, makePattern(6));
    task->start(status);
    tick(2);
    EXPECT_EQ(read(*task, 1), makePattern(1, 1)) << "read back";
    task->waitUntilDone(1, status);
    EXPECT_EQ(takeCode(), -88700);
    tick(5);
    task->waitUntilDone(0, status);
    EXPECT_EQ(updates, makePattern(5));
    ASSERT_OK(status);
}

TEST_P(ClockedPath, ContinuousOutputWithoutRegenerationRunsUntilItUnderflows) {
    const auto task = makeClocked(true, 0);
    task->set(kRegenerationMode, tRegenerationMode::forbidden, status);
    if (!isImmediate()) task->set(kOutputBufferSize, 1024u, status);
    record(GetParam().mask);
    write(*task, makePattern(1000));
    task->start(status);
    runClock(1e5);
    write(*task, makePattern(2500, 1000));
    ASSERT_OK(status);
    pass(100);
    write(*task, {0});
    EXPECT_EQ(takeCode(), -200010);
    EXPECT_EQ(updates, makePattern(3500));
}

TEST_P(ClockedPath, BuffersRegenerate) {
    if (isImmediate()) return;
    for (const u32 onboardOnly : {0, 1}) {
        const auto task = makeClocked(true, 0);
        task->set(kDOOnboardMemoryOnly, u"port0", onboardOnly, status);
        updates.clear();
        record(GetParam().mask);
        const tValues pattern = makePattern(3);
        write(*task, pattern);
        task->start(status);
        tick(7);
        task->stop(status);
        tick();
        ASSERT_OK(status);
        ASSERT_EQ(updates.size(), 7u);
        for (std::size_t i = 0; i < 7; ++i) EXPECT_EQ(updates[i], pattern[i % 3]);
    }
}

INSTANTIATE_TEST_SUITE_P(, ClockedPath,
                         testing::Values(tPath{"DMA", kNarrow, {}},
                                         tPath{"Interrupts", kNarrow, tMechanism::interrupts},
                                         tPath{"Immediate", kNarrow, tMechanism::immediate},
                                         tPath{"Wide", kWide, {}, ~0u}, tPath{"Bulk", kUSB, tMechanism::usb}),
                         [](const auto& path) { return path.param.name; });

class Clocks : public DigitalFixture {
  protected:
    Clocks() { plug(kNarrow); }

    // An input of the low lines, and an output that counts on the high ones, both with that clock.
    void start(const char16_t* source, double rate, tEdge edge = tEdge::rising) {
        input = makeInput({u"port0/line0:3"});
        output = makeOutput({u"port0/line4:7"});
        for (tMeasurementTask* task : {input.get(), output.get()}) {
            setClock(*task, 4, status);
            task->set(kSampleClockSource, source, status);
            task->set(kSampleClockRate, rate, status);
            task->set(kSampleClockEdge, edge, status);
        }
        lines().watch([this](u32, nSimulation::tBoardTime time) { times.push_back(time); });
        write(*output, {1, 2, 3, 4});
        input->start(status);
        output->start(status);
    }

    std::vector<nSimulation::tBoardTime> times;
    tTaskPointer input, output;
};

TEST_F(Clocks, FallingEdge) {
    start(u"TXF0", 1000.0, tEdge::falling);
    apply(0, 3);
    board->terminals.setLevel(u"TXF0", true);
    apply(0, 5);
    EXPECT_EQ(look(0), 0x05u);
    board->terminals.setLevel(u"TXF0", false);
    EXPECT_EQ(look(0), 0x15u);
    EXPECT_EQ(read(*input, 1), tValues{5});
    ASSERT_OK(status);
}

TEST_F(Clocks, Timebase) {
    start(u"100kHzTimebase", 1e5);
    board->terminals.drive(u"port0/line0", nSimulation::square(5e4, board->getTime() + 5e-6));
    EXPECT_EQ(read(*input, 4), (tValues{1, 0, 1, 0}));
    output->waitUntilDone(1, status);
    ASSERT_EQ(times.size(), 4u);
    EXPECT_EQ(times[3] - times[0], nSimulation::toBoardTime(30e-6));
}

TEST_F(Clocks, SampleClockOfAnAnalogInput) {
    start(u"ai/SampleClock", 1000.0);
    tMeasurementTask analog;
    add(analog, u"ai0", status);
    analog.set(kTimingType, tSampleTimingType::sampleClock, status);
    analog.set(kAcquisitionType, tAcquisitionType::finite, status);
    analog.set(kSamplesPerChannel, 3u, status);
    pass(5);
    analog.start(status);
    const double high = board->getTime() + 0.5e-3;
    board->terminals.drive(u"port0/line1", nSimulation::highBetween(high, high + 1e-3));
    board->getAnalog().drive(0, [=](double time) { return time >= high && time < high + 1e-3 ? 2.0 : 0.0; });
    const tValues volts = read(analog, 3), levels = read(*input, 4, 20);
    EXPECT_EQ(takeCode(), -200474) << "the clock has stopped after three scans";
    ASSERT_EQ(levels, (tValues{0, 2, 0}));
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(volts[i], levels[i], 0.01);
    ASSERT_EQ(times.size(), 3u);
    EXPECT_EQ(times[2] - times[0], nSimulation::toBoardTime(2e-3));
}

TEST_F(Clocks, AWaveformOutlastsANewClockThatLeavesItsBufferAlone) {
    output = makeOutput({u"port0/line4:7"});
    setClock(*output, 0, status);
    output->set(kSampleClockSource, u"TXF1", status);
    write(*output, {1, 2});
    output->set(kSampleClockSource, u"TXF0", status);
    record(0xF0);
    output->start(status);
    tick(3);
    output->stop(status);
    ASSERT_OK(status);
    EXPECT_EQ(updates, (tValues{0x10, 0x20, 0x10}));

    output->set(kOutputBufferSize, u64(1200), status);
    output->start(status);
    EXPECT_EQ(takeCode(), -50006);

    output->set(kOutputBufferSize, u64(0), status);
    output->set(kDOTransferMechanism, u"port0/line4:7", tMechanism::immediate, status);
    write(*output, {1, 2});
    ASSERT_OK(status);
    output->set(kSampleClockSource, u"TXF1", status);
    output->start(status);
    EXPECT_EQ(takeCode(), -50006) << "the samples were in the board's FIFO";
}

TEST_F(Clocks, ExportedSampleClock) {
    const auto leader = makeOutput({u"port0/line4:7"}), follower = makeInput({u"port0/line0:3"});
    setClock(*leader, 2, status);
    leader->set(kSampleClockDestinations, tTexts{u"TXF5"}, status);
    setClock(*follower, 2, status);
    follower->set(kSampleClockSource, u"TXF5", status);
    write(*leader, {1, 2});
    follower->start(status);
    leader->start(status);
    apply(0, 9);
    tick(2);
    EXPECT_EQ(read(*follower, 2, 0), (tValues{9, 9}));
    ASSERT_OK(status);
}

TEST_F(Clocks, FrequencyOutputAndTheExportedClockOfAnInput) {
    tMeasurementTask generator;
    add(generator, u"freqout", status);
    generator.set(kPulseFrequency, u"freqout", 1e4, status);
    const auto leader = makeInput({u"port0/line0:3"}), follower = makeOutput({u"port0/line4:7"});
    setClock(*leader, 0, status);
    leader->set(kSampleClockSource, u"TXF14", status);
    leader->set(kSampleClockDestinations, tTexts{u"TXF5"}, status);
    setClock(*follower, 0, status);
    follower->set(kSampleClockSource, u"TXF5", status);
    record(0xF0);
    write(*follower, {1, 2});
    leader->start(status);
    follower->start(status);
    generator.start(status);
    pass(0.3);
    generator.stop(status);
    ASSERT_OK(status);
    EXPECT_EQ(read(*leader, 10, 1).size(), 3u);
    EXPECT_EQ(updates, (tValues{0x10, 0x20, 0x10}));
}

TEST_F(Clocks, LeaveTheInstrumentsOfALabBoardFree) {
    plug(0x73A6);
    tMeasurementTask multimeter;
    add(multimeter, u"dmm", status);
    multimeter.commit(status);
    start(u"TXF0", 1000.0);
    ASSERT_OK(status);
}

TEST_F(Clocks, OneTaskAtATimeHasADirection) {
    start(u"TXF0", 1000.0);
    const auto second = makeInput({u"port0/line0"});
    setClock(*second, 4, status);
    second->commit(status);
    EXPECT_EQ(takeCode(), -50006);
    tick();
    EXPECT_EQ(read(*input, 1).size(), 1u);
}

}
