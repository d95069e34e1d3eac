// The table of boards and their calibration limits.

#include "plugin/boards/device_descriptor.h"

#include <gtest/gtest.h>

using namespace nBoards;

namespace {

// For products known to be in the table: an unknown ID would give null, which is followed here
// without a check.
const tDeviceDescriptor& board(u32 productID) {
    i32 status = 0;
    return *findDeviceDescriptor(productID, status);
}

TEST(DeviceTable, FindsEveryProductAndRefusesOthers) {
    for (const tDeviceDescriptor& product : getDeviceDescriptors()) {
        i32 status = 0;
        // Compares addresses: the result has to be the table's own entry, not a copy.
        EXPECT_EQ(findDeviceDescriptor(product.productID, status), &product);
        EXPECT_EQ(status, 0);
    }
    for (const u32 unknown : {0x0000u, 0x7000u, 0x72CCu, 0xFFFFFFFFu}) {
        // A positive status is a warning. It doesn't stop the search, and the error of an unknown
        // product replaces it.
        i32 warning = 5;
        EXPECT_EQ(findDeviceDescriptor(unknown, warning), nullptr);
        EXPECT_EQ(warning, kUnknownProduct);
    }
    // With an error already in the status even a known product gives null, and the first error is
    // kept.
    i32 failed = kOutOfMemory;
    EXPECT_EQ(findDeviceDescriptor(0x70AF, failed), nullptr);
    EXPECT_EQ(failed, kOutOfMemory);
}

TEST(DeviceTable, TellsTheKindsOfProductsAndEEPROMsAndTagsTheSmallUSBBoards) {
    // Read in little-endian order, the lowest byte comes first: 0x76726F53 lies in memory as 53 6F
    // 72 76.
    constexpr u32 sorv = 0x76726F53, tolv = 0x766C6F54; // the characters as they lie in memory
    const struct {
        u32 productID, kind, eepromKind, tag;
    } cases[]{{0x7269, 0, 0, 0},  {0x70AF, 2, 1, 0},  {0x70B0, 2, 1, 0},    {0x72DC, 2, 1, 0},   {0x7171, 4, 2, 0},
              {0x73A6, 23, 5, 0}, {0x73E7, 23, 5, 0}, {0x726F, 2, 2, sorv}, {0x7339, 2, 1, tolv}};
    // The three values are independent of each other: 0x72DC and 0x726F share product kind 2 but
    // differ in EEPROM kind and tag.
    for (const auto& [productID, kind, eepromKind, tag] : cases) {
        EXPECT_EQ(board(productID).getProductKind(), kind) << std::hex << productID;
        EXPECT_EQ(board(productID).eepromKind, eepromKind) << std::hex << productID;
        EXPECT_EQ(board(productID).getTopographyTag(), tag) << std::hex << productID;
    }
}

TEST(DeviceTable, ChannelsAreFoundByNameInTheOrderOfTheirLists) {
    const tChannels& channels = board(0x70AF).channels;
    EXPECT_EQ(findNamedEntry(channels, u"AI3")->getFirstTerminal(), 3u);
    EXPECT_EQ(findNamedEntry(channels, u"_calref_vs_aignd")->secondTerminal, nTerminal::ground);
    EXPECT_EQ(findNamedEntry(channels, u"_Ghost")->getFirstTerminal(), nTerminal::ghost);
    EXPECT_EQ(findNamedEntry(channels, u"ai16"), nullptr);
    // The search through all channels leaves out the outputs; these are found through their own
    // list, as AO1 is below.
    EXPECT_EQ(findNamedEntry(channels, u"ao0"), nullptr);
    EXPECT_EQ(findNamedEntryInList(channels.outputs, u"AO1")->index, 1u);
    EXPECT_EQ(findNamedEntryInList(channels.outputs, u"_ao0Impedance"), nullptr);
    EXPECT_NE(findNamedEntryInList(board(0x72DC).channels.outputs, u"_ao0Impedance"), nullptr);
}

TEST(DeviceTable, APortIsFollowedByItsLines) {
    for (const tDeviceDescriptor& product : getDeviceDescriptors()) {
        // Counts on across the ports of one product, because line numbers don't start again at
        // each port.
        u32 lines = 0;
        for (const tDigitalChannel& port : product.channels.digital) {
            // Ports and lines share one list, so lines are skipped here and reached through
            // getLines() of their port.
            if (!port.isPort()) continue;
            EXPECT_EQ(port.lineCount, product.digital->ports[port.index].lines);
            for (const tDigitalChannel& line : port.getLines()) {
                EXPECT_TRUE(std::u16string_view(line.name).starts_with(port.name));
                EXPECT_EQ(line.index, port.index);
                EXPECT_EQ(line.lineNumber, lines++);
            }
        }
    }
    // The eight lines of port0 take the numbers 0 to 7, so the first line of port1 has number 8.
    const tDigitalChannel* line = findDigitalEntry(board(0x70AF).channels, u"port1/line0");
    EXPECT_EQ(line->lineNumber, 8u);
    EXPECT_EQ(line->txf, 0);
}

TEST(CalRanges, ComparesByValueAndTellsAMissingCalibration) {
    // -1000 with exponent -3 is -1 V, the same as -1 with exponent 0, so the spelling of a limit
    // must not matter.
    const tSIRange oneVolt{{-1000, -3, kVolts}, {1, 0, kVolts}}, twoVolts{{-2, 0, kVolts}, {2, 0, kVolts}};
    tStatus2 status;
    EXPECT_EQ(tCalRanges::findRange(board(0x70AF).calibration, oneVolt, status)->gain.middle, 3.082e-05);
    // A range without an entry gives null but no error. A board without calibration, below, gives
    // null and kNullPointer, which lets callers tell the two apart.
    EXPECT_EQ(tCalRanges::findRange(board(0x70AF).calibration, twoVolts, status), nullptr);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(tCalRanges::findRange(board(0x7269).calibration, oneVolt, status), nullptr);
    EXPECT_EQ(status.getCode(), kNullPointer);
}

}
