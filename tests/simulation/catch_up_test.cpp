// What tasks get does not depend on when, or how often, somebody looks at their boards.

#include "framework/attributes/catalogue/analog_input.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/environment_number.h"
#include "tests/simulation/tasks_on_board.h"

#include <random>

namespace {

using namespace nSimulation;

// Random tasks on two boards, one of which may have a scope, clock, trigger and sample each other. One run catches up
// all the time and watches each update; the other is left alone, and so takes samples in blocks and skips what nobody
// can see.
class CatchUp : public TasksOnBoard {
  protected:
    enum tKind : u32 { analogInput, analogOutput, digitalInput, digitalOutput, generator, remoteInput, scope, kinds };
    static constexpr double kStep = 4e-3;

    template <class T> T choose(std::initializer_list<T> values) { return values.begin()[random() % values.size()]; }
    bool oneIn(u32 cases) { return random() % cases == 0; }
    std::u16string chooseSignal() {
        return (oneIn(8) ? remote : own) +
               choose({u"TXF0", u"TXF0", u"TXF1", u"TXF2", u"TXF5", u"TXF6", u"TXF14", u"ai/SampleClock",
                       u"ao/SampleClock", u"ChangeDetectionEvent", u"AnalogComparisonEvent"});
    }

    void setTriggers(tMeasurementTask& task, bool isInput) {
        enum { start = 1, pause }; // the board has one comparator for all triggers
        const u32 compared = isInput ? u32(random() % 5) : 0;
        if (oneIn(4)) {
            setStartTrigger(task, chooseSignal().c_str());
        } else if (compared == start) {
            task.set(kStartTriggerType, tTriggerType::analogEdge, status);
            task.set(kStartTriggerAnalogSource, u"ai0", status);
            task.set(kStartTriggerAnalogLevel, 2.5, status);
            task.set(kStartTriggerAnalogHysteresis, choose({0.0, 2.0}), status);
        }
        if (isInput && oneIn(4)) {
            limit(task, 20);
            task.set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
            task.set(kReferenceTriggerDigitalSource, oneIn(2) ? own + u"TXF2" : chooseSignal(), status);
            task.set(kPretriggerSamples, 10u, status);
        } else if (compared == pause) {
            task.set(kPauseTriggerType, tTriggerType::analogLevel, status);
            task.set(kPauseTriggerAnalogSource, u"ai0", status);
            task.set(kPauseTriggerAnalogLevel, 2.5, status);
        } else if (oneIn(4)) {
            task.set(kPauseTriggerType, tTriggerType::digitalLevel, status);
            task.set(kPauseTriggerDigitalSource, own + choose({u"TXF1", u"TXF2", u"TXF6"}), status);
        }
    }

    tTaskPointer makeScope() {
        auto task = makeInput({u"scopeCh0"});
        task->set(kTimingType, tSampleTimingType::sampleClock, status);
        task->set(kSampleClockRate, choose({1e5, 1e6}), status);
        task->set(kSamplesPerChannel, u64(20), status);
        task->set(kCoupling, u"scopeCh0", choose({tCoupling::ac, tCoupling::dc}), status);
        task->set(kPretriggerSamples, 10u, status);
        if (oneIn(2)) {
            task->set(kReferenceTriggerType, tTriggerType::analogEdge, status);
            task->set(kReferenceTriggerAnalogSource, u"scopeCh0", status);
            task->set(kReferenceTriggerAnalogLevel, 0.5, status);
        } else {
            task->set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
            task->set(kReferenceTriggerDigitalSource, chooseSignal(), status);
        }
        return task;
    }
    tTaskPointer make(u32 kind) {
        if (kind == scope) return makeScope();
        if (kind == generator) return makeFrequencyOutput(choose({1e4, 1e5}));
        const bool isDigital = kind == digitalInput || kind == digitalOutput;
        const tNames channels[]{{u"ai0", u"ai1"}, {u"ao0"}, {u"port0"}, {u"port0/line0:3"}, {}, {u"ai0"}};
        const double rate = choose({1e4, 1e5, 2.5e5});
        const std::u16string source = isDigital || oneIn(2) ? chooseSignal() : u"";
        auto task = makeClocked(channels[kind], rate, source, kind == digitalOutput);
        if (!source.empty() && oneIn(3)) task->set(kSampleClockEdge, tEdge::falling, status);
        if (oneIn(4)) task->set(kSampleClockDestinations, tTexts{own + choose({u"TXF5", u"TXF6"})}, status);
        if (oneIn(4)) limit(*task, 900);
        if (!isDigital) setTriggers(*task, kind != analogOutput);
        if (kind == digitalInput && oneIn(3)) {
            task = makeInput({u"port0"});
            task->set(kTimingType, tSampleTimingType::changeDetection, status);
            task->set(kChangeDetectionRisingLines, tTexts{own.substr(1) + u"port0"}, status);
        }
        if (kind == analogOutput || kind == digitalOutput) {
            task->set(kOutputBufferSize, u64(7), status);
            write(*task, {0, 1, 2, 3, 4, 5, 6});
        } else {
            task->set(kInputBufferSize, u64(20), status);
            task->set(kOverwriteMode, oneIn(8) ? tOverwriteMode::forbidden : tOverwriteMode::allowed, status);
        }
        return task;
    }

    // Gives all status codes, samples and output levels.
    tValues run(u32 seed, bool isWatched) {
        random.seed(seed);
        tBoard* boards[2];
        for (const u32 i : {1, 0}) {
            plug(i == 0 ? choose({kFast, kProductWithDigitizer}) : kFast);
            boards[i] = board;
            (i == 0 ? own : remote) = u"/" + computer.configuration.getDeviceName(board->getGUID(), status) + u"/";
            board->terminals.driveFromNow({{u"TXF0", square(choose({3e4, 2e5}), 1e-6)},
                                           {u"TXF1", square(700.0, 1e-4)},
                                           {u"TXF2", square(40.0, 1e-2)},
                                           {u"port0/line7", square(9e3, 1e-5)}});
            board->getAnalog().drive(i == 0 ? 1 : 0, [](double time) { return std::fmod(time * 1e3, 5.0); });
        }
        for (const u32 terminal : {0u, kFirstScopeTerminal}) board->getAnalog().connect(0, terminal);
        if (oneIn(3)) board->terminals.setFilter(u"TXF6", toBoardTime(2e-6));
        if (isWatched) record(), recordAnalogOutputs();

        tValues seen;
        std::array<tTaskPointer, kinds> tasks;
        const tBoardTime begin = boards[0]->terminals.clock.getNow();
        for (u32 step = 1; step <= 24; ++step) {
            const auto getRest = [&] {
                return begin + toBoardTime(step * kStep) - boards[0]->terminals.clock.getNow();
            };
            while (isWatched && getRest() > toBoardTime(60e-6)) exactClock.sleep(47'000), computer.catchUp();
            exactClock.sleep(getRest() / kNanosecond);

            const u32 kind = u32(random() % kinds);
            board = boards[kind == remoteInput];
            if (tTaskPointer& task = tasks[kind]; !task) {
                task = make(kind);
                task->start(status);
                if (status.isFatal()) task.reset();
            } else {
                if (kind == analogInput || kind == digitalInput || kind == remoteInput || kind == scope)
                    for (int i = 0; i < 2; ++i) { // the first read may only report an overflow
                        std::ranges::copy(read(*task, 20, 0), std::back_inserter(seen));
                        seen.push_back(takeCode());
                    }
                if (oneIn(3)) task.reset();
            }
            board = boards[0];
            seen.insert(seen.end(), {double(takeCode()), board->getAnalog().getOutput(0), double(look(0))});
        }
        return seen;
    }

    tVirtualClock exactClock; // reading it takes no time
    std::mt19937 random;
    std::u16string own, remote; // what the names of their terminals begin with
};

TEST_F(CatchUp, ABoardThatIsLeftAloneGivesWhatAWatchedOneGives) {
    std::ptrdiff_t samples = 0;
    for (u32 seed = 0; seed < getEnvironmentNumber("CATCH_UP_SEEDS", 20); ++seed) {
        const tValues watched = run(seed, true);
        ASSERT_EQ(run(seed, false), watched) << "seed " << seed;
        samples += std::ranges::count_if(watched, [](double value) { return value > 0; });
    }
    EXPECT_GT(samples, 300);
}

// Short pulses of different heights begin when the scope looks at some samples only.
TEST_F(CatchUp, AScopeIsTriggeredByTheSamePulseHoweverOftenSomebodyLooks) {
    constexpr double silence = 0.02, period = 1.7e-6;
    const auto record = [&](u64 nanosecondsBetweenLooks) {
        plug(kProductWithDigitizer);
        const auto scope = makeInput({u"scopeCh0"});
        scope->set(kTimingType, tSampleTimingType::sampleClock, status);
        scope->set(kSampleClockRate, 1e8, status);
        scope->set(kSamplesPerChannel, u64(200), status);
        scope->set(kReferenceTriggerType, tTriggerType::analogEdge, status);
        scope->set(kReferenceTriggerAnalogSource, u"scopeCh0", status);
        scope->set(kReferenceTriggerAnalogLevel, 0.5, status);
        scope->set(kPretriggerSamples, 20u, status);
        board->getAnalog().drive(kFirstScopeTerminal, [begin = board->getTime() + silence](double time) {
            const double pulse = std::floor((time - begin) / period);
            return pulse < 0 || time - begin - pulse * period > 0.2e-6 ? 0.0 : 1 + 3 * std::fmod(0.618 * pulse, 1.0);
        });
        scope->start(status);
        for (u64 passed = 0; passed < 30'000'000; passed += nanosecondsBetweenLooks)
            exactClock.sleep(nanosecondsBetweenLooks), computer.catchUp();
        return read(*scope, 200);
    };
    const tValues leftAlone = record(30'000'000);
    ASSERT_OK(status);
    EXPECT_GT(std::ranges::max(leftAlone), 0.9);
    EXPECT_EQ(record(47'000), leftAlone);
    EXPECT_EQ(record(7'000'000), leftAlone);
    ASSERT_OK(status);
}

}
