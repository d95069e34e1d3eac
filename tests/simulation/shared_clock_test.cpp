// Tasks that share a clock on a simulated board take their samples at the same edges.

#include "framework/attributes/catalogue/analog_input.h"
#include "tests/environment_number.h"
#include "tests/simulation/tasks_on_board.h"

#include <random>

namespace {

using namespace nSimulation;
using SharedClock = TasksOnBoard;

TEST_F(SharedClock, AnExternalTimebaseGivesTheTimesOfAnInternalOne) {
    plug(kNarrow);
    recordAnalogOutputs();
    const auto input = makeClocked({u"ai0", u"ai1"}, 1000.0), output = makeClocked({u"ao0"}, 1000.0);
    for (tMeasurementTask* task : {input.get(), output.get()}) {
        task->set(kTimebaseSource, u"TXF0", status);
        task->set(kTimebaseRate, 1e6, status);
        setStartTrigger(*task, u"TXF1");
        task->set(kStartDelayUnits, tDigitalWidthUnits::seconds, status);
        task->set(kStartDelay, 250e-6, status);
    }
    input->set(kConvertClockTimebase, tQIOAIConvertTimebaseSource::sampleClockTimebase, status);
    input->set(kConvertClockRate, 1e4, status);
    write(*output, {1, 2});
    runClock(1e6);
    input->start(status);
    output->start(status);
    driveRamps(1000.0); // a millivolt for each microsecond
    const double trigger = board->getTime();
    board->terminals.pulse(u"TXF1");
    pass(2);
    const tValues volts = read(*input, 2);
    ASSERT_OK(status);
    for (std::size_t scan = 0; scan < 2; ++scan) {
        EXPECT_NEAR(updateTimes.at(scan) - trigger, 250e-6 + 1e-3 * double(scan), 1e-6);
        EXPECT_NEAR(volts[2 * scan], 0.25 + double(scan), 0.005);
        EXPECT_NEAR(volts[2 * scan + 1] - volts[2 * scan], 0.1, 0.001);
    }
}

TEST_F(SharedClock, TheSampleClockIsPassedOnBeforeTheScanThatItBegins) {
    for (const tMechanism mechanism : {tMechanism::dma, tMechanism::immediate}) {
        plug(kFast);
        board->getAnalog().connect(0, 0);
        const auto input = makeClocked({u"ai0", u"ai1"}, 1000.0);
        const auto output = makeClocked({u"ao0"}, 1000.0, u"ai/SampleClock");
        for (const char16_t* channel : {u"ai0", u"ai1"}) input->set(kAITransferMechanism, channel, mechanism, status);
        input->set(kConvertClockRate, 4000.0, status); // so that readers look in the middle of a scan
        write(*output, {0, 1, 2, 3});
        output->start(status);
        input->start(status);
        if (mechanism == tMechanism::dma) pass(4);
        for (const double volts : {0, 1, 2, 3}) EXPECT_NEAR(read(*input, 1).at(0), volts, 0.001);
        ASSERT_OK(status);
    }
}

TEST_F(SharedClock, AScanThatHasBegunOutlastsItsClock) {
    plug(kNarrow);
    recordAnalogOutputs();
    const auto input = makeClocked({u"ai0", u"ai1", u"ai2", u"ai3"}, 1e4, u"TXF14");
    const auto output = makeClocked({u"ao0"}, 1e4, u"TXF14"), generator = makeFrequencyOutput(6250.0);
    write(*output, {1, 2});
    input->start(status);
    output->start(status);
    generator->start(status);
    pass(0.085); // the first edge comes after half a period
    generator->stop(status);
    generator->start(status);
    pass(0.32);
    EXPECT_EQ(readAvailable(*input).size(), 3u * 4);
    EXPECT_EQ(updates.size(), 3u);
    ASSERT_OK(status);
}

TEST_F(SharedClock, AnEdgeThatIsPausedCannotComeTooSoon) {
    for (const bool isPaused : {true, false}) {
        plug(kNarrow);
        const auto input = makeClocked({u"ai0", u"ai1", u"ai2", u"ai3"}, 100.0, u"TXF0");
        input->set(kConvertClockRate, 1000.0, status); // so a scan takes more than 3 ms
        input->set(kPauseTriggerType, tTriggerType::digitalLevel, status);
        input->set(kPauseTriggerDigitalSource, u"TXF1", status);
        input->set(kPauseTriggerDigitalLevel, tLevel::high, status);
        input->start(status);
        board->terminals.driveFromNow(
            {{u"TXF0", square(1000.0, 1e-3)}, {u"TXF1", isPaused ? highBetween(1.5e-3, 9.5e-3) : tDigitalSignal()}});
        pass(10.1); // into the second scan
        board->terminals.setLevel(u"TXF1", true);
        pass(10);
        EXPECT_EQ(read(*input, 2, 0).size(), isPaused ? 2u * 4 : 1u * 4);
        EXPECT_EQ(takeCode(), isPaused ? 0 : -200019);
    }
}

TEST_F(SharedClock, TheClockOfAnInputEndsWithTheScanThatFindsItsBufferFull) {
    plug(kNarrow);
    const auto input = makeClocked({u"ai0"}, 1e5), counter = makeClocked({u"port0"}, 1e5, u"ai/SampleClock");
    input->set(kInputBufferSize, u64(10), status);
    input->set(kOverwriteMode, tOverwriteMode::forbidden, status);
    counter->start(status);
    input->start(status);
    pass(5);
    EXPECT_EQ(readAvailable(*counter).size(), 11u);
    ASSERT_OK(status);
}

TEST_F(SharedClock, AnOutputThatNobodyWatchesIsWhereItsEdgesHaveTakenIt) {
    plug(kFast);
    const auto output = makeClocked({u"ao0"}, 1e6);
    output->set(kPauseTriggerType, tTriggerType::digitalLevel, status);
    output->set(kPauseTriggerDigitalSource, u"TXF1", status);
    output->set(kPauseTriggerDigitalLevel, tLevel::high, status);
    write(*output, {0, 1, 2, 3, 4, 5, 6});
    output->start(status);
    const double begin = board->getTime();
    board->terminals.drive(u"TXF1", highBetween(begin + 10.5e-6, begin + 1000.0 + 12.5e-6));
    clock.sleep(3'600'000'000'500);
    EXPECT_NEAR(board->getAnalog().getOutput(0), (2'600'000'000 - 2) % 7, 0.001);
    ASSERT_OK(status);
}

// An analog input, an analog output and a digital input each export their clock, and take it from TXF0 or from one of
// the others. The voltage and the lines count the edges at TXF0, so each sample tells which one it was taken at.
class RandomOrder : public TasksOnBoard {
  protected:
    enum tKind : u32 { analogInput, analogOutput, digitalInput, outside };
    static constexpr const char16_t* kClockOf[]{u"TXF5", u"TXF6", u"TXF7", u"TXF0"};
    static constexpr u32 kEdges = 180, kOutputScans = 7;
    static constexpr double kPeriod = 100e-6, kVoltsPerEdge = 0.05;

    struct tUser {
        tTaskPointer task;
        u32 source = outside;
        std::vector<u32> edges; // that have reached it in this run
    };

    void driveSignals() {
        begin = board->getTime() + kPeriod;
        board->getAnalog().drive(0, [this](double time) { return (time - begin) / kPeriod * kVoltsPerEdge; });
        for (u32 line = 0; line < 8; ++line)
            board->terminals.drive(lines().getLine(0, line).source,
                                   square(0.5 / (kPeriod * (1 << line)), begin + kPeriod * ((1 << line) - 0.25)));
        tDigitalSignal pulses;
        for (u32 edge = 0; edge < kEdges; ++edge)
            for (const bool isHigh : {true, false})
                pulses.change(isHigh, toBoardTime(begin + kPeriod * edge + (isHigh ? 0 : 1e-6)));
        board->terminals.drive(u"TXF0", pulses);
    }

    bool isRunning(u32 kind) const { return users[kind].task && users[kind].task->getState() == tTaskState::running; }
    // The clock of the digital input passes through as long as its routes stand.
    bool passesEdges(u32 kind, u32 hops = 0) const {
        if (kind == outside) return true;
        const tTaskPointer& task = users[kind].task;
        const bool isOpen =
            isRunning(kind) || (kind == digitalInput && task && task->getState() == tTaskState::committed);
        return isOpen && hops < outside && passesEdges(users[kind].source, hops + 1);
    }

    void start(u32 kind) {
        tUser& user = users[kind];
        if (!user.task) {
            user.source = random() % 2 == 0 ? u32(outside) : (kind + 1 + u32(random() % 2)) % outside;
            const tNames channels[]{{u"ai0", u"ai1", u"ai2"}, {u"ao0"}, {u"port0"}};
            user.task = makeClocked(channels[kind], 1 / kPeriod, kClockOf[user.source]);
            user.task->set(kSampleClockDestinations, tTexts{kClockOf[kind]}, status);
        }
        if (kind == analogOutput) {
            write(*user.task, {0, 1, 2, 3, 4, 5, 6});
            updates.clear(), updateTimes.clear();
        }
        user.edges.clear();
        user.task->start(status);
    }

    std::vector<u32> findTakenEdges(u32 kind) {
        std::vector<u32> taken;
        const auto note = [&](double edge) { taken.push_back(static_cast<u32>(std::lround(edge))); };
        if (kind == analogOutput) {
            computer.catchUp();
            for (std::size_t i = 0; i < updates.size(); ++i) {
                EXPECT_NEAR(updates[i], double(i % kOutputScans), 0.001);
                note((updateTimes[i] - begin) / kPeriod);
            }
            return taken;
        }
        const tValues values = readAvailable(*users[kind].task);
        for (std::size_t i = 0; i < values.size(); i += kind == analogInput ? 3 : 1)
            note(kind == analogInput ? values[i] / kVoltsPerEdge : values[i]);
        return taken;
    }

    void end(u32 kind, u32 edge, bool isWithinScan) {
        tUser& user = users[kind];
        if (kind == analogInput && isWithinScan) std::erase(user.edges, edge);
        EXPECT_EQ(findTakenEdges(kind), user.edges) << "task " << kind << " on the clock of " << user.source;
        checked += user.edges.size();
        if (random() % 2 == 0)
            user.task->stop(status);
        else
            user.task.reset();
    }

    std::mt19937 random;
    std::array<tUser, 3> users;
    double begin = 0.0; // the first edge
    std::size_t checked = 0;
};

TEST_F(RandomOrder, EachTaskTakesExactlyTheEdgesThatReachItWhileItRuns) {
    plug(kNarrow);
    recordAnalogOutputs();
    for (u32 seed = 0; seed < getEnvironmentNumber("SHARED_CLOCK_SEEDS", 6) && !HasFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        random.seed(seed);
        driveSignals();
        for (u32 edge = 0; edge < kEdges; ++edge) {
            for (u32 kind = 0; kind < outside; ++kind)
                if (isRunning(kind) && passesEdges(kind)) users[kind].edges.push_back(edge);
            const bool isWithinScan = random() % 2 == 0;
            pass((begin + kPeriod * edge + (isWithinScan ? 5e-6 : 60e-6) - board->getTime()) * 1e3);
            if (const u32 kind = u32(random() % 12); kind < outside)
                isRunning(kind) ? end(kind, edge, isWithinScan) : start(kind);
            ASSERT_OK(status);
        }
        users = {};
    }
    EXPECT_GT(checked, 500u);
}

}
