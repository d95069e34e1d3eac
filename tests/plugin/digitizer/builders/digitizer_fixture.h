#pragma once
// What the tests of the builders share.

#include "tests/plugin/digitizer/builders/test_digitizer.h"

#include <gtest/gtest.h>

template <tModel Model> class tDigitizerFixture : public testing::Test, protected tTestBoard, protected tTestDigitizer {
  protected:
    using tTestDigitizer::status;

    tDigitizerFixture() : tTestBoard(Model), tTestDigitizer(static_cast<tTestBoard&>(*this)) {}
    void TearDown() override { EXPECT_EQ(status.getCode(), 0); }

    testing::AssertionResult accepts(const tStores& stores = {}) {
        const tStatus2 outcome = verify(stores);
        if (outcome.getCode() == 0) return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << toUtf8(describe(outcome)) << ' ' << outcome.getSourceFile() << ':' << outcome.getLine();
    }
};

inline tStores operator+(tStores first, const tStores& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

inline tStores limits(double lower, double upper, i32 channel = 0) {
    return {{channel, kMinimum, lower}, {channel, kMaximum, upper}};
}

inline tStores edgeTrigger(double level, tSlope slope = tSlope::rising, double hysteresis = 0.0) {
    return {{kReferenceTriggerType, tTriggerType::analogEdge},
            {kReferenceTriggerAnalogSource, u"scopeCh0"},
            {kReferenceTriggerAnalogLevel, level},
            {kReferenceTriggerAnalogSlope, slope},
            {kReferenceTriggerAnalogHysteresis, hysteresis}};
}

inline tStores windowTrigger(double bottom, double top) {
    return {{kReferenceTriggerType, tTriggerType::analogWindow},
            {kReferenceTriggerWindowSource, u"scopeCh1"},
            {kReferenceTriggerWindowBottom, bottom},
            {kReferenceTriggerWindowTop, top}};
}

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN(), kInfinity = std::numeric_limits<double>::infinity();
