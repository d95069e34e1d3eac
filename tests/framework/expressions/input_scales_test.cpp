// The expressions that turn raw samples into values.

#include "framework/expressions/input_scales.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

using tFormat = tInputDataSpecification::tFormat;

// Records of 8 bytes with the same sample at the same place.
template <class T> std::vector<u8> recordsWith(std::initializer_list<T> samples, std::size_t offset) {
    // The filler makes a read at the wrong offset give a wrong value instead of a plausible zero.
    std::vector<u8> records(8 * samples.size(), 0xEE);
    std::size_t record = 0;
    // Copied bytewise because the offset may be odd, where a write through a pointer to T would be
    // misaligned.
    for (const T sample : samples) std::memcpy(&records[8 * record++ + offset], &sample, sizeof sample);
    return records;
}

std::vector<double> read(const iInputExpression& expression, const std::vector<u8>& records) {
    tStatus2 status;
    // The layout names primitive 7 and records of 8 bytes; samplesAt() and recordsWith() have to
    // agree with it.
    const auto scaler = expression.createScaler({7, 8}, status);
    EXPECT_EQ(status.getCode(), 0);
    std::vector<double> values(records.size() / 8);
    // Without a scaler the values stay 0, so a failure shows in the comparison rather than as a
    // crash.
    if (scaler) scaler->scale(records, values);
    return values;
}

tInputDataSpecification samplesAt(u32 byteOffset, tFormat format) {
    tInputDataSpecification samples;
    samples.primitive = 7;
    samples.byteOffset = byteOffset;
    samples.format = format;
    return samples;
}

TEST(InputScales, ReadSamplesOfAllFormats) {
    using tValues = std::vector<double>;
    // Two bytes at offset 6 end exactly with the record, the last place that is allowed. The i16
    // samples below lie at an odd offset.
    EXPECT_EQ(read(samplesAt(6, tFormat::u16), recordsWith<u16>({0, 65535}, 6)), tValues({0, 65535}));
    EXPECT_EQ(read(samplesAt(1, tFormat::i16), recordsWith<i16>({-32768, 32767}, 1)), tValues({-32768, 32767}));
    EXPECT_EQ(read(samplesAt(4, tFormat::u32), recordsWith<u32>({0, 4294967295}, 4)), tValues({0, 4294967295}));
    EXPECT_EQ(read(samplesAt(0, tFormat::i32), recordsWith<i32>({-131072, 131071}, 0)), tValues({-131072, 131071}));
}

TEST(InputScales, RefuseRecordsWithoutTheSamplesAndChainsWithoutAnEnd) {
    const auto codeOf = [](const iInputExpression& expression, nZVMSEL200::tRecordLayout layout) {
        tStatus2 status;
        EXPECT_FALSE(expression.createScaler(layout, status));
        return status.getCode();
    };
    // Four bytes from offset 6 would end at 10, past the 8 of the record; in the next case the
    // whole record is shorter than one sample.
    EXPECT_EQ(codeOf(samplesAt(6, tFormat::i32), {7, 8}), kOutOfRange);
    EXPECT_EQ(codeOf(samplesAt(0, tFormat::i32), {7, 2}), kOutOfRange);
    EXPECT_EQ(codeOf(samplesAt(0, tFormat::i32), {8, 8}), kOutOfRange) << "records of another primitive";
    // An expression whose input was never set has no samples at its end, which gives another code
    // than a layout that doesn't fit.
    EXPECT_EQ(codeOf(tInputPolynomialScaleExpression(), {7, 8}), kNullPointer);
    EXPECT_EQ(codeOf(tInputSubtractExpression(), {7, 8}), kNullPointer);
}

TEST(InputScales, ApplyPolynomialsOfAnyDegreeToBlocksOfAnyLength) {
    // One full block and a remainder, so that both the passage between blocks and a short last
    // block are covered.
    constexpr std::size_t count = tInputScaler::kBlock + 13;
    std::vector<u8> records(8 * count);
    // Only the low byte is set and the high one stays 0, which gives samples 0 to 4 over and over.
    for (std::size_t i = 0; i < count; ++i) records[8 * i] = static_cast<u8>(i % 5);
    const auto samples = samplesAt(0, tFormat::i16);
    // No coefficients at all is allowed and gives 0 for each sample.
    for (const std::vector<double>& coefficients :
         std::initializer_list<std::vector<double>>{{}, {3}, {1, 2}, {1, 2, 3}, {1, 2, 3, 4}, {1, 2, 3, 4, 5, 6}}) {
        tInputPolynomialScaleExpression polynomial;
        polynomial.setInput(&samples);
        polynomial.setScalingValues(coefficients);
        std::vector<double> expected;
        for (std::size_t i = 0; i < count; ++i) {
            double power = 1, sum = 0;
            // The sum takes the current power before it grows, so coefficients run from the
            // constant upwards. All results are small whole numbers, at most 7737, and can be
            // compared exactly.
            for (const double coefficient : coefficients) sum += coefficient * power, power *= double(i % 5);
            expected.push_back(sum);
        }
        EXPECT_EQ(read(polynomial, records), expected) << coefficients.size() << " coefficients";
    }
}

TEST(InputScales, ApplyALineToWhatAPolynomialGives) {
    const auto samples = samplesAt(0, tFormat::i16);
    tInputPolynomialScaleExpression square;
    square.setInput(&samples);
    square.setScalingValues({1, 0, 1});
    tInputLinearScaleExpression half;
    half.setInput(&square);
    // Slope first, then offset. The sample -2 becomes 1 + 4 = 5 in the square and 0.5 * 5 + 3 =
    // 5.5 here.
    half.setScalingValues(0.5, 3);
    EXPECT_EQ(read(half, recordsWith<i16>({0, 1, -2, 3, 4}, 0)), std::vector<double>({3.5, 4, 5.5, 8, 11.5}));
}

TEST(InputScales, BuildOnEachOther) {
    const auto first = samplesAt(0, tFormat::i16), second = samplesAt(2, tFormat::i16);
    tInputPieceWisePolynomialScaleExpression pieces;
    pieces.setInput(&first);
    // Each piece holds from its start up to the next one: -1 below 10, twice the sample from 10
    // on. The first piece also serves samples below its start, such as -5.
    pieces.setScalingValues({{0, {-1}}, {10, {0, 2}}});
    tInputSubtractExpression difference;
    difference.setMinuend(&pieces);
    difference.setSubtrahend(&second);
    tInputLinearScaleExpression inMillivolts;
    inMillivolts.setInput(&difference);
    inMillivolts.setScalingValues(1000, 0.5);

    auto records = recordsWith<i16>({-5, 9, 10, 100}, 0);
    // Writes 3 as the second sample, low byte first, over the filler. For the sample 10 the chain
    // then gives (20 - 3) * 1000 + 0.5 = 17000.5.
    for (std::size_t record = 0; record < 4; ++record) records[8 * record + 2] = 3, records[8 * record + 3] = 0;
    EXPECT_EQ(read(inMillivolts, records), std::vector<double>({-3999.5, -3999.5, 17000.5, 197000.5}));
}

}
