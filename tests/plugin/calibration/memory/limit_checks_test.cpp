// Which constants are accepted, how ranges are named, and what goes into the settings of outputs.

#include "framework/broker/byte_stream.h"
#include "framework/values/si_text.h"
#include "plugin/calibration/limit_checks.h"
#include "plugin/settings/ao_resources.h"
#include "plugin/settings/ao_second_generation.h"
#include "plugin/settings/fields/ao_codes.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVQLR100;
using enum tRangeConstant;

constexpr u32 kBasic = 0x7171, kGood = 0x70AF, kBetter = 0x70B8, kBest = 0x70AC, kCurrent = 0x720B, kCarrier = 0x7269;

// The status is dropped and the result dereferenced at once, so the product must be in the
// descriptor table.
const tDeviceDescriptor& board(u32 product) {
    i32 status = 0;
    return *findDeviceDescriptor(product, status);
}

// A refused constant gives false with status 0. Just the carrier raises an error, -50004, for
// inputs and outputs alike.
TEST(LimitChecks, ExcludeBothEnds) {
    struct tCase {
        u32 product;
        i32 range; // millivolts of an input; the calibration range of an output
        tRangeConstant which;
        double value;
        bool isAccepted;
        i32 code = 0;
    };
    // Input gains are volts per code: 20 V / 65536 = 0.000305 for the 10 V range. 0.0004578 and
    // 0.0001526 are about one and a half times and half of that, and are refused. NAN is neither
    // above nor below a limit, so the check has to ask whether a value is inside; asking whether
    // it is outside would accept it.
    const tCase inputs[]{{kGood, 10000, gain, 0.0003082, true},   {kGood, 10000, gain, 0.0004578, false},
                         {kGood, 10000, gain, 0.0001526, false},  {kGood, 10000, offset, -0.414, true},
                         {kGood, 10000, offset, NAN, false},      {kCurrent, 10000, offset, -0.414, false},
                         {kGood, 2000, offset, 0.0, false},       {kBasic, 5000, gain, 0.0001541, false},
                         {kBetter, 1000, gain, 3.052e-05, false}, {kCarrier, 1000, gain, 0.0, false, -50004}};
    for (const tCase& test : inputs) {
        tStatus2 status;
        const tSIRange range{{-test.range, -3}, {test.range, -3}};
        EXPECT_EQ(checkAIGainOffset(test.value, range, test.which, board(test.product), status), test.isAccepted)
            << &test - inputs;
        EXPECT_EQ(status.getCode(), test.code);
    }
    // Output gains are codes per volt: 32768 / 10 V = 3276.8. The refused 4915.2 is exactly one
    // and a half times that, the excluded end itself.
    const tCase outputs[]{{kGood, tDACSource::k10Volts, gain, 3244.4, true},
                          {kGood, tDACSource::k10Volts, gain, 4915.2, false},
                          {kGood, tDACSource::k5Volts, gain, 6488.7, false},
                          {kBest, tDACSource::k1Volt, gain, 32443.6, true},
                          {kBasic, tDACSource::k5Volts, offset, 32768, true},
                          {kGood, tDACSource::k10Volts, offset, -1000, false},
                          {kCurrent, tDACSource::k10Volts, gain, 3.2e6, true},
                          {kCarrier, tDACSource::k10Volts, gain, 1.0, false, -50004}};
    for (const tCase& test : outputs) {
        tStatus2 status;
        EXPECT_EQ(checkAOGainOffset(test.value, static_cast<u32>(test.range), test.which, board(test.product), status),
                  test.isAccepted)
            << &test - outputs;
        EXPECT_EQ(status.getCode(), test.code);
    }
}

TEST(LimitChecks, RefuseAnOutputThatRunsOutOfCodes) {
    struct tCase {
        u32 product, range, polarity;
        double gain, offset;
        bool isAccepted;
        // An output without enough codes is refused with status 0; an unsuitable range or polarity
        // is an error, -200157.
        i32 code = 0;
    };
    // Both ends, gain * range + offset, have to be codes the converter has. At 10 V, 3276.8 needs
    // 32768, one too many, and 3276.7 needs 32767; an offset of -2 then pushes the low end to
    // -32769. The basic board counts from 0: 6500 * 5 V around 32768 spans 268 to 65268, but
    // around 32000 it starts at -500.
    const tCase cases[]{{kGood, tDACSource::k10Volts, kBipolarOutput, 3276.8, 0, false},
                        {kGood, tDACSource::k10Volts, kBipolarOutput, 3276.7, 0, true},
                        {kGood, tDACSource::k10Volts, kBipolarOutput, 3276.7, -2, false},
                        {kBest, tDACSource::k1Volt, kBipolarOutput, 32767, 0.4, true},
                        {kBest, tDACSource::k2Volts, kBipolarOutput, 16384, 0, false},
                        {kBasic, tDACSource::k5Volts, kBipolarOutput, 6500, 32768, true},
                        {kBasic, tDACSource::k5Volts, kBipolarOutput, 6500, 32000, false},
                        {kGood, tDACSource::k10Volts, kUnipolarOutput, 6500, -1, false},
                        {kCurrent, tDACSource::k10Volts, kUnipolarOutput, 3.25e6, -100, true},
                        {kCurrent, tDACSource::k10Volts, kUnipolarOutput, 3276800, 0, false},
                        {kGood, tDACSource::kExternalPin, kBipolarOutput, 1000, 0, false, -200157},
                        {kGood, tDACSource::k10Volts, 2, 1000, 0, false, -200157}};
    for (const tCase& test : cases) {
        tStatus2 status;
        EXPECT_EQ(checkAOClipping(test.gain, test.offset, test.range, test.polarity, board(test.product), status),
                  test.isAccepted)
            << &test - cases;
        EXPECT_EQ(status.getCode(), test.code);
    }
}

TEST(RangeLabel, NamesBothEnds) {
    // Signs are dropped and powers of ten become prefixes: -200 with -3 reads 200mV. A low end of
    // 4 mA is named 0. Where a power has no prefix, as 1, or a unit is unknown, as 6, a fixed text
    // follows the number.
    const std::pair<tSIRange, const char*> cases[]{{{{-10}, {10}}, "k10V_10V"},
                                                   {{{-200, -3}, {200, -3}}, "k200mV_200mV"},
                                                   {{{0}, {20}}, "k0_20V"},
                                                   {{{4, -3, kAmperes}, {1, 6, kOhms}}, "k0_1Mohm"},
                                                   {{{-1, -15, 0xFFFE}, {3, 3, 0xFFFF}}, "k1fVV_3kdB"},
                                                   {{{-7, 1}, {7, 0, 6}}, "k7You didn't upd_7You didn't upd"}};
    for (const auto& [range, label] : cases) EXPECT_EQ(rangeLabel(range), label);
}

// Gives the bytes of writeExternal, so that settings are compared by their serialized form. The
// bytes are copied, since the writer ends with the function.
template <class Settings> std::vector<u8> formOf(const Settings& settings) {
    nZVORB100::tByteWriter writer;
    i32 status = 0;
    settings.writeExternal(writer, status);
    return {writer.getBytes().begin(), writer.getBytes().end()};
}

TEST(OutputResources, GoIntoTheSettingsUnlessThereIsAnError) {
    for (const i32 code : {0, -1}) {
        tStatus2 status(code);
        tAORefactorDACEntry entry;
        entry.channel = 3;
        tAORefactorDACSettings dac, expectedDAC;
        tAOImmedTransferSettings transfer, expectedTransfer;
        addResourceIdentifier(dac, entry, status);
        assignResourceRecordChecked(transfer, {4, 5, "6", 7}, status);
        // With status -1 both helpers have to leave the settings untouched, so the expected ones
        // keep their defaults.
        if (code == 0) {
            expectedDAC.channels = {entry};
            expectedTransfer.fields() = {
                .dacPrimitive = 4, .timingPrimitive = 5, .factoryClassName = "6", .isWithoutHardware = 7};
        }
        EXPECT_EQ(formOf(dac), formOf(expectedDAC));
        EXPECT_EQ(formOf(transfer), formOf(expectedTransfer));
    }
}

}
