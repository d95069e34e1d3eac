// What the lab board adds to the digitizer that is its oscilloscope: attributes, limits and times.

#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/experts/timing_expert.h"
#include "framework/platform/timeout.h"
#include "framework/streaming/buffer_input_stream.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/allocation_sweep.h"
#include "tests/board_fixture.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"

namespace {

using nZVMSRL100::tReadOrigin;

struct tTimes final : nZVMSRL100::iReadCallbacks {
    void setTimestamp(const tFixedTime& time, tStatus2&) override { firsts.push_back(time); }
    void setSampleInterval(const tFixedTime& time, tStatus2&) override { interval = time.toSeconds(); }

    std::vector<tFixedTime> firsts;
    double interval = 0;
};

class LabScope : public BoardFixture {
  protected:
    static constexpr std::u16string_view kChannel = u"scopeCh0";

    LabScope() {
        plug(nSimulation::kProductWithDigitizer);
        board->getAnalog().drive(nSimulation::kFirstScopeTerminal, nSimulation::constant(0.5));
        add(task, u"scopeCh0", status);
    }
    void TearDown() override { EXPECT_EQ(status.getCode(), 0); }

    double readLast(u32 count, tTimes* times = nullptr) {
        std::vector<double> values(count);
        EXPECT_EQ(task.read(count, 20'000, values, times, status), count);
        return values.back();
    }

    tMeasurementTask task;
};

TEST_F(LabScope, TheRecordAndItsTriggersHaveLimits) {
    using enum tTriggerType;
    const std::tuple<tTriggerType, u64, u32, i32, const char*> cases[]{
        {none, 2, 0, 0, ""},
        {immediate, 16384, 0, 0, ""},
        {none, 1, 0, -200077, "= 1; at most 16384; at least 2"},
        {none, 16385, 0, -200077, "= 16385"},
        {digitalEdge, 2, 1, -200077, "at most 16384; at least 3"},
        {digitalEdge, 16384, 16382, 0, ""},
        {digitalEdge, 16384, 16383, -200077, "= 16383; at most 16382; at least 1"},
        {digitalEdge, 16384, 0, -200077, "pretriggerSamples"}};
    for (const auto& [type, length, pretrigger, code, text] : cases) {
        task.set(kReferenceTriggerType, type, status);
        task.set(kSamplesPerChannel, length, status);
        task.set(kPretriggerSamples, pretrigger, status);
        tStatus2 outcome;
        task.verify(outcome);
        EXPECT_EQ(outcome.getCode(), code) << length;
        EXPECT_TRUE(mentions(outcome, text)) << toUtf8(describe(outcome));
    }
    task.set(kPretriggerSamples, 1u, status);
    task.set(kStartTriggerType, digitalEdge, status);
    task.set(kReferenceTriggerDigitalSource, u"", status);
    for (const auto& [source, name] :
         {std::pair{kStartTriggerDigitalSource, "5127"}, {kReferenceTriggerDigitalSource, "5172"}}) {
        task.set(source, u"", status);
        tStatus2 outcome;
        task.verify(outcome);
        EXPECT_EQ(outcome.getCode(), -200797);
        EXPECT_TRUE(mentions(outcome, name));
        task.set(source, u"TXF1", status);
    }
    EXPECT_EQ(CODE_OF(task.set(kReferenceTriggerType, software, own)), -200077);
}

TEST_F(LabScope, WhatAReadCannotFollowIsRefusedAndChangesNothing) {
    const auto expectRefused = [&](const char* text, auto... setting) {
        tStatus2 outcome;
        task.set(setting..., outcome);
        EXPECT_EQ(outcome.getCode(), -200077) << text;
        EXPECT_TRUE(mentions(outcome, text)) << toUtf8(describe(outcome));
    };
    expectRefused("fetchRelativeTo", kFetchRelativeTo, tReadRelativeTo::referenceTrigger);
    expectRefused("fetchOffset", kFetchOffset, 100);
    expectRefused("fetchRecordCount", kFetchRecordCount, 0);
    expectRefused("verifyFetchOnCompile", kVerifyFetchOnCompile, 0u);
    expectRefused("channelEnabled", kChannelEnabled, kChannel, 0u);
    expectRefused("measurementType", kMeasurementType, kChannel, tUsageTypeAI::current);
    expectRefused("trimCap1Code", kTrimCap1Code, kChannel, 32u);
    task.set(kFetchRecordCount, -1, status);
    task.start(status);
    expectRefused("fetchOffset", kFetchOffset, 100);
    EXPECT_NEAR(readLast(1024), 0.5, 0.05);
}

TEST_F(LabScope, TheAutomaticTriggerStandsInForOneThatDoesNotCome) {
    task.set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
    task.set(kPretriggerSamples, 10u, status);
    task.set(kAutoTriggerEnable, 1u, status);
    EXPECT_EQ(CODE_OF(task.get(kWasAutoTriggered, own)), -200973);
    for (const bool isTriggered : {false, true}) {
        task.start(status);
        clock.sleep(1000);
        if (isTriggered) board->terminals.pulse(u"TXF1");
        EXPECT_NEAR(readLast(1024), 0.5, 0.05);
        EXPECT_EQ(task.get(kWasAutoTriggered, status), !isTriggered);
        task.stop(status);
    }
    task.set(kAutoTriggerEnable, 0u, status);
    task.start(status);
    std::vector<double> values(1024);
    EXPECT_EQ(CODE_OF(task.read(1024, 20'000, values, nullptr, own)), -200284);
}

TEST_F(LabScope, ATriggerStillArrivesWhenItIsExportedToTheTerminalWhereItComesIn) {
    const std::u16string start = u"TXF0", reference = u"TXF1", elsewhere = u"TXF2";
    task.set(kStartTriggerType, tTriggerType::digitalEdge, status);
    task.set(kStartTriggerDestinations, tTexts{start}, status);
    task.set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
    task.set(kReferenceTriggerDestinations, tTexts{reference}, status);
    task.set(kPretriggerSamples, 10u, status);
    for (const auto& [startSource, referenceSource] :
         {std::pair{start, reference}, {elsewhere, reference}, {start, elsewhere}}) {
        task.set(kStartTriggerDigitalSource, startSource, status);
        task.set(kReferenceTriggerDigitalSource, referenceSource, status);
        task.start(status);
        for (const std::u16string& terminal : {startSource, referenceSource}) {
            clock.sleep(1'000'000);
            board->terminals.pulse(terminal);
        }
        EXPECT_NEAR(readLast(1024), 0.5, 0.05);
        EXPECT_EQ(board->router.find(start)->source.name, startSource == start ? u"" : u"StartTrigger");
        EXPECT_EQ(board->router.find(reference)->source.name, referenceSource == reference ? u"" : u"ReferenceTrigger");
        task.stop(status);
    }
}

TEST_F(LabScope, ProbeAndFilterReachTheDigitizer) {
    task.set(kMinimum, kChannel, -10.0, status);
    task.set(kMaximum, kChannel, 10.0, status);
    const std::tuple<double, u32, u32, u32> cases[]{{10.0, 0, 8, 10}, {1.0, 1, 2, 6}};
    for (const auto& [probe, isFiltered, rangeCode, bandwidthCode] : cases) {
        task.set(kProbeAttenuation, kChannel, probe, status);
        task.set(kFilterEnable, kChannel, isFiltered, status);
        task.start(status);
        EXPECT_NEAR(readLast(10), 0.5 * probe, 0.09);
        EXPECT_EQ(board->digitizer->getSettings()->channels[0].inputRangeCode, rangeCode);
        EXPECT_EQ(board->digitizer->getSettings()->channels[0].bandwidthCode, bandwidthCode);
        EXPECT_EQ(CODE_OF(task.set(kProbeAttenuation, kChannel, 2.0, own)), -200557);
        task.stop(status);
    }
    EXPECT_EQ(task.get(kMaximumSampleRate, status), 1e8);
    EXPECT_EQ(task.get(kInputBufferSize, status), 16384u);
    EXPECT_FALSE(task.getAttribute(kRangeHigh, kChannel, status));
}

TEST_F(LabScope, ItsOwnAttributesAreExportedWithThoseOfTheDigitizer) {
    nZVORB100::tByteWriter channel, device, timing;
    task.getChannelExpert(kChannel, status)->exportChannelAttributes(channel, status);
    task.queryExpert<iDeviceExpert>(status)->exportDeviceAttributes(device, status);
    task.queryExpert<nZVMEL200::iTimingExpert>(status)->exportAttributes(timing, status);
    const std::vector<u32> ids{4932, 6109, 6146, 6147, 6252, 6438, 10888, 11969};
    EXPECT_EQ(listExportedIDs(channel, ids), (std::vector<u32>{6147, 6146, 6438, 10888, 6109}));
    EXPECT_EQ(listExportedIDs(device, ids), std::vector<u32>{11969});
    EXPECT_EQ(listExportedIDs(timing, ids), (std::vector<u32>{4932, 6252}));
}

TEST_F(LabScope, TheStreamCountsSamplesAndTimeOverSeveralReads) {
    task.set(kSampleClockRate, 1e4, status);
    task.set(kSamplesPerChannel, u64{100}, status);
    for (int run = 0; run < 2; ++run) {
        task.start(status);
        auto& stream = *castTo<nZVMSRL100::iBufferInputStream>(task.getInputStream(status));
        const tFixedTime started = clock.getTime();
        tTimes times;
        readLast(10, &times);
        EXPECT_EQ(stream.getTotalSamples(status), 0u); // the record is not complete
        EXPECT_EQ(stream.getPosition(tReadOrigin::currentReadPosition, 0, status), 0u);
        readLast(30, &times);
        clock.sleep(1'000'000'000);
        EXPECT_EQ(stream.getTotalSamples(status), 100u);
        EXPECT_EQ(stream.getPosition(tReadOrigin::currentReadPosition, 2, status), 42u);
        EXPECT_EQ(stream.getAvailableFrom(tReadOrigin::currentReadPosition, 0, status), 60);
        EXPECT_EQ(stream.getAvailableFrom(tReadOrigin::firstPretriggerSample, 5, status), 60 + 5 - 100);
        u8 buffer[80];
        EXPECT_EQ(stream.read(80, tReadOrigin::currentReadPosition, 0, 0, buffer, &times, status), 60u);

        ASSERT_EQ(times.firsts.size(), 3u);
        EXPECT_NEAR(times.interval, 1e-4, 1e-15);
        EXPECT_NEAR((times.firsts[0] - started).toSeconds(), 0, 0.0012);
        EXPECT_NEAR((times.firsts[1] - times.firsts[0]).toSeconds(), 0.001, 1e-12);
        EXPECT_NEAR((times.firsts[2] - times.firsts[0]).toSeconds(), 0.004, 1e-12);
        task.stop(status);
    }
}

TEST_F(LabScope, TheFirstSampleHasItsTimeWheneverItIsRead) {
    constexpr double kPeriod = 1e-4;
    constexpr u64 kMillisecond = 1'000'000, kHour = 3600 * 1000 * kMillisecond;
    task.set(kSampleClockRate, 1 / kPeriod, status);
    task.set(kSamplesPerChannel, u64{100}, status);
    task.set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
    for (const u32 pretrigger : {1u, 60u})
        for (const u64 delay : {u64{0}, kHour}) // until the record is read
            for (const u32 count : {10u, 100u}) {
                SCOPED_TRACE(testing::Message() << pretrigger << ' ' << delay << ' ' << count);
                task.set(kPretriggerSamples, pretrigger, status);
                task.start(status);
                clock.sleep(50 * kMillisecond);
                const tFixedTime triggered = clock.getTime();
                board->terminals.pulse(u"TXF1");
                clock.sleep(delay);
                tTimes times;
                readLast(count, &times);
                EXPECT_NEAR((times.firsts.at(0) - triggered).toSeconds(), -kPeriod * pretrigger, 1.01 * kPeriod);
                task.stop(status);
            }
}

TEST_F(LabScope, AfterTheAutomaticTriggerAReadHasItsWholeTimeout) {
    // A record of 10 s, for which the automatic trigger comes after 12.2 s.
    task.set(kSampleClockRate, 1600.0, status);
    task.set(kSamplesPerChannel, u64{16000}, status);
    task.set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
    task.set(kAutoTriggerEnable, 1u, status);
    std::vector<double> values(16000);
    for (const auto& [timeout, code, seconds] :
         {std::tuple{15'000u, 0, 22.2}, {5'000u, -200284, 5.0}, {30'000u, 0, 22.2}, {tTimeout::kInfinite, 0, 22.2}}) {
        task.start(status);
        const tFixedTime start = clock.getTime();
        EXPECT_EQ(CODE_OF(task.read(16000, timeout, values, nullptr, own)), code);
        EXPECT_NEAR((clock.getTime() - start).toSeconds(), seconds, 0.05) << timeout;
        task.stop(status);
    }
    task.start(status);
    EXPECT_EQ(task.read(16000, 0, values, nullptr, status), 0u);
}

TEST_F(LabScope, TheStreamReadsOnlyFromItsPosition) {
    task.start(status);
    clock.sleep(1'000'000);
    auto& stream = *castTo<nZVMSRL100::iBufferInputStream>(task.getInputStream(status));
    const std::tuple<u64, u32, i64, i32, const char*> cases[]{{4, 0, 0, -200077, "firstSample"},
                                                              {4, 5, 0, -50003, ""},
                                                              {4, 1, 5, -200077, "fetchOffset"},
                                                              {(u64{1} << 32) + 4, 1, 0, -50175, ""}};
    for (const auto& [count, origin, offset, code, text] : cases) {
        u8 buffer[4];
        tStatus2 outcome;
        EXPECT_EQ(stream.read(count, tReadOrigin{origin}, offset, 0, buffer, nullptr, outcome), 0u);
        EXPECT_EQ(outcome.getCode(), code);
        EXPECT_TRUE(mentions(outcome, text));
    }
    EXPECT_EQ(CODE_OF(stream.getPosition(tReadOrigin::firstSample, 0, own)), -50003);
    EXPECT_EQ(stream.getAvailableFrom(tReadOrigin::currentReadPosition, 0, status), 1024);
}

// The task is not stopped by itself, since the scope's stop drops its error.
TEST_F(LabScope, EveryRequestOfAReadMayFail) {
    const auto flow = [&](tStatus2& outcome) {
        tMeasurementTask scope;
        tTimes times;
        double values[20];
        add(scope, u"scopeCh0", outcome);
        add(scope, u"scopeCh1", outcome);
        scope.start(outcome);
        scope.read(10, 1000, values, &times, outcome);
        return board->log.getRequests().size();
    };
    board->log.clear();
    const std::size_t count = flow(status);
    for (std::size_t index = 0; index < count; ++index) {
        board->log.failRequest(index, kInjected);
        EXPECT_EQ(CODE_OF(flow(own)), kInjected) << index;
        EXPECT_EQ(board->getHeldCount(), 0u);
        flow(status);
    }
}

TEST_F(LabScope, EveryAllocationFromTheOpeningToTheSamplesMayFail) {
    double volts = 0;
    sweepAllocations(
        [&](tStatus2& outcome) {
            tMeasurementTask scope;
            scope.addChannel(u"Dev1/scopeCh0", kChannel, outcome);
            scope.set(kProbeAttenuation, kChannel, 10.0, outcome);
            scope.start(outcome);
            scope.read(1, 1000, {&volts, 1}, nullptr, outcome);
        },
        [&](bool hasSucceeded) {
            EXPECT_NEAR(std::exchange(volts, 0), hasSucceeded ? 5.0 : 0.0, 0.1);
            EXPECT_EQ(board->getHeldCount(), 0u);
            board->log.clear();
        });
}

}
