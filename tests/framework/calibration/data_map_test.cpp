// The keys and the order of the data map, and the analysis of samples.
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/analysis.h"
#include "framework/calibration/data_map.h"

#include <gtest/gtest.h>

namespace {

// Checks that a data map keeps its entries in an order of its own and answers a lookup with the
// first one that matches, and that signal analysis finds levels in spite of disturbances. Each key
// starts with four ids set to 0, because buildKey() gives an empty key when one it needs is
// missing; the pairs passed in are set afterwards and so add to these or override them. Lookups
// use the same kind of context as the stored keys, and an id left out of a lookup does not narrow
// it.
tCalibrationContext keyWith(std::initializer_list<std::pair<u32, double>> more) {
    tStatus2 status;
    tCalibrationContext context;
    const u32 always[]{kPhysicalChannel, kOutputRangeHigh, kOutputRangeLow, kCalibrationItem};
    for (const u32 id : always) context.setValue(id, 0.0, status);
    for (const auto& [id, value] : more) context.setValue(id, value, status);
    return context;
}

TEST(DataMap, FindsTheFirstEntryInItsOrder) {
    tStatus2 status;
    tCalibrationDataMap data;
    // The stored values start at 1, so 0 can stand for nothing found.
    const auto find = [&](const tCalibrationContext& context) {
        return data.getFloatAt(context, 0, status).value_or(0);
    };
    const tCalibrationContext keys[]{keyWith({{kCoupling, 1}, {kSampleClockRate, 9}}), keyWith({{kCoupling, 2}}),
                                     keyWith({{kSampleClockRate, 7}}), keyWith({{kSampleClockRate, 5}})};
    for (u32 i = 0; i < 4; ++i) { // each one comes before all earlier ones
        data.setEntry(keys[i], {makeValue(i + 1)}, status);
        // The lookup fits all entries stored so far, so the answer shows which one is first: a
        // rate of 5 comes before one of 7, and both before the keys with a coupling.
        EXPECT_EQ(find(keyWith({{kCalibrationReference, 3}})), static_cast<float>(i + 1));
    }
    EXPECT_EQ(find(keyWith({{kCoupling, 1}})), 1);
    EXPECT_EQ(find(keyWith({{kCoupling, 3}})), 0);
    EXPECT_EQ(find(keyWith({{kRangeHigh, 0}})), 0); // which takes the place of kOutputRangeHigh

    // The first entry is the one with rate 5. It keeps its value 4 at index 0, gets 8.0 at index 2
    // and takes the new key, so the size stays 4 and rate 5 is no longer found.
    data.storeCalibrationValueList(keyWith({}), makeValue(8.0), 2, status); // replaces the first one only
    EXPECT_EQ(data.getSize(), 4u);
    EXPECT_EQ(find(keyWith({{kSampleClockRate, 5}})), 0);
    EXPECT_EQ(find(keyWith({})), 4);
    // Index 1 is the gap left before index 2, and index 3 lies past the end; both read as empty.
    for (const u32 index : {1, 3}) EXPECT_TRUE(data.getValueAt(keyWith({}), index, status).empty());
    EXPECT_EQ(data.getValueAt(keyWith({}), 2, status), std::vector{8.0});
    EXPECT_EQ(status.getCode(), 0);

    tCalibrationContext incomplete = keyWith({});
    incomplete.remove(kOutputRangeLow);
    EXPECT_TRUE(data.buildKey(incomplete, status).getEntries().empty());
    EXPECT_EQ(status.getCode(), -50150);
}

TEST(Analysis, LevelsAreNotMovedByEdgesOrOvershoot) {
    // The levels are -1 and 2; -1.3 and 2.6 are overshoot and 0.2 lies on an edge. Three of the
    // ten samples are high, hence a duty cycle of 0.3.
    const std::vector<double> pulse{-1, -1, -1, -1, -1.3, 0.2, 2.6, 2, 2, -1};
    EXPECT_EQ(nZVCALG100::findStateLevels(pulse).low, -1);
    EXPECT_EQ(nZVCALG100::findStateLevels(pulse).high, 2);
    EXPECT_EQ(nZVCALG100::getDutyCycle(pulse, 0.1), 0.3);
    EXPECT_FALSE(nZVCALG100::getDutyCycle(std::vector{2.0, 2.01, 1.99, 2.0}, 0.1)) << "noise is no second level";

    // 0.1 has no exact binary form, so a plain mean of seven could be off in the last digit; the
    // level and the AC part must still be exact.
    const std::vector<double> constant(7, 0.1);
    EXPECT_EQ(nZVCALG100::findStateLevels(constant).high, 0.1);
    EXPECT_EQ(nZVCALG100::estimateACDC(constant).ac, 0);
    EXPECT_EQ(nZVCALG100::estimateACDC(std::vector{1.0, 5.0}).ac, 2);
    EXPECT_EQ(nZVCALG100::estimateACDC(std::vector{1.0, 5.0}).dc, 3);
}

}
