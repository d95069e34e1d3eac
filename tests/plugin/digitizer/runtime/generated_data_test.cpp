// A device without hardware: the signals of the simulation kernel.

#include "plugin/digitizer/runtime/normal_acquisition.h"
#include "plugin/digitizer/runtime/simulation_kernel.h"
#include "tests/plugin/digitizer/runtime/scope_runtime.h"

#include <gtest/gtest.h>

namespace {

// Checks the waveforms that the simulation kernel makes up, both through the whole runtime and on
// a bare tSimulation. The constructor switches the settings to simulation. Tests that go through
// the runtime set up timing and channels before start(), while fetch settings may still change
// between two fetches. The expected codes come from sineAt(): channel 0 carries that sine, channel
// 1 a square wave of the same period. Errors gather in the shared status until takeCode() collects
// them.
struct GeneratedData : testing::Test, tScopeRuntime {
    GeneratedData() {
        u.timing.simulated = 1;
        u.timing.attributeCopy6627 = 0;
        u.timing.simulatedTriggerType = 0;
        u.acquisition = k.acquisition;
    }
    // Ten periods in a record of 1000 samples.
    static double sineAt(double sample, double fullScale) {
        // The full scale spans both signs, hence the half. With 254 * 0.85 = 215.9 codes the peak
        // at sample 25 is 107.95, which the casts in the tests truncate to 107.
        return std::sin(2 * std::numbers::pi * sample / 100) * fullScale / 2;
    }
};

TEST_F(GeneratedData, TwoReadsOfEachStreamGiveOneSineAndOneSquareWave) {
    start();
    std::vector<i8> waves[2];
    // 333 + 667 samples make up the record, so the second read has to go on at sample 333 of each
    // channel.
    for (const u32 count : {333, 667})
        for (const u32 channel : {0, 1}) std::ranges::copy(read(channel, count), std::back_inserter(waves[channel]));
    ASSERT_EQ(takeCode(), 0);
    ASSERT_EQ(waves[0].size() + waves[1].size(), 2000u);
    for (u32 i = 0; i < 1000; ++i) {
        ASSERT_EQ(waves[0][i], static_cast<int>(sineAt(i, 254 * 0.85))) << i;
        // At samples 0, 50, 100 ... the sine's code is 0, which counts as the low half. The level
        // is 0.24 of 215.9 codes, 51.8 truncated to 51.
        ASSERT_EQ(waves[1][i], waves[0][i] > 0 ? 51 : -51) << i;
    }
    EXPECT_EQ(getStream(0).getBufferedCount(status), 1000u);
    // A simulated acquisition must not send the board a single request.
    EXPECT_TRUE(board.log.getRequests().empty());
}

TEST_F(GeneratedData, OffsetsCountBothWaysAndScalingIsThatOfTheChannel) {
    deinterleave();
    u.channels[1].readScaleGain = 7;
    u.fetch.relativeToCode = nRelativeTo::kTrigger;
    start();
    const double trigger = fetch({1}, 10).infos[0].relativeInitialX;
    EXPECT_TRUE(trigger >= 0 && trigger <= 1e-8);
    // At 1 µs per sample, 25 samples back are -25 µs. The offset stays set for the last fetch,
    // where the 100 samples before the trigger are added: -125 µs.
    u.fetch.fetchOffset = signedSampleCount::of(-25);
    const tWaveformInfo info = fetch({1}, 10).infos[0];
    EXPECT_NEAR(info.relativeInitialX, trigger - 25e-6, 1e-15);
    EXPECT_EQ(info.gain, 7);
    u.fetch.relativeToCode = nRelativeTo::kFirstPretriggerSample;
    EXPECT_NEAR(fetch({1}, 10).infos[0].relativeInitialX, trigger - 125e-6, 1e-15);
}

TEST_F(GeneratedData, ChannelsAboveSixteenAndNoise) {
    setChannelCount(17);
    deinterleave();
    // The noise only adds to the sine: 0.04 of 215.9 codes is 8.6, and the largest difference
    // after truncation is 8.
    u.timing.attributeCopy6627 = 0.04;
    start();
    EXPECT_EQ(fetch({16}, 10).infos[0].relativeInitialX, 0);
    const std::vector<i8> noisy = read(0, 1000);
    int most = 0;
    for (u32 i = 0; i < 1000; ++i) {
        const int noise = noisy.at(i) - static_cast<int>(sineAt(i, 254 * 0.85));
        ASSERT_GE(noise, 0);
        most = std::max(most, noise);
    }
    EXPECT_EQ(most, 8);
}

TEST_F(GeneratedData, IsDoneAsSoonAsItStarts) {
    tSimulation kernel;
    EXPECT_EQ(kernel.getStartTimestamp(), tFixedTime());
    kernel.initiate(u, status);
    EXPECT_NE(kernel.getStartTimestamp(), tFixedTime());
    // Both results are preset to values that the kernel has to overwrite: done becomes 1 and the
    // device value 0.
    i32 result = -1;
    u32 value = 7;
    kernel.getAcquisitionStatus(result, status);
    kernel.getDeviceValue(value, status);
    EXPECT_EQ(std::pair(result, value), std::pair(1, 0u));
}

// Takes any raw type, as doubles.
struct tAnyConverter final : iConverter {
    void convert(tFetchRequest&, const tGroupedUSettings& settings, u32, std::span<const u8> raw,
                 tStatus2& status) override {
        // The argument's value is unused, its type selects T. Widths of 1, 2 and 4 bytes are read
        // as signed integers, any other as double.
        const auto take = [&]<class T>(T) {
            const auto* first = reinterpret_cast<const T*>(raw.data());
            // This replaces what an earlier block left, so the sizes checked below hold only if a
            // fetch delivers its samples in one block.
            components.assign(first, first + raw.size() / sizeof(T));
        };
        const u32 width = settings.fetch.rawDataType.getComponentSize(status);
        width == 1 ? take(i8()) : width == 2 ? take(i16()) : width == 4 ? take(i32()) : take(double());
    }
    std::vector<double> components;
};

// Callers use every operation of every kernel, and rely on this for those that it does not support.
TEST_F(GeneratedData, AKernelWithoutAnOperationLeavesItsResultsAlone) {
    iKernel kernel;
    // The outputs start at 7 so that an operation which wrote even a zero would show in the check
    // at the end.
    i32 state = 7;
    u32 word = 7;
    u64 wide = 7;
    double number = 7;
    u8 bytes[]{7};
    tFetchRequest request{};
    tAnyConverter converter;
    kernel.setDevicePrimitives(nullptr, nullptr, status);
    kernel.initiate(u, status);
    kernel.sendSoftwareTrigger(0, status);
    kernel.saveFetchPositions();
    kernel.fetch(request, u, 0, converter, status);
    kernel.fetchRecords(request, u, 0, 0, {}, word, status);
    kernel.restoreFetchPositions();
    kernel.getAcquisitionStatus(state, status);
    kernel.getRecordsDone(u, word, status);
    kernel.getAvailableSamples(u, number, status);
    kernel.getRecordTimeOffset(0, u, number, status);
    kernel.getRecordInfo(0, word, status);
    kernel.readWriteU32(false, 0, 0, word, status);
    kernel.readWriteU64(false, wide, {}, status);
    kernel.readBytes(0, 0, 0, bytes, status);
    kernel.writeBytes(0, 0, 0, bytes, status);
    kernel.sendCommand({}, status);
    kernel.readBuffer({}, bytes, status);
    kernel.getDeviceValue(word, status);
    kernel.uncommit(status);
    EXPECT_TRUE(state == 7 && word == 7 && wide == 7 && number == 7 && bytes[0] == 7);
    EXPECT_TRUE(converter.components.empty());
    EXPECT_EQ(kernel.getFetchPosition(0, 0, true, status), 0u);
    EXPECT_FALSE(kernel.getRecordBufferSize(status).isKnown);
    EXPECT_EQ(std::pair(kernel.getStartTimestamp(), kernel.getStartOffset()), std::pair(tFixedTime(), 0.0));
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(GeneratedData, EveryRawTypeIsGenerated) {
    const struct {
        // For the types from 1000 on, the bits count both parts of a pair: 28 is two times 14.
        u32 type, bits;
        // Full scale in raw codes. It depends on the rate too: type 2 with 14 bits is listed with
        // 65531 codes at 100 MHz and 31205 at 120 MHz.
        double codes, rate = 1e8;
    } cases[]{{1, 8, 254},           {2, 14, 65531},           {2, 14, 31205, 120e6},
              {4, 24, 0x1p32 - 256}, {8, 24, 0x1p32 - 256},    {1000, 16, 254},
              {1001, 28, 65531},     {1002, 48, 0x1p32 - 256}, {1003, 48, 0x1p32 - 256}};
    for (const auto& [type, bits, codes, rate] : cases) {
        SCOPED_TRACE(type);
        u.fetch.rawDataType = tDataType(type);
        u.fetch.rawResolutionBits = bits;
        u.fetch.fetchSampleCountB = 100;
        u.timing.timebaseFrequency = rate;
        tWaveformInfo infos[2];
        tFetchRequest request{{{0, 0, &infos[0], {}}, {1, 1, &infos[1], {}}}, 0, 1, 0, 2};
        tAnyConverter converter;
        tSimulation().fetch(request, u, 0, converter, status);
        const u32 n = u.fetch.rawDataType.getNumComponents(status);
        // Two channels of 100 samples with n components each, so 200 values, or 400 for pairs.
        ASSERT_EQ(converter.components.size(), 200 * n);
        for (const u32 i : {10, 25, 60, 90})
            for (u32 part = 0; part < n; ++part) {
                // Sample i of channel 0 starts at 2 * i * n and that of channel 1 follows n
                // further on: at 100 and 102 for i = 25 and n = 2.
                EXPECT_NEAR(converter.components[2 * i * n + part], sineAt(i, codes * 0.85), 1);
                // Single values change sign at sample 50, so 60 and 90 are negative; pairs have
                // the positive level at all four positions.
                EXPECT_NEAR(converter.components[(2 * i + 1) * n + part],
                            (i < 50 || n == 2 ? 0.24 : -0.24) * codes * 0.85, 1);
            }
    }
    // Type 3 is in none of the cases above and gives an error instead of data.
    u.fetch.rawDataType = tDataType(3);
    start();
    fetch({0}, 10);
    EXPECT_EQ(takeCode(), -223400);
}

TEST_F(GeneratedData, PairsAreSplitIntoTwoWaveforms) {
    deinterleave();
    u.fetch.rawDataType = tDataType(tDataType::kComplexI8);
    u.fetch.rawResolutionBits = 16;
    u.fetch.readDataType = tDataType(tDataType::kI16);
    // Each channel now fills two waveforms: 0 and 1 hold the parts of channel 0, 2 and 3 those of
    // channel 1.
    u.fetch.fetchComponentCountB = 2;
    start();
    const auto fetched = fetch<i16>({0, 1}, 50);
    ASSERT_EQ(takeCode(), 0);
    // The 8-bit peak code 107 moves to the top of 16 bits, hence the factor of 256.
    EXPECT_EQ(fetched.samples[0].at(25), 107 * 256);
    EXPECT_EQ(fetched.samples[0], fetched.samples[1]);
    EXPECT_EQ(fetched.samples[3].at(25), 51 * 256);
    u.fetch.interleavedChannelCount = 2;
    fetch<i16>({0}, 50);
    EXPECT_EQ(takeCode(), -223400);
}

TEST_F(GeneratedData, LeftJustifyingKeepsTheVolts) {
    u.fetch.readDataType = tDataType(tDataType::kI16);
    u.fetch.readResolutionBits = 14;
    // Two samples for each of two channels: the fifth value lies beyond them and must stay 5.
    u.fetch.fetchSampleCountA = 2;
    const u32 channels[]{0, 1};
    std::vector<i16> data{1, -2, 8191, -8192, 5};
    std::vector<tWaveformInfo> infos(2, {.gain = 8});
    tNormalAcq().leftJustify(channels, u, bytesOf(data), infos, status);
    // For doubles the call must change nothing; a second shift would turn the 4 into 16.
    u.fetch.readDataType = tDataType(tDataType::kF64);
    tNormalAcq().leftJustify(channels, u, bytesOf(data), infos, status);
    EXPECT_EQ(data, (std::vector<i16>{4, -8, 32764, -32768, 5}));
    // 16 - 14 = 2 bits of shift multiply the codes by 4, so the gain falls from 8 to 2 and code
    // times gain stays 8 for the first sample.
    EXPECT_EQ(infos[1].gain, 2);
    EXPECT_EQ(takeCode(), 0);
}

}
