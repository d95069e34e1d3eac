// From values to codes: limits, scales, rounding and the ends of the formats.

#include "framework/expressions/output_scales.h"
#include "framework/status/describe.h"
#include "framework/values/utf.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using tFormat = tOutputDataSpecification::tFormat;

// Holds the end of each chain, the samples, and one status for all conversions of a test. Tests
// change the samples between conversions, and expressions refer to them by pointer, so a change of
// format or offset applies to the next scaler made. An expected error has to be cleared before the
// next conversion.
class OutputScales : public testing::Test {
  protected:
    OutputScales() {
        samples.primitive = 7;
        samples.byteOffset = 2;
    }

    // The second sample of each record; the first one is another channel's.
    std::vector<i32> convert(const iOutputExpression& head, const std::vector<double>& values) {
        std::vector<u16> records(2 * values.size(), 0xAAAA);
        // The layout is primitive 7 with 4 bytes per record. If the chain is refused, nothing is
        // written and the codes are mere filler, so such tests look only at the status.
        if (const auto scaler = head.createScaler({7, 4}, status))
            scaler->scale({values.data(), values.size()}, reinterpret_cast<u8*>(records.data()), status);
        std::vector<i32> codes;
        for (std::size_t i = 0; i < records.size(); i += 2) {
            EXPECT_EQ(records[i], 0xAAAA);
            codes.push_back(samples.format == tFormat::i16 ? i16(records[i + 1]) : records[i + 1]);
        }
        return codes;
    }

    tOutputDataSpecification samples;
    tStatus2 status;
};

TEST_F(OutputScales, CodesAreRoundedAndSaturate) {
    // The last two values lie far outside even 32 bits and must be limited before they become
    // integers. As u16, 32767.6 rounds to 32768 and negative values end at 0.
    const std::vector<double> values{0.49, 0.51, -1.49, -1.51, 32767.6, -4e9, 1e300};
    EXPECT_EQ(convert(samples, values), (std::vector{0, 1, -1, -2, 32767, -32768, 32767}));
    samples.format = tFormat::u16;
    EXPECT_EQ(convert(samples, values), (std::vector{0, 1, 0, 0, 32768, 0, 65535}));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(OutputScales, LimitsAreCheckedAndCoercedBeforeAnyScale) {
    tOutputLinearScaleExpression first, second;
    // Together the two lines give -100 * (2x + 3) + 1 = -299 - 200x, the same as the polynomial
    // below, so both chains share their expected codes.
    second.setScalingValues(-100.0, 1.0);
    second.setOutput(&samples);
    first.setScalingValues(2.0, 3.0);
    first.setOutput(&second);
    tOutputPolynomialScaleExpression same; // which cannot be folded
    same.setScalingValues({-299.0, -200.0});
    same.setOutput(&samples);
    tOutputLimitVerifyingExpression limits;
    limits.setScaledLimits({-2.0, 2.0});
    // Values are checked against the outer limits and then pulled into these: 2.0 is accepted but
    // output as 1.5, which gives -599, and -2.0 as -1.0, which gives -99.
    limits.setCoercedScaledLimits({-1.0, 1.5});
    limits.setChannelName(u"valve");

    for (const iOutputExpression* scale : std::initializer_list<const iOutputExpression*>{&first, &same}) {
        limits.setOutput(scale);
        EXPECT_EQ(convert(limits, {0.0, 1.0, 2.0, -2.0}), (std::vector{-299, -499, -599, -99}));
        // Only the last of many values differs, so a tail left out would show.
        std::vector<double> many(1500, 0.0);
        many.back() = 1.0;
        EXPECT_EQ(convert(limits, many).back(), -499);
        EXPECT_EQ(status.getCode(), 0);
        // NaN compares false with both limits, so it is refused only if the check asks for values
        // inside them rather than outside.
        for (const double refused : {2.001, -3.0, std::nan("")}) {
            convert(limits, {0.0, refused});
            EXPECT_EQ(status.getCode(), -200077);
            EXPECT_NE(toUtf8(describe(status)).find("at most 2; at least -2; channel \"valve\""), std::string::npos);
            status.clear();
        }
    }
}

TEST_F(OutputScales, AChainHasToEndInTheRecords) {
    convert(tOutputLinearScaleExpression(), {});
    // Takes the code and leaves a fresh status, so that each case reports its own error.
    EXPECT_EQ(std::exchange(status, {}).getCode(), -50004);
    // Two bytes from offset 3 would end past the 4 of the record.
    samples.byteOffset = 3;
    convert(samples, {});
    EXPECT_EQ(std::exchange(status, {}).getCode(), -50003);
    // Puts the offset right again, so that the other primitive is the only reason left to refuse.
    samples.byteOffset = 0;
    samples.primitive = 8;
    convert(samples, {});
    EXPECT_EQ(status.getCode(), -50003);
}

}
