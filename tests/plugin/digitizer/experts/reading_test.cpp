// A digitizer through a task: samples in volts, triggers, and changes between and during runs.

#include "framework/status/catalogue/digitizer_runtime.h"
#include "tests/plugin/digitizer/experts/scope_fixture.h"

namespace {

// Its helpers turn voltage into time: at 1 MS/s the ramp rises 1 mV per sample, so the first value
// of a record tells when it began.
class Reading : public ScopeFixture {
  protected:
    // From -1.5 V at this moment, by 1 V in a millisecond.
    void driveRamp(u32 input) {
        // The start time is captured at the call, so the ramp has to be driven anew right before
        // the start of a run that should begin at -1.5 V.
        drive(input, [start = board->getTime()](double time) { return -1.5 + 1e3 * (time - start); });
    }
    static void expectRamp(const std::vector<double>& values, double first, std::size_t count = 1000) {
        // The size is checked before the loop indexes the values, and a failed assertion leaves
        // this helper at once.
        ASSERT_EQ(values.size(), count);
        for (std::size_t i = 0; i < count; ++i)
            ASSERT_NEAR(values[i], first + 1e-3 * static_cast<double>(i), kTolerance) << "sample " << i;
    }
};

// 1000 samples per channel are asked for in three reads of 600, which yield 600, 400 and 0. The
// code of 0 at the end shows that running out of the record is no error.
TEST_F(Reading, EachChannelComesFromItsOwnStreamUntilTheRecordEnds) {
    open();
    driveRamp(0);
    task.start(status);
    auto values = read(600);
    expectRamp(values[0], -1.5, 600);
    for (const double volts : values[1]) ASSERT_NEAR(volts, 0.5, kTolerance);
    // The second read continues at sample 600: -1.5 V + 600 * 1 mV = -0.9 V.
    expectRamp(read(600)[0], -0.9, 400);
    EXPECT_TRUE(read(600)[0].empty());

    task.stop(status);
    // With "a" gone, column 0 belongs to the second input, which is constant at 0.5 V.
    task.removeChannel(u"a", status);
    task.start(status);
    EXPECT_NEAR(read(10).at(0).at(9), 0.5, kTolerance) << "the second input alone";

    task.stop(status);
    // The new channel lines up behind "b", so the ramp of the first input is now in column 1. Its
    // maximum is 5.0 again, not the 2.0 that was set for "a" on the same input.
    task.addChannel(u"Dev1/scopeCh0", u"c", status);
    EXPECT_EQ(task.get(kMaximum, u"c", status), 5.0) << "nothing is left of the channel that was removed";
    setLimits(task, u"c", 2.0, status);
    driveRamp(0);
    task.start(status);
    values = read(1000);
    EXPECT_NEAR(values[0].at(999), 0.5, kTolerance);
    expectRamp(values[1], -1.5);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(Reading, WhatOneStreamHasDeliveredIsKeptWhenTheOtherFails) {
    open();
    driveRamp(0);
    driveRamp(1);
    task.start(status);
    // The log is emptied so that the following read alone determines the number of requests. The
    // last of them is then made to fail in the next read, when the first stream has already
    // delivered.
    board->log.clear();
    read(100);
    board->log.failRequest(board->log.getRequests().size() - 1, kFetchTimedOut);
    // A failed read hands out no scans at all, not even those of the stream that succeeded.
    EXPECT_TRUE(read(500)[0].empty());
    EXPECT_EQ(takeCode(), -200284);
    // 100 scans were read before the failure, so both channels continue at -1.4 V. The next read
    // begins 200 samples later at -1.2 V; it uses up what was kept of the 500 and fetches the
    // rest.
    for (const auto& values : read(200)) expectRamp(values, -1.4, 200); // fewer than were kept
    for (const auto& values : read(400)) expectRamp(values, -1.2, 400);

    board->log.clear();
    read(10);
    // Provokes the same failure once more, so that samples are left over when the task stops.
    board->log.failRequest(board->log.getRequests().size() - 1, kFetchTimedOut);
    read(100);
    EXPECT_EQ(takeCode(), -200284);
    task.stop(status);
    driveRamp(0);
    task.start(status);
    expectRamp(read(1000)[0], -1.5); // but not into the next run
}

// Ten of 1000 samples are read before the stop, and the next ten can still be read after it. Once
// the task has been committed again, a read returns nothing and reports -50006.
TEST_F(Reading, ARecordOutlastsTheStopButNotTheNextCommit) {
    open();
    task.start(status);
    read(10);
    task.stop(status);
    EXPECT_NEAR(read(10).at(1).at(9), 0.5, kTolerance);
    setLimits(task, u"b", 20.0, status);
    task.commit(status);
    // Checked before the read, so that -50006 can be ascribed to the read and not to the commit.
    EXPECT_EQ(takeCode(), 0);
    EXPECT_TRUE(read(10)[1].empty());
    EXPECT_EQ(takeCode(), -50006);
}

TEST_F(Reading, ADeviceWithoutHardwareHasNoRecordBeforeTheStartEither) {
    open({.withoutHardware = true});
    // The second pass shows that the record of the first run can't be read after the uncommit and
    // the new commit.
    for (int run = 0; run < 2; ++run) {
        task.commit(status);
        EXPECT_TRUE(read(10)[0].empty());
        EXPECT_EQ(takeCode(), -50006);
        task.start(status);
        task.stop(status);
        // The read follows the stop directly, so the generated record has to be available without
        // a read during the run.
        EXPECT_EQ(read(10)[0].size(), 10u);
        task.uncommit(status);
        EXPECT_EQ(takeCode(), 0);
    }
}

TEST_F(Reading, ADigitalEdgeStartsTheRecord) {
    open();
    task.set(kStartTriggerType, tTriggerType::digitalEdge, status);
    task.set(kStartTriggerDigitalSource, u"TXF0", status);
    driveRamp(0);
    task.start(status);
    // The ramp began before the start, and the edge comes 1'200'000 ns = 1.2 ms later, so the
    // record begins at -1.5 + 1.2 = -0.3 V.
    clock.sleep(1'200'000);
    board->terminals.pulse(u"TXF0");
    expectRamp(read(1000)[0], -0.3);
    EXPECT_EQ(takeCode(), 0);
}

// The ramp enters the window at 0.25 V. With 300 samples before the trigger, the record begins at
// 0.25 - 0.3 = -0.05 V.
TEST_F(Reading, AWindowTriggersOnTheChannelOfThatName) {
    open();
    task.set(kReferenceTriggerType, tTriggerType::analogWindow, status);
    task.set(kReferenceTriggerWindowSource, u"b", status);
    task.set(kReferenceTriggerWindowBottom, 0.25, status);
    task.set(kReferenceTriggerWindowTop, 0.75, status);
    task.set(kPretriggerSamples, 300u, status);
    driveRamp(1);
    task.start(status);
    expectRamp(read(1000)[1], -0.05);

    // The name goes to the other input.
    task.stop(status);
    task.removeChannel(u"b", status);
    // The window source still says "b" after the channel is removed; the name is looked up again
    // when the task is verified.
    task.verify(status);
    EXPECT_EQ(takeCode(), -200077) << "no channel has that name";
    task.addChannel(u"Dev1/scopeCh1", u"c", status);
    task.removeChannel(u"a", status);
    // The channels are now "c" and "b" in this order, so "b" is still column 1 although it has
    // moved to the first input.
    task.addChannel(u"Dev1/scopeCh0", u"b", status);
    setLimits(task, u"b", 2.0, status);
    driveRamp(0);
    // 0 V lies outside the window of 0.25 to 0.75 V, so the second input can't cause the trigger
    // and the result proves that the name was followed.
    drive(1, nSimulation::constant(0.0));
    task.start(status);
    expectRamp(read(1000)[1], -0.05);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(Reading, SoftwareStartsAndTriggers) {
    open();
    task.set(kStartTriggerType, tTriggerType::software, status);
    task.set(kReferenceTriggerType, tTriggerType::software, status);
    task.set(kPretriggerSamples, 100u, status);
    // The triggers are addressed by numbers that the task provides in these two attributes.
    const u32 start = task.get(kStartSoftwareTrigger, status), reference = task.get(kReferenceSoftwareTrigger, status);
    task.commit(status);
    // A commit is not enough: before the start, even a valid number is refused with -50006.
    task.sendSoftwareTrigger(start, status);
    EXPECT_EQ(takeCode(), -50006);

    driveRamp(0);
    task.start(status);
    // This number belongs to neither trigger. It is refused with -50150, and the run goes on
    // waiting.
    task.sendSoftwareTrigger(4711, status);
    EXPECT_EQ(takeCode(), -50150);
    // The start comes at 0.5 ms and the reference at 1.5 ms, when the ramp is at 0 V. The 100
    // samples before the trigger fit into the millisecond between them, so the record begins at
    // -0.1 V.
    clock.sleep(500'000);
    task.sendSoftwareTrigger(start, status);
    clock.sleep(1'000'000);
    task.sendSoftwareTrigger(reference, status);
    expectRamp(read(1000)[0], -0.1);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(Reading, ATriggerThatNeverComesTimesOutAndTheTaskStartsAgain) {
    open();
    task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
    task.set(kReferenceTriggerAnalogSource, u"b", status);
    // The second input stays at 0.5 V and doesn't reach this level until the ramp is driven there.
    task.set(kReferenceTriggerAnalogLevel, 1.0, status);
    task.start(status);
    const double before = board->getTime();
    EXPECT_TRUE(read(1000, 20)[0].empty());
    EXPECT_EQ(takeCode(), -200284);
    // The timeout of 20 ms is measured in the time of the board; a wait of its own for both
    // streams would come to 0.04 s.
    EXPECT_NEAR(board->getTime() - before, 0.02, 1e-3) << "one timeout for both streams";

    task.stop(status);
    driveRamp(1);
    task.start(status);
    EXPECT_NEAR(read(1000).at(1).at(1), 1.0, kTolerance);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(Reading, RangeAndScaleChangeTogether) {
    open();
    drive(1, nSimulation::constant(0.0123));
    // Half a code is the bound, so the right range with the scale of another one fails. At 0.02 V
    // a code is about 0.166 mV and 0.0123 V is code 74; with the scale for 2 V that would read as
    // about 1.27 V.
    for (const auto& [limit, rangeCode, voltsPerCode] :
         {std::tuple{2.0, 7u, 4.4 / 256}, {0.02, 15u, 0.0425 / 256}, {20.0, 0u, 44.3 / 256}}) {
        setLimits(task, u"b", limit, status);
        task.start(status);
        // Read while the task runs, as the settings are those the board has received.
        EXPECT_EQ(board->digitizer->getSettings()->channels[1].inputRangeCode, rangeCode);
        EXPECT_NEAR(read(10).at(1).at(0), 0.0123, voltsPerCode / 2);
        task.stop(status);
    }
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(Reading, CorrectingARefusedValueIsEnough) {
    open();
    task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
    task.set(kReferenceTriggerAnalogSource, u"a", status);
    // After the refused start, the value is corrected and the task started again, with no stop or
    // uncommit in between. The setter is a generic parameter because the lambdas passed have
    // different types.
    const auto expectRefusal = [&](i32 code, auto set, double bad, double good) {
        set(bad);
        task.start(status);
        EXPECT_EQ(takeCode(), code);
        set(good);
        task.start(status);
        EXPECT_EQ(read(1000)[0].size(), 1000u);
        task.stop(status);
        EXPECT_EQ(takeCode(), 0);
    };
    expectRefusal(
        -200077, [&](double rate) { task.set(kSampleClockRate, rate, status); }, 2e8, 1e6);
    expectRefusal(
        -200579, [&](double volts) { setLimits(task, u"a", volts, status); }, 30.0, 2.0);
    // A level of 3 V lies outside the limits of 2 V that the previous case has restored. At 1 V
    // the sine of 1.5 V crosses the level, so the read gets its record.
    expectRefusal(
        -200422, [&](double volts) { task.set(kReferenceTriggerAnalogLevel, volts, status); }, 3.0, 1.0);
}

TEST_F(Reading, AnotherWidthOfTheReadTypeRunsButIsNotScaled) {
    open();
    const auto readWith = [&](tHsdReadDataType type) {
        task.set(kFetchDataType, type, status);
        // The task is started just when it is not running, so consecutive calls without a stop
        // change the type under the same streams. The code is taken twice to tell a failure of
        // setting or starting from one of the read.
        if (task.getState() != tTaskState::running) task.start(status);
        EXPECT_EQ(takeCode(), 0);
        read(10);
        return takeCode();
    };
    EXPECT_EQ(readWith(tHsdReadDataType::twoBytes), -50003);
    EXPECT_EQ(readWith(tHsdReadDataType::oneByte), -50003) << "the running streams still deliver two bytes";
    task.stop(status);
    EXPECT_EQ(readWith(tHsdReadDataType::asStored), 0);
    // Still the run that began with asStored: eight bytes are refused at the read, and one byte
    // then succeeds without a restart.
    EXPECT_EQ(readWith(tHsdReadDataType::eightBytes), -50003);
    EXPECT_EQ(readWith(tHsdReadDataType::oneByte), 0);
}

TEST_F(Reading, AttributesReachTheRunningBoard) {
    open();
    // A value that differs from the default of 2048, so that the reads before and after the start
    // show where the value comes from.
    board->digitizer->words.phaseDacCode = 77;
    EXPECT_EQ(task.get(kVcxoPhaseDacCode, status), 2048u) << "no board is asked yet";
    task.start(status);
    task.set(kLowThresholdDacCode, 33u, status);
    // The new word is in the settings of the board without another start.
    EXPECT_EQ(board->digitizer->getSettings()->trigger.lowThresholdDacCode, 33u);
    EXPECT_EQ(task.get(kVcxoPhaseDacCode, status), 77u);
    EXPECT_EQ(takeCode(), 0);
    task.set(kTriggerToJClkWord, 1u, status);
    EXPECT_EQ(takeCode(), -224200);
}

// Ten periods in a record: the sine with 85 % of the codes, the square wave with 48 % of that.
TEST_F(Reading, ADeviceWithoutHardwareGeneratesItsSignals) {
    open({.withoutHardware = true});
    task.start(status);
    const auto values = read(1000);
    ASSERT_EQ(values[0].size(), 1000u);
    // 215.9 codes of 4.4 / 256 V are about 3.71 V from peak to peak, which gives the sine an
    // amplitude of 1.86 V and the square wave one of 0.89 V.
    const double fullScale = 0.85 * 254 * 4.4 / 256;
    double power = 0.0;
    for (std::size_t i = 0; i < 1000; ++i) {
        // Sums up the mean square. Over whole periods it is half the squared amplitude of a sine,
        // hence the root of twice the power below.
        power += values[0][i] * values[0][i] / 1000;
        // Ten periods in 1000 samples make 100 samples each; the index wraps round at the end of
        // the record.
        ASSERT_NEAR(values[0][i], values[0][(i + 100) % 1000], kTolerance);
        ASSERT_NEAR(std::abs(values[1][i]), 0.48 * fullScale / 2, kTolerance);
    }
    EXPECT_NEAR(std::sqrt(2 * power), fullScale / 2, kTolerance);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(Reading, TheRecordOfADeviceWithoutHardwareEndsToo) {
    open({.withoutHardware = true});
    for (int run = 0; run < 2; ++run) {
        task.start(status);
        auto& stream = *task.getInputStream(status);
        EXPECT_EQ(read(600)[0].size(), 600u);
        // The buffered count covers what is left of the record: 1000 - 600 = 400. The second read
        // asks for more and gets exactly these, and the next one is empty without an error.
        EXPECT_EQ(stream.getBufferedCount(status), 400u);
        EXPECT_EQ(read(600)[0].size(), 400u);
        EXPECT_EQ(stream.getBufferedCount(status), 0u);
        EXPECT_TRUE(read(600)[0].empty());
        task.stop(status);
    }
    EXPECT_EQ(takeCode(), 0);
}

}
