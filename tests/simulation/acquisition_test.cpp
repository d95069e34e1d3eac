// Clocked acquisitions on a simulated board: which scans come, when they were taken, and what happens to readers that
// are too slow.

#include "tests/plugin/hardware/read_task.h"
#include "tests/simulation/clocked_task.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>
#include <numeric>
#include <thread>

namespace {

using namespace nZVQLR100;

using tTimes = std::vector<int>;

tTimes count(int from, int to, int step = 1) {
    tTimes times;
    for (int time = from; time <= to; time += step) times.push_back(time);
    return times;
}

class Acquisition : public testing::Test {
  protected:
    void pass(u64 milliseconds) { clock.sleep(milliseconds * 1'000'000); }

    tVirtualClock clock;
    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});
    tStatus2 status;
};

TEST_F(Acquisition, TakesExactlyTheScansOfAFiniteTask) {
    tClockedTask task(board, status);
    task.limit(0, 50);
    task.start();
    EXPECT_EQ(task.read(30, status), count(0, 29));
    EXPECT_EQ(task.read(20, status), count(30, 49));
    EXPECT_EQ(status.getCode(), 0);
    pass(100);
    EXPECT_EQ(task.read(1, status), tTimes());
    EXPECT_EQ(status.getCode(), -200278);
}

TEST_F(Acquisition, GoesOnOverManyBuffersAndLosesNothing) {
    for (const i32 mechanism : {tAITransferCode::kInterrupts, tAITransferCode::kDMA}) {
        tClockedTask task(board, status);
        task.subsystem.settings.transferMechanism = mechanism;
        task.start();
        tTimes all;
        for (int i = 0; i < 10; ++i) {
            pass(static_cast<u64>(i) * 7 % 50);
            const tTimes some = task.read(37, status);
            all.insert(all.end(), some.begin(), some.end());
        }
        EXPECT_EQ(all, count(0, 369));
        pass(200);
        ASSERT_EQ(status.getCode(), 0);
        tStatus2 late;
        EXPECT_EQ(task.read(200, late).size(), 100u) << "the buffer as it was when it was full";
        EXPECT_EQ(late.getCode(), -200010);
        task.runtime.reset();
        board.getAnalog().drive(0, nSimulation::constant(0.0));
    }
}

TEST_F(Acquisition, GivesWhatThereWasWhenItIsStopped) {
    tClockedTask task(board, status);
    task.start();
    pass(10);
    task.runtime->control(task.subsystem.getPrimitiveID(), tControlOperation::kStop, nullptr, nullptr, status);
    pass(10);
    tStatus2 end;
    EXPECT_EQ(task.read(50, end), count(0, 9));
    EXPECT_EQ(end.getCode(), -200278) << "the read does not wait for more";
    EXPECT_EQ(status.getCode(), 0);
}

struct tTrigger {
    const char* name;
    void (*prepare)(tClockedTask& task);
    void (*happen)(tClockedTask& task, int millisecond); // at each one
    tTimes times;
};

class Triggered : public Acquisition, public testing::WithParamInterface<tTrigger> {};

// Signals at TXF0 rise after 20 and 60 ms and fall after 40 and 80 ms.
void toggle(tClockedTask& task, int millisecond) {
    if (millisecond % 20 == 0 && millisecond > 0) task.board.terminals.setLevel(u"TXF0", millisecond % 40 != 0);
}

TEST_P(Triggered, TakesTheRightScans) {
    tClockedTask task(board, status);
    task.limit(0, 10);
    GetParam().prepare(task);
    task.start();
    ASSERT_EQ(status.getCode(), 0);
    for (int millisecond = 0; millisecond < 100; ++millisecond) {
        GetParam().happen(task, millisecond);
        pass(1);
    }
    EXPECT_EQ(task.read(static_cast<u32>(GetParam().times.size()), status, 0), GetParam().times);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(task.getStream().getBufferedCount(status), 0u);
}

const tTrigger triggers[]{
    {"digitalStart", [](tClockedTask& task) { task.route(u"TXF0", u"ai/StartTrigger"); }, toggle, count(20, 29)},
    {"fallingEdge", [](tClockedTask& task) { task.route(u"TXF0", u"ai/StartTrigger", true); }, toggle, count(40, 49)},
    {"startDelay",
     [](tClockedTask& task) {
         task.route(u"TXF0", u"ai/StartTrigger");
         task.timing.settings.configuration.startDelay = 5 * 20'000;
     },
     toggle, count(25, 34)},
    {"slowTimebase",
     [](tClockedTask& task) {
         task.route(u"100kHzTimebase", u"ai/SampleClockTimebase");
         task.timing.settings.configuration.sampleDivisor = 700;
     },
     toggle, count(0, 63, 7)},
    {"externalSampleClock",
     [](tClockedTask& task) {
         task.route(u"TXF3", u"ai/SampleClock");
         task.limit(0, 3);
     },
     [](tClockedTask& task, int millisecond) {
         if (millisecond == 11 || millisecond == 12 || millisecond == 30 || millisecond == 50)
             task.board.terminals.pulse(u"TXF3");
     },
     {11, 12, 30}},
    {"pause", [](tClockedTask& task) { task.route(u"TXF0", u"ai/PauseTrigger", true); }, toggle, count(0, 9)},
    {"pauseUntilHigh",
     [](tClockedTask& task) {
         task.route(u"TXF0", u"ai/PauseTrigger");
         task.limit(0, 30);
     },
     toggle,
     [] {
         tTimes times = count(20, 39);
         for (const int time : count(60, 69)) times.push_back(time);
         return times;
     }()},
    {"referenceTrigger",
     [](tClockedTask& task) {
         task.route(u"TXF0", u"ai/ReferenceTrigger");
         task.limit(8, 5);
     },
     toggle, count(12, 24)},
    {"referenceTriggerTooEarly",
     [](tClockedTask& task) {
         task.route(u"TXF0", u"ai/ReferenceTrigger");
         task.limit(30, 5);
     },
     toggle, count(30, 64)},
    {"analogEdgeOfAChannel",
     [](tClockedTask& task) {
         task.route(u"AnalogComparisonEvent", u"ai/StartTrigger");
         task.trigger.settings.sourceSelector = tComparatorSource::kChannel;
         task.trigger.settings.comparatorMode = tComparatorMode::kAbove;
         task.trigger.settings.firstLevel = 512 + 26; // 0.508 V, which the input reaches after 50.8 ms
     },
     [](tClockedTask&, int) {}, count(51, 60)},
    {"analogWindowOfATerminal",
     [](tClockedTask& task) {
         task.route(u"AnalogComparisonEvent", u"ai/StartTrigger");
         task.trigger.settings.sourceSelector = tComparatorSource::kFirstTriggerInput;
         task.trigger.settings.comparatorMode = tComparatorMode::kInsideWindow;
         task.trigger.settings.firstLevel = 768, task.trigger.settings.secondLevel = 640; // 5 V and 2.5 V
     },
     [](tClockedTask& task, int millisecond) {
         task.board.getAnalog().drive(nSimulation::kFirstTriggerInput,
                                      nSimulation::constant(millisecond < 30 ? 6.0 : 4.0));
     },
     count(30, 39)},
};
INSTANTIATE_TEST_SUITE_P(Signals, Triggered, testing::ValuesIn(triggers),
                         [](const auto& trigger) { return std::string(trigger.param.name); });

// On the kernel side, and in this process from the FIFO and from shared memory. Those who read here block.
TEST_F(Acquisition, GivesSingleScansOnTheClock) {
    tClockedTask kernel(board, status);
    kernel.subsystem.settings.transferMechanism = tAITransferCode::kImmediate;
    kernel.immediate.settings.softwareTimed = 0;
    kernel.immediate.settings.bytesPerScan = 2;
    kernel.start();
    for (int scan = 0; scan < 5; ++scan) EXPECT_EQ(kernel.read(1, status), tTimes{scan});
    kernel.runtime.reset();

    for (const auto& [product, supervisor] : {std::pair(0x70AFu, "nZVQLR100::tAIImmediateTransferSupervisor"),
                                              std::pair(0x726Fu, "nZVQLR100::tAIImmediateDMATransferSupervisor")}) {
        tReadTask task(computer.plug({.productID = product}));
        task.board.getAnalog().drive(0, [](double time) { return 10.0 * time; });
        task.timing.configuration.timingMode = tAITimingMode::kBySampleClock;
        task.timing.configuration.sampleDivisor = 20'000;
        task.transfer.softwareTimed = 0;
        task.transfer.readWaitMode = tAIReadWaitMode::kBlock;
        task.transfer.waitForNextSampleClock = 1;
        task.transfer.wfnscFlag = task.transfer.wfnscCount = 1;
        task.commit(supervisor);
        task.start();
        for (const u32 request : {tControlOperation::kPrepareStart, tControlOperation::kStart})
            task.runtime->control(task.subsystemID, request, nullptr, nullptr, status);
        std::vector<int> codes;
        for (int scan = 0; scan < 5; ++scan) codes.push_back(task.read(1, status).at(0));
        for (int scan = 1; scan < 5; ++scan) EXPECT_NEAR(codes[scan] - codes[scan - 1], 32.8, 1.0) << supervisor;
        ASSERT_EQ(status.getCode(), 0);
        pass(10);
        tStatus2 late;
        EXPECT_EQ(task.read(1, late).size(), 2u);
        EXPECT_EQ(late.getCode(), -209800) << supervisor;
    }
}

// A reader empties the FIFO while such a scan is converted.
TEST_F(Acquisition, ReadsMoreInputsOnDemandThanTheFIFOHolds) {
    constexpr u32 inputs = 5000;
    tReadTask task(board);
    task.frontEnd.scanList.entries.resize(inputs, task.frontEnd.scanList.entries.front());
    task.transfer.bytesPerScan = 2 * inputs;
    for (u32 input : {0, 1}) board.getAnalog().drive(input, nSimulation::constant(1.0));
    task.commit();
    task.start();
    std::vector<i16> codes(2 * inputs);
    EXPECT_EQ(task.getSupervisor()->getInputStream(status)->read(
                  2, 0, {reinterpret_cast<u8*>(codes.data()), 4 * inputs}, nullptr, status),
              2u);
    EXPECT_EQ(codes, std::vector<i16>(2 * inputs, 3277));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Acquisition, ChangesARangeBetweenTwoScans) {
    tClockedTask task(board, status);
    task.limit(0, 10);
    board.getAnalog().drive(0, nSimulation::constant(1.0));
    task.start();
    pass(4);
    auto change =
        nZVMRL100::tFixedSizeControlParameterBlock::fromFields(u32(0), i32(-1), i16(0), i16(1), i32(1), i16(0), i16(1));
    nZVMRL100::tFixedSizeControlParameterBlock answer(4);
    task.task.control({task.frontEnd.getPrimitiveID(), kChangeRange}, &change, &answer, status);
    EXPECT_EQ(task.runtime->getScansBeforeChange(), 4u);
    std::vector<i16> codes(10);
    task.getStream().read(10, 1'000, {reinterpret_cast<u8*>(codes.data()), 20}, nullptr, status);
    ASSERT_EQ(status.getCode(), 0);
    EXPECT_EQ(answer.readU32(status), 1u);
    for (u32 scan = 0; scan < 10; ++scan) EXPECT_EQ(codes[scan], scan < 4 ? 3277 : 32767) << scan;
}

// What a thread sanitizer should see: one thread changes voltages and signals while another reads.
TEST(BusyAcquisition, IsReadWhileItsSignalsChange) {
    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});
    tStatus2 status;
    tClockedTask task(board, status);
    task.timing.settings.configuration.sampleDivisor = 400;
    task.dma.getStream().bufferScans = 100'000;
    task.limit(0, 5'000);
    task.start();
    std::thread other([&] {
        for (int i = 0; i < 200; ++i) {
            board.getAnalog().drive(0, nSimulation::constant(i * 0.01));
            board.terminals.setLevel(u"TXF0", i % 2 == 0);
            std::this_thread::yield();
        }
    });
    EXPECT_EQ(task.read(5'000, status).size(), 5'000u);
    other.join();
    EXPECT_EQ(status.getCode(), 0);
}

}
