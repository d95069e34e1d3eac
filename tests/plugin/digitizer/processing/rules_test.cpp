// The rules and nodes of onboard processing, without a device.

#include "plugin/digitizer/graph/accessors.h"
#include "plugin/digitizer/processing/osp_rules.h"
#include "plugin/digitizer/processing/ref_inode.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

using namespace nZVHSDE4QLR100;

TEST(OspRules, FrequenciesAreFoldedIntoHalfTheClock) {
    constexpr std::pair<double, tWord48> kCases[]{{0, {0, 0}},        {10e6, {6553, 0x9999999A}},
                                                  {50e6, {32768, 0}}, {70e6, {19660, 0xCCCCCCCD}},
                                                  {100e6, {0, 0}},    {120e6, {13107, 0x33333333}}};
    for (const auto& [hertz, word] : kCases) EXPECT_EQ(computeFrequencyWord(hertz, 1e8), word) << hertz;
    EXPECT_EQ(splitWord48(1.0), (tWord48{65536, 0}));
}

TEST(OspRules, TheDecimationIsSplitOverThreeStages) {
    constexpr std::pair<double, tDecimation> kCases[]{
        {1, {1, 1, 1}},       {1.99, {1, 1, 1}},   {2, {1, 1, 2}},        {11.9, {1, 5, 2}},
        {12, {3, 2, 2}},      {250, {62, 2, 2}},   {4096, {1024, 2, 2}},  {4098, {512, 4, 2}},
        {8192, {1024, 4, 2}}, {8194, {512, 8, 2}}, {16384, {1024, 8, 2}}, {1e300, {1024, 8, 2}}};
    for (const auto& [ratio, decimation] : kCases) EXPECT_EQ(splitDecimation(ratio), decimation) << ratio;
    for (const auto& [cic, shift] :
         {std::pair{1u, 50u}, {2u, 45u}, {3u, 42u}, {100u, 16u}, {512u, 5u}, {1000u, 0u}, {1024u, 0u}})
        EXPECT_EQ(computeCicShift(cic), shift) << cic;
}

TEST(OspRules, RatiosBecomeFractions) {
    const std::pair<double, tFraction> cases[]{
        {1.5, {3, 2}},       {3.0, {3, 1}},         {250e6 / 248 / 1e6, {125, 124}}, {1e8 / 12 / 7e6, {25, 21}},
        {1 - 5e-14, {1, 1}}, {std::nan(""), {1, 1}}};
    for (const auto& [ratio, fraction] : cases) EXPECT_EQ(approximateByFraction(ratio), fraction) << ratio;
    for (int i = 1; i < 5000; ++i) {
        const double ratio = 1 + std::pow(std::sin(i), 20);
        const tFraction fraction = approximateByFraction(ratio);
        ASSERT_LT(fraction.numerator, u64{1} << 47) << ratio;
        ASSERT_NEAR(fraction.getValue(), ratio, 2e-14);
    }
}

TEST(OspRules, HalfBandFiltersKeepTheirCentreTap) {
    std::vector<double> six{0, 1, 2, 3, 4, 5}, three{0, 1, 2};
    six.resize(compactHalfBand(six));
    three.resize(compactHalfBand(three));
    EXPECT_EQ(six, (std::vector<double>{0, 2, 4, 5}));
    EXPECT_EQ(three, (std::vector<double>{0, 2}));
    EXPECT_EQ(compactHalfBand({}), 0u);
}

TEST(OspRules, TheDelaysOfTheStagesAddUp) {
    EXPECT_DOUBLE_EQ(computeGroupDelay({1e6, {8, 2, 2}, true, 63, 31}), 1.5796875e-5);
    EXPECT_DOUBLE_EQ(computeGroupDelay({1e6, {8, 2, 2}, true, 63, 31, 1.25}), 1.6034375e-5);
    EXPECT_EQ(computeGroupDelay({1e6, {1, 1, 2}, false, {}, 2}), 0.0);
}

TEST(OspRules, GainAndOffsetIncludeTheCalibrationWhenTheBoardAppliesIt) {
    constexpr std::pair<tChannelScaling, tGainAndOffsetWords> kCases[]{
        {{1, 0.1, 1, 1, 1, 0, 0, false}, {65536, 26214}},
        {{1, 0, 1, 1, 1.02, 0, 0, true}, {66847, 0}},
        {{-0.5, 0.11, 1, 2, 2.2, 0.3, 0.2, false}, {-32768, 13107}},
        {{0.5, 1, 10, 2, 22, 3, 2, true}, {36045, 6554}}};
    for (const auto& [channel, words] : kCases) EXPECT_EQ(computeGainAndOffsetWords(channel), words) << words.gain;
}

TEST(OspRules, TriggerLevelsFollowMixerAndMagnitude) {
    EXPECT_EQ(computeTriggerLevelWord(1000, true, false, 1), 500u);
    EXPECT_EQ(computeTriggerLevelWord(1000, true, true, 1), 500u);
    EXPECT_EQ(computeTriggerLevelWord(1000, false, true, 0), 2000u);
    EXPECT_EQ(computeTriggerLevelWord(1000, false, false, 2), 1000u << 15);
    EXPECT_EQ(static_cast<i32>(computeTriggerLevelWord(-64u, true, false, 99)), -32 * 32768);
}

TEST(OspRules, TheTimebaseIsTheHighestMultipleOfTheRate) {
    constexpr i16 kTable[]{1, 2, 4, 8};
    for (const auto& [rate, divisor] : {std::pair{1.2e8, 2}, {1e8, 4}, {8e8, 1}, {1.0, 8}, {0.0, 8}, {-1.0, 1}})
        EXPECT_EQ(chooseTimebaseDivisor(kTable, 4e8, rate), divisor) << rate;
}

TEST(ReferenceNode, IsReadOnlyAfterItsOneWriterHasWritten) {
    u32 field = 7;
    tDepRefInode<u32> node(field);
    tDependency builder, other;
    tStatus2 status, early, second;
    const tWrites<u32> writer(builder, node, status);
    const tReads<u32> reader(other, node);
    reader.getValue(early);
    EXPECT_EQ(early.getCode(), -224200);
    EXPECT_FALSE(tCoerces<u32>(other, node, second).setValue(9, second));
    EXPECT_EQ(second.getCode(), -214208);

    EXPECT_FALSE(writer.setValue(7, status));
    EXPECT_EQ(reader.getValue(status), 7u);
    EXPECT_TRUE(writer.setValue(8, early)) << "whatever the status";
    EXPECT_EQ(field, 8u);
    EXPECT_EQ(status.getCode(), 0);
}

}
