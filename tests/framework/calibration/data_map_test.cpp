// The keys and the order of the data map, and the analysis of samples.
#include "framework/calibration/analysis.h"
#include "framework/calibration/data_map.h"

#include <gtest/gtest.h>

namespace {

tCalibrationContext keyWith(std::initializer_list<std::pair<u32, double>> more) {
    tStatus2 status;
    tCalibrationContext context;
    for (const u32 id : {6389, 6190, 6189, 10757}) context.setValue(id, 0.0, status);
    for (const auto& [id, value] : more) context.setValue(id, value, status);
    return context;
}

TEST(DataMap, FindsTheFirstEntryInItsOrder) {
    tStatus2 status;
    tCalibrationDataMap data;
    const auto find = [&](const tCalibrationContext& context) {
        return data.getFloatAt(context, 0, status).value_or(0);
    };
    const tCalibrationContext keys[]{keyWith({{100, 1}, {4932, 9}}), keyWith({{100, 2}}), keyWith({{4932, 7}}),
                                     keyWith({{4932, 5}})};
    for (u32 i = 0; i < 4; ++i) { // each one comes before all earlier ones
        data.setEntry(keys[i], {makeValue(i + 1)}, status);
        EXPECT_EQ(find(keyWith({{8960, 3}})), static_cast<float>(i + 1));
    }
    EXPECT_EQ(find(keyWith({{100, 1}})), 1);
    EXPECT_EQ(find(keyWith({{100, 3}})), 0);
    EXPECT_EQ(find(keyWith({{6165, 0}})), 0); // which takes the place of 6190

    data.storeCalibrationValueList(keyWith({}), makeValue(8.0), 2, status); // replaces the first one only
    EXPECT_EQ(data.getSize(), 4u);
    EXPECT_EQ(find(keyWith({{4932, 5}})), 0);
    EXPECT_EQ(find(keyWith({})), 4);
    for (const u32 index : {1, 3}) EXPECT_TRUE(data.getValueAt(keyWith({}), index, status).empty());
    EXPECT_EQ(data.getValueAt(keyWith({}), 2, status), std::vector{8.0});
    EXPECT_EQ(status.getCode(), 0);

    tCalibrationContext incomplete = keyWith({});
    incomplete.remove(6189);
    EXPECT_TRUE(data.buildKey(incomplete, status).getEntries().empty());
    EXPECT_EQ(status.getCode(), -50150);
}

TEST(Analysis, LevelsAreNotMovedByEdgesOrOvershoot) {
    const std::vector<double> pulse{-1, -1, -1, -1, -1.3, 0.2, 2.6, 2, 2, -1};
    EXPECT_EQ(nZVCALG100::findStateLevels(pulse).low, -1);
    EXPECT_EQ(nZVCALG100::findStateLevels(pulse).high, 2);
    EXPECT_EQ(nZVCALG100::getDutyCycle(pulse, 0.1), 0.3);
    EXPECT_FALSE(nZVCALG100::getDutyCycle(std::vector{2.0, 2.01, 1.99, 2.0}, 0.1)) << "noise is no second level";

    const std::vector<double> constant(7, 0.1);
    EXPECT_EQ(nZVCALG100::findStateLevels(constant).high, 0.1);
    EXPECT_EQ(nZVCALG100::estimateACDC(constant).ac, 0);
    EXPECT_EQ(nZVCALG100::estimateACDC(std::vector{1.0, 5.0}).ac, 2);
    EXPECT_EQ(nZVCALG100::estimateACDC(std::vector{1.0, 5.0}).dc, 3);
}

}
