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

// Whether it is the name of a channel of the board: of an analog one, a port or line, or a counter.
bool isTerminalInLists(const tTerminalName& name, const tDeviceDescriptor& board);

// Whether it is a terminal of that device.
bool resolveTerminalName(const tTerminalName& name, const nZVORB100::tGUID& device, iTerminalUtilities& terminals);

// "Dev1/ao0", with the name of that device.
std::u16string buildTerminalName(const tTerminalName& name, const nZVORB100::tGUID& device,
                                 iTerminalUtilities& terminals, tStatus2& status);

}
