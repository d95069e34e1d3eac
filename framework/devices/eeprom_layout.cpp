/*
 * Turns the name of a calibration item into a byte address and a size, and carries coefficient
 * names through control blocks. Within an area, 16 bytes of items come first and the input blocks
 * follow; locateCoefficient finds the block by channel and adds the offset that offsetInBlock
 * gives. Apart from locateText, which uses the bases held by its layout object, the locations come
 * from constants. What cannot be located raises kOutOfRange and gives an empty location.
 */
#include "framework/devices/eeprom_layout.h"

// clang-format off
const tSIRange kCalibratedRanges[7]{
    {{ -10,  0}, { 10,  0}},
    {{  -5,  0}, {  5,  0}},
    {{  -2,  0}, {  2,  0}},
    {{  -1,  0}, {  1,  0}},
    {{-500, -3}, {500, -3}},
    {{-200, -3}, {200, -3}},
    {{-100, -3}, {100, -3}},
};
// clang-format on

namespace {

constexpr u32 kItemsSize = 16; // what an area begins with
// A polynomial is its degree in the first byte and 16 bytes of coefficients; a range is a gain and
// an offset of 4 bytes each.
constexpr u32 kPolynomialSize = 17, kRangeSize = 8, kTableBase = 896;

// What is kept for one group of inputs or one output: polynomials, then gain and offset for each range.
struct tBlock {
    u32 polynomials, ranges;

    constexpr u32 getSize() const { return kPolynomialSize * polynomials + kRangeSize * ranges; }
};
// Inputs take 4 * 17 + 7 * 8 = 124 bytes, outputs 17 + 4 * 8 = 49. Outputs use only the first four
// entries of kCalibratedRanges, so the order of that table is part of the layout.
constexpr tBlock kInputBlock{4, 7}, kOutputBlock{1, 4};
static_assert(kInputBlock.getSize() == 124 && kOutputBlock.getSize() == 49);

// The default argument is evaluated where fail is called, so the report names the check that
// failed and not this function.
u32 fail(tStatus2& status, std::source_location where = std::source_location::current()) {
    raise(status, kOutOfRange, where);
    return 0;
}

u32 offsetInBlock(const tCoefficient& wanted, const tBlock& block, tStatus2& status) {
    // Sets count from 1; set 0 means the gain or offset of a range.
    if (wanted.set > 0) {
        const u32 polynomial = kPolynomialSize * (wanted.set - 1);
        if (wanted.set > block.polynomials) return fail(status);
        if (wanted.coefficient == tCoefficient::kDegree) return polynomial;
        if (wanted.coefficient < tCoefficient::kCubic || wanted.coefficient > tCoefficient::kConstant)
            return fail(status);
        // The constant comes right after the degree, and lower coefficient numbers lie further on
        // in steps of 4 bytes. The constant of set 2 is at 17 + 1 = 18.
        return polynomial + 1 + 4 * (tCoefficient::kConstant - wanted.coefficient);
    }
    if (wanted.coefficient != tCoefficient::kGain && wanted.coefficient != tCoefficient::kOffset) return fail(status);
    for (u32 range = 0; range < block.ranges; ++range) {
        tStatus2 comparing; // a range that cannot be compared is another one
        // The index in the table gives the place: the gain for -5 to 5 has index 1, so it is at 4
        // * 17 + 8 = 76 in an input block and at 17 + 8 = 25 in an output block.
        if (siRangesEqual(kCalibratedRanges[range], wanted.range, comparing))
            return kPolynomialSize * block.polynomials + kRangeSize * range +
                   4 * (wanted.coefficient - tCoefficient::kGain);
    }
    return fail(status);
}

tSIValue readSIValue(tFixedSizeControlParameterBlock& block, tStatus2& status) {
    // The order and widths, 4, 2 and 2 bytes, must match writeSIRangeToControlBlock.
    tSIValue value;
    value.mantissa = block.readI32(status);
    value.exponent = block.readI16(status);
    value.unit = block.readU16(status);
    return value;
}

}

tEEPROMLocation tEEPROMLayout::locateText(u32 item, tStatus2& status) const {
    if (status.isFatal()) return {};
    switch (item) {
    case kInformationText: return {informationTextBase, informationTextSize};
    case kVendorText: return {textBase + 10, 10};
    case kCalibrationPassword: return {textBase, 10};
    }
    fail(status);
    return {};
}

tEEPROMLocation locateItem(u32 item, tStatus2& status) {
    if (status.isFatal()) return {};
    switch (item) {
    // The first three items fill kItemsSize exactly: 8 + 4 + 4 = 16 bytes.
    case kCalibrationDate: return {0, 8};
    case kCalibrationTemperature: return {8, 4};
    case kReferenceVoltage: return {12, 4};
    case kInputGroupWords: return {kItemsSize + kInputBlock.getSize() * kInputGroups, 4 * kInputGroups};
    }
    fail(status);
    return {};
}

tEEPROMLocation locateCoefficient(const tCoefficient& wanted, tStatus2& status) {
    if (status.isFatal()) return {};
    const bool isInput = wanted.kind == tCoefficient::kInput;
    // one channel too many would lie on the password
    if ((!isInput && wanted.kind != tCoefficient::kOutput) ||
        wanted.channel >= (isInput ? kInputGroups : kOutputBlocks)) {
        fail(status);
        return {};
    }
    const tBlock& block = isInput ? kInputBlock : kOutputBlock;
    const u32 offset = offsetInBlock(wanted, block, status);
    if (status.isFatal()) return {};
    const u32 first = kItemsSize + (isInput ? 0 : kInputBlock.getSize() * kInputGroups);
    // For the gain of input 1 in the range -10 to 10 this gives 16 + 124 * 1 + 68 = 208.
    return {first + block.getSize() * wanted.channel + offset, wanted.getSize()};
}

tEEPROMLocation locateTableItem(u32 kind, u32 row, tStatus2& status) {
    if (status.isFatal()) return {};
    // clang-format off
    static constexpr tEEPROMLocation kItems[3][5]{
        {{20, 4}, {}, {12, 4}, {19, 1}, {11, 1}},
        {{63, 1}, {}, {35, 1}, {61, 1}, {33, 1}},
        {{62, 1}, {}, {34, 1}, {61, 1}, {33, 1}},
    };
    // clang-format on
    if (row >= std::size(kItems) || kind >= std::size(kItems[0]) || kItems[row][kind].size == 0) {
        fail(status);
        return {};
    }
    return {kTableBase + kItems[row][kind].address, kItems[row][kind].size};
}

void writeSIRangeToControlBlock(const tSIRange& range, tFixedSizeControlParameterBlock& block, tStatus2& status) {
    for (const tSIValue& value : {range.minimum, range.maximum}) {
        block.writeI32(value.mantissa, status);
        block.writeI16(value.exponent, status);
        block.writeU16(value.unit, status);
    }
}

void tCoefficient::write(tFixedSizeControlParameterBlock& block, tStatus2& status) const {
    // The fields take 12 + 16 + 4 = 32 bytes, and read must take them in the same order.
    for (const u32 word : {coefficient, kind, channel}) block.writeU32(word, status);
    writeSIRangeToControlBlock(range, block, status);
    block.writeU32(set, status);
}

tCoefficient tCoefficient::read(tFixedSizeControlParameterBlock& block, tStatus2& status) {
    // The values are not checked here; locateCoefficient rejects an unknown kind, channel, set or
    // range.
    tCoefficient named;
    for (u32* word : {&named.coefficient, &named.kind, &named.channel}) *word = block.readU32(status);
    named.range.minimum = readSIValue(block, status);
    named.range.maximum = readSIValue(block, status);
    named.set = block.readU32(status);
    return named;
}
