// The lab board's scope through a task: it measures what lies within the limits, and triggers where the signal crosses.

#include "plugin/digitizer/graph/attribute_ids.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/board_fixture.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"

#include <random>

namespace {

constexpr std::u16string_view kChannel = u"scopeCh0";
constexpr u32 kLength = 40, kPretrigger = 20;

class ScopeLimits : public BoardFixture {
  protected:
    ScopeLimits() {
        plug(nSimulation::kProductWithDigitizer);
        add(task, u"scopeCh0", status);
        task.set(kSampleClockRate, 1e6, status);
        task.set(kSamplesPerChannel, u64{kLength}, status);
        task.set(kPretriggerSamples, kPretrigger, status);
    }
    void TearDown() override { EXPECT_EQ(status.getCode(), 0); }

    tStatus2 verify(double lower, double upper) {
        task.set(kMinimum, kChannel, lower, status);
        task.set(kMaximum, kChannel, upper, status);
        tStatus2 outcome;
        task.verify(outcome);
        return outcome;
    }
    // The signal's time counts from the start.
    std::vector<double> record(const nSimulation::tSignal& signal) {
        board->getAnalog().drive(nSimulation::kFirstScopeTerminal,
                                 [signal, begin = board->getTime()](double time) { return signal(time - begin); });
        std::vector<double> values(kLength);
        task.start(status);
        task.read(kLength, 100, values, nullptr, status);
        task.stop(status);
        return values;
    }
    double measure(double volts) { return record(nSimulation::constant(volts)).front(); }

    // Of the range that the board has been set to.
    double getVoltsPerCode() {
        const std::map<u32, double> ranges{{15, 0.04}, {13, 0.1}, {12, 0.2}, {11, 0.4}, {9, 1},
                                           {8, 2},     {7, 4},    {3, 10},   {2, 20},   {0, 40}};
        task.commit(status);
        return 1.1 * ranges.at(board->digitizer->getSettings().value().channels[0].inputRangeCode) / 256;
    }

    void checkReadings(double lower, double upper) {
        task.set(kReferenceTriggerType, tTriggerType::immediate, status);
        const double code = getVoltsPerCode();
        const double confirmedLower = task.get(kMinimum, kChannel, status),
                     confirmedUpper = task.get(kMaximum, kChannel, status);
        EXPECT_LE(confirmedLower, lower + 1e-9);
        EXPECT_GE(confirmedUpper, upper - 1e-9);
        for (const double volts : {confirmedLower, lower, (lower + upper) / 2, upper, confirmedUpper})
            EXPECT_NEAR(measure(volts), volts, 2 * code);
    }

    // A triangle runs between the limits that the task confirms, in 200 samples each way.
    void checkTriggers() {
        const double code = getVoltsPerCode(), lower = task.get(kMinimum, kChannel, status),
                     span = task.get(kMaximum, kChannel, status) - lower;
        const double bottom = lower + 0.3 * span, top = lower + 0.7 * span, step = span / 200;
        const auto expectCrossing = [&](double startFraction, double level, double direction) {
            const auto values = record([=](double time) {
                return lower + span * std::abs(std::remainder(startFraction + time / 200e-6, 2.0));
            });
            for (const u32 i : {0u, kPretrigger, kLength - 1}) // the trigger lies less than a sample before its own
                EXPECT_NEAR(values[i], level + direction * step * (i + 0.5 - kPretrigger), step / 2 + 2 * code) << i;
        };

        task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
        task.set(kReferenceTriggerAnalogSource, u"scopeCh0", status);
        task.set(kReferenceTriggerAnalogLevel, top, status);
        for (const auto& [slope, direction] : {std::pair(tSlope::rising, 1), std::pair(tSlope::falling, -1)})
            for (const double hysteresis : {0.0, 0.1 * span}) {
                SCOPED_TRACE(testing::Message() << "edge " << direction << ", hysteresis " << hysteresis);
                task.set(kReferenceTriggerAnalogSlope, slope, status);
                task.set(kReferenceTriggerAnalogHysteresis, hysteresis, status);
                expectCrossing(direction > 0 ? -1 : 0, top, direction); // the other slope comes first
            }

        using enum tWindowTriggerCondition1;
        task.set(kReferenceTriggerType, tTriggerType::analogWindow, status);
        task.set(kReferenceTriggerWindowSource, u"scopeCh0", status);
        task.set(kReferenceTriggerWindowBottom, bottom, status);
        task.set(kReferenceTriggerWindowTop, top, status);
        for (const auto& [condition, level, direction] :
             {std::tuple(entering, bottom, 1), {entering, top, -1}, {leaving, top, 1}, {leaving, bottom, -1}}) {
            SCOPED_TRACE(testing::Message() << "window " << level << ", slope " << direction);
            task.set(kReferenceTriggerWindowCondition, condition, status);
            expectCrossing(direction > 0 ? 0 : -1, level, direction);
        }
        task.set(kReferenceTriggerType, tTriggerType::immediate, status);
    }

    tMeasurementTask task;
};

TEST_F(ScopeLimits, RandomOnesAreRefusedOrMeasuredAndEveryAnalogTriggerFindsItsCrossing) {
    std::mt19937 random(1);
    const auto draw = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    int accepted = 0;
    for (int i = 0; i < 60 && !HasFailure(); ++i) {
        const double span = 0.02 * std::pow(2000, draw(0, 1)), lower = draw(-2, 1) * span * (i % 2 ? 1 : 3);
        SCOPED_TRACE(testing::Message() << "limits " << lower << " and " << lower + span);
        const i32 code = verify(lower, lower + span).getCode();
        if (code == -200577 || code == -200580) continue;
        ASSERT_EQ(code, 0);
        ++accepted;
        checkReadings(lower, lower + span);
        checkTriggers();
    }
    EXPECT_GT(accepted, 40);
}

TEST_F(ScopeLimits, ThoseBeyondTheReachOfTheOffsetDacTakeALargerRange) {
    for (const auto& [lower, upper] :
         {std::pair(2.5, 3.5), {0, 2}, {0, 2.5}, {0, 3.3}, {1, 5}, {0, 20}, {-3.3, 0}, {-20, 0}}) {
        SCOPED_TRACE(testing::Message() << "limits " << lower << " and " << upper);
        ASSERT_EQ(verify(lower, upper).getCode(), 0);
        checkReadings(lower, upper);
    }
}

TEST_F(ScopeLimits, WhatNoWindowHoldsIsRefusedWithTheLevelThatCanBeReached) {
    const tStatus2 high = verify(10, 29.5), low = verify(-29.5, -10);
    EXPECT_EQ(high.getCode(), -200577);
    EXPECT_TRUE(mentions(high, "at most 28.6")) << toUtf8(describe(high));
    EXPECT_EQ(low.getCode(), -200580);
    EXPECT_TRUE(mentions(low, "at least -28.7")) << toUtf8(describe(low));

    task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
    task.set(kReferenceTriggerAnalogSource, u"scopeCh0", status);
    task.set(kReferenceTriggerAnalogLevel, 3.0, status);
    const tStatus2 level = verify(0, 2.5);
    EXPECT_EQ(level.getCode(), -200422);
    EXPECT_TRUE(mentions(level, "at most 2.84")) << toUtf8(describe(level));
}

TEST_F(ScopeLimits, TheRangeFollowsTheSpanAloneWithAUserSetCodeAndWithoutHardware) {
    EXPECT_EQ(verify(2.5, 3.5).getCode(), 0);
    EXPECT_EQ(task.get(kMaximum, kChannel, status), 8.0);
    task.set(kOffsetDacCode, kChannel, 2048u, status);
    task.verify(status);
    EXPECT_EQ(task.get(kMaximum, kChannel, status), 0.5) << "around the voltage of the code";

    board = &computer.plug({.productID = nSimulation::kProductWithDigitizer, .withoutHardware = true});
    tMeasurementTask simulated;
    add(simulated, u"scopeCh0", status);
    simulated.set(kMinimum, kChannel, 2.5, status);
    simulated.set(kMaximum, kChannel, 3.5, status);
    simulated.verify(status);
    EXPECT_EQ(simulated.get(kMaximum, kChannel, status), 3.5);
}

}
