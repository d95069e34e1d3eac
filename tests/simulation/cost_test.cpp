// What a long or fast run costs a simulated board, and what happens when the computer cannot keep up.

#include "tests/allocations.h"
#include "tests/simulation/tasks_on_board.h"

#include <thread>

namespace {

using namespace nSimulation;

class Cost : public TasksOnBoard {
  protected:
    Cost() { plug(kFastAndWide); }

    // The first steps may take the memory that all later ones use.
    template <class Step> void expectConstantMemory(int steps, Step step) {
        // The limit below is for all the later steps together. With 200 steps a leak of 10 bytes
        // in each of the 800 later ones fails, with 2 steps it takes 1000 bytes in each of 8.
        for (int i = 0; i < steps; ++i) step();
        const std::ptrdiff_t before = getLiveBytes();
        for (int i = 0; i < 4 * steps; ++i) step();
        EXPECT_LT(getLiveBytes() - before, 8000);
        ASSERT_OK(status);
    }
};

TEST_F(Cost, AnHourOfOutputThatNobodySamplesEndsWithTheRightValue) {
    // Zero stands for a task without a limit, which follows the clock to its end. The other task
    // finishes long before that.
    for (const u64 total : {u64(0), u64(1'000'000'005)}) {
        const auto output = makeClocked({u"port0"}, 1e7, u"TXF0", true);
        if (total != 0) limit(*output, total);
        output->set(kOutputBufferSize, u64(7), status);
        write(*output, {0, 1, 2, 3, 4, 5, 6});
        // The line is held low before the start, so the first edge the task sees belongs to the
        // new clock, 1 µs later.
        board->terminals.setLevel(u"TXF0", false);
        output->start(status);
        tDigitalSignal hour = square(1e7, board->getTime() + 1e-6);
        // The clock ends with the falling edge of pulse 36'000'000'000, which is an hour at 10
        // MHz. The extra second in pass() lets it come to that end.
        hour.change(false, hour.findEdge(false, 0, 36'000'000'000));
        board->terminals.drive(u"TXF0", hour);
        pass(3'601'000);
        // The buffer of seven values repeats, so the last value is (n - 1) % 7: 5 for the whole
        // hour and 3 for the limited task.
        EXPECT_EQ(read(*output, 1), tValues{double(((total != 0 ? total : 36'000'000'000) - 1) % 7)});
        ASSERT_OK(status);
    }
}

TEST_F(Cost, OutputsThatNobodyObservesDoNotStopForEachOther) {
    std::vector<std::pair<tBoard*, tTaskPointer>> outputs;
    for (u64 place = 0; place < 3; ++place) {
        plug(kFast);
        outputs.emplace_back(board, makeClocked({u"ao0"}, 1e6));
        // At 1 MHz these totals take about 3000 s, so all three tasks are done within the hour.
        // They differ by one, which makes the final voltages 6, 0 and 1 and would show a board
        // that got another's count.
        limit(*outputs.back().second, 3'000'000'003 + place);
        write(*outputs.back().second, {0, 1, 2, 3, 4, 5, 6});
        outputs.back().second->start(status);
    }
    pass(3'600'000);
    for (u64 place = 0; place < 3; ++place)
        EXPECT_NEAR(outputs[place].first->getAnalog().getOutput(0), double((3'000'000'002 + place) % 7), 0.001);
    ASSERT_OK(status);
}

// The scheduler asks it for its next event before each step of a catch-up.
struct tStepCounter final : iSubsystem {
    bool isRunning() const override { return true; }
    // Answering kNever adds no step of its own to those it counts. The method is const, hence the
    // mutable counter.
    tBoardTime getNextTime() const override { return ++steps, kNever; }

    mutable u64 steps = 0;
};

// Each board has an output that is wired to an input, and a comparator on which a task waits for its trigger.
TEST_F(Cost, AStopAfterAPauseTakesFewStepsWithWiredOutputsAndComparators) {
    std::vector<tTaskPointer> outputs, inputs;
    for (int i = 0; i < 2; ++i) {
        plug(kFast);
        board->getAnalog().connect(0, 1);
        outputs.push_back(makeClocked({u"ao0"}, 1e6));
        write(*outputs.back(), {0, 1, 2, 3, 4, 5, 6});
        outputs.back()->start(status);
        inputs.push_back(makeClocked({u"ai0"}, 10.0));
        inputs.back()->set(kStartTriggerType, tTriggerType::analogEdge, status);
        inputs.back()->set(kStartTriggerAnalogSource, u"ai0", status);
        inputs.back()->set(kStartTriggerAnalogLevel, 1.0, status);
        inputs.back()->start(status);
    }
    tStepCounter counter;
    // It joins the board that was plugged in last, while the stop below goes to a task on the
    // first. As a local object it must be removed before the test ends.
    board->terminals.subsystems.add(counter, iSubsystem::tKind::changeDetection);
    pass(2000);
    outputs.front()->stop(status);
    board->terminals.subsystems.remove(counter);
    EXPECT_GT(counter.steps, 0u);
    // Two outputs at 1 MHz for 2 s give the four million values, so the limit allows one step for
    // 200 of them.
    EXPECT_LT(counter.steps, 20'000u) << "the outputs have put out four million values";
    ASSERT_OK(status);
}

// The voltage tells the number of the scan, up to 7. The buffer holds 1000.
TEST_F(Cost, AnAnalogInputThatWasLeftAloneForAnHourHasItsLastScans) {
    // The order counts: pass() below gets two hours from pausedAtTheEnd on, so that the pause or
    // the trigger, and not the end of the passing time, decides which scan is the last.
    enum { ownClock, externalClock, pausedAtTheEnd, triggeredAtTheEnd };
    constexpr u64 scans = 360'000'000;
    for (const int kind : {ownClock, externalClock, pausedAtTheEnd, triggeredAtTheEnd}) {
        SCOPED_TRACE(kind);
        const auto input = makeClocked({u"ai0"}, 1e5, kind == externalClock ? u"TXF0" : u"");
        input->set(kInputBufferSize, u64(1000), status);
        setStartTrigger(*input, u"TXF2");
        if (kind == pausedAtTheEnd) {
            input->set(kPauseTriggerType, tTriggerType::digitalLevel, status);
            input->set(kPauseTriggerDigitalSource, u"TXF1", status);
            input->set(kPauseTriggerDigitalLevel, tLevel::high, status);
        } else if (kind == triggeredAtTheEnd) {
            // Of the 1000 samples 990 come before the trigger, which leaves 10 after it. The
            // trigger edge is therefore placed 10 scans before the end.
            limit(*input, 1000);
            input->set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
            input->set(kReferenceTriggerDigitalSource, u"TXF1", status);
            input->set(kPretriggerSamples, 990u, status);
        }
        input->start(status);
        const double begin = board->getTime() + 1e-6;
        const u64 beforeEdge = kind == triggeredAtTheEnd ? scans - 10 : scans;
        // The voltage steps each 10 µs, counted from 1 µs before the start trigger, so a scan
        // falls inside its step and not on a border.
        board->getAnalog().drive(0, [=](double time) { return std::fmod(std::floor((time - begin) * 1e5), 7.0); });
        // The last edge comes 2 µs before a multiple of the 10 µs period. Scans fall 2 µs or 3 µs
        // after such multiples, so the edge lies clearly between two of them.
        board->terminals.driveFromNow({{u"TXF2", highFrom(2e-6)},
                                       {u"TXF0", square(1e5, 3e-6)},
                                       {u"TXF1", highFrom(1e-5 * double(beforeEdge) - 2e-6)}});
        pass(kind >= pausedAtTheEnd ? 7'200'000 : 3'600'000);
        // The unread scans were overwritten, and the first read reports that. The next one gets
        // what the buffer still holds. With a reference trigger there is nothing to report, since
        // the 1000 samples around it are all the task has to deliver.
        if (kind != triggeredAtTheEnd) {
            read(*input, 1, 0);
            EXPECT_EQ(takeCode(), -200010);
        }
        const tValues volts = read(*input, 1000, 0);
        ASSERT_OK(status);
        // The first value is (360'000'000 - 1000) % 7 = 4.
        for (u64 i = 0; i < 1000; ++i) ASSERT_NEAR(volts[i], double((scans - 1000 + i) % 7), 0.01) << i;
        EXPECT_EQ(board->analogInput->getScanCount(), scans);
        // Both lines go low again, so that the next kind of task gets fresh rising edges.
        board->terminals.driveFromNow({{u"TXF1", {}}, {u"TXF2", {}}});
    }
}

TEST_F(Cost, ScansThatAreOverwrittenStillClockOtherTasks) {
    const auto input = makeClocked({u"ai0"}, 1e5), counter = makeClocked({u"port0"}, 1e5, u"ai/SampleClock");
    input->set(kInputBufferSize, u64(10), status);
    // The counter starts before its clock does, so it misses no pulse: 9 ms at 100 scans a
    // millisecond make 900. The input is never read, and its buffer of 10 is overwritten many
    // times over.
    counter->start(status);
    input->start(status);
    pass(9);
    EXPECT_EQ(readAvailable(*counter).size(), 900u);
    ASSERT_OK(status);
}

TEST_F(Cost, ADigitalInputThatWasLeftAloneForAnHourHasItsLastSamples) {
    const auto input = makeClocked({u"port0"}, 1e7, u"TXF0");
    input->set(kInputBufferSize, u64(1000), status);
    input->set(kOverwriteMode, tOverwriteMode::allowed, status);
    input->start(status);
    const tBoardTime period = toBoardTime(1e-7);
    // The clock rises in the middle of each period, away from the changes of the line, which come
    // at whole multiples of 7 periods.
    board->terminals.driveFromNow({{u"TXF0", tDigitalSignal::clock(period, period / 2)},
                                   {u"port0/line0", tDigitalSignal::clock(14 * period, 7 * period)}});
    pass(3'600'000);
    // Overwriting is allowed, yet the first read still reports the loss; the second starts with
    // the oldest sample that is left.
    read(*input, 1, 0);
    EXPECT_EQ(takeCode(), -200010);
    const tValues values = read(*input, 1000, 0);
    ASSERT_OK(status);
    // Sample n is n / 7 % 2. The first one here is n = 35'999'999'000, a multiple of 14, so the
    // block begins with seven zeros and goes on with seven ones.
    for (u64 i = 0; i < 1000; ++i) ASSERT_EQ(values[i], (36'000'000'000 - 1000 + i) / 7 % 2) << i;
}

TEST_F(Cost, SamplesThatAreTakenInBlocksShowEachLineAtTheirOwnEdge) {
    const auto input = makeClocked({u"port0"}, 1e7, u"TXF0");
    input->start(status);
    const tBoardTime begin = toBoardTime(1e-6), period = toBoardTime(1e-7);
    board->terminals.driveFromNow({{u"TXF0", tDigitalSignal::clock(period, begin)},
                                   {u"port0/line0", tDigitalSignal::clock(20 * period, begin + 10 * period)},
                                   {u"port0/line31", tDigitalSignal::clock(74 * period, begin + 37 * period - 1)}});
    pass(0.2);
    const tValues values = read(*input, 1000);
    ASSERT_OK(status);
    // The shift binds tighter than the bitwise or, and i has to be unsigned for bit 31.
    for (u32 i = 0; i < 1000; ++i) ASSERT_EQ(values[i], i / 10 % 2 | i / 37 % 2 << 31) << i;
}

TEST_F(Cost, TasksThatHaveEndedOrStillWaitKeepNoPulses) {
    const auto input = makeClocked({u"ai0"}, 1e6);
    input->start(status);
    // The first output ends after two pulses of the input's clock, the second waits for an edge on
    // TXF1 that never comes.
    for (const bool waitsForTrigger : {false, true}) {
        const auto output = makeClocked({u"ao0"}, 1e6, u"ai/SampleClock");
        limit(*output, 2);
        if (waitsForTrigger) setStartTrigger(*output, u"TXF1");
        write(*output, {1, 2});
        output->start(status);
        // A step reads the 1000 scans that a millisecond brings, so the input's buffer does not
        // fill up. The 8 later steps bring 8000 pulses, and keeping even one byte for each would
        // fail.
        expectConstantMemory(2, [&] { pass(1), read(*input, 1000); });
    }
}

TEST_F(Cost, WritesToTerminalsLeaveNothingBehind) {
    const auto output = makeOutput({u"port1"});
    expectConstantMemory(200, [&] { write(*output, {0xFF, 0}); });
}

TEST_F(Cost, SignalsKeepNoChangesWhileTheClockStandsStill) {
    const tVirtualClock exactClock; // reading it takes no time
    // Without time passing, the pulses share one moment, so none of them grows older than the
    // others.
    expectConstantMemory(200, [&] { board->terminals.pulse(u"TXF0"); });
}

TEST_F(Cost, TheComparatorKeepsNoCrossings) {
    const auto input = makeClocked({u"ai0"}, 100.0);
    input->set(kPauseTriggerType, tTriggerType::analogLevel, status);
    input->set(kPauseTriggerAnalogSource, u"ai0", status);
    // A sawtooth of 20 kHz crosses zero over and over, 1600 teeth in the later steps. A pause
    // trigger needs the comparator for the whole run, unlike a start trigger.
    board->getAnalog().drive(0, [](double time) { return std::fmod(time * 2e4, 1.0) - 0.5; });
    input->start(status);
    expectConstantMemory(2, [&] { pass(10), computer.catchUp(); });
}

TEST_F(Cost, TheComparatorRestsOnceItsStartTriggerHasCome) {
    const auto input = makeClocked({u"ai0"}, 10.0);
    input->set(kStartTriggerType, tTriggerType::analogEdge, status);
    input->set(kStartTriggerAnalogSource, u"ai0", status);
    u64 looks = 0;
    // The voltage reaches zero 10 ms after begin, which takes about 2000 looks. A comparator that
    // went on for the 5 s would need a million.
    board->getAnalog().drive(0, [&, begin = board->getTime()](double time) { return ++looks, time - begin - 0.01; });
    input->start(status);
    pass(5000);
    // The scan after the first would read about 0.1 V, so this also shows that the task started at
    // the edge.
    EXPECT_NEAR(read(*input, 1).at(0), 0.0, 0.05);
    EXPECT_LT(looks, 3000u) << "it looks 200 times in a millisecond";
    ASSERT_OK(status);
}

// The input is differential: what drives its other terminal counts the looks.
TEST_F(Cost, TheComparatorLooksAheadToTheNextUpdateOfAWiredOutputOnly) {
    u64 looks = 0;
    board->getAnalog().connect(0, 0);
    board->getAnalog().drive(8, [&](double) { return ++looks, 0.0; });
    const auto output = makeClocked({u"ao0"}, 1e5), input = makeClocked({u"ai0"}, 10.0);
    write(*output, {0, 1, 2, 3, 4, 5, 6});
    output->start(status);
    input->set(kStartTriggerType, tTriggerType::analogEdge, status);
    input->set(kStartTriggerAnalogSource, u"ai0", status);
    // The output never goes beyond 6 V, so the trigger does not come and the comparator stays at
    // work.
    input->set(kStartTriggerAnalogLevel, 9.0, status);
    input->start(status);
    // Looks made during the start are left out of the count.
    looks = 0;
    pass(10);
    computer.catchUp();
    // The 10 ms hold 1000 updates: more than one look for each on average, but fewer than 50.
    EXPECT_GT(looks, 1000u);
    EXPECT_LT(looks, 50'000u) << "the output has put out a thousand values";
    ASSERT_OK(status);
}

TEST_F(Cost, ALineFilterKeepsNoPulses) {
    board->terminals.setFilter(u"TXF0", toBoardTime(1e-4));
    const auto input = makeClocked({u"port0"}, 1000.0, u"TXF0");
    input->start(status);
    // The steps after the first bring 1200 pulses, so keeping 7 bytes for each would exceed the
    // limit.
    expectConstantMemory(1, [&] {
        tick(300);
        EXPECT_EQ(readAvailable(*input).size(), 300u);
    });
}

TEST(RequestLog, KeepsTheLatestRequestsUnlessItIsToKeepAll) {
    constexpr u32 count = 5 * tRequestLog::kKeptRequests;
    for (const bool keepsAll : {false, true}) {
        tRequestLog log;
        if (keepsAll) log.keepAll();
        // The failure is put on the last request, so the status is still good for the earlier
        // ones. The failed request does not run its action but is logged all the same.
        log.failRequest(count - 1, kOutOfRange);
        tStatus2 status;
        u32 done = 0;
        for (u32 i = 0; i < count; ++i) log.run({tRequest::tReceiver::listener, i}, status, [&](tStatus2&) { ++done; });
        EXPECT_EQ(done, count - 1);
        EXPECT_EQ(log.getRequests().size(), keepsAll ? count : 2 * tRequestLog::kKeptRequests);
        EXPECT_EQ(log.getRequests().back().number, count - 1);
    }
}

// A watcher that sleeps makes an output slower than any computer's clock.
TEST_F(Cost, OnAVirtualClockNoTaskIsTooSlow) {
    const auto output = makeClocked({u"port0"}, 1e7, u"TXF0", true);
    limit(*output, 2000);
    output->set(kOutputBufferSize, u64(2), status);
    // If the watcher is called for each of the 2000 values, it sleeps 0.4 s in all, while the
    // clock on TXF0 needs only 200 µs of board time for them.
    lines().watch([](u32, tBoardTime) { std::this_thread::sleep_for(std::chrono::microseconds(200)); });
    write(*output, {0x55, 0xAA});
    output->start(status);
    runClock(1e7);
    pass(1);
    // The values take less than the millisecond that has passed, so no waiting time is allowed.
    output->waitUntilDone(0, status);
    ASSERT_OK(status);
}

using OwnClock = Machine;

TEST_F(OwnClock, TheTaskThatCannotKeepUpEndsAndOthersGoOn) {
    tStatus2 status;
    tBoard& board = computer.plug({.productID = 0x70AB});
    tDriverBroker::startDevice(proxyOf(board), status);
    const auto start = [&](tMeasurementTask& task, const std::u16string& channel, double rate) {
        task.addChannel(u"Dev1/" + channel, channel, status);
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kAcquisitionType, tAcquisitionType::continuous, status);
        task.set(kSampleClockRate, rate, status);
        if (channel == u"port0") {
            task.set(kChannelType, channel, tChannelType::digitalOutput, status);
            task.set(kSampleClockSource, u"10MHzRefClock", status);
        }
        if (channel == u"ao0") task.set(kOutputBufferSize, u64(2), status);
        if (channel != u"ai0") task.write(tValues{0, 0}, 0, status);
        task.start(status);
    };
    // Takes any arguments and returns 0.0, so the same function can slow down a line watcher, an
    // output watcher and an input's voltage.
    const auto dawdle = [](auto...) { return getClock().spin(20'000), 0.0; };
    board.digital->lines.watch(dawdle);
    board.getAnalog().watchOutputs(dawdle);

    tMeasurementTask healthy, digital, analog;
    start(healthy, u"ai0", 10.0);
    start(digital, u"port0", 1e7);
    start(analog, u"ao0", 1e6);
    ASSERT_OK(status);
    for (tMeasurementTask* task : {&digital, &analog}) {
        // Each wait has a status of its own, because the expected error would otherwise spoil the
        // one that the healthy task goes on using.
        tStatus2 waiting;
        task->waitUntilDone(60'000, waiting);
        EXPECT_EQ(waiting.getCode(), -200010);
    }
    double volts[8];
    EXPECT_EQ(healthy.read(8, 60'000, volts, nullptr, status), 8u);

    healthy.stop(status);
    healthy.set(kSampleClockRate, 1e6, status);
    board.getAnalog().drive(0, dawdle);
    healthy.start(status);
    // Now the healthy task becomes the slow one: a million scans a second, each of which has to
    // ask dawdle for its voltage.
    tValues many(1'000'000);
    healthy.read(1'000'000, 60'000, many, nullptr, status);
    EXPECT_EQ(status.getCode(), -200010);
}

// Its scans cannot be left out, since its clock is exported, and an hour of them would take many seconds.
TEST_F(OwnClock, AnInputThatHasLostSamplesEndsWhenCatchingUpTakesLong) {
    tStatus2 status;
    tBoard& board = computer.plug({.productID = 0x70AB});
    tDriverBroker::startDevice(proxyOf(board), status);
    tMeasurementTask task;
    task.addChannel(u"Dev1/ai0", u"input", status);
    task.set(kTimingType, tSampleTimingType::sampleClock, status);
    task.set(kAcquisitionType, tAcquisitionType::continuous, status);
    task.set(kSampleClockRate, 1e4, status);
    task.set(kInputBufferSize, u64(10), status);
    task.set(kSampleClockDestinations, tTexts{u"TXF5"}, status);
    task.start(status);
    ASSERT_OK(status);
    {
        // Within this block an hour, in nanoseconds, passes on a virtual clock. The reads below
        // are outside it.
        tVirtualClock pause;
        board.getTime();
        pause.sleep(3'600'000'000'000);
        board.getTime();
    }
    tValues volts(100);
    // The error lasts: unlike a plain overwrite, after which the next read succeeds, it comes back
    // at the second read.
    for (int i = 0; i < 2; ++i) {
        tStatus2 reading;
        task.read(100, 1000, volts, nullptr, reading);
        EXPECT_EQ(reading.getCode(), -200010);
    }
    // An hour at 10 kHz has 36 million scans; a smaller count shows that catching up was broken
    // off.
    EXPECT_LT(board.analogInput->getScanCount(), 36'000'000u);
}

}
