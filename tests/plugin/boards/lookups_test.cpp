// Small tables next to the table of boards.

#include "plugin/boards/device_descriptor.h"
#include "plugin/boards/timing_modes.h"
#include "plugin/support/find_record.h"

#include <gtest/gtest.h>

using namespace nBoards;

namespace {

TEST(Multimeter, ChoosesTheRangeWithOrWithoutExcitation) {
    i32 known = 0;
    const tDMMCaps& multimeter = *findDeviceDescriptor(0x73A6, known)->getMultimeter();
    // The lower limit is -10000 with exponent -3, which is -10, so this finds the entry for 10 V
    // by value.
    const tSIRange tenVolts{{-10000, -3, 1}, {10, 0, 1}}, threeVolts{{-3, 0, 1}, {3, 0, 1}};
    tStatus2 status;
    EXPECT_EQ(multimeter.getRangeInfo(&tenVolts, false, status)->code, 0xC120u);
    // The same range has another code with excitation, so the flag is part of the search.
    EXPECT_EQ(multimeter.getRangeInfo(&tenVolts, true, status)->code, 0xD520u);
    EXPECT_EQ(multimeter.getRangeInfo(&threeVolts, false, status), nullptr);
    EXPECT_EQ(status.getCode(), kUndefined);
    // A separate status, because the one above already holds kUndefined and would hide the error
    // for a null range.
    tStatus2 missing;
    EXPECT_EQ(multimeter.getRangeInfo(nullptr, false, missing), nullptr);
    EXPECT_EQ(missing.getCode(), -223749);
}

TEST(Multimeter, FindsItsProgramByName) {
    tStatus2 status;
    EXPECT_EQ(findDruvenFirmware("dmm", status)->words.size(), 111u);
    EXPECT_EQ(findDruvenFirmware("DMM2", status), nullptr);
    EXPECT_EQ(status.getCode(), -223749);
}

TEST(TimingModes, AreKnownByIndexAndByValue) {
    const tTimingMode modes[]{{1, 3}, {2, 1}, {3, 1}};
    tStatus2 status;
    // The second fields are 3, 1 and 1: of two equally small entries the first one wins.
    EXPECT_EQ(findSmallestEntry(modes, status), &modes[1]);
    // Indices run from 1 to 4 and survive the way to the attribute's value and back; 0 and 5, just
    // outside, are refused below.
    for (u32 index = 1; index <= 4; ++index)
        EXPECT_EQ(attributeValueToIndex(indexToAttributeValue(index, status), status), index);
    EXPECT_EQ(attributeValueToIndex(10195, status), 4u);
    EXPECT_EQ(status.getCode(), 0);
    for (const u32 wrong : {0u, 5u}) {
        tStatus2 refused;
        EXPECT_EQ(indexToAttributeValue(wrong, refused), 0u);
        EXPECT_EQ(refused.getCode(), -223744);
    }
}

TEST(FindRecord, FindsAllKeysOfATableAndNoOthers) {
    i32 status = 0;
    const auto pinout = findDeviceDescriptor(0x716C, status)->connector->pinout;
    // Addresses are compared, so this also shows that no terminal occurs twice: a second pin with
    // the same key would get the first one's address.
    for (const tPin& pin : pinout) EXPECT_EQ(findRecordByKey(pinout, &tPin::terminal, pin.terminal), &pin);
    EXPECT_EQ(findRecordByKey(pinout, &tPin::terminal, -1), nullptr);
    EXPECT_EQ(findRecordByKey(pinout, &tPin::terminal, 80), nullptr);
    // An empty table has to give null for a key, too.
    EXPECT_EQ(findRecordByKey(pinout.first(0), &tPin::terminal, 0), nullptr);
}

}
