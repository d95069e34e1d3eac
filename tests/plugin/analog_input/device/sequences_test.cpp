// Sequences of operations on an analog-input task that once gave wrong values, in every way in which samples travel.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/analog_input/device/acquisition.h"

namespace nZVQLX100 {
namespace {

using tMechanism = tDataTransferActiveTransferMode;
constexpr double kOneCode = 4e-4;
constexpr u32 kEighteenBits = 0x70B6, kUSB = 0x7270;

struct tPath {
    const char* name;
    bool isBuffered;
    tMechanism mechanism;
    u32 isMemoryMapped;
};
constexpr tPath kPaths[]{{"buffer", true, tMechanism::dma, 0},
                         {"registers", false, tMechanism::immediate, 1},
                         {"kernel", false, tMechanism::immediate, 0},
                         {"ring", false, tMechanism::dma, 1}};

class Sequences : public Acquisition {
  protected:
    // ai0 has 0.5 V, ai1 has -0.75 V.
    void makeTwoChannels(u32 product = kBoard) {
        task.reset();
        plug(product);
        drive(0, nSimulation::constant(0.5));
        drive(1, nSimulation::constant(-0.75));
        task = makeTask({u"ai0", u"ai1"}, status);
    }
    void setRange(double limit) {
        task->set(kRangeLow, u"ai0", -limit, status);
        task->set(kRangeHigh, u"ai0", limit, status);
    }
    void expectScans(u32 scans, std::vector<double> volts = {0.5, -0.75}, tTimes* times = nullptr) {
        const auto values = read(*task, scans, static_cast<u32>(volts.size()), status, times);
        ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
        ASSERT_EQ(values.size(), scans * volts.size());
        for (std::size_t i = 0; i < values.size(); ++i)
            if (const double wanted = volts[i % volts.size()]; !std::isnan(wanted)) {
                ASSERT_NEAR(values[i], wanted, kOneCode) << "value " << i;
            }
    }
    template <class Operation> static i32 codeOf(Operation operation) {
        tStatus2 own;
        operation(own);
        return own.getCode();
    }
    i32 codeOfRead(u32 scans, u32 timeout = 100) {
        return codeOf([&](tStatus2& own) { read(*task, scans, 2, own, nullptr, timeout); });
    }
    static void pass(double milliseconds) { getClock().sleep(static_cast<u64>(milliseconds * 1e6)); }

    tStatus2 status;
    std::unique_ptr<tMeasurementTask> task;
};

// At 1000 scans a second.
class Clocked : public Sequences, public testing::WithParamInterface<tPath> {
  protected:
    Clocked() {
        makeTwoChannels();
        setClock(*task, 1000.0, kContinuous, 1000, status);
        task->set(kInputBufferSize, u64(GetParam().isBuffered ? 100 : 0), status);
        task->set(kOverwriteMode, tOverwriteMode::forbidden, status);
        for (const char16_t* channel : {u"ai0", u"ai1"}) share(channel);
    }
    void share(const char16_t* channel) {
        task->set(kAITransferMechanism, channel, GetParam().mechanism, status);
        task->set(kAIMemoryMapped, channel, GetParam().isMemoryMapped, status);
    }
    tVirtualClock coarse{200}; // reads that poll get on faster
};
INSTANTIATE_TEST_SUITE_P(, Clocked, testing::ValuesIn(kPaths), [](const auto& path) { return path.param.name; });

TEST_P(Clocked, ScansThatWaitKeepTheRangeInWhichTheyWereTaken) {
    task->set(kAcquisitionType, kFinite, status);
    task->set(kSamplesPerChannel, u64(30), status);
    task->start(status);
    pass(10.01); // inside a scan
    setRange(1.0);
    pass(5);
    setRange(5.0);
    expectScans(30);
    EXPECT_EQ(codeOfRead(1), -200278);
}

TEST_P(Clocked, TimestampsGoOnAcrossALiveChange) {
    task->start(status);
    tTimes across, next;
    pass(5.01);
    setRange(1.0);
    expectScans(10, {0.5, -0.75}, &across);
    expectScans(1, {0.5, -0.75}, &next);
    EXPECT_NEAR(next.first - across.first, 10e-3, 1e-6);
}

TEST_P(Clocked, TimestampsLeaveOutTheWaitForAStartTrigger) {
    task->set(kStartTriggerType, tTriggerType::digitalEdge, status);
    task->set(kStartTriggerDigitalSource, u"TXF1", status);
    task->start(status);
    const double trigger = getClock().getTime().toSeconds() + 0.5;
    board->terminals.drive(u"TXF1", nSimulation::highFrom(toBoardTime(trigger)));
    tTimes times;
    expectScans(3, {0.5, -0.75}, &times);
    EXPECT_NEAR(times.first, trigger, 1e-3);
}

TEST_P(Clocked, ATimeoutLeavesTheTimesOfTheRunRight) {
    task->set(kSampleClockRate, 100.0, status);
    for (const u32 timeout : {5, 45}) { // after one scan, and after five
        const double start = getClock().getTime().toSeconds();
        task->start(status);
        tTimes times, next;
        tStatus2 outcome;
        const auto volts = read(*task, 9, 2, outcome, &times, timeout);
        EXPECT_EQ(outcome.getCode(), -200474);
        EXPECT_NEAR(times.first, start, 1e-3);
        expectScans(1, {0.5, -0.75}, &next);
        EXPECT_NEAR(next.first, start + double(volts.size()) / 2 * 10e-3, 1e-3);
        task->stop(status);
    }
}

TEST_P(Clocked, EachReadHasATimeOfItsOwnWhenTheRateOfTheClockIsNotKnown) {
    if (GetParam().isBuffered) return; // a buffer does not tell when the scans came
    board->terminals.drive(u"TXF0", nSimulation::square(100.0, board->getTime()));
    task->set(kSampleClockSource, u"TXF0", status);
    castToAttribute<tAttribute<double>>(task->getAttribute(kSampleClockRate, status), status)->restoreDefault(status);
    task->start(status);
    tTimes first, next;
    expectScans(1, {0.5, -0.75}, &first);
    expectScans(1, {0.5, -0.75});
    expectScans(1, {0.5, -0.75}, &next);
    EXPECT_NEAR(next.first - first.first, 20e-3, 1e-3); // the pulses are 10 ms apart
}

TEST_P(Clocked, ASinglePointReadGivesTheNewestScanAndReportsALateOne) {
    if (GetParam().isBuffered) return;
    task->set(kAcquisitionType, kSinglePoint, status);
    task->set(kNextSampleWaitFlag, 1u, status);
    task->set(kNextSampleWaitCount, 10u, status);
    task->set(kNextSampleWaitOption, 0u, status);
    for (int run = 0; run < 2; ++run) {
        drive(0, nSimulation::constant(2.0));
        task->start(status);
        pass(5.5);
        drive(0, nSimulation::constant(0.5));
        setRange(run == 0 ? 1.0 : 5.0);
        pass(2);
        expectScans(1);
        for (int inTime = 0; inTime < 12; ++inTime) expectScans(1);
        pass(3.5);
        EXPECT_EQ(codeOfRead(1), -209800);
        task->stop(status);
        setRange(10.0);
    }
}

TEST_P(Clocked, EachStartBeginsAnew) {
    task->set(kAcquisitionType, kFinite, status);
    task->set(kSamplesPerChannel, u64(4), status);
    for (const auto& [volts, scans] : {std::pair{1.0, 4u}, {2.0, 2u}, {3.0, 4u}}) {
        drive(0, nSimulation::constant(volts));
        const double start = getClock().getTime().toSeconds();
        task->start(status);
        tTimes times;
        expectScans(scans, {volts, -0.75}, &times);
        EXPECT_NEAR(times.first, start, 1e-3);
        pass(20);
        task->stop(status);
    }
}

TEST_P(Clocked, AnOverflowComesBeforeAnyScanBehindTheGap) {
    drive(0, [start = board->getTime()](double time) { return time - start; }); // a millivolt a scan
    task->start(status);
    pass(3000);
    tStatus2 outcome;
    for (u32 scan = 0; outcome.isNotFatal(); ++scan, pass(0.5))
        if (const auto values = read(*task, 1, 2, outcome); !values.empty()) {
            ASSERT_NEAR(values[0], scan * 1e-3, 9e-4);
        }
    EXPECT_EQ(outcome.getCode(), -200010);
}

TEST_P(Clocked, ATimeoutOfZeroTakesWhatIsThere) {
    task->start(status);
    pass(5.5);
    EXPECT_EQ(codeOfRead(5, 0), 0);
    EXPECT_EQ(codeOfRead(2, 0), -200474);
}

TEST_P(Clocked, ATimeoutInsideAScanLosesNothing) {
    task->set(kSampleClockRate, 10.0, status);
    task->set(kConvertClockRate, 50.0, status);
    task->start(status);
    EXPECT_EQ(codeOfRead(1, 5), -200474);
    expectScans(2);
}

TEST_P(Clocked, ASkippedEntryTakesItsTimeAndGivesNoSample) {
    task->removeChannel(u"ai1", status);
    for (const char16_t* channel : {u"_ghost", u"ai1"}) {
        task->addChannel(u"Dev1/" + std::u16string(channel), channel, status);
        share(channel);
    }
    task->start(status);
    expectScans(3, {0.5, std::nan(""), -0.75});
}

TEST_P(Clocked, AnExternalClockNeedsNoDeclaredRate) {
    castToAttribute<tAttribute<double>>(task->getAttribute(kSampleClockRate, status), status)->restoreDefault(status);
    task->set(kSampleClockSource, u"TXF3", status);
    task->start(status);
    board->terminals.pulse(u"TXF3");
    tTimes times;
    expectScans(1, {0.5, -0.75}, &times);
    EXPECT_EQ(times.interval, 0.0);
}

TEST_P(Clocked, SurvivesEachFailedAllocation) {
    task.reset();
    std::array<double, 4> values{};
    const std::u16string name = u"Dev1/ai0";
    sweepAllocations(
        [&](tStatus2& own) {
            values = {};
            tMeasurementTask swept;
            swept.addChannel(name, u"a", own);
            swept.set(kTimingType, tSampleTimingType::sampleClock, own);
            swept.set(kInputBufferSize, u64(GetParam().isBuffered ? 100 : 0), own);
            swept.set(kAITransferMechanism, u"a", GetParam().mechanism, own);
            swept.set(kAIMemoryMapped, u"a", GetParam().isMemoryMapped, own);
            swept.start(own);
            swept.read(2, 100, values, nullptr, own);
            swept.set(kRangeHigh, u"a", 1.0, own);
            swept.set(kRangeLow, u"a", -1.0, own);
            swept.read(2, 100, std::span(values).subspan(2), nullptr, own);
        },
        [&](bool hasSucceeded) {
            for (const double volts : values)
                if (hasSucceeded) { EXPECT_NEAR(volts, 0.5, kOneCode); }
            EXPECT_EQ(getHeld(), 0u);
            board->log.clear();
        });
}

TEST_F(Sequences, AReadOnDemandSurvivesEachFailedAllocation) {
    for (const u32 product : {kBoard, kUSB}) {
        makeTwoChannels(product);
        const std::u16string name = task->get(kPhysicalChannel, u"ai0", status);
        task.reset();
        double volts = 0.0;
        sweepAllocations(
            [&](tStatus2& own) {
                volts = 0.0;
                tMeasurementTask swept;
                swept.addChannel(name, u"a", own);
                swept.start(own);
                swept.read(1, 100, {&volts, 1}, nullptr, own);
            },
            [&](bool hasSucceeded) {
                EXPECT_NEAR(volts, hasSucceeded ? 0.5 : 0.0, kOneCode);
                EXPECT_EQ(getHeld(), 0u);
                board->log.clear();
            });
    }
}

TEST_F(Sequences, ChannelsChangeOnlyBetweenRuns) {
    makeTwoChannels();
    task->start(status);
    expectScans(1);
    EXPECT_EQ(codeOf([&](tStatus2& own) { task->addChannel(u"Dev1/ai2", u"third", own); }), -200557);
    EXPECT_EQ(codeOf([&](tStatus2& own) { task->removeChannel(u"ai0", own); }), -200557);
    task->verify(status);
    expectScans(1);
    task->stop(status);
    task->removeChannel(u"ai0", status);
    task->set(kMaximum, u"ai1", 1.0, status);
    task->set(kMinimum, u"ai1", -1.0, status);
    task->verify(status);
    EXPECT_EQ(codeOfRead(1), -50006);
    task->start(status);
    expectScans(1, {-0.75});
}

TEST_F(Sequences, LiveChangesEndWhenTheirDefaultsAreRestored) {
    makeTwoChannels();
    task->start(status);
    setRange(1.0);
    task->set(kPhysicalChannel, u"ai1", u"ai0", status);
    expectScans(1, {0.5, 0.5});
    task->stop(status);
    for (const u32 id : {kRangeLow, kRangeHigh})
        castToAttribute<tAttribute<double>>(task->getAttribute(id, u"ai0", status), status)->restoreDefault(status);
    castToAttribute<tAttribute<tText>>(task->getAttribute(kPhysicalChannel, u"ai1", status), status)
        ->restoreDefault(status);
    task->start(status);
    expectScans(1);
}

TEST_F(Sequences, TheCallbacksOfAReadMayChangeWhatTheNextOneMeasures) {
    struct tChange final : nZVMSRL100::iReadCallbacks {
        void setTimestamp(const tFixedTime&, tStatus2& own) override { make(own); }
        void setSampleInterval(const tFixedTime&, tStatus2&) override {}
        std::function<void(tStatus2&)> make;
    } move;
    move.make = [&](tStatus2& own) { task->set(kPhysicalChannel, u"ai0", u"ai1", own); };
    makeTwoChannels();
    task->commit(status);
    double volts[2];
    EXPECT_EQ(codeOf([&](tStatus2& own) { task->read(1, 100, volts, &move, own); }), 0);
    task->commit(status);
    expectScans(1, {-0.75, -0.75});
}

TEST_F(Sequences, ADifferentialChannelMovesOnlyToAPair) {
    makeTwoChannels();
    task->start(status);
    EXPECT_EQ(codeOf([&](tStatus2& own) { task->set(kPhysicalChannel, u"ai0", u"ai8", own); }), -200077);
    expectScans(1);
    task->stop(status);
    task->set(kPhysicalChannel, u"ai0", u"ai8", status);
    EXPECT_EQ(codeOf([&](tStatus2& own) { task->verify(own); }), -200077);
}

TEST_F(Sequences, AMoveThatABoardOnUSBRefusesCanBeTakenBack) {
    makeTwoChannels(kUSB);
    task->set(kPhysicalChannel, u"ai0", u"ai1", status);
    EXPECT_EQ(codeOf([&](tStatus2& own) { task->verify(own); }), -200452);
    castToAttribute<tAttribute<tText>>(task->getAttribute(kPhysicalChannel, u"ai0", status), status)
        ->restoreDefault(status);
    task->start(status);
    expectScans(1);
}

TEST_F(Sequences, AnUnchangedTaskSendsNoSettingsAndACompileStartsFromTheUsers) {
    makeTwoChannels(kEighteenBits);
    setClock(*task, 1000.0, kContinuous, 1000, status);
    for (const char16_t* channel : {u"ai0", u"ai1"})
        task->set(kAITransferCondition, channel, tInputDataTransferCondition::halfFull, status);
    task->start(status);
    const auto getFIFOSettings = [&] {
        return std::ranges::find(task->getPrimitives(), "nZVQLR100::tBaseAIDeviceFIFOSupervisor",
                                 &tTask::tPrimitive::supervisorClass)
            ->settings->bytes;
    };
    const auto first = getFIFOSettings();
    task->stop(status);
    board->log.clear();
    task->start(status);
    for (const auto& request : board->log.getRequests())
        EXPECT_NE(request.receiver, nSimulation::tRequest::tReceiver::analogInputPhase) << request.toString();
    for (const tMechanism mechanism : {tMechanism::dma, tMechanism::interrupts, tMechanism::dma}) {
        task->stop(status);
        for (const char16_t* channel : {u"ai0", u"ai1"}) task->set(kAITransferMechanism, channel, mechanism, status);
        task->start(status);
        if (mechanism == tMechanism::dma) {
            EXPECT_EQ(getFIFOSettings(), first);
        } else {
            EXPECT_EQ(task->get(kAITransferCondition, u"ai0", status), tInputDataTransferCondition::halfFull);
        }
    }
    expectScans(2);
}

TEST_F(Sequences, ATaskHasOneBoardAndTakesSignalsOfOthersOverTheirBus) {
    makeTwoChannels();
    auto& first = *board;
    const auto master = std::move(task);
    makeTwoChannels();
    tStatus2 refused;
    task->addChannel(u"Dev1/ai2", u"foreign", refused);
    EXPECT_TRUE(describe(refused).ends_with(u"device \"Dev2\"; device \"Dev1\" (code -200106)."));

    setClock(*task, 1000.0, kContinuous, 1000, status);
    task->set(kStartTriggerType, tTriggerType::digitalEdge, status);
    task->set(kStartTriggerDigitalSource, u"/Dev1/TXF0", status);
    task->start(status);
    board->terminals.pulse(u"TXF0");
    EXPECT_EQ(codeOfRead(1), -200474);
    first.terminals.pulse(u"TXF0");
    expectScans(2);

    task->stop(status);
    task->set(kStartTriggerDigitalSource, u"/Dev1/ai/StartTrigger", status);
    task->set(kSampleClockSource, u"/Dev1/ai/SampleClock", status);
    task->start(status);
    EXPECT_EQ(codeOfRead(1), -200474);
    setClock(*master, 1000.0, kFinite, 5, status);
    master->start(status);
    expectScans(5);
    EXPECT_EQ(codeOfRead(1), -200474);

    makeTwoChannels(kUSB);
    setClock(*task, 1000.0, kContinuous, 1000, status);
    task->set(kSampleClockSource, u"/Dev1/TXF0", status);
    EXPECT_EQ(codeOf([&](tStatus2& own) { task->verify(own); }), -200077);
}

TEST_F(Sequences, NoWaitPassesItsTimeout) {
    makeTwoChannels();
    setClock(*task, 1.0, kContinuous, 1000, status);
    task->set(kReadSleepTime, 3.0, status);
    task->start(status);
    const double start = board->getTime();
    EXPECT_EQ(codeOfRead(5), -200474);
    EXPECT_NEAR(board->getTime() - start, 0.1, 1e-3);
}

TEST_F(Sequences, RefusalsSayWhatIsWrong) {
    makeTwoChannels();
    task->set(kReadWaitMode, tWaitMode::sleep, status);
    tStatus2 refused;
    task->verify(refused);
    EXPECT_NE(refused.getDescription()->find(tReportKey::allowedEnumValues), nullptr);
    EXPECT_NE(describe(refused).find(u"allowed: block, poll, yield;"), std::u16string::npos);

    makeTwoChannels();
    setClock(*task, 1000.0, kContinuous, 1000, status);
    task->set(kSampleClockSource, u"ai/SampleClock", status);
    refused.clear();
    task->verify(refused);
    EXPECT_TRUE(describe(refused).ends_with(u"; terminal \"ai/SampleClock\" (code -200077)."))
        << toUtf8(describe(refused));
}

}
}
