#pragma once
// The channels of a board, in the order in which users see them, and the pins that they come out on.

#include "plugin/boards/name.h"

#include <optional>
#include <span>
#include <string_view>

namespace nBoards {

enum class tChannelKind : u32 {
    analogOutput = 1,
    analogInput = 2,
    counter = 3,
    digital = 4,
    functionGenerator = 5,
    powerSupply = 6,
};

enum class tChannelClass : u32 { terminal = 0, internal = 1, other = 2 };

// The ways in which a channel can be wired. Two lists with the same content are different ones.
enum class tWirings : u8 { none, differential, singleEnded, any, grounded };

// What a channel can measure or put out. Two lists with the same content are different ones.
enum class tMeasurements : u8 {
    none,
    sensors,
    currents,
    voltageOrTemperature,
    voltage,
    scopeVoltage,
    multimeter,
    outputVoltage,
    outputCurrent,
    generatedFunction,
    digital,
    digitalInput,
    digitalOutput,
    counting,
    frequency,
};

namespace nWiring {
constexpr u32 differential = 0, otherDifferential = 1, groundReferenced = 2, senseReferenced = 3;
}

namespace nMeasurement {
constexpr u32 current = 0, temperatureSensor = 4, voltage = 8, bridge10323 = 10, outputCurrent = 20, outputVoltage = 21,
              digitalInput = 40, digitalOutput = 41;
}

std::span<const u32> codesOf(tWirings wirings);
std::span<const u32> codesOf(tMeasurements measurements);
bool supports(tWirings wirings, u32 code);
bool supports(tMeasurements measurements, u32 code);

// What the framework calls such a code.
i32 terminalConfigurationOf(u32 wiringCode);
u32 usageTypeOf(u32 measurementCode);
// The reverse conversions: from the values that users give to kTerminalConfiguration and kMeasurementType of an analog
// input.
std::optional<u32> findWiring(i32 terminalConfiguration);
std::optional<u32> findInputMeasurement(i32 usageType);

struct tChannel {
    tChannelKind kind;
    tName name;
    tMeasurements measurements;
    u32 index = 0; // of a digital channel: its port; of an analog input: its first terminal
    tChannelClass channelClass = tChannelClass::terminal;
    tWirings wirings = tWirings::none;
    std::string_view expertClass = {}; // empty: the one for all channels of the kind (getExpertClass)
};

// Terminals of the input multiplexer that are no channels of the connector.
namespace nTerminal {
constexpr u32 outputGround = 256, ground = 257, reference = 263, sense = 264, boardTemperature = 266, ghost = 271,
              calibrationSource = 274, firstOutput = 300;
constexpr u32 lowCalibrationTap = 272, middleCalibrationTap = 273; // taps of the calibration source's divider
constexpr u32 firstInputReturn = 267;                              // on boards with eight inputs
constexpr u32 byWiring = 0xFFFFFFFF, none = 0xFFFFFFFF;
}

struct tInputChannel : tChannel {
    u32 secondTerminal = nTerminal::byWiring; // against which the first one is measured
    u32 senseTerminal = nTerminal::none;
    bool isInstrument = false; // an input of the lab board's multimeter or oscilloscope
    u32 sensorKind = 0;        // 3: the board's own temperature sensor
    std::string_view rangeInitializerClass = {};

    constexpr u32 getFirstTerminal() const { return index; }
};

// A port is followed by its lines.
struct tDigitalChannel : tChannel {
    u32 lineNumber = 0; // counted over all ports of the device
    u32 lineCount = 0;  // of a port; a line has none
    i32 txf = -1;       // the line is also the terminal TXF<number>

    constexpr bool isPort() const { return lineCount != 0; }
    std::span<const tDigitalChannel> getLines() const { return {this + 1, lineCount}; }
};

struct tSupplyChannel : tChannel {
    double lowest, highest; // volts
    u32 polarity;           // 1 positive, 2 negative
    u32 supervisorNumber;
};

struct tPin {
    i32 terminal;
    std::u16string_view connector; // empty on boards with a single one
    u32 pin;
};

struct tConnector {
    std::string_view typeName;    // names the description of terminals that are built into the board
    u32 variant;                  // which of an accessory's descriptions fits; 0: the first
    std::span<const tPin> pinout; // sorted by terminal
    std::string_view helpTopic;
    const tConnector* onUSB = nullptr; // the built-in terminals that take its place on a USB board
};

struct tChannels {
    std::span<const tInputChannel> inputs = {}, calibration = {}, internal = {};
    std::span<const tChannel> outputs = {};
    std::span<const tDigitalChannel> digital = {};
    std::span<const tChannel> counters = {}, functionGenerators = {};
    std::span<const tSupplyChannel> powerSupplies = {};
};

// Names are compared without regard to case; null when there is no such channel. Inputs are looked for on the
// connector, then among the calibration channels, then among the other internal ones.
const tInputChannel* findNamedEntry(const tChannels& channels, std::u16string_view name);
const tChannel* findNamedEntryInList(std::span<const tChannel> outputs, std::u16string_view name);
const tDigitalChannel* findDigitalEntry(const tChannels& channels, std::u16string_view name);

}
