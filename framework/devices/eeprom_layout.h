#pragma once
// Where everything lies in the calibration EEPROM of a board. It keeps two calibrations in areas of the same structure:
// the self-calibration and the external calibration. An area holds some items of its own, a block for each group of
// analog inputs and a block for each analog output.

#include "framework/runtime/control_block.h"
#include "framework/values/si_range.h"

constexpr u32 kSelfCalibration = 14693, kExternalCalibration = 14694; // areas
constexpr u32 kCalibrationDate = 14687, kCalibrationTemperature = 14688, kReferenceVoltage = 14689,
              kInputGroupWords = 15914;                                                    // items of an area
constexpr u32 kInformationText = 14690, kVendorText = 14691, kCalibrationPassword = 14692; // texts of the device

constexpr u32 kInputGroups = 1, kOutputBlocks = 4; // on every board, however many inputs and outputs it has
constexpr u32 kLongestText = 5;                    // UTF-16 units, with or without a terminator

struct tEEPROMLocation {
    u32 address = 0, size = 0;
};

// What the header says, with the values of a new board. Word 0 of the EEPROM is the product ID, 0 marks a blank one.
struct tEEPROMLayout {
    static constexpr u32 kProductAddress = 0, kHeaderAddress = 16; // the words follow each other, 16 bits each

    u32 textBase = 736, textSize = 20; // of password and vendor text together
    u32 selfBase = 64, selfSize = 336;
    u32 externalBase = 400, externalSize = 336;
    u32 informationTextBase = 756, informationTextSize = 10;
    u32 auxiliaryWord = 0; // not in the header

    template <class List> void header(List&& list) {
        list(textBase, textSize, selfBase, selfSize, externalBase, externalSize, informationTextBase,
             informationTextSize);
    }

    // Whatever is not the self-calibration area counts as the external one.
    u32 getAreaBase(u32 area) const { return area == kSelfCalibration ? selfBase : externalBase; }
    u32 getAreaSize(u32 area) const { return area == kSelfCalibration ? selfSize : externalSize; }

    // Raises kOutOfRange for anything but the three texts.
    tEEPROMLocation locateText(u32 item, tStatus2& status) const;
};

// A constant of a board, as requests name it.
struct tCoefficient {
    // A polynomial has four coefficients and a degree, which takes one byte. A range has a gain and an offset.
    static constexpr u32 kCubic = 1, kSquare = 2, kLinear = 3, kConstant = 4, kDegree = 5, kGain = 3, kOffset = 4;
    static constexpr u32 kInput = 1, kOutput = 2;

    u32 coefficient = 0;
    u32 kind = 0;
    u32 channel = 0; // group of inputs, or output
    tSIRange range;  // for gain and offset
    u32 set = 0;     // 0: gain and offset of the range, else the number of the polynomial

    u32 getSize() const { return coefficient == kDegree ? 1 : 4; }

    static constexpr u32 kFormSize = 32; // bytes in a parameter block
    void write(tFixedSizeControlParameterBlock& block, tStatus2& status) const;
    static tCoefficient read(tFixedSizeControlParameterBlock& block, tStatus2& status);
};

// The ranges that constants are kept for, in the order in which they are stored; outputs have the first four.
extern const tSIRange kCalibratedRanges[7];

// Both locations are relative to the start of an area. Both raise kOutOfRange for what an area does not have.
tEEPROMLocation locateItem(u32 item, tStatus2& status);
tEEPROMLocation locateCoefficient(const tCoefficient& wanted, tStatus2& status);

// Locates an entry of the table that follows the areas: three rows for each of four kinds (0, 2, 3 and 4).
tEEPROMLocation locateTableItem(u32 kind, u32 row, tStatus2& status);

void writeSIRangeToControlBlock(const tSIRange& range, tFixedSizeControlParameterBlock& block, tStatus2& status);
