// The device attributes that describe what a board can do.

#include "plugin/module/attribute_reflector.h"

#include "framework/attributes/catalogue/device.h"

#include <gtest/gtest.h>

using namespace nZVQLR100;

namespace {

using tNumbers = std::vector<double>;

// Turns enumerators and plain numbers into one list of doubles, so that expected lists can be
// compared directly with what ask returns. The explicit cast lets both kinds go through the same
// call.
template <class... Values> tNumbers listOf(Values... values) { return {double(values)...}; }

// A device in its own configuration store, with a reflector initialized for it under the same
// GUID. The store is declared before the reflector, so it exists first and is destroyed last.
struct tReflected {
    explicit tReflected(u32 productID) {
        const nZVORB100::tGUID guid{{7}};
        store.addDevice({.guid = guid,
                         .name = u"Dev1",
                         .productNumber = productID,
                         .channelSupplierClass = "nZVQLX100::tQIOPhysicalChannelSupplier"});
        tStatus2 status;
        // The descriptor is dereferenced on the spot, so a test may pass only product IDs for
        // which one exists.
        reflector.initialize("", guid, *findDeviceDescriptor(productID, status), status);
        EXPECT_EQ(status.getCode(), 0);
    }

    // The answer as numbers, whether it is a list or not.
    tNumbers ask(u32 attributeID, const char16_t* qualifier, tStatus2& status) {
        // The first try asks for a single number and reports to a status of its own. If the
        // attribute turns out to be a list, that failure stays here and the caller's status
        // remains at 0.
        tValue<double> number;
        tStatus2 asNumber;
        reflector.getAttribute(attributeID, qualifier, number, asNumber);
        if (asNumber.isNotFatal()) return {number.get()};
        // Only this second try reports to the caller. An attribute that can be read neither way
        // therefore gives its error here, while a number that was read above leaves the caller's
        // status untouched.
        tValue<tNumbers> list;
        reflector.getAttribute(attributeID, qualifier, list, status);
        return list.get();
    }

    tConfigurationStore store;
    tAttributeReflector reflector;
};

// A lookup that fails must not write to the output value as well. The unknown port is asked for
// with a run of attribute IDs, so the rule is checked for more than one kind of answer.
TEST(AttributeReflector, LeavesTheValueAloneWhenAPortIsUnknown) {
    tReflected board(0x70AF);
    // Walks the IDs by number, so the two constants must stay the lower and the upper end of the
    // run. An ID inserted between them is checked too and has to fail for an unknown port.
    for (u32 attributeID = kDIPortWidth; attributeID <= kDOHasSampleClock; ++attributeID) {
        // The 77 is a marker: if the value were cleared or half answered on the way to the error,
        // the comparison below would show it.
        tValue<u32> value(77);
        tStatus2 status;
        board.reflector.getAttribute(attributeID, u"port9", value, status);
        EXPECT_TRUE(status.isFatal());
        EXPECT_EQ(value.get(), 77u) << attributeID;
    }
}

TEST(AttributeReflector, AnswersAboutDevicesChannelsAndPorts) {
    using enum tAcquisitionType;
    using enum tDataTransferActiveTransferMode;
    using enum tTerminalConfiguration;
    // An empty answer has two meanings here. With kNotAnswered it is a filler that is not
    // compared; with code 0, as for the current ranges of 0x70AF, it says that the board answers
    // with an empty list. Ranges are listed as pairs, so {-5, 5, -10, 10} is two ranges, whereas
    // the maximums and minimums come as separate lists. AI0 and PORT0 are in capitals because case
    // must not matter.
    const struct {
        u32 productID, attributeID;
        const char16_t* qualifier;
        i32 code;
        tNumbers answer;
    } cases[] = {
        // the whole device
        {0x70AF, kHasAnalogTriggers, u"", 0, {0}},
        {0x70AF, kOption9020, u"", 0, {0}},
        {0x70AF, kOption10654, u"", 0, {0}},
        {0x70AF, kOption12138, u"", 0, {0}},
        {0x70B8, kHasAnalogTriggers, u"", 0, {1}},
        {0x7269, kOption10629, u"", 0, {0}},
        {0x70AF, kDeviceReferenceClockRate, u"", 0, {1e7}},
        {0x72DC, kDeviceReferenceClockRate, u"", kNotAnswered, {}},
        {0x7269, kOption10743, u"", kNotAnswered, {}},
        {0x70AF, 9016, u"", kNotAnswered, {}},
        {0x70AF, 12345, u"", kNotAnswered, {}},
        // analog input: ranges come narrow first, cut to what the board takes
        {0x70AF, kAIVoltageRanges, u"", 0, {-0.2, 0.2, -1, 1, -5, 5, -10, 10}},
        {0x7171, kAIVoltageRanges, u"", 0, {-0.2, 0.2, -1, 1, -5, 5}},
        {0x70AF, kAICurrentRanges, u"", 0, {}},
        {0x720B, kAICurrentRanges, u"", 0, {-0.02, 0.02}},
        {0x720B, kAIVoltageRanges, u"", kNotAnswered, {}},
        {0x70AF, kAIRangeMaximums, u"AI0", 0, {10, 5, 1, 0.2}},
        {0x70AF, kAIRangeMinimums, u"_aignd_vs_aignd", 0, {-10, -5, -1, -0.2}},
        {0x70AF, kAIRangeMaximums, u"ai16", kNotAnswered, {}},
        {0x70AF, kAITerminalConfigurations, u"ai0", 0, listOf(groundReferenced, senseReferenced, differential)},
        {0x70AF, kAITerminalConfigurations, u"ai8", 0, listOf(groundReferenced, senseReferenced)},
        {0x70AF, kAIMaximumMultiChannelRate, u"", 0, {250000}},
        {0x70AF, kAIFilterCutoffs, u"", kNotAnswered, {}},
        {0x70BD, kAIFilterCutoffs, u"", 0, {40000}},
        {0x70AF, kAIAcquisitionTypes, u"", 0, listOf(finite, continuous, singlePoint)},
        {0x72DC, kAIAcquisitionTypes, u"", 0, listOf(finite, continuous)},
        {0x73A6, kAICouplings, u"", 0, listOf(tCoupling::ac, tCoupling::dc)},
        {0x70AF, kAITransferMechanisms, u"", 0, listOf(dma, interrupts, immediate)},
        {0x7252, kAITransferMechanisms, u"", 0, listOf(usb, immediate)},
        // analog output
        {0x70AF, kAOTransferMechanisms, u"", 0, listOf(immediate, interrupts, dma)},
        {0x7252, kAOTransferMechanisms, u"", 0, listOf(immediate, interrupts, usb)},
        {0x7171, kAOTransferMechanisms, u"", 0, listOf(immediate)},
        {0x70B0, kAOHighestValue, u"", kNotAnswered, {}},
        {0x7171, kAOMaximumClockRate, u"", 0, {0}},
        {0x7171, kAOMaximumRate, u"", kNotAnswered, {}},
        {0x70AF, kAOMinimumRate, u"", 0, {2e7 / 4294967295}},
        {0x70B8, kAOVoltageRanges, u"", 0, {-5, 5, -10, 10}},
        {0x720B, kAOVoltageRanges, u"", kNotAnswered, {}},
        {0x720B, kAOCurrentRanges, u"", 0, {0, 0.02}},
        {0x70AF, kAOTerminalConfigurations, u"ao1", 0, listOf(groundReferenced)},
        {0x70AF, kAOTerminalConfigurations, u"ao2", kNotAnswered, {}},
        // ports and lines
        {0x70AF, kDIPortWidth, u"port0", 0, {8}},
        {0x70AF, kDIPortWidth, u"port0/line0", kNotAnswered, {}},
        {0x716B, kDOPortWidth, u"port0", kNotAnswered, {}}, // it has inputs only
        {0x716B, kDIPortWidth, u"PORT0", 0, {6}},
        {0x70AF, kDIHasSampleClock, u"port0", 0, {1}},
        {0x70AF, kDIHasSampleClock, u"port0/line2:5", 0, {1}},
        {0x70AF, kDIHasSampleClock, u"port1/line2:5", 0, {0}},
        {0x70AF, kDIHasSampleClock, u"port7", kNotAnswered, {}},
        {0x70AF, kDIAcquisitionTypes, u"port0", 0, listOf(finite, continuous, singlePoint)},
        {0x70AF, kDOAcquisitionTypes, u"port0", 0, listOf(finite, continuous, singlePoint)},
        {0x70AF, kDOAcquisitionTypes, u"port1", kNotAnswered, {}},
        {0x70B8, kDOMaximumRate, u"", 0, {1e7}},
        // counters
        {0x70AF, kOption9035, u"ctr0", 0, {32}},
    };
    // A new device for each row keeps the rows independent, so they can be reordered or extended
    // freely.
    for (const auto& [productID, attributeID, qualifier, code, answer] : cases) {
        tReflected device(productID);
        tStatus2 status;
        const tNumbers numbers = device.ask(attributeID, qualifier, status);
        EXPECT_EQ(status.getCode(), code) << std::hex << productID << std::dec << ' ' << attributeID;
        // Doubles are compared exactly, without a tolerance. An expected value that is the result
        // of a division has to be written as that division, as 2e7 / 4294967295 is, and not as a
        // rounded decimal.
        if (code == 0) { EXPECT_EQ(numbers, answer) << std::hex << productID << std::dec << ' ' << attributeID; }
    }
}

TEST(AttributeReflector, KnowsNothingBeforeItIsInitialized) {
    tAttributeReflector reflector;
    tValue<u32> value(5);
    tStatus2 status;
    // Without a call to initialize the reflector has to refuse like it does for an unknown
    // attribute, and the 5 has to survive.
    reflector.getAttribute(kHasAnalogTriggers, u"", value, status);
    EXPECT_EQ(status.getCode(), kNotAnswered);
    EXPECT_EQ(value.get(), 5u);
}

TEST(RangeConstraints, TakeRangesAwayOneAfterTheOther) {
    using nBoards::tRangeConstraint;
    // A field that a rule leaves out matches whatever is asked for: the first rule applies to
    // first terminal 3 with any second terminal. With keepsIt a matching rule leaves only its
    // range; without it, it removes its range.
    const tRangeConstraint rules[] = {
        {.range = 1, .keepsIt = true, .firstTerminal = 3},
        {.range = 1, .secondTerminal = 257, .wiring = 2},
        {.range = 0, .firstTerminal = 4, .key = 9},
    };
    // Starts from three ranges, 0b111, where bit 0 stands for range 0, and returns the bits that
    // remain after the rules.
    const auto left = [&](u32 first, u32 second, u32 wiring, u64 key = 0) {
        return nBoards::tAIFrontEndIntervalConstraintAlgorithm{
            .firstTerminal = first, .secondTerminal = second, .wiring = wiring, .key = key}
            .compute(3, rules)
            .to_ulong();
    };
    // No rule matches terminal 5 with 13, so the three ranges stay.
    EXPECT_EQ(left(5, 13, 0), 0b111u);
    // The first rule keeps range 1 alone. The second wants wiring 2 and does not apply.
    EXPECT_EQ(left(3, 257, 0), 0b010u);
    EXPECT_EQ(left(3, 257, 2), 0b000u); // what the first rule kept, the second takes
    // Only the second rule matches and clears bit 1. The third would need key 9, but the key is 0.
    EXPECT_EQ(left(4, 257, 2), 0b101u);
    // With key 9 the third rule matches and clears bit 0; wiring 0 keeps the second one out.
    EXPECT_EQ(left(4, 257, 0, 9), 0b110u);
}

}
