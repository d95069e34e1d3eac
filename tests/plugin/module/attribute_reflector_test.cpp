// The device attributes that describe what a board can do.

#include "plugin/module/attribute_reflector.h"

#include <gtest/gtest.h>

using namespace nZVQLR100;

namespace {

using tNumbers = std::vector<double>;

struct tReflected {
    explicit tReflected(u32 productID) {
        const nZVORB100::tGUID guid{{7}};
        store.addDevice({.guid = guid,
                         .name = u"Dev1",
                         .productNumber = productID,
                         .channelSupplierClass = "nZVQLX100::tQIOPhysicalChannelSupplier"});
        tStatus2 status;
        reflector.initialize("", guid, *findDeviceDescriptor(productID, status), status);
        EXPECT_EQ(status.getCode(), 0);
    }

    // The answer as numbers, whether it is a list or not.
    tNumbers ask(u32 attributeID, const char16_t* qualifier, tStatus2& status) {
        tValue<double> number;
        tStatus2 asNumber;
        reflector.getAttribute(attributeID, qualifier, number, asNumber);
        if (asNumber.isNotFatal()) return {number.get()};
        tValue<tNumbers> list;
        reflector.getAttribute(attributeID, qualifier, list, status);
        return list.get();
    }

    tConfigurationStore store;
    tAttributeReflector reflector;
};

TEST(AttributeReflector, LeavesTheValueAloneWhenAPortIsUnknown) {
    tReflected board(0x70AF);
    for (u32 attributeID = 10660; attributeID <= 10664; ++attributeID) {
        tValue<u32> value(77);
        tStatus2 status;
        board.reflector.getAttribute(attributeID, u"port9", value, status);
        EXPECT_TRUE(status.isFatal());
        EXPECT_EQ(value.get(), 77u) << attributeID;
    }
}

TEST(AttributeReflector, AnswersAboutDevicesChannelsAndPorts) {
    const struct {
        u32 productID, attributeID;
        const char16_t* qualifier;
        i32 code;
        tNumbers answer;
    } cases[] = {
        // the whole device
        {0x70AF, 10628, u"", 0, {0}},
        {0x70AF, 9020, u"", 0, {0}},
        {0x70AF, 10654, u"", 0, {0}},
        {0x70AF, 12138, u"", 0, {0}},
        {0x70B8, 10628, u"", 0, {1}},
        {0x7269, 10629, u"", 0, {0}},
        {0x70AF, 10742, u"", 0, {1e7}},
        {0x72DC, 10742, u"", kNotAnswered, {}},
        {0x7269, 10743, u"", kNotAnswered, {}},
        {0x70AF, 9016, u"", kNotAnswered, {}},
        {0x70AF, 12345, u"", kNotAnswered, {}},
        // analog input: ranges come narrow first, cut to what the board takes
        {0x70AF, 10640, u"", 0, {-0.2, 0.2, -1, 1, -5, 5, -10, 10}},
        {0x7171, 10640, u"", 0, {-0.2, 0.2, -1, 1, -5, 5}},
        {0x70AF, 10641, u"", 0, {}},
        {0x720B, 10641, u"", 0, {-0.02, 0.02}},
        {0x720B, 10640, u"", kNotAnswered, {}},
        {0x70AF, 9022, u"AI0", 0, {10, 5, 1, 0.2}},
        {0x70AF, 9023, u"_aignd_vs_aignd", 0, {-10, -5, -1, -0.2}},
        {0x70AF, 9022, u"ai16", kNotAnswered, {}},
        {0x70AF, 9026, u"ai0", 0, {10083, 10078, 10106}},
        {0x70AF, 9026, u"ai8", 0, {10083, 10078}},
        {0x70AF, 10637, u"", 0, {250000}},
        {0x70AF, 10645, u"", kNotAnswered, {}},
        {0x70BD, 10645, u"", 0, {40000}},
        {0x70AF, 12252, u"", 0, {10178, 10123, 12522}},
        {0x72DC, 12252, u"", 0, {10178, 10123}},
        {0x73A6, 10644, u"", 0, {10045, 10050}},
        {0x70AF, 9043, u"", 0, {10054, 10204, 10264}},
        {0x7252, 9043, u"", 0, {12590, 10264}},
        // analog output
        {0x70AF, 9044, u"", 0, {10264, 10204, 10054}},
        {0x7252, 9044, u"", 0, {10264, 10204, 12590}},
        {0x7171, 9044, u"", 0, {10264}},
        {0x70B0, 9045, u"", kNotAnswered, {}},
        {0x7171, 9029, u"", 0, {0}},
        {0x7171, 10647, u"", kNotAnswered, {}},
        {0x70AF, 10648, u"", 0, {2e7 / 4294967295}},
        {0x70B8, 10651, u"", 0, {-5, 5, -10, 10}},
        {0x720B, 10651, u"", kNotAnswered, {}},
        {0x720B, 10652, u"", 0, {0, 0.02}},
        {0x70AF, 10659, u"ao1", 0, {10083}},
        {0x70AF, 10659, u"ao2", kNotAnswered, {}},
        // ports and lines
        {0x70AF, 10660, u"port0", 0, {8}},
        {0x70AF, 10660, u"port0/line0", kNotAnswered, {}},
        {0x716B, 10663, u"port0", kNotAnswered, {}}, // it has inputs only
        {0x716B, 10660, u"PORT0", 0, {6}},
        {0x70AF, 10661, u"port0", 0, {1}},
        {0x70AF, 10661, u"port0/line2:5", 0, {1}},
        {0x70AF, 10661, u"port1/line2:5", 0, {0}},
        {0x70AF, 10661, u"port7", kNotAnswered, {}},
        {0x70AF, 12257, u"port0", 0, {10178, 10123, 12522}},
        {0x70AF, 12257, u"port1", kNotAnswered, {}},
        {0x70B8, 10650, u"", 0, {1e7}},
        // counters
        {0x70AF, 9035, u"ctr0", 0, {32}},
    };
    for (const auto& [productID, attributeID, qualifier, code, answer] : cases) {
        tReflected device(productID);
        tStatus2 status;
        const tNumbers numbers = device.ask(attributeID, qualifier, status);
        EXPECT_EQ(status.getCode(), code) << std::hex << productID << std::dec << ' ' << attributeID;
        if (code == 0) { EXPECT_EQ(numbers, answer) << std::hex << productID << std::dec << ' ' << attributeID; }
    }
}

TEST(AttributeReflector, KnowsNothingBeforeItIsInitialized) {
    tAttributeReflector reflector;
    tValue<u32> value(5);
    tStatus2 status;
    reflector.getAttribute(10628, u"", value, status);
    EXPECT_EQ(status.getCode(), kNotAnswered);
    EXPECT_EQ(value.get(), 5u);
}

TEST(RangeConstraints, TakeRangesAwayOneAfterTheOther) {
    using nBoards::tRangeConstraint;
    const tRangeConstraint rules[] = {
        {.range = 1, .keepsIt = true, .firstTerminal = 3},
        {.range = 1, .secondTerminal = 257, .wiring = 2},
        {.range = 0, .firstTerminal = 4, .key = 9},
    };
    const auto left = [&](u32 first, u32 second, u32 wiring, u64 key = 0) {
        return nBoards::tAIFrontEndIntervalConstraintAlgorithm{
            .firstTerminal = first, .secondTerminal = second, .wiring = wiring, .key = key}
            .compute(3, rules)
            .to_ulong();
    };
    EXPECT_EQ(left(5, 13, 0), 0b111u);
    EXPECT_EQ(left(3, 257, 0), 0b010u);
    EXPECT_EQ(left(3, 257, 2), 0b000u); // what the first rule kept, the second takes
    EXPECT_EQ(left(4, 257, 2), 0b101u);
    EXPECT_EQ(left(4, 257, 0, 9), 0b110u);
}

}
