// The arithmetic of a digitizer's calibration, on known signals.

#include "plugin/digitizer/calibration/signal_analysis.h"
#include "plugin/digitizer/calibration/successive_approximation.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {

using namespace nZVHSDC4QLR100;

// Packs the samples into the untyped buffer that peakToPeak takes. The element size given to
// resize is what later tells it the width of a sample.
template <class T> tCachedArray bufferOf(const std::vector<T>& samples) {
    tStatus2 status;
    tCachedArray buffer;
    buffer.resize(static_cast<u32>(samples.size()), sizeof(T), status);
    std::ranges::copy(samples, buffer.data<T>());
    return buffer;
}

// Rounds to the nearest integer before the cast, which alone would cut towards zero and bend a
// small signal.
template <class T, class Signal> std::vector<T> sample(u32 count, Signal signal) {
    std::vector<T> samples;
    for (u32 i = 0; i < count; ++i) samples.push_back(static_cast<T>(std::round(signal(i))));
    return samples;
}

TEST(SignalAnalysis, PeakToPeakTakesEveryWidthOfSamples) {
    tStatus2 status;
    EXPECT_EQ(peakToPeak(bufferOf<i8>({-128, 127}), 2, status), 255.0);
    // The count limits the search to the first three samples, so 999 is left out: 200 - (-300) =
    // 500.
    EXPECT_EQ(peakToPeak(bufferOf<i16>({3, -300, 200, 999}), 3, status), 500.0);
    // This difference is 2^32 - 1, more than an i32 holds, so it has to be formed in double.
    EXPECT_EQ(peakToPeak(bufferOf<i32>({INT32_MAX, INT32_MIN}), 2, status), 4294967295.0);
    // A count above the two samples held is cut to what is there.
    EXPECT_EQ(peakToPeak(bufferOf<double>({0.5, -0.25}), 9, status), 0.75);
    EXPECT_EQ(peakToPeak(bufferOf<i8>({7}), 1, status), 0.0);
    EXPECT_EQ(peakToPeak(bufferOf<i8>({7}), 0, status), 0.0);
    EXPECT_EQ(status.getCode(), 0);
    // No sample type is three bytes wide, so the result is 0 and the status gets the error. The
    // check above shows that the status was still clear.
    EXPECT_EQ(peakToPeak(bufferOf<std::array<u8, 3>>({{1}, {2}}), 2, status), 0.0);
    EXPECT_EQ(status.getCode(), -224112);
}

TEST(SignalAnalysis, MeansAndLines) {
    const std::vector<i16> x{1, 2, 3, 4, 5, 6, 32767}, y{-1, -2, -3, -4, -5, -6, -32767};
    EXPECT_EQ(meanOfValues(std::vector{1.0, 2.0, 6.0}), 3.0);
    EXPECT_EQ(meanOfValues({}), 0.0);
    // The squares of 1 to 5 about 3 are 4 + 1 + 0 + 1 + 4 = 10, and 10 / 5 = 2.
    EXPECT_EQ(meanSquareDeviation(std::span(x).first(5), 3.0), 2.0);
    EXPECT_EQ(meanSquareDeviation(std::span(x).first(0), 3.0), 0.0);
    // Seven times the sum of the squares of x is about 7.5e9, so sums held in 32 bits would
    // overflow.
    EXPECT_EQ(fitLine(x, y)->slope, -1.0);
    // The means are 1 and 7. The slope is (3 + 0 + 2) / 2 = 2.5 and the intercept 7 - 2.5 = 4.5.
    const auto line = fitLine(std::vector<i16>{0, 1, 2}, std::vector<i16>{4, 8, 9});
    EXPECT_EQ(line->slope, 2.5);
    EXPECT_EQ(line->intercept, 4.5);
    // Seven equal x values have no spread, so no slope exists and the result is empty.
    EXPECT_FALSE(fitLine(std::vector<i16>(7, 5), y));
}

template <class T> class OfEachWidth : public testing::Test {};
using tWidths = testing::Types<i8, i16, i32>;
TYPED_TEST_SUITE(OfEachWidth, tWidths, );

// The 50,000 samples span 0.5 ms, in which 730 Hz makes about a third of a turn. One record must
// therefore resolve far less than a whole cycle. With 9999 samples the nominal frequency comes
// back unchanged.
TYPED_TEST(OfEachWidth, AToneIsFoundOnEitherSideOfItsNominalFrequency) {
    for (const double frequency : {1e7 - 730, 1e7 + 25}) {
        const auto tone = sample<TypeParam>(
            50'000, [&](u32 i) { return 100 * std::sin(2 * std::numbers::pi * frequency * i * 1e-8); });
        EXPECT_NEAR(*estimateToneFrequency(std::span(tone), 1e-8, 1e7), frequency, 0.5);
        EXPECT_EQ(estimateToneFrequency(std::span(tone).first(9999), 1e-8, 1e7), 1e7);
        EXPECT_FALSE(estimateToneFrequency(std::span(tone), 0.0, 1e7));
        EXPECT_FALSE(estimateToneFrequency(std::span(tone).first(10), 1e-8, 0.0));
    }
}

TYPED_TEST(OfEachWidth, TheAmplitudeOfATailDoesNotDependOnTheLevel) {
    for (const double amplitude : {40.0, -25.0, 0.0}) {
        // The time constant of 4.7e-6 s is 470 samples at 1e-8 s. The level of -58 keeps the
        // extremes, -18 and -83, within an i8.
        const auto step = sample<TypeParam>(5000, [&](u32 i) { return amplitude * std::exp(i / -470.0) - 58; });
        EXPECT_NEAR(fitExponentialAmplitude(std::span(step), 1e-8, 4.7e-6), amplitude, 0.1);
    }
}

TYPED_TEST(OfEachWidth, CrossingsCountInTheDirectionOfTheFirstOne) {
    // Negating the maximum, instead of taking the minimum, keeps the two levels symmetric, so an
    // interpolated crossing of 0 lies exactly between two samples.
    const TypeParam high = std::numeric_limits<TypeParam>::max(), low = -high;
    const std::vector<TypeParam> square{low, low, high, 1, -1, 1, low, high, high, low, high, high};
    // Samples are 2.0 apart. The rising crossings lie at indices 1.5, 6.5 and 9.5, hence at times
    // 3, 13 and 19; two of them follow the first.
    const tLevelCrossings found = findLevelCrossings(std::span(square), 2.0, 0, 5);
    EXPECT_EQ(found.firstTime, 3.0);
    EXPECT_EQ(found.lastTime, 19.0);
    EXPECT_EQ(found.count, 2u); // the ripple within the hysteresis does not count
    const std::vector<TypeParam> ripple{9, 11, 9, 11};
    EXPECT_EQ(findLevelCrossings(std::span(ripple), 1.0, 10, 2).firstTime, 0.0);
}

TEST(SuccessiveApproximation, GivesTheBitsThatStayedAndTheBestTrial) {
    tStatus2 status;
    std::vector<u32> tried;
    const auto measure = [&](u32 code, u32) {
        tried.push_back(code);
        // Calls are counted over both searches, so the second trial of the second search is the
        // one that fails.
        if (tried.size() == 10) raise(status, kUndefined);
        return tTrial{code, 156.7 - code};
    };
    const auto isBelow = [](double error) { return error >= 0; };
    const tApproximation found = approximateSuccessively(8, measure, isBelow, status);
    // A bit stays while the error is not negative: 128, 144, 152 and 156 stay, while 192, 160, 158
    // and 157 are taken back. The code ends at 156, with an error of 0.7, but the best trial is
    // 157, with -0.3.
    EXPECT_EQ(tried, (std::vector<u32>{0x80, 0xC0, 0xA0, 0x90, 0x98, 0x9C, 0x9E, 0x9D}));
    EXPECT_EQ(found.code, 156u);
    EXPECT_EQ(found.best.code, 157u);
    // The failure ends the search after 0x80 and 0xC0, and the best trial is still given.
    EXPECT_EQ(approximateSuccessively(8, measure, isBelow, status).best.code, 0x80u);
    EXPECT_EQ(tried.size(), 10u);
}

}
