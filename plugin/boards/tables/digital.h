#pragma once
// The digital ports of all boards, and the lines that they have.

#include "plugin/boards/digital.h"

#include <array>
#include <utility>

namespace nBoards {

inline constexpr std::string_view kClockedPort = "nZVQLR100::tCDIOImmedDigSupervisor",
                                  kTerminalPort = "nZVQLR100::tTarskTXFDigSupervisor",
                                  kDSubPort = "nZVQLR100::tTarsk37PinDigSupervisor",
                                  kSmallUSBPort = "nZVQLR100::tSorvathDigSupervisor",
                                  kPlainPort = "nZVCDR110::tImmedDigSup";

// clang-format off
inline constexpr tClockedSupervisors
    kClockedInput    {"nZVQLR100::tBaseCDI_DMATransferSupervisor",          "nZVQLR100::tBaseCDI_FIFOSupervisor",
                      "nZVQLR100::tBaseCDIInterruptTransferSupervisor",     "nZVQLR100::tBaseCDIImmediateTransferSupervisor"},
    kClockedUSBInput {"nZVQLR100::tNessardTarskCDIBulkTransferSupervisor",  kClockedInput.fifo,
                      kClockedInput.interruptTransfer,                      kClockedInput.immediateTransfer},
    kClockedOutput   {"nZVQLR100::tBaseCDO_DMATransferSupervisor",          "nZVQLR100::tBaseCDO_FIFOSupervisor",
                      "nZVQLR100::tBaseCDOInterruptTransferSupervisor",     "nZVQLR100::tBaseCDOImmediateTransferSupervisor"},
    kClockedUSBOutput{"nZVQLR100::tNessardTarskCDOBulkTransferSupervisor",  kClockedOutput.fifo,
                      kClockedOutput.interruptTransfer,                     kClockedOutput.immediateTransfer};

inline constexpr tPort
    kNarrowPorts[] {{.lines =  8, .supervisorClass = kClockedPort},
                    {.lines =  8, .firstTXF = 0, .supervisorClass = kTerminalPort},
                    {.lines =  8, .firstTXF = 8, .supervisorClass = kTerminalPort}},
    kWidePorts[]   {{.lines = 32, .supervisorClass = kClockedPort},
                    {.lines =  8, .firstTXF = 0, .supervisorClass = kTerminalPort},
                    {.lines =  8, .firstTXF = 8, .supervisorClass = kTerminalPort}},
    kEntryPorts[]  {{.lines =  2, .supervisorClass = kPlainPort},
                    {.lines =  8, .firstTXF = 0, .supervisorClass = kTerminalPort}},
    kDSubPorts[]   {{.lines =  6, .direction = tDirection::input,  .firstTXF = 0,  .supervisorClass = kDSubPort},
                    {.lines =  4, .direction = tDirection::output, .firstTXF = 6,  .supervisorClass = kDSubPort}},
    kSorvathPorts[]{{.lines =  4, .direction = tDirection::input,  .firstTXF = 0,  .supervisorClass = kSmallUSBPort},
                    {.lines =  4, .direction = tDirection::output, .firstTXF = 4,  .supervisorClass = kSmallUSBPort},
                    {.lines =  4, .direction = tDirection::input,  .firstTXF = 8,  .supervisorClass = kSmallUSBPort},
                    {.lines =  4, .direction = tDirection::output, .firstTXF = 12, .supervisorClass = kSmallUSBPort}},
    kTolvoPorts[]  {{.lines =  4, .direction = tDirection::input,  .firstTXF = 0,  .supervisorClass = kSmallUSBPort},
                    {.lines =  4, .direction = tDirection::output, .firstTXF = 4,  .supervisorClass = kSmallUSBPort}};
// clang-format on

template <const auto& ports> constexpr std::size_t countDigitalChannels() {
    std::size_t count = 0;
    for (const tPort& port : ports) count += 1 + port.lines;
    return count;
}

constexpr tMeasurements measurementsOf(tDirection direction) {
    switch (direction) {
    case tDirection::input: return tMeasurements::digitalInput;
    case tDirection::output: return tMeasurements::digitalOutput;
    default: return tMeasurements::digital;
    }
}

// The channel at a position of the device's list: "port0", "port0/line0", "port0/line1", ... "port1", ...
constexpr tDigitalChannel digitalChannelAt(std::span<const tPort> ports, std::size_t position) {
    u32 number = 0, linesBefore = 0;
    while (position > ports[number].lines) {
        position -= 1 + ports[number].lines;
        linesBefore += ports[number++].lines;
    }
    const tPort& port = ports[number];
    tDigitalChannel channel{{.kind = tChannelKind::digital,
                             .name = {u"port", number},
                             .measurements = measurementsOf(port.direction),
                             .index = number}};
    if (position == 0) {
        channel.lineCount = port.lines;
        return channel;
    }
    const u32 line = static_cast<u32>(position - 1);
    channel.name = {u"port", number, u"/line", line};
    channel.lineNumber = linesBefore + line;
    if (port.firstTXF >= 0) channel.txf = port.firstTXF + static_cast<i32>(line);
    return channel;
}

template <const auto& ports>
inline constexpr auto kDigitalChannels = []<std::size_t... position>(std::index_sequence<position...>) {
    return std::array{digitalChannelAt(ports, position)...};
}
(std::make_index_sequence<countDigitalChannels<ports>()>());

// clang-format off
constexpr tDigital
    kNarrowDigital    {kNarrowPorts,  kDigitalChannels<kNarrowPorts>,  16, 3, 1e6},
    kNarrowFastDigital{kNarrowPorts,  kDigitalChannels<kNarrowPorts>,  16, 3, 1e7},
    kWideDigital      {kWidePorts,    kDigitalChannels<kWidePorts>,    16, 3, 1e6},
    kWideFastDigital  {kWidePorts,    kDigitalChannels<kWidePorts>,    16, 3, 1e7},
    kLabDigital       {kNarrowPorts,  kDigitalChannels<kNarrowPorts>,  16, 6, 2e6},
    kEntryDigital     {kEntryPorts,   kDigitalChannels<kEntryPorts>,    6, 0},
    kDSubDigital      {kDSubPorts,    kDigitalChannels<kDSubPorts>,     6, 1},
    kSorvathDigital   {kSorvathPorts, kDigitalChannels<kSorvathPorts>, 16, 0},
    kTolvoDigital     {kTolvoPorts,   kDigitalChannels<kTolvoPorts>,    4, 0};
// clang-format on

}
