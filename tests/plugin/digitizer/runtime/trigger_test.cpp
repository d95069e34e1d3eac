// The triggers and the front end of the simulated digitizer, as the runtime sees them.

#include "plugin/settings/fields/digitizer/attribute_requests.h"
#include "tests/plugin/digitizer/runtime/scope_runtime.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace {

using namespace nSimulation;
using tCodes = std::vector<i8>;

// Runs acquisitions on a simulated board under a virtual clock and checks when they trigger, which
// samples they keep and which errors they give. A test changes the settings in scope.k and
// scope.u, drives a signal or a digital line, calls start and then fetches samples or the time of
// the trigger. Within a test the settings, the driven signals and the board's time carry over from
// one start to the next. Expected times are therefore either absolute board times or counted from
// a getTime taken next to the start.
struct Trigger : testing::Test {
    // The time of the record's trigger, after checking that the first posttrigger sample is the next one.
    double fetchTriggerTime() {
        // This stays set after the return, so a later fetch in the same test also counts from the
        // trigger unless it sets relativeToCode itself.
        scope.u.fetch.relativeToCode = nRelativeTo::kTrigger;
        const tWaveformInfo info = scope.fetch({0}, 1).infos[0];
        EXPECT_EQ(scope.takeCode(), 0);
        EXPECT_GE(info.relativeInitialX, 0);
        // Trigger times fall on counts of 10 ns, so the distance is at least one count less than
        // the sample period. The half count of margin absorbs rounding; at divisor 1 only a
        // distance of 0 passes.
        EXPECT_LT(info.relativeInitialX, info.xIncrement - 0.5e-8);
        return info.absoluteInitialX - info.relativeInitialX;
    }
    void route(const std::u16string& terminal) {
        scope.board.router.connect(terminal, {{scope.board.getGUID(), u"TXF1"}}, scope.status);
    }
    u32 hasTimedOut() {
        tFixedSizeControlParameterBlock answer(4);
        scope.control(nMegaRequest::kGetAutoTriggerTimedOut, &answer);
        return answer.readU32(scope.status);
    }

    // Declared before the scope, so it exists before the scope is built and is destroyed after it.
    tVirtualClock clock;
    tScopeRuntime scope;
};

TEST_F(Trigger, EachAnalogModeFiresWhereTheSignalCrosses) {
    // In codes: from 0 up to 50 at 0.5 ms, down to -100 at 2 ms, up to 100 at 4 ms.
    const auto codeAt = [](double ms) { return ms < 0.5 ? 100 * ms : ms < 2 ? 100 - 100 * ms : 100 * ms - 300; };
    using namespace nAnalogTriggerMode;
    using namespace nTriggerSlope;
    // The signal starts at 0, inside the window from -30 to 40, so entering the window fires only
    // on the way back down, at 100 - 59.5 = 40.5. Rising hysteresis passes over the crossing near
    // 0.4 ms because the signal has not yet been below -30; it fires on the second climb, at 100 *
    // 3.395 - 300 = 39.5.
    const struct {
        u32 mode, slope;
        i32 low, high;
        double ms; // at which the code reaches the threshold, half a code early
    } cases[]{{kHighThreshold, kRising, -30, 40, 0.395},     {kHighThreshold, kFalling, -30, 40, 0.595},
              {kLowThreshold, kRising, -30, 40, 2.695},      {kLowThreshold, kFalling, -30, 40, 1.295},
              {kSetHysteresis, kRising, -30, 40, 3.395},     {kSetHysteresis, kFalling, -30, 40, 1.295},
              {kDefaultHysteresis, kRising, -30, 40, 3.395}, {kDefaultHysteresis, kFalling, -30, 40, 1.295},
              {kEnteringWindow, kRising, -30, 40, 0.595},    {kLeavingWindow, kRising, -30, 40, 0.405}};
    // Divisor 1 samples every 10 ns and 37 every 370 ns, yet the allowed error is 11 ns for both:
    // the trigger's time is resolved to the 10 ns count, not to the sample.
    for (const u32 divisor : {1, 37})
        for (const auto& [mode, slope, low, high, ms] : cases) {
            SCOPED_TRACE(testing::Message() << "mode " << mode << ", slope " << slope << ", divisor " << divisor);
            const double begin = scope.board.getTime();
            scope.drive(1, [=](double time) { return codeAt((time - begin) * 1e3) * kVoltsPerCode; });
            scope.setDivisor(divisor);
            scope.setRecord(10, 10);
            scope.setAnalogTrigger(mode, slope, low, high);
            scope.k.trigger.triggerSourceCode = 1;
            scope.start();
            EXPECT_NEAR(fetchTriggerTime(), begin + ms * 1e-3, 1.1e-8);
            // Begins with the last sample before the trigger. The curve takes 10 µs for one code,
            // much longer than a sample period, so the two samples around a crossing differ by
            // exactly one.
            scope.u.fetch.fetchOffset = signedSampleCount::of(-1);
            const tCodes around = scope.fetch({1}, 2).samples[0];
            EXPECT_EQ(std::abs(around.at(0) - around.at(1)), 1);
            scope.u.fetch.fetchOffset = {};
        }
}

TEST_F(Trigger, DigitalEdgesStartAndTriggerAndTheDelayCounts) {
    scope.k.trigger.triggerTypeCode = nTriggerType::kDigital;
    scope.k.routing.referenceTriggerInputCondition = nInputCondition::kFallingEdge;
    scope.start();
    EXPECT_EQ(scope.takeCode(), -50150) << "without a route";
    route(u"ReferenceTrigger");
    route(u"StartTrigger");
    scope.k.routing.triggerInputKind = nTriggerInput::kRouted;
    scope.k.routing.triggerInputCondition = nInputCondition::kRisingEdge;
    // The rising edge at 2 ms starts the acquisition and the falling one triggers it. 5.12345 ms
    // is a whole number of 10 ns counts, 512,345, so the time comes back without rounding.
    scope.board.terminals.drive(u"TXF1", highBetween(0.002, 0.00512345));
    scope.start();
    EXPECT_NEAR(fetchTriggerTime(), 0.00512345, 1e-12);

    scope.k.trigger.triggerTypeCode = nTriggerType::kImmediate;
    scope.k.routing.triggerInputCondition = nInputCondition::kHighLevel;
    scope.board.terminals.drive(u"TXF1", highFrom(0.02));
    scope.start();
    EXPECT_NEAR(fetchTriggerTime(), 0.02 + 100e-6, 1e-12) << "at once after the pretrigger samples";
    scope.k.acquisition.userTriggerDelay = signedSampleCount::of(2000);
    scope.start();
    // The delay is in counts of 10 ns, so 2000 of them put the first sample 20 µs after the
    // trigger. fetchTriggerTime does not fit here, since it expects the very next sample.
    EXPECT_NEAR(scope.fetch({0}, 1).infos[0].relativeInitialX, 20e-6, 1e-12);
}

TEST_F(Trigger, SoftwareStartsAndTriggers) {
    scope.ship();
    scope.control(nMegaRequest::kSendStartTrigger);
    EXPECT_EQ(scope.takeCode(), -223400) << "before a type is selected";
    scope.k.routing.triggerInputKind = nTriggerInput::kSoftware;
    scope.k.trigger.triggerTypeCode = nTriggerType::kSoftware;
    scope.start();
    // None of these three requests may trigger the record. Each is followed by 1 ms, so the
    // reference triggers come at 3 ms and 4 ms, and the expected 0.003 shows that the first one
    // counts.
    for (const u32 request :
         {nMegaRequest::kSendTrigger0, nMegaRequest::kSendTrigger1, nMegaRequest::kSendStartTrigger}) {
        scope.control(request);
        clock.sleep(1'000'000);
    }
    for (int i = 0; i < 2; ++i) {
        scope.control(nMegaRequest::kSendReferenceTrigger);
        clock.sleep(1'000'000);
    }
    EXPECT_NEAR(fetchTriggerTime(), 0.003, 1e-12);

    scope.k.routing.triggerInputKind = nTriggerInput::kImmediate;
    scope.setAnalogTrigger(nAnalogTriggerMode::kHighThreshold, nTriggerSlope::kRising, 0, 0);
    scope.drive(0, sine(1, 5000));
    scope.start();
    clock.sleep(1'000'000);
    scope.control(nMegaRequest::kSendReferenceTrigger);
    EXPECT_EQ(scope.takeCode(), -213404);
    scope.control(263);
    EXPECT_EQ(scope.takeCode(), -223421);
}

TEST_F(Trigger, AtFullRateAMissingTriggerTimesOutAndALateOneIsStillExact) {
    scope.setDivisor(1);
    scope.setAnalogTrigger(nAnalogTriggerMode::kHighThreshold, nTriggerSlope::kRising, 0, 100);
    // The step is 64 codes high, below the first threshold of 100, and comes only after the 2 s
    // that the read waits.
    scope.drive(0, [](double time) { return time > 3.000000005 ? 0.55 : 0; });
    scope.start();
    scope.read(0, 1000, 2000);
    EXPECT_EQ(scope.takeCode(), -200284);
    // Lowers the threshold from 100 to 30 while the acquisition is still running, so that the step
    // can cross it. The first 10 ns count after the step is 3.00000001 s.
    auto threshold = tFixedSizeControlParameterBlock::fromFields(u32{0}, u32{30});
    scope.runtime->control(scope.kBoard, tAttributeRequest::kSetTriggerDac, &threshold, nullptr, scope.status);
    EXPECT_NEAR(fetchTriggerTime(), 3.00000001, 1e-12);
}

TEST_F(Trigger, TheAutomaticOneComesOnlyWithoutASignal) {
    scope.setAnalogTrigger(nAnalogTriggerMode::kHighThreshold, nTriggerSlope::kRising, 0, 50);
    scope.u.timing.autoTriggerMode = 2;
    scope.u.timing.autoTriggerTimeoutMicroseconds = 200'001;
    for (const u32 timeout : {10'000u, kWaitForever}) {
        scope.start();
        const double begin = scope.board.getTime();
        EXPECT_EQ(hasTimedOut(), 0u);
        EXPECT_EQ(scope.read(0, 1000, timeout), tCodes(1000, 0));
        EXPECT_NEAR(fetchTriggerTime(), begin + 0.2005, 0.001);
        EXPECT_EQ(hasTimedOut(), 1u);
        // fetchTriggerTime has left this at the trigger, but the read of the next round is to go
        // by the read position.
        scope.u.fetch.relativeToCode = nRelativeTo::kReadPosition;
    }
    scope.drive(0, sine(1, 1000));
    for (const u32 divisor : {100, 40'000}) { // the slow record outlasts the time of the automatic trigger
        scope.setDivisor(divisor);
        scope.start();
        EXPECT_EQ(scope.read(0, 1000).size(), 1000u);
        // One second is five times the automatic trigger's delay, so a timeout that wrongly came
        // after the record would show.
        clock.sleep(1'000'000'000);
        EXPECT_EQ(hasTimedOut(), 0u);
    }
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Trigger, TheFetchAfterTheAutomaticOneLosesNothingThatHadComeBefore) {
    scope.deinterleave();
    scope.setAnalogTrigger(nAnalogTriggerMode::kHighThreshold, nTriggerSlope::kRising, 0, 50);
    scope.k.acquisition.recordsToAcquire = scope.u.fetch.recordCount = 2;
    scope.u.timing.autoTriggerMode = 2;
    scope.u.timing.autoTriggerTimeoutMicroseconds = 200'000;
    scope.drive(0, [](double time) { return time > 0.01 ? 0.55 : 0; }); // triggers only the first record
    scope.start();
    for (const tCodes& waveform : scope.fetch({0, 1}, 1000).samples) EXPECT_EQ(waveform.size(), 1000u);
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Trigger, SamplesKeepTheirValuesAndOutlastTheStop) {
    scope.setAnalogTrigger(nAnalogTriggerMode::kHighThreshold, nTriggerSlope::kRising, 0, 50);
    scope.setRecord(100, 100);
    scope.drive(0, constant(0.11));
    scope.start();
    clock.sleep(5'000'000);
    scope.drive(0, constant(0.55));
    scope.stop();
    // Nothing sleeps between the step to 0.55 V and the stop, yet all 100 posttrigger samples must
    // read 64. The -1 V driven after the stop must appear nowhere.
    scope.drive(0, constant(-1));
    tCodes expected(100, 13);
    expected.resize(200, 64);
    EXPECT_EQ(scope.read(0, 200), expected);

    scope.u.fetch.relativeToCode = nRelativeTo::kNewestSample;
    // The newest sample is the last one itself, index 199, so -100 leads to index 99: the last 13,
    // followed by the first 64.
    scope.u.fetch.fetchOffset = signedSampleCount::of(-100);
    EXPECT_EQ(scope.fetch({0}, 2).samples[0], (tCodes{13, 64}));
    scope.u.fetch.relativeToCode = nRelativeTo::kStart;
    scope.u.fetch.fetchOffset = {};
    // The trigger came 5 ms after the start and only 100 samples before it are kept, so the sample
    // at the start is gone.
    scope.fetch({0}, 2);
    EXPECT_EQ(scope.takeCode(), -200277) << "long before the pretrigger samples";
}

TEST_F(Trigger, TheFrontEndHasItsCouplingItsInternalSourceAndItsErrors) {
    const auto extremes = [&] {
        scope.start();
        const auto [lowest, highest] = std::ranges::minmax(scope.read(0, 1000));
        // Widened to int because the expected pairs hold ints, and a failing i8 would be printed
        // as a character.
        return std::pair<int, int>(lowest, highest);
    };
    auto& channel = scope.k.channels[0];
    // 5 V is beyond the range, so the samples stop at code 127. AC coupling removes the 5 V and
    // leaves the sine of 0.55 V, which is 64 codes.
    scope.drive(0, [wave = sine(0.55, 1000)](double time) { return 5 + wave(time); });
    EXPECT_EQ(extremes(), std::pair(127, 127));
    channel.couplingCode = nChannelCoupling::kAC;
    EXPECT_EQ(extremes(), std::pair(-64, 64));
    // Assigning the whole struct also puts the coupling back to its default.
    channel = {.inputRangeCode = 3, .channelActive = 1, .usesCalSignal = 1};
    scope.k.device = {.calSourceCode = nCalSource::kTone, .testToneDivisorMinusOne = 999, .testToneHighCount = 300};
    EXPECT_EQ(extremes(), std::pair(-58, 58));
    scope.start();
    // The tone is high for 300 of its 1000 counts, so 300 of 1000 samples are at the upper code.
    EXPECT_EQ(std::ranges::count(scope.read(0, 1000), 58), 300);
    scope.k.device = {.calSourceCode = nCalSource::kDC, .calGainCode = nCalGain::kReference};
    EXPECT_EQ(extremes(), std::pair(87, 87));
    scope.digitizer.errors = {.ofRange = [](u32, u32, u32) { return tFrontEndErrors::tOfRange{2, 0.293}; }, .noise = 4};
    EXPECT_EQ(extremes(), std::pair(38, 42));
    channel.inputRangeCode = 1;
    scope.start();
    EXPECT_EQ(scope.takeCode(), -50003);
}

}
