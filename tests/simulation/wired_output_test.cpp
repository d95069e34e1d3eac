// What the instruments of a lab board measure at an analog output that is wired to them.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/allocations.h"
#include "tests/simulation/tasks_on_board.h"

#include <numbers>

namespace {

using namespace nSimulation;

// Wires analog output 0 of a simulated board to its oscilloscope and multimeter terminals and
// checks that both read back what the output plays. A test plugs a board, wires it, starts a
// waveform with play and then reads it through measure (one multimeter value) or record (1000
// scope samples). The task that play returns must be kept for as long as the output is to run.
// Time is simulated and moves through pass or through a virtual clock, so the expected values
// follow from sample rates and waveform lengths. The later tests cover failing allocations,
// piecewise writing, the depth of the output's history, and independence from how often the board
// is updated.
class WiredOutput : public TasksOnBoard {
  protected:
    static constexpr u32 kLab = 0x73A6, kScopeTerminal = kFirstScopeTerminal, kMultimeterTerminal = 18;
    static constexpr double kOffset = 1.5, kAmplitude = 2.0;

    void plugAndWire(u32 productID) {
        plug(productID);
        for (const u32 terminal : {kScopeTerminal, kMultimeterTerminal}) board->getAnalog().connect(0, terminal);
    }
    // The buffer holds a whole number of periods, so it can be repeated without a jump at the
    // seam. Taking i * periods modulo samples keeps the angle below one turn, which makes the
    // periods agree to the last bit when samples is a multiple of periods. With 1000 samples and
    // 10 periods, i = 250 gives 2500 % 1000 = 500, half a turn, and so about 1.5 V.
    static tValues makeSine(u64 samples, u64 periods) {
        tValues volts;
        for (u64 i = 0; i < samples; ++i)
            volts.push_back(kOffset + kAmplitude * std::sin(2 * std::numbers::pi * double(i * periods % samples) /
                                                            double(samples)));
        return volts;
    }
    // The buffer is made exactly as long as the waveform and is filled before the start, so the
    // output repeats just these values.
    tTaskPointer play(double rate, const tValues& volts) {
        auto task = makeClocked({u"ao0"}, rate);
        task->set(kOutputBufferSize, u64(volts.size()), status);
        write(*task, volts);
        task->start(status);
        return task;
    }

    // The task is local, so the multimeter is free again for the next call. The status is checked
    // here because callers get only the number.
    double measure(tUsageTypeAI type) {
        const auto task = makeInput({u"dmm"});
        task->set(kMeasurementType, u"dmm", type, status);
        task->set(kMinimum, u"dmm", 0.0, status);
        task->set(kMaximum, u"dmm", 10.0, status);
        double value = 0.0;
        task->start(status);
        task->read(1, 1000, {&value, 1}, nullptr, status);
        EXPECT_EQ(status.getCode(), 0) << toUtf8(describe(status));
        return value;
    }
    // The task is returned unstarted so that a caller can still add a reference trigger.
    tTaskPointer makeScope(double rate, u64 samples, tCoupling coupling) {
        auto task = makeInput({u"scopeCh0"});
        task->set(kTimingType, tSampleTimingType::sampleClock, status);
        task->set(kSampleClockRate, rate, status);
        task->set(kSamplesPerChannel, samples, status);
        task->set(kCoupling, u"scopeCh0", coupling, status);
        return task;
    }
    tValues record(double rate, tCoupling coupling) {
        const auto task = makeScope(rate, 1000, coupling);
        task->start(status);
        return read(*task, 1000);
    }
};

TEST_F(WiredOutput, EachInstrumentSeesTheWaveform) {
    for (const u32 productID : {kLab, kProductWithDigitizer}) {
        plugAndWire(productID);
        // 1000 samples with 10 periods at 100,000 samples a second make a sine of 1 kHz. The 1000
        // samples of a record at the same rate therefore span 10 full periods and contain both
        // peaks.
        const auto output = play(1e5, makeSine(1000, 10));
        EXPECT_NEAR(measure(tUsageTypeAI::voltage), kOffset, 1e-3);
        // The AC reading is the effective value without the offset: 2 / sqrt(2), about 1.414 V.
        EXPECT_NEAR(measure(tUsageTypeAI::acVoltage), kAmplitude / std::numbers::sqrt2, 1e-3);
        for (const tCoupling coupling : {tCoupling::ac, tCoupling::dc}) {
            const tValues volts = record(1e5, coupling);
            ASSERT_OK(status);
            const auto [lowest, highest] = std::ranges::minmax(volts);
            // DC coupling keeps the 1.5 V offset, so the limits are -0.5 V and 3.5 V. AC coupling
            // removes it and leaves -2 V and 2 V.
            const double offset = coupling == tCoupling::dc ? kOffset : 0.0;
            EXPECT_NEAR(lowest, offset - kAmplitude, 0.05) << productID;
            EXPECT_NEAR(highest, offset + kAmplitude, 0.05) << productID;
        }
        output->stop(status);
        // A stopped output holds one steady voltage, which has no AC part.
        EXPECT_NEAR(measure(tUsageTypeAI::acVoltage), 0.0, 1e-3);
    }
}

TEST_F(WiredOutput, TheMultimeterMayBeWiredToAWaveformThatPlaysAlready) {
    plug(kLab);
    const auto output = play(1e5, makeSine(1000, 10));
    // The waveform has been running for many periods before the wire exists, so the multimeter has
    // to find values that were put out before it was connected.
    pass(500);
    board->getAnalog().connect(0, kMultimeterTerminal);
    EXPECT_NEAR(measure(tUsageTypeAI::acVoltage), kAmplitude / std::numbers::sqrt2, 1e-3);
}

TEST_F(WiredOutput, TheMultimeterShowsThePresentValue) {
    plugAndWire(kLab);
    const auto single = makeTask({u"ao0"}, false);
    // The range has to include the -2 V that is written below.
    single->set(kOutputMinimum, u"ao0", -10.0, status);
    single->set(kOutputMaximum, u"ao0", 10.0, status);
    for (const double volts : {4.0, -2.0}) {
        write(*single, {volts});
        EXPECT_NEAR(measure(tUsageTypeAI::voltage), volts, 1e-3);
        EXPECT_NEAR(measure(tUsageTypeAI::acVoltage), 0.0, 1e-3);
    }
    // Both tasks use ao0, so the first one gives up its hold before the clocked one is started.
    single->uncommit(status);
    // At two values a second each value stays for 500 ms. The first wait of 250 ms leads to the
    // middle of a step, and each further 500 ms to the middle of the next, so the readings are 1,
    // 3 and, after the buffer repeats, 1 again.
    const auto steps = play(2.0, {1.0, 3.0});
    pass(250);
    for (const double volts : {1.0, 3.0, 1.0}) {
        EXPECT_NEAR(measure(tUsageTypeAI::voltage), volts, 1e-3);
        pass(500);
    }
    ASSERT_OK(status);
}

// AC coupling takes off the whole voltage of an output that has come to rest.
TEST_F(WiredOutput, AStopNeedsNoMemory) {
    plugAndWire(kProductWithDigitizer);
    // The argument runs through 0, 1, 2 and 3, fifteen times each, so that the failure can strike
    // at different points of the stop.
    for (u32 round = 0; round < 60; ++round) {
        const auto output = play(1e5, makeSine(1000, 10));
        pass(1);
        {
            // The block limits the failure to the stop. The checks after it may allocate again.
            const tFailingAllocation failure(round % 4);
            output->stop(status);
        }
        ASSERT_OK(status);
        const tBoardTime now = board->terminals.clock.getNow();
        // The comparison is exact: an output at rest must leave no remainder of the former mean.
        EXPECT_EQ(board->getAnalog().getVolts(kScopeTerminal, nBoards::nTerminal::ground, now, true), 0.0);
    }
}

// The scans are written while the output runs, and each is put out once.
TEST_F(WiredOutput, AWaveformMayBeWrittenPieceByPiece) {
    plugAndWire(kProductWithDigitizer);
    const auto output = makeClocked({u"ao0"}, 1e5);
    // A piece is 5000 samples with 50 periods, which is 50 ms of the same 1 kHz sine, so the
    // pieces join without a jump.
    const tValues piece = makeSine(5000, 50);
    output->set(kOutputBufferSize, u64(20'000), status);
    // Without regeneration old values may not be repeated, so the writer has to stay ahead of the
    // output.
    output->set(kRegenerationMode, tRegenerationMode::forbidden, status);
    // Three pieces give a lead of 15,000 values, or 150 ms, in a buffer for 20,000. Each turn of
    // the loop below uses up 5000 and adds 5000, so the lead remains and there is room for the
    // write. It also outlasts the 10 ms of the record at the end.
    for (int i = 0; i < 3; ++i) write(*output, piece);
    output->start(status);
    for (int i = 0; i < 20; ++i) {
        pass(50);
        write(*output, piece);
    }
    // Given a range, minmax returns copies of the values, so they outlive the temporary record.
    const auto [lowest, highest] = std::ranges::minmax(record(1e5, tCoupling::ac));
    EXPECT_NEAR(lowest, -kAmplitude, 0.05);
    EXPECT_NEAR(highest, kAmplitude, 0.05);
    ASSERT_OK(status);
}

// The output puts out a million values a second. The oldest sample lies 16,000 sample periods before the trigger.
TEST_F(WiredOutput, ARecordReachesBackAsFarAsTheOutputIsRemembered) {
    plugAndWire(kProductWithDigitizer);
    const auto output = play(1e6, makeSine(1000, 1));
    // At 100,000 samples a second 16,000 samples reach back 160 ms, or 160,000 output values,
    // which are still remembered. At 40,000 they reach back 400 ms, or 400,000 values, and the
    // read must fail.
    for (const auto& [rate, code] : {std::pair(1e5, 0), std::pair(4e4, -200010)}) {
        const auto scope = makeScope(rate, 16'300, tCoupling::dc);
        scope->set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
        scope->set(kReferenceTriggerDigitalSource, u"TXF1", status);
        scope->set(kPretriggerSamples, 16'000u, status);
        scope->start(status);
        // Five seconds are far more than the 400 ms that the slower scope needs for its samples
        // before the trigger.
        pass(5000);
        board->terminals.pulse(u"TXF1");
        const tValues volts = read(*scope, 16'300);
        EXPECT_EQ(takeCode(), code);
        if (code != 0) continue;
        ASSERT_EQ(volts.size(), 16'300u);
        // The first 100 samples are the oldest. They cover 1 ms, one full period of the output, so
        // both peaks must be among them.
        const auto [lowest, highest] = std::ranges::minmax(std::span(volts).first(100));
        EXPECT_NEAR(lowest, kOffset - kAmplitude, 0.05);
        EXPECT_NEAR(highest, kOffset + kAmplitude, 0.05);
    }
}

TEST_F(WiredOutput, NothingDependsOnWhoLooksAtTheBoard) {
    // Runs the same experiment with or without updates of the simulated computer in between. Each
    // run plugs the board anew.
    const auto run = [&](bool isWatched) {
        tVirtualClock exact; // reading it takes no time
        plugAndWire(kProductWithDigitizer);
        // The scope takes one of every ten output values. As 10 and 1009 have no common factor, it
        // meets each of the 1009 values before one comes again, so a shift by a single value would
        // show.
        const auto output = play(1e6, makeSine(1009, 3)), scope = makeScope(1e5, 2000, tCoupling::ac);
        scope->set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
        scope->set(kReferenceTriggerDigitalSource, u"TXF1", status);
        scope->set(kPretriggerSamples, 1900u, status);
        scope->start(status);
        for (int i = 0; i < 10'000; ++i) {
            // Steps of 47 microseconds do not fit the scope's period of 10, so the updates fall at
            // changing points between samples. Together they last 0.47 s, well over the 19 ms
            // needed for 1900 samples.
            exact.sleep(47'000);
            if (isWatched) computer.catchUp();
        }
        board->terminals.pulse(u"TXF1");
        tValues seen = read(*scope, 2000);
        seen.push_back(measure(tUsageTypeAI::acVoltage));
        return seen;
    };
    const tValues watched = run(true);
    EXPECT_EQ(watched.size(), 2001u);
    // The 2000 samples and the multimeter value must be identical, not merely close.
    EXPECT_EQ(watched, run(false));
    ASSERT_OK(status);
}

// AC coupling takes off the mean, for which a board looks only now and then.
TEST_F(WiredOutput, TheMeanOfAWaveformThatIsBeingWrittenDependsOnTimeAlone) {
    const auto run = [&](bool isWatched) {
        tVirtualClock exact;
        plugAndWire(kProductWithDigitizer);
        // The buffer starts as 200 ms of zeros. The 20 pieces of 1000 values written below replace
        // it once from end to end.
        const auto output = play(1e5, tValues(20'000, 0.0));
        tValues seen;
        for (int piece = 1; piece <= 20; ++piece) {
            write(*output, tValues(1000, piece % 10));
            // The wait grows from 10 to 200 steps, about 0.5 ms to 9.4 ms, so the records begin at
            // varying distances from the writes.
            for (int i = 0; i < 10 * piece; ++i) {
                exact.sleep(47'000);
                if (isWatched) computer.catchUp();
            }
            std::ranges::copy(record(1e5, tCoupling::ac), std::back_inserter(seen));
        }
        return seen;
    };
    const tValues watched = run(true);
    EXPECT_EQ(watched.size(), 20'000u);
    EXPECT_EQ(watched, run(false));
    ASSERT_OK(status);
}

}
