#pragma once
// The digital ports of a board.

#include "plugin/boards/channels.h"

namespace nBoards {

enum class tDirection : u8 { both, input, output };

struct tPort {
    u32 lines;
    tDirection direction = tDirection::both;
    i32 firstTXF = -1; // the lines are also the terminals TXF<this number> and up; -1: they are not
    std::string_view supervisorClass;
};

struct tDigital {
    std::span<const tPort> ports;
    std::span<const tDigitalChannel> channels;
    u32 filteredTXFs;         // how many of the terminals TXF0 and up have an input filter
    u32 powerUpStatesKind;    // 1 to 3: the user sets the states that the lines take when the power comes on
    double clockedRate = 0.0; // port 0 follows a sample clock, so many times a second; 0: no port does

    constexpr bool isClocked(u32 port) const { return port == 0 && clockedRate != 0.0; }
    constexpr bool hasFixedDirections() const { return ports.front().direction != tDirection::both; }
};

// The classes that drive the transfers of one direction.
struct tClockedSupervisors {
    std::string_view dmaTransfer, fifo, interruptTransfer, immediateTransfer;
};

// How many USB requests a bulk transfer has in flight.
struct tUSBRequestCounts {
    u32 fewest = 1, most = 16, usual = 4, reserved = 16;
};

struct tClockedDigital {
    double largestInputRate, largestOutputRate; // samples a second
    u32 sampleBytes;
    const tClockedSupervisors *input, *output;
    u32 memoryMappedPorts; // a bit for each port that allows memory-mapped access
    std::optional<tUSBRequestCounts> usbRequests;
    bool hasOnboardRegeneration = true;
};

// These values are the same on every board that has clocked lines.
constexpr u32 kClockedDigitalFIFO = 2047; // samples, each way

}
