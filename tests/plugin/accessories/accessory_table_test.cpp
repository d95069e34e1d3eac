// The table of accessories.

#include "framework/values/utf.h"
#include "plugin/accessories/accessory_table.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

const tDeviceDescriptor* boardOf(u32 productID) {
    i32 unknown = 0;
    return findDeviceDescriptor(productID, unknown);
}

TEST(AccessoryTable, FindsTheRowThatFitsTheBoard) {
    constexpr u32 noBoard = 0, oneConnector = 0x70AF, manyInputs = 0x716C, dSub = 0x716B, dSubEight = 0x7279;
    const struct {
        u32 accessory, board;
        std::string_view name; // of the row; none when no row fits
        u32 variant, pins;
    } cases[]{
        {0x44A, oneConnector, "Accessory44A", 0, 68},
        {0x44A, manyInputs, "Accessory44A", 1, 68},
        {0x44A, dSubEight, "", 0, 0},
        {0x7184, noBoard, "Accessory7184", 3, 37},
        {0x7185, dSub, "Accessory7185", 3, 37},
        {0x7184, dSubEight, "Accessory7184", 2, 37},
        {0x1234, noBoard, "", 0, 0},
        {0x1234, dSub, "", 0, 0},
        {0x73A6, 0x73A6, "64Terminals", 0, 64},
        {0x732F, 0x732F, "128Terminals", 1, 128},
        {0x7270, 0x7270, "SorvathTerminals", 0, 64},
        {0x73FE, 0x73FE, "SorvathPins", 0, 32},
        {0x7339, 0x7339, "", 0, 0},
    };
    for (const auto& [accessory, board, name, variant, pins] : cases) {
        const auto* found = findAccessoryDescription(accessory, boardOf(board));
        EXPECT_EQ(found ? found->name : "", name) << std::hex << accessory << " on " << board;
        EXPECT_EQ(found ? found->variant : 0, variant) << std::hex << accessory << " on " << board;
        EXPECT_EQ(found ? found->pinCount : 0, pins) << std::hex << accessory << " on " << board;
    }
}

TEST(AccessoryTable, KnowsTheChannelOfTheSensor) {
    const tDeviceDescriptor &one = *boardOf(0x70AF), &two = *boardOf(0x70AA);
    EXPECT_EQ(findCJCChannelEntry(0x44A, u"AI0", one)->channel, u"ai0");
    EXPECT_EQ(findCJCChannelEntry(0x44A, u"ai5", one)->channel, u"");
    EXPECT_FALSE(findCJCChannelEntry(0x44A, u"", one));
    EXPECT_FALSE(findCJCChannelEntry(0x454, u"ai0", one));

    EXPECT_EQ(getCJCChannelName(0x71C8, 1, one), u"ai7");
    EXPECT_EQ(getCJCChannelName(0x44A, 0, two), u"ai0");
    EXPECT_EQ(getCJCChannelName(0x71C8, 1, two), u"ai23");
    EXPECT_EQ(getCJCChannelName(0x44A, 5, two), u"ai32");
}

}
}
