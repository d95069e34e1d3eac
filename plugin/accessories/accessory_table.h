#pragma once
// The accessories that can be cabled to a board, and the terminals that are built into one: which experts they get,
// where their ground pins are, and which channel measures their cold-junction (CJC) sensor.

#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

struct tCoefficientRecord {
    std::span<const double> first, second;
};

struct tCJCChannelEntry {
    std::u16string_view channel;    // empty in the first entry of a list, which stands for all other channels
    std::string_view channelRanges; // classes of range initializers; either may be empty
    std::u16string_view sensorRanges = {};
    const tCoefficientRecord* coefficients = nullptr;
};

struct tCJCSensor {
    u32 channelOffset; // of its channel, among those of the connector
    std::span<const tCJCChannelEntry> channels;
};

struct tTerminalNameEntry {
    u32 pin; // of the board
    std::string_view name;
};

struct tAccessoryDescription {
    u32 productID; // 0 for a bare connector
    std::string_view name;
    u32 variant;                         // must match the variant of the board's connector
    bool hasConnection;                  // whether it tells users where to connect their wires
    u32 pinCount;                        // of its connector; nothing reads it so far
    std::span<const u8> groundPins = {}; // by channel, as far as they are documented
    const tCJCSensor* cjc = nullptr;
    std::span<const tTerminalNameEntry> terminalNames = {}; // sorted by pin
};

std::span<const tAccessoryDescription> getAccessoryDescriptions();

// The first row of the product that fits the board; the board may be null. If there is none and the board has built-in
// terminals, the row that its connector names. Otherwise null.
const tAccessoryDescription* findAccessoryDescription(u32 productID, const tDeviceDescriptor* board);
// Null when the accessory has no sensor, or the channel no name.
const tCJCChannelEntry* findCJCChannelEntry(u32 productID, std::u16string_view channel, const tDeviceDescriptor& board);

// "Connector 1", as pinouts name it.
std::u16string getConnectorName(u32 connector);
// The board's channel that measures the sensor of an accessory on that connector: "ai16".
std::u16string getCJCChannelName(u32 productID, u32 connector, const tDeviceDescriptor& board);

}
