// Reads on demand and of scans that the hardware times, from the supervisor that the runtime makes by name down to the
// chip of a simulated board and back.

#include "framework/platform/clock.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/description.h"
#include "plugin/hardware/analog_input/immediate_supervisor.h"
#include "plugin/settings/fields/ai_listeners.h"
#include "tests/plugin/hardware/read_task.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace nZVQLR100;

using nSimulation::constant;
using tSamples = std::vector<i16>;

// Member order matters: the board is plugged into the computer and the task is built on the board,
// so the initialisers need this sequence, and the task is destroyed while its board still exists.
// The constant inputs fix the codes that the tests expect: 2.5 V times 3276.8 is 8192, and -2.5 V
// gives -8192.
class ImmediateRead : public testing::Test {
  protected:
    ImmediateRead() : board(computer.plug({.productID = 0x70AF})), task(board) {
        board.getAnalog().drive(0, constant(2.5));
        board.getAnalog().drive(1, constant(-2.5));
    }

    nSimulation::tConverter& getConverter() { return board.analogInput->converter; }

    nSimulation::tComputer computer;
    nSimulation::tBoard& board;
    tReadTask task;
    tStatus2 status;
};

TEST_F(ImmediateRead, GivesTheVoltagesAtTheInputs) {
    task.commit();
    task.start();
    ASSERT_EQ(task.status.getCode(), 0);
    EXPECT_EQ(board.slot->getMappings(), 1);
    EXPECT_EQ(task.read(2, status), (tSamples{8192, -8192, 8192, -8192}));
    // 11 V would be code 36044, beyond what an i16 holds, so the expected sample is the upper
    // limit 32767 and not a wrapped number. The read follows the input at once because it converts
    // on demand.
    board.getAnalog().drive(0, constant(11.0));
    EXPECT_EQ(task.read(1, status), (tSamples{32767, -8192}));
    task.stop();
    // Stopping ends the reads but keeps the reservation. The mapping of the board's window goes
    // away further down, once the runtime has uncommitted and unreserved.
    EXPECT_EQ(task.read(1, status), tSamples());
    EXPECT_EQ(status.getCode(), kInternal) << "not started";
    task.runtime->uncommit(task.status);
    task.runtime->unreserve(task.status);
    EXPECT_EQ(board.slot->getMappings(), 0);
    EXPECT_EQ(task.status.getCode(), 0);
}

// Here the hardware's clock starts the conversions; the test is that clock.
class TimedRead : public ImmediateRead {
  protected:
    // This runs after the base constructor has built the task but before anything is committed, so
    // the settings still count. Tests that build further tasks copy these two settings over.
    TimedRead() {
        task.transfer.softwareTimed = 0;
        task.timing.configuration.timingMode = tAITimingMode::kBySampleClock;
    }

    // The ASSERT leaves this helper and not the test that called it, so a test goes on after a
    // failed start.
    void start() {
        task.commit();
        task.start();
        ASSERT_EQ(task.status.getCode(), 0);
    }
    // Each scan holds its own number.
    void scan(int count) {
        // The number goes in as a voltage that converts back to itself: scan 3 drives 3 / 3276.8 V
        // and reads as 3. The counter runs on over calls and restarts of a task. Input 1 keeps
        // -2.5 V, so a whole scan reads as {3, -8192}.
        while (count-- > 0) {
            board.getAnalog().drive(0, constant(++scans / 3276.8));
            getConverter().scan();
        }
    }

    // Digs the device's text out of the description that travels with a status. A missing
    // description, or an entry that is no string, gives an empty text, so a test can tell that
    // from a real name.
    static std::u16string getDevice(const tStatus2& failed) {
        const auto* description = failed.getDescription();
        const auto* item = description ? description->find(tReportKey::device) : nullptr;
        const auto* text = castTo<nZVMDBG100::tIntrinsicTypeReportable<std::u16string>>(item);
        return text ? text->getValues().at(0) : u"";
    }

    int scans = 0;
};

// The three cases end a read of one scan in different ways: no scan comes within the limit of 50,
// the converter reports an overrun, or 4096 scans pile up before anybody reads. Each status has to
// name the board as well.
TEST_F(TimedRead, ReportsWhatWentWrongAndWhere) {
    const struct {
        i32 code;
        std::function<void()> provoke;
    } cases[]{
        {-200474, [] {}},
        {-200019, [&] { getConverter().reportOverrun(); }},
        {-200010, [&] { scan(4096); }},
    };
    const std::string guid = board.getGUID().toString();
    for (const auto& [code, provoke] : cases) {
        const tVirtualClock clock(1'000'000);
        // Each case needs a task of its own, since the error of the case before must not be
        // carried over.
        tReadTask fresh(board);
        fresh.transfer = task.transfer;
        fresh.timing = task.timing;
        fresh.commit();
        fresh.start();
        provoke();
        tStatus2 outcome;
        fresh.read(1, outcome, 50);
        EXPECT_EQ(outcome.getCode(), code);
        // The description holds UTF-16 and the GUID gives a narrow string, so the characters are
        // widened one by one.
        EXPECT_EQ(getDevice(outcome), std::u16string(guid.begin(), guid.end()));
        fresh.stop();
    }
}

// Five scans arrive, but the limit is three. The first read takes scans 1 and 2, the second asks
// for two and gets the third without an error, and a read after that gets nothing but the code
// -200278.
TEST_F(TimedRead, EndsAtTheLimitOfAFiniteAcquisition) {
    task.timing.configuration.acquisitionSize = tAIAcquisitionSize::kFinite;
    task.timing.configuration.posttriggerSamples = 3;
    start();
    scan(5);
    EXPECT_EQ(task.read(2, status).size(), 4u);
    EXPECT_EQ(task.read(2, status), (tSamples{3, -8192}));
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(task.read(1, status), tSamples());
    EXPECT_EQ(status.getCode(), -200278);
    EXPECT_NE(getDevice(status), u"");
    task.stop();
    task.start();
    // The counter stood at 5 after the first run, so this scan carries 6. Getting it proves that
    // nothing left over from scans 4 and 5 comes through the new start.
    scan(1);
    tStatus2 again;
    EXPECT_EQ(task.read(1, again), (tSamples{6, -8192})) << "a new start has a limit of its own";
}

// With this setting a read skips what has piled up: after three scans it gives the third, not the
// first.
TEST_F(TimedRead, CanAskForTheNewestScan) {
    task.transfer.waitForNextSampleClock = 1;
    start();
    scan(3);
    EXPECT_EQ(task.read(1, status), (tSamples{3, -8192}));
    scan(1);
    EXPECT_EQ(task.read(1, status), (tSamples{4, -8192}));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(TimedRead, TellsWhenReadsComeTooLate) {
    for (const u32 isWarning : {0, 1}) {
        tReadTask late(board);
        late.transfer = task.transfer;
        late.timing = task.timing;
        late.transfer.wfnscFlag = 1;
        late.transfer.wfnscCount = 2;
        late.transfer.wfnscOption = isWarning;
        late.commit();
        late.start();
        // Six scans are waiting. The first read takes three and is let off, although it was late
        // too. The second finds three left, reports the lateness and still delivers its scan, as a
        // warning and as an error alike.
        scan(6);
        tStatus2 outcome;
        EXPECT_EQ(late.read(3, outcome).size(), 6u);
        EXPECT_EQ(outcome.getCode(), 0) << "whoever reads has to get going";
        EXPECT_EQ(late.read(1, outcome).size(), 2u);
        EXPECT_EQ(outcome.getCode(), isWarning ? 209800 : -209800);
        late.stop();
    }
}

TEST_F(TimedRead, WaitsOnWhereTheKernelSideDoesNotTellWhetherTheRunIsOver) {
    const tVirtualClock clock(1'000'000);
    task.transfer.readWaitMode = tAIReadWaitMode::kBlock;
    start();
    // Index 0 counts from this call, so the next request to the kernel side fails. The read must
    // not pass that error on: it waits until its time is up and reports the timeout.
    board.log.failRequest(0, kOutOfRange);
    task.read(1, status, 50);
    EXPECT_EQ(board.log.getRequests().back().number, tAITransferRequest::kIsOver);
    EXPECT_EQ(status.getCode(), -200474);
}

TEST_F(TimedRead, EndsAtOnceWhenAnotherThreadAborts) {
    // Each way of waiting has to notice the abort by itself, so all three take the same course.
    for (const u32 waitMode : {tAIReadWaitMode::kPoll, tAIReadWaitMode::kBlock, tAIReadWaitMode::kYield}) {
        tReadTask waiting(board);
        waiting.transfer = task.transfer;
        waiting.timing = task.timing;
        waiting.transfer.readWaitMode = waitMode;
        waiting.commit();
        waiting.start();
        scan(1);
        tStatus2 outcome;
        // The read wants two scans and finds one, so it has to wait, and with the largest timeout
        // it is the abort that ends it. The scan that was there is still delivered, without an
        // error. The thread has a status of its own because the reader is using the others.
        std::thread other([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            tStatus2 own;
            waiting.getSupervisor()->abort(own);
        });
        EXPECT_EQ(waiting.read(2, outcome, 0xFFFFFFFF).size(), 2u);
        EXPECT_EQ(outcome.getCode(), 0);
        waiting.stop();
        other.join();
        EXPECT_EQ(waiting.status.getCode(), 0);
    }
}

TEST_F(ImmediateRead, RefusesAScanThatTheBufferCannotHold) {
    task.commit();
    task.start();
    // Eight bytes are there but six are offered, at four bytes a scan: one scan fits and the
    // second does not. Writing the second regardless would put 0xE0, the high byte of -8192, into
    // the last byte, which therefore has to stay 0.
    std::array<u8, 8> memory{};
    EXPECT_EQ(task.getSupervisor()->getInputStream(status)->read(2, 0, std::span(memory).first(6), nullptr, status),
              1u);
    EXPECT_EQ(status.getCode(), -50003);
    EXPECT_EQ(memory[7], 0);
}

// Only the first sample of a scan is sure to signal the event.
TEST_F(ImmediateRead, BlocksForTheFirstSampleOfAScanAndPollsForTheOthers) {
    task.transfer.softwareTimed = 0;
    task.transfer.readWaitMode = tAIReadWaitMode::kBlock;
    task.commit();
    task.start();
    getConverter().setScanList({task.frontEnd.scanList.entries.front()}); // one sample at a time
    getConverter().onScan(nullptr);
    int looks = 0; // at the FIFO's status; the third is the last before the wait
    // The first sample arrives at the last look before the wait and the second at look 50. A
    // reader that blocked for the second sample as well would not look that often and would run
    // into its timeout. Both samples are 8192 because the scan list holds input 0 alone.
    getConverter().catchUp = [&] {
        if (++looks == 3 || looks == 50) getConverter().scan();
    };
    EXPECT_EQ(task.read(1, status, 500), (tSamples{8192, 8192}));
}

TEST_F(ImmediateRead, HasNoBufferAndIsStoppedByUnwinding) {
    // Both transfer classes have to give the same answers here, whether or not they read through
    // shared memory.
    for (const char* name :
         {"nZVQLR100::tAIImmediateTransferSupervisor", "nZVQLR100::tAIImmediateDMATransferSupervisor"}) {
        SCOPED_TRACE(name);
        tReadTask reading(board);
        reading.commit(name);
        reading.start();
        tStatus2 buffered, stopped;
        EXPECT_EQ(reading.getSupervisor()->getInputStream(status)->getBufferedCount(buffered), 0u);
        EXPECT_EQ(buffered.getCode(), kNeedsBuffer);
        // No stop comes first: abort and unwind on the runtime must end the transfer by
        // themselves, so that a later read is refused like one before the start.
        reading.runtime->abort(reading.status);
        reading.runtime->unwind(reading.status);
        EXPECT_EQ(reading.status.getCode(), 0);
        EXPECT_EQ(reading.read(1, stopped), tSamples());
        EXPECT_EQ(stopped.getCode(), kInternal);
    }
}

TEST_F(ImmediateRead, CannotBeReservedByTheBaseClassAlone) {
    task.commit("nZVQLR100::tBaseAIImmediateTransferSupervisor<nZVQIOP::tBaseAIImmediateTransferPrimitive>");
    EXPECT_EQ(task.status.getCode(), kInternal);
    EXPECT_EQ(board.slot->getMappings(), 0);
}

// Replaces the first step only.
struct tReservingSupervisor final
    : nZVQLR100::tBaseAIImmediateTransferSupervisor<nZVQLP100::tAIImmediateDMATransferPrimitive> {
    explicit tReservingSupervisor(const nZVORB100::tGUID& device) : ring(device, 4) {}
    // Hands out the address of a member, so the primitive lives exactly as long as the supervisor.
    // With this step in place `reserve` succeeds, and the steps after it can be tested.
    nZVQLP100::tAIImmediateDMATransferPrimitive* _reservePrimitive(tStatus2&) override { return &ring; }

    nZVQLP100::tAIImmediateDMATransferPrimitive ring;
};

TEST_F(ImmediateRead, StepsThatADerivedClassDoesNotReplaceAreRefused) {
    tReservingSupervisor supervisor(board.getGUID());
    supervisor.reserve(status);
    ASSERT_EQ(status.getCode(), 0);
    for (const u32 request : {tControlOperation::kCommit, tControlOperation::kUncommit}) {
        // A fresh status for each request keeps the refusal of commit from passing for that of
        // uncommit.
        tStatus2 outcome;
        supervisor.control(request, nullptr, nullptr, outcome);
        EXPECT_EQ(outcome.getCode(), kInternal) << request;
    }
    supervisor.unreserve(status);
    EXPECT_EQ(status.getCode(), kInternal);
}

TEST_F(ImmediateRead, ARingThatWasNotStoppedIsGivenBackAllTheSame) {
    task.commit("nZVQLR100::tAIImmediateDMATransferSupervisor");
    task.start();
    ASSERT_EQ(task.status.getCode(), 0);
    // Drops the requests of commit and start, so that the count below covers the teardown alone.
    // Exactly one detach is expected: none would leave the ring with the listener, two would give
    // it back twice.
    board.log.clear();
    task.runtime.reset();
    EXPECT_EQ(
        std::ranges::count(board.log.getRequests(),
                           nSimulation::tRequest{nSimulation::tRequest::tReceiver::listener, tAIRingRequest::kDetach}),
        1);
}

TEST_F(ImmediateRead, EndsWhenItIsAbortedHoweverFastTheSamplesCome) {
    task.commit();
    task.start();
    // The function runs at every conversion of input 1, the last sample of a scan. In the third
    // scan it has another thread abort and waits for that thread, so the abort is complete before
    // the scan is. Three scans of two samples make the six expected, out of the 1000 scans asked
    // for. The abort must not wait for the read to end, or both would hang.
    board.getAnalog().drive(1, [&, scans = 0](double) mutable {
        tStatus2 own;
        if (++scans == 3) std::thread([&] { task.getSupervisor()->abort(own); }).join();
        return 0.0;
    });
    EXPECT_EQ(task.read(1000, status).size(), 6u);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(TimedRead, WaitsForScansOfAnotherThread) {
    task.transfer.readWaitMode = tAIReadWaitMode::kBlock;
    start();
    std::thread clock([&] { scan(200); });
    const tSamples samples = task.read(200, status, 0xFFFFFFFF);
    clock.join();
    ASSERT_EQ(samples.size(), 400u);
    // The even places hold input 0, where each scan carries its number. An unbroken count from 1
    // to 200 shows that no scan was lost, doubled or swapped between the two threads.
    for (int i = 0; i < 200; ++i) EXPECT_EQ(samples[2 * i], i + 1);
}

TEST_F(ImmediateRead, SharesABoardWithOthersButNotItsConverter) {
    tReadTask second(board);
    task.commit();
    second.commit();
    // Both tasks share one mapping, which stays until the last of them is gone.
    EXPECT_EQ(board.slot->getMappings(), 1);
    task.start();
    second.start();
    EXPECT_EQ(second.status.getCode(), kWrongState);
    tStatus2 twice;
    // The transfer is already running, so a second start is refused, but that must not disturb it:
    // the read further down still works.
    task.runtime->control(task.userID, tControlOperation::kCommit, nullptr, nullptr, twice);
    EXPECT_EQ(twice.getCode(), kWrongState) << "and goes on";
    second.status.clear();
    // Leaves out the subsystem's commit, which `start` sends first. The process side has to refuse
    // on its own while the converter belongs to the other task.
    second.runtime->control(second.userID, tControlOperation::kCommit, nullptr, nullptr, second.status);
    EXPECT_EQ(second.status.getCode(), kWrongState) << "without the kernel side's consent, too";
    tStatus2 refused;
    EXPECT_EQ(second.read(1, refused), tSamples());
    EXPECT_EQ(refused.getCode(), kInternal);
    second.getSupervisor()->abort(refused); // has nothing to end
    EXPECT_EQ(task.read(1, status), (tSamples{8192, -8192}));

    // Destroying the first task's runtime frees the converter. The second can then start from
    // where it stands, without a new commit.
    task.runtime.reset();
    EXPECT_EQ(board.slot->getMappings(), 1);
    second.status.clear();
    second.start();
    EXPECT_EQ(second.read(1, status), (tSamples{8192, -8192}));
    second.runtime.reset();
    EXPECT_EQ(board.slot->getMappings(), 0);
    EXPECT_EQ(status.getCode(), 0);
}

// One request after the other fails, until all went well.
TEST_F(ImmediateRead, HoldsNothingAfterAFailure) {
    bool hasFailed = true;
    // Each round lets a later request fail, counted from the call of `failRequest`, and stops at
    // the first round that meets no failure. Every point of commit and start at which a request is
    // made is thus broken once.
    for (std::size_t request = 0; hasFailed; ++request) {
        SCOPED_TRACE(request);
        board.log.failRequest(request, -7);
        {
            tReadTask failing(board);
            failing.commit();
            failing.start();
            hasFailed = failing.status.isFatal();
            if (hasFailed) { EXPECT_EQ(failing.status.getCode(), -7); }
            failing.stop();
        }
        EXPECT_EQ(board.slot->getMappings(), 0);
        EXPECT_EQ(board.getHoldCount(), 0u);
        // Takes the planned failure back. In the last round it has not been met yet and would hit
        // the next task instead.
        board.log.failRequest(0, 0);

        tReadTask next(board);
        next.commit();
        next.start();
        EXPECT_EQ(next.read(1, status), (tSamples{8192, -8192}));
        EXPECT_EQ(next.status.getCode(), 0);
        // Guards the test itself: a loop that ended after a few rounds would have broken hardly
        // any of the steps.
        if (!hasFailed) { EXPECT_GT(request, 10u); }
    }
}

struct tStamps final : nZVMSRL100::iReadCallbacks {
    void setTimestamp(const tFixedTime& first, tStatus2&) override { times.push_back(first.toSeconds()); }
    void setSampleInterval(const tFixedTime& time, tStatus2&) override { interval = time.toSeconds(); }
    std::vector<double> times;
    // Negative until the callback comes, which sets it apart from the 0.0 that software timing
    // reports.
    double interval = -1.0;
};

TEST_F(TimedRead, TheNewestScanHasItsOwnTime) {
    tVirtualClock clock;
    clock.sleep(1'000'000'000);
    task.transfer.waitForNextSampleClock = 1;
    // The second number counts fractions of a second in units of 2^-64, so 2^63 is half a second.
    task.transfer.sampleInterval = {0, u64(1) << 63};
    start();
    tStamps stamps;
    // The first scan delivered takes the clock's time, 1.0, and later ones are counted on from it,
    // skipped scans included. The fourth scan is one interval on, at 1.5, and the eighth five
    // intervals on, at 3.5.
    for (const int scans : {3, 1, 4}) scan(scans), task.read(1, status, 1000, &stamps);
    EXPECT_EQ(stamps.times, (std::vector{1.0, 1.5, 3.5}));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(ImmediateRead, StampsReadsWithTheirTime) {
    for (const u32 softwareTimed : {1, 0}) {
        tVirtualClock clock;
        tReadTask stamped(board);
        stamped.transfer.softwareTimed = softwareTimed;
        stamped.transfer.sampleInterval = {0, u64(1) << 63};
        stamped.commit();
        stamped.start();
        if (!softwareTimed)
            for (int i = 0; i < 5; ++i) getConverter().scan();
        tStamps stamps;
        // The clock stands at 1 to 5 seconds at the five reads. With software timing each stamp is
        // that time: 2, 3 and 5. Otherwise the first read fixes 1.0 for its scan and the others
        // follow at half a second each, so scans 2, 3 and 5 get 1.5, 2.0 and 3.0.
        for (const bool isStamped : {false, true, true, false, true}) { // the time goes on although nobody asks for it
            clock.sleep(1'000'000'000);
            stamped.read(1, status, 0xFFFFFFFF, isStamped ? &stamps : nullptr);
        }
        EXPECT_EQ(stamps.times, softwareTimed ? (std::vector{2.0, 3.0, 5.0}) : (std::vector{1.5, 2.0, 3.0}));
        EXPECT_EQ(stamps.interval, softwareTimed ? 0.0 : 0.5);
        stamped.stop();
    }
}

// Reading through shared memory takes no registers, so it works on USB boards too.
TEST(SharedMemoryRead, GivesTheScansInOrderOrTheNewest) {
    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = 0x726F});
    nSimulation::tConverter& converter = board.analogInput->converter;
    const auto scan = [&](double code) {
        board.getAnalog().drive(0, constant(code / 3276.8));
        converter.scan();
    };
    for (const u32 newest : {0, 1}) {
        tReadTask task(board);
        task.transfer.waitForNextSampleClock = newest;
        task.transfer.readWaitMode = tAIReadWaitMode::kBlock;
        task.commit("nZVQLR100::tAIImmediateDMATransferSupervisor");
        task.start();
        ASSERT_EQ(task.status.getCode(), 0);
        tStatus2 status;
        for (int code = 1; code <= 3; ++code) scan(code);
        EXPECT_EQ(task.read(1, status), (tSamples{i16(newest ? 3 : 1), 0}));
        // Scan 4 comes from another thread and may arrive before or after the read begins. In
        // order, the read gives 2 either way; for the newest it has to wait for 4, since 3 has
        // been delivered.
        std::thread other([&] { scan(4); });
        EXPECT_EQ(task.read(1, status), (tSamples{i16(newest ? 4 : 2), 0}));
        other.join();
        EXPECT_EQ(status.getCode(), 0);
        // Comes after the reads that wait for a real thread; from here on, time has to run out
        // without a real wait. At most two scans are left over, so ten cannot be had.
        const tVirtualClock clock;
        task.read(10, status, 50);
        EXPECT_EQ(status.getCode(), -200474);
        task.stop();
        EXPECT_EQ(task.status.getCode(), 0);
    }
}

}
