#pragma once
// Terminal names as users write them, taken apart: "ao0", or "Dev1/ao0" with the device.

#include "framework/routing/terminal_utilities.h"
#include "plugin/boards/device_descriptor.h"

#include <optional>

namespace nZVQLX100 {

struct tTerminalName {
    std::u16string terminal;
    std::optional<std::u16string> device;
};

// The device stands before the first slash.
tTerminalName splitTerminalName(std::u16string_view name);

// Whether the name is that of a channel of the board: an analog channel, a port or line, or a counter.
bool isTerminalInLists(const tTerminalName& name, const tDeviceDescriptor& board);

// Whether the name is that of a terminal of that device.
bool resolveTerminalName(const tTerminalName& name, const nZVORB100::tGUID& device, iTerminalUtilities& terminals);

// Puts the name of that device in front: "Dev1/ao0".
std::u16string buildTerminalName(const tTerminalName& name, const nZVORB100::tGUID& device,
                                 iTerminalUtilities& terminals, tStatus2& status);

}
