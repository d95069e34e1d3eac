// Where the constants of a board lie, byte by byte.

#include "framework/devices/eeprom_layout.h"

#include <gtest/gtest.h>
#include <map>

namespace {

constexpr tSIRange range(i32 mantissa, i16 exponent) { return {{-mantissa, exponent}, {mantissa, exponent}}; }

TEST(EEPROMLayout, LocatesConstants) {
    struct tCase {
        tCoefficient wanted;
        u32 offset, size; // size 0: refused
    };
    // clang-format off
    const tCase cases[]{
        {{3, 1, 0, range(1, 0), 0},     16 + 68 + 24,           4}, // gain of 1 V
        {{3, 1, 0, range(1000, -3), 0}, 16 + 68 + 24,           4}, // the same range, written differently
        {{4, 1, 0, range(100, -3), 0},  16 + 68 + 52,           4}, // offset of the last range
        {{5, 1, 0, {}, 4},              16 + 51,                1}, // degree of the last polynomial
        {{1, 1, 0, {}, 1},              16 + 13,                4},
        {{4, 1, 0, {}, 1},              16 + 1,                 4},
        {{5, 2, 2, {}, 1},              16 + 124 + 98,          1},
        {{4, 2, 3, range(1, 0), 0},     16 + 124 + 147 + 17 + 28, 4}, // the last bytes of an area
        {{3, 2, 0, range(500, -3), 0},  0, 0}, // a range of inputs only
        {{3, 1, 0, range(10, -3), 0},   0, 0},
        {{1, 1, 0, range(1, 0), 0},     0, 0}, // a range has no cubic factor
        {{6, 1, 0, {}, 1},              0, 0},
        {{0, 1, 0, {}, 1},              0, 0},
        {{3, 1, 0, {}, 5},              0, 0},
        {{3, 2, 0, {}, 2},              0, 0},
        {{3, 1, 1, range(1, 0), 0},     0, 0}, // one group too many
        {{3, 2, 4, range(1, 0), 0},     0, 0}, // would lie on the password
        {{3, 3, 0, range(1, 0), 0},     0, 0},
    };
    // clang-format on
    for (const tCase& test : cases) {
        tStatus2 status;
        const auto found = locateCoefficient(test.wanted, status);
        EXPECT_EQ(found.address, test.offset) << "case " << &test - cases;
        EXPECT_EQ(found.size, test.size) << "case " << &test - cases;
        EXPECT_EQ(status.getCode(), test.size ? 0 : kOutOfRange) << "case " << &test - cases;
    }
}

// Every byte that a new board can name belongs to one thing alone.
TEST(EEPROMLayout, KeepsThingsApart) {
    const tEEPROMLayout layout;
    std::map<u32, u32> taken; // address, how often
    const auto take = [&](tEEPROMLocation place, u32 base) {
        for (u32 i = 0; i < place.size; ++i) ++taken[base + place.address + i];
    };
    tStatus2 status;
    for (const u32 area : {kSelfCalibration, kExternalCalibration}) {
        const u32 base = layout.getAreaBase(area);
        for (const u32 item : {kCalibrationDate, kCalibrationTemperature, kReferenceVoltage})
            take(locateItem(item, status), base);
        for (const u32 kind : {tCoefficient::kInput, tCoefficient::kOutput})
            for (u32 channel = 0; channel < (kind == tCoefficient::kInput ? 1 : kOutputBlocks); ++channel) {
                for (u32 set = 1; set <= (kind == tCoefficient::kInput ? 4 : 1); ++set)
                    for (u32 factor = 1; factor <= 5; ++factor)
                        take(locateCoefficient({factor, kind, channel, {}, set}, status), base);
                for (u32 i = 0; i < (kind == tCoefficient::kInput ? 7 : 4); ++i)
                    for (const u32 factor : {tCoefficient::kGain, tCoefficient::kOffset})
                        take(locateCoefficient({factor, kind, channel, kCalibratedRanges[i], 0}, status), base);
            }
    }
    for (const u32 text : {kInformationText, kVendorText, kCalibrationPassword})
        take(layout.locateText(text, status), 0);
    EXPECT_EQ(status.getCode(), 0);
    ASSERT_EQ(taken.size(), 2 * 336 + 30u);
    EXPECT_EQ(taken.begin()->first, 64u);
    EXPECT_EQ(taken.rbegin()->first, 765u);
    for (const auto& [address, count] : taken) EXPECT_EQ(count, 1u) << address;
}

}
