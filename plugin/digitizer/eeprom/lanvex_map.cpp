/*
 * Declares the calibration coefficients of two channels from tables of input ranges. Both define
 * methods send their tables through declareCoefficient and end with a reserved block. The cursor
 * is passed on by reference, so each declaration starts where the last one ended. The order of
 * tables, loops and calls therefore fixes the addresses, and changing it moves fields in the
 * EEPROM.
 */
#include "plugin/digitizer/eeprom/lanvex_map.h"

namespace nZVHSDR4QLR100 {
namespace {

using namespace nLayout;

constexpr u32 kChannelCount = 2;
constexpr double kImpedance = 1e6;

// Resets select by text contained in the label: "kGainOffset0;" picks one channel and "kExtCal;"
// both. The self-calibration labels are equal, so there the channels are reset together.
constexpr std::string_view kExtCalAreas[kChannelCount]{"kExtCal;kGainOffset0;", "kExtCal;kGainOffset1;"};
constexpr std::string_view kSelfCalAreas[kChannelCount]{"kSelfCal;", "kSelfCal;"};

// One field for an input range, and aliases for the ranges that share it.
template <class T> struct tRangeGroup {
    // The type also sets the type and width of the field, so changing it would move the fields
    // that follow.
    T defaultValue;
    double range;
    std::array<double, 3> aliasRanges{}; // filled up with zeros
};

// clang-format off
constexpr tRangeGroup<float> kOffsetDacRanges[]{
    {kNominalOffsetDacRange, 0.1, {0.04, 0.2, 0.4}}, {kNominalOffsetDacRange, 1, {2, 4}},
    {kNominalOffsetDacRange, 10, {20, 40}}};
constexpr tRangeGroup<float> kActualRanges[]{
    {0.0425f, 0.04}, {0.11f, 0.1}, {0.219f, 0.2}, {0.439f, 0.4}, {1.1f, 1}, {2.2f, 2}, {4.4f, 4},
    {11.06f, 10}, {22.16f, 20}, {44.3f, 40}};
constexpr tRangeGroup<u32> kOffsetDacs[]{
    {2048, 0.04}, {2048, 0.1, {1, 10}}, {2048, 2, {0.2, 20}}, {2048, 40, {0.4, 4}}};
constexpr tRangeGroup<float> kActualOffsets[]{
    {0, 0.04}, {0, 0.1}, {0, 0.2}, {0, 0.4}, {0, 1}, {0, 2}, {0, 4}, {0, 10}, {0, 20}, {0, 40}};
// clang-format on

constexpr double kTrimmedRanges[]{2, 10};
// As a u32 it gives each trim field four bytes, although the value is small.
constexpr u32 kDefaultTrim = 15;

// Declares one coefficient for each channel, bandwidth and group of ranges.
void declareCoefficient(tEepromMap& map, u32& cursor, const char* baseName, const auto& rangeGroups,
                        std::string_view group, std::span<const std::string_view> areas, tStatus2& status) {
    for (u32 channel = 0; channel < kChannelCount; ++channel)
        for (const double bandwidth : map.getDoubleList(status)) {
            // For channel 0 at 20 MHz this gives
            // "OffsetDacRange;Bandwidth=2.000000e+007;Channel=0;Impedance=1.000000e+006;", to
            // which the range is added. Lookups have to keep this order of parts.
            const std::string stem = baseName + bandwidthKeyPart(bandwidth, status) + channelKeyPart(channel, status) +
                                     impedanceKeyPart(kImpedance, status);
            for (const auto& [defaultValue, range, aliasRanges] : rangeGroups) {
                const std::string name = stem + rangeKeyPart(range, status);
                // The field comes before its aliases because declareAlias refuses a target that
                // does not exist yet.
                map.declareRows(cursor, {field(name, defaultValue, group, areas[channel])}, status);
                // Aliases leave the cursor alone. For the offset DAC range, 0.04, 0.2 and 0.4 V
                // lead to the field of 0.1 V, so a write under one of these names changes the
                // value for all four.
                for (const double alias : aliasRanges)
                    if (alias != 0.0) map.declareAlias(stem + rangeKeyPart(alias, status), name, status);
            }
        }
}

tModuleIdentity identify(u32 productID) {
    if (productID == kSlowerLanvexProduct) return {productID, 3305, u"USB-3305"};
    return {productID, 3306, u"USB-3306"};
}

}

tLanvexEepromMap::tLanvexEepromMap(u32 productID, tStatus2& status)
    : tUSB4471EepromMap({2e7, 5e7}, {}, identify(productID), status) {}

void tLanvexEepromMap::defineExtCalCoefficients(u32& cursor, std::string_view group, tStatus2& status) {
    declareCoefficient(*this, cursor, "OffsetDacRange;", kOffsetDacRanges, group, kExtCalAreas, status);
    declareCoefficient(*this, cursor, "ActualRange;", kActualRanges, group, kExtCalAreas, status);
    // These names carry no bandwidth or impedance, so one trim value serves every bandwidth: 2
    // channels, 2 ranges and 2 names make 8 fields, or 32 bytes.
    for (u32 channel = 0; channel < kChannelCount; ++channel)
        for (const double range : kTrimmedRanges)
            for (const char* baseName : {"TrimCap1;", "TrimCap2;"}) {
                const std::string name = baseName + channelKeyPart(channel, status) + rangeKeyPart(range, status);
                declareRows(cursor, {field(name, kDefaultTrim, group, kExtCalAreas[channel])}, status);
            }
    // These 32 bytes name no group, so the checksum does not cover them.
    declareRows(cursor, {reserved(8, 4)}, status);
}

void tLanvexEepromMap::defineSelfCalCoefficients(u32& cursor, std::string_view group, tStatus2& status) {
    // With two bandwidths, the 4 groups here take 16 fields and the 10 ranges of the next table
    // take 40, which makes 224 bytes before the reserved block.
    declareCoefficient(*this, cursor, "OffsetDac;", kOffsetDacs, group, kSelfCalAreas, status);
    declareCoefficient(*this, cursor, "ActualOffset;", kActualOffsets, group, kSelfCalAreas, status);
    declareRows(cursor, {reserved(8, 4)}, status);
}

}
