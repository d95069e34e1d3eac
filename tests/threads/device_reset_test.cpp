// A device is reset while other threads work with its tasks.

#include "framework/attributes/attribute_info.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/experts/timing_expert.h"
#include "framework/status/describe.h"
#include "framework/tasks/device_reset.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"
#include "tests/task_kinds.h"

#include <future>
#include <thread>

namespace {

// Lets one thread block in a call on a task while the test's thread resets the device or stops the
// task, and checks how the call ends and what state is left. startStalled starts a task whose
// clock or trigger does not come, callInThread runs the blocking call and returns once
// tWatchedClock has seen it wait, and only then does the test interfere. Two further tests let
// threads collide freely: resets and stops against many operations on each kind in kTaskKinds, and
// calibration sessions against tasks that are made, read and destroyed.
constexpr u32 kForever = 0xFFFFFFFF, kLab = nSimulation::kProductWithDigitizer, kPlugIn = 0x70AF;
const tTaskKind kScope{kLab, u"scopeCh0", tTaskKind::input};

constexpr std::chrono::microseconds kPause{500};

using enum tTaskKind::tSamples;
using enum tTaskKind::tTiming;
using tMechanism = tDataTransferActiveTransferMode;

// Tells when a thread other than the test's has begun to wait.
class tWatchedClock final : public iClock {
  public:
    // The object has to be made by the test's thread, because that thread is the one whose sleeps
    // do not count.
    explicit tWatchedClock(iClock& underlying) : clock(underlying) {}

    u64 getCounter() override { return clock.getCounter(); }
    // A spin is passed on as a sleep, so that a call which waits by spinning is noticed too.
    void spin(u64 nanoseconds) override { sleep(nanoseconds); }
    void sleep(u64 nanoseconds) override {
        longestSleep = std::max(longestSleep.load(), nanoseconds);
        // The flag is set before the sleep begins, so the test can interfere while the other
        // thread is still in it.
        if (std::this_thread::get_id() != watcher) hasWaited = true;
        clock.sleep(nanoseconds);
        // Lets other threads run even if the underlying clock returns at once.
        std::this_thread::yield();
    }

    // Written by the waiting thread and read by the test's, hence atomic.
    std::atomic<bool> hasWaited = false;
    std::atomic<u64> longestSleep = 0; // in nanoseconds

  private:
    iClock& clock;
    const std::thread::id watcher = std::this_thread::get_id();
    // Declared last, so that the clock is put in use only when the other members are ready, and is
    // taken out of use before they are destroyed.
    tClockReplacement replacement{*this};
};

class DeviceReset : public CalibratedScope {
  protected:
    using tCall = void (*)(tMeasurementTask&, tStatus2&);
    // One row of a test table: the kind of task, the call that is to block, and optional settings
    // to be made after setUp. A null adjust means none.
    struct tWaitingCall {
        tTaskKind kind;
        tCall call, adjust = nullptr;
    };

    // Asks for two samples without a practical time limit, so only a reset or a stop can end it
    // while no clock comes.
    static void read(tMeasurementTask& task, tStatus2& own) {
        double values[2];
        task.read(2, kForever, values, nullptr, own);
    }
    // 5000 values exceed the buffer of 2000 that setUp asks for, so with a stalled clock the call
    // has to wait for room.
    static void write(tMeasurementTask& task, tStatus2& own) { task.write(std::vector<double>(5000), kForever, own); }
    static void writeOneFIFO(tMeasurementTask& task, tStatus2& own) {
        task.write(std::vector<double>(nBoards::kClockedDigitalFIFO), kForever, own);
    }
    static void waitUntilDone(tMeasurementTask& task, tStatus2& own) { task.waitUntilDone(kForever, own); }
    static void waitForClock(tMeasurementTask& task, tStatus2& own) {
        task.queryExpert<nZVMEL200::iWaitForNextSampleClockExpert>(own)->waitForNextSampleClock(-1.0, own);
    }

    // TXF0 is not driven in the tests that use this, so the trigger stays away.
    static void awaitTrigger(tMeasurementTask& task, tStatus2& own) {
        task.set(kStartTriggerType, tTriggerType::digitalEdge, own);
        task.set(kStartTriggerDigitalSource, u"TXF0", own);
    }
    // Replaces the sample clock that setUp chose, and watches the very lines that the channel
    // reads. The task then stalls because no line changes.
    static void detectChanges(tMeasurementTask& task, tStatus2& own) {
        task.set(kTimingType, tSampleTimingType::changeDetection, own);
        task.set(kChangeDetectionRisingLines, tTexts{task.get(kPhysicalChannel, u"c", own)}, own);
    }
    static void useSinglePoints(tMeasurementTask& task, tStatus2& own) {
        task.set(kAcquisitionType, tAcquisitionType::singlePoint, own);
    }
    // Mechanism and mapping are template arguments because a tCall is a plain function pointer and
    // cannot carry values.
    template <tMechanism mechanism, u32 isMapped> static void readSinglePoints(tMeasurementTask& task, tStatus2& own) {
        useSinglePoints(task, own);
        task.set(kAITransferMechanism, u"c", mechanism, own);
        task.set(kAIMemoryMapped, u"c", isMapped, own);
    }

    // The task's clock or trigger never comes.
    void startStalled(tMeasurementTask& task, const tTaskKind& kind, tCall adjust) {
        kind.setUp(task, getDeviceName(), status);
        if (adjust) adjust(task, status);
        // An output gets one value before its start. The timeout of 0 shows that this write is not
        // meant to wait.
        if (kind.samples == output) task.write(std::array{0.0}, 0, status);
        task.start(status);
        ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
    }
    std::u16string getDeviceName() { return computer.configuration.getDeviceName(board->getGUID(), status); }

    // Any of these calls may fail. Attributes that reach the running device are set to what they are.
    static void useInEveryWay(tMeasurementTask& task, const tTaskKind& kind) {
        // Each call gets a status of its own, so that the failure of one does not carry over to
        // the next.
        const auto attempt = [](auto call) {
            tStatus2 own;
            call(own);
        };
        // The short timeout keeps a stalled transfer from holding up the round. Kinds without
        // samples take the read branch, where an error is simply dropped.
        const auto transfer = [&](tStatus2& own) {
            double value = 1.0;
            kind.samples == output ? task.write({&value, 1}, 5, own) : task.read(1, 5, {&value, 1}, {}, own);
        };
        // Sets an attribute to the value it already has and then restores its default. Null
        // pointers and attributes without a committal strategy are skipped.
        const auto setAgain = [&]<class T>(tAttribute<T>* attribute) {
            if (!attribute || !attribute->hasCommittalStrategy()) return;
            attempt([&](tStatus2& own) {
                attribute->setValue(tAttributeState::byUser, T(attribute->getActualValue()), own);
            });
            attempt([&](tStatus2& own) { attribute->restoreDefault(own); });
        };
        // A transfer follows each step, so reads and writes meet the task after verifying, after
        // committing and after starting.
        for (const auto step : {&tMeasurementTask::verify, &tMeasurementTask::commit, &tMeasurementTask::start}) {
            attempt([&](tStatus2& own) { (task.*step)(own); });
            attempt(transfer);
        }
        tStatus2 dropped;
        // Each attribute is looked up for the task and for the channel "c". Only those of type u32
        // or double are tried, as setAgain passes over a cast that gives null.
        for (const tAttributeInfo& info : nZVTLXA100::getAllAttributes())
            for (auto* attribute :
                 {task.getAttribute(info.number, dropped), task.getAttribute(info.number, u"c", dropped)}) {
                setAgain(castTo<tAttribute<u32>>(attribute));
                setAgain(castTo<tAttribute<double>>(attribute));
            }
    }

    // Returns when the call waits, or has ended.
    std::future<i32> callInThread(tMeasurementTask& task, tCall call) {
        // Cleared before the thread starts, or a wait from an earlier case would count for this
        // one.
        watched.hasWaited = false;
        auto outcome = std::async(std::launch::async, [&task, call] {
            tStatus2 own;
            call(task, own);
            return own.getCode();
        });
        while (!watched.hasWaited && !hasEnded(outcome)) std::this_thread::yield();
        return outcome;
    }
    static bool hasEnded(const std::future<i32>& call) {
        // A wait of zero seconds only asks for the state and does not block.
        return call.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }

    // Wraps the fixture's clock for the whole test, so waits in other threads are seen from the
    // start.
    tWatchedClock watched{clock};
};

TEST_F(DeviceReset, EndsACallThatWaitsWithAnError) {
    // The rows pair a way to stall with a call that blocks on it: inputs lack samples, outputs
    // lack room or an end, and the single-point tasks lack a clock. The scope has default timing
    // and is held up by its trigger instead.
    const tWaitingCall cases[]{{kScope, read, awaitTrigger},
                               {{kLab, u"ai0", input, buffered}, read},
                               {{kLab, u"ao0", output, buffered}, write},
                               {{kLab, u"ao0", output, buffered}, waitUntilDone},
                               {{kLab, u"ao0", output, unbuffered}, write},
                               {{kLab, u"port0", input, buffered}, read},
                               {{kPlugIn, u"port0", input, unbuffered}, read},
                               {{kPlugIn, u"port0", input, unbuffered}, read, detectChanges},
                               {{kLab, u"port0", output, buffered}, waitUntilDone},
                               {{kPlugIn, u"port0", output, unbuffered}, write},
                               {{kPlugIn, u"port0", output, unbuffered}, waitUntilDone},
                               {{kPlugIn, u"ai0", input, unbuffered}, read, readSinglePoints<tMechanism::dma, 0>},
                               {{kPlugIn, u"ai0", input, unbuffered}, read, readSinglePoints<tMechanism::immediate, 0>},
                               {{kPlugIn, u"ai0", input, unbuffered}, read, readSinglePoints<tMechanism::immediate, 1>},
                               {{kPlugIn, u"ai0", input, unbuffered}, waitForClock, useSinglePoints},
                               {{kPlugIn, u"ao0", output, unbuffered}, waitForClock, useSinglePoints}};
    for (const auto& each : cases) {
        // Reports the index of the row, since the rows have no names.
        SCOPED_TRACE(&each - cases);
        plug(each.kind.product);
        tMeasurementTask task;
        ASSERT_NO_FATAL_FAILURE(startStalled(task, each.kind, each.adjust));
        auto call = callInThread(task, each.call);
        // callInThread has returned because the call waits, so the reset meets it in the middle.
        // The reset itself must succeed, while the interrupted call gets the error.
        nZVMEL200::resetDevice(proxyOf(*board), status);
        EXPECT_EQ(takeCode(), 0);
        EXPECT_EQ(call.get(), -88709);
        // A reset takes the task back behind its commit, and the board may hold nothing for it any
        // more.
        EXPECT_EQ(task.getState(), tTaskState::verified);
        EXPECT_EQ(board->getHeldCount(), 0u);

        task.start(status);
        // The task can be started again after a reset. A buffered output fails because its written
        // values are gone; inputs and unbuffered outputs start with 0.
        EXPECT_EQ(takeCode(), each.kind.samples == output && each.kind.timing == buffered ? -50006 : 0)
            << "only a waveform is lost";
    }
}

TEST_F(DeviceReset, EndsALongSleepBetweenTwoLooksAtTheBuffer) {
    tMeasurementTask task;
    ASSERT_NO_FATAL_FAILURE(
        startStalled(task, {kLab, u"ai0", input, buffered},
                     [](tMeasurementTask& sleeper, tStatus2& own) { sleeper.set(kReadSleepTime, 86400.0, own); }));
    auto call = callInThread(task, read);
    nZVMEL200::resetDevice(proxyOf(*board), status);
    EXPECT_EQ(call.get(), -88709);
    // The limit is one second in nanoseconds. It requires that a long sleep be divided into
    // shorter ones, between which the call can notice the reset.
    EXPECT_LT(watched.longestSleep, 1'000'000'000u) << "nothing ends a sleep on the computer's own clock";
}

// The thread sanitizer is the judge of this test, and a deadlock never ends it.
TEST_F(DeviceReset, MeetsEveryOperationOfEveryKindOfTask) {
    for (const tTaskKind& kind : kTaskKinds) {
        SCOPED_TRACE(&kind - kTaskKinds);
        plug(kind.product);
        // Unlike in the stalled tests, the clock runs here, so transfers can also succeed and race
        // with the resets.
        board->terminals.drive(u"TXF0", nSimulation::square(1000.0, 0.0));
        // Read before the thread starts, so that only the test's thread asks the configuration.
        const std::u16string device = getDeviceName();
        auto user = std::async(std::launch::async, [&] {
            for (int tasks = 0; tasks < 3; ++tasks) {
                tMeasurementTask task;
                tStatus2 own;
                kind.setUp(task, device, own);
                EXPECT_EQ(own.getCode(), 0);
                // Stops the task again and again from a third thread. It is declared after the
                // task, so its destructor requests the end and joins before the task is destroyed.
                const std::jthread stopper([&](std::stop_token end) {
                    for (tStatus2 stopped; !end.stop_requested(); std::this_thread::sleep_for(kPause))
                        task.stop(stopped);
                });
                for (int rounds = 0; rounds < 10; ++rounds) useInEveryWay(task, kind);
            }
        });
        while (user.wait_for(kPause) != std::future_status::ready) nZVMEL200::resetDevice(proxyOf(*board), status);
        EXPECT_EQ(takeCode(), 0);
        // The user's thread has ended and its tasks are destroyed, so nothing may be held,
        // whichever reset or stop came last.
        EXPECT_EQ(board->getHeldCount(), 0u);
    }
}

// A stop ends these waits, although they have not got what they waited for.
TEST_F(DeviceReset, AStopDoesNotWaitForACallWhichThenFails) {
    // The calls are those that a stop alone must end. As in the reset test, each is known to wait,
    // or to have ended, before the test goes on.
    const tWaitingCall cases[]{{kScope, read, awaitTrigger},
                               {{kLab, u"ao0", output, unbuffered}, waitUntilDone},
                               {{kPlugIn, u"port0", output, unbuffered}, writeOneFIFO},
                               {{kPlugIn, u"port0", output, unbuffered}, waitUntilDone},
                               {{kLab, u"port0", output, buffered}, waitUntilDone},
                               {{kPlugIn, u"ai0", input, unbuffered}, read, readSinglePoints<tMechanism::dma, 0>},
                               {{kPlugIn, u"ai0", input, unbuffered}, read, readSinglePoints<tMechanism::immediate, 0>},
                               {{kPlugIn, u"ai0", input, unbuffered}, read, readSinglePoints<tMechanism::immediate, 1>},
                               {{kPlugIn, u"ai0", input, unbuffered}, waitForClock, useSinglePoints},
                               {{kPlugIn, u"ao0", output, unbuffered}, waitForClock, useSinglePoints}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        plug(each.kind.product);
        tMeasurementTask task;
        ASSERT_NO_FATAL_FAILURE(startStalled(task, each.kind, each.adjust));
        auto call = callInThread(task, each.call);
        task.stop(status);
        EXPECT_EQ(takeCode(), 0);
        // A stop leaves the task committed, whereas a reset takes it back to verified. The state
        // is checked before call.get(), which waits for the other thread.
        EXPECT_EQ(task.getState(), tTaskState::committed);
        EXPECT_EQ(call.get(), -88709);
    }
}

TEST_F(DeviceReset, ACalibrationMeetsTasksThatAreMadeUsedAndDestroyed) {
    // 1.5 V fits into both ranges that the reader uses, 2 V and 10 V, so the same reading is
    // expected from each.
    board->getAnalog().drive(0, nSimulation::constant(1.5));
    // Counts good readings and paces the sessions below. It is declared before the thread, which
    // is joined before the counter goes.
    std::atomic<u32> readings = 0;
    const std::jthread user([&](std::stop_token end) {
        while (!end.stop_requested()) {
            tStatus2 own;
            tMeasurementTask task;
            add(task, u"ai0", own);
            for (const double maximum : {2.0, 10.0}) {
                task.set(kMaximum, u"ai0", maximum, own);
                task.start(own);
                for (int i = 0; i < 5; ++i) {
                    double volts = 0.0;
                    task.read(1, kForever, {&volts, 1}, nullptr, own);
                    // A calibration may take the device away in the middle of a series. The error
                    // stays in own and is judged once, after both ranges.
                    if (own.isFatal()) break;
                    EXPECT_NEAR(volts, 1.5, 1e-3);
                    ++readings;
                }
                task.stop(own);
            }
            // Besides success only two errors are accepted, those that an interruption by a
            // session can cause. Any other code fails the test.
            EXPECT_TRUE(own.getCode() == 0 || own.getCode() == -50006 || own.getCode() == -88709) << own.getCode();
        }
    });
    createManager();
    // A failure ends the loop early, so that a reader which no longer works cannot keep the test
    // running.
    for (int sessions = 0; sessions < 30 && !HasFailure(); ++sessions) {
        // Waits for at least one new reading before each session, so that tasks have really
        // measured between two of them. With before at 7, it goes on as soon as the counter reads
        // 8 or more.
        for (const u32 before = readings; readings == before && !HasFailure();) std::this_thread::yield();
        openSession();
        // The session is cancelled rather than committed, and the readings after it must still
        // come to 1.5 V.
        manager->closeExternalSession(kCancel, token, status);
        EXPECT_EQ(takeCode(), 0);
    }
}

}
