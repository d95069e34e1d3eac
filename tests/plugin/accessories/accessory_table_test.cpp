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
    const auto rows = getAccessoryDescriptions();
    ASSERT_EQ(rows.size(), 56u);
    constexpr u32 noBoard = 0, oneConnector = 0x70AF, manyInputs = 0x716C, dSub = 0x716B, dSubEight = 0x7279;
    const struct {
        u32 accessory, board;
        std::ptrdiff_t row;
    } cases[]{
        {0x44A, oneConnector, 4}, {0x44A, manyInputs, 5},  {0x44A, dSubEight, -1}, {0x7184, noBoard, 29},
        {0x7185, dSub, 33},       {0x7184, dSubEight, 30}, {0x1234, noBoard, -1},  {0x1234, dSub, -1},
        {0x73A6, 0x73A6, 46},     {0x732F, 0x732F, 48},    {0x7270, 0x7270, 49},   {0x73FE, 0x73FE, 50},
        {0x7339, 0x7339, -1},
    };
    for (const auto& [accessory, board, row] : cases) {
        const auto* found = findAccessoryDescription(accessory, boardOf(board));
        EXPECT_EQ(found ? found - rows.data() : -1, row) << std::hex << accessory << " on " << board;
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
