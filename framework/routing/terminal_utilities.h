#pragma once
// Names of terminals. A user may write "TXF0" for a terminal of the device at hand, or "/Dev1/TXF0" for one of any
// device. An empty name, "None" and "OnboardClock" stand for no terminal in particular and stay as they are.

#include "framework/broker/guid.h"
#include "framework/broker/object.h"
#include "framework/status/status.h"
#include "framework/values/case_folding.h"

#include <memory>

namespace nZVMRU220 {

struct tTerminal {
    nZVORB100::tGUID device; // zeros when the name belongs to none
    std::u16string name;     // without the device

    template <class List> void external(List& list) { list(device, name); }
    friend bool operator==(const tTerminal& first, const tTerminal& second) {
        return first.device == second.device && compareCaseInsensitive(first.name, second.name) == 0;
    }
};

class iTerminalUtilities : public nZVORB100::tInterface<iTerminalUtilities, nZVORB100::tObject> {
  public:
    // A name without a device belongs to the device at hand. Only a slash in front marks a device: "ai/StartTrigger"
    // has none. An unknown device gives kUnknownDevice.
    virtual tTerminal resolve(std::u16string_view name, const nZVORB100::tGUID& deviceAtHand, tStatus2& status) = 0;
    // The name with the device in front: "/Dev1/TXF0".
    virtual std::u16string getFullName(const tTerminal& terminal, tStatus2& status) = 0;

    std::u16string getFullName(std::u16string_view name, const nZVORB100::tGUID& deviceAtHand, tStatus2& status) {
        return getFullName(resolve(name, deviceAtHand, status), status);
    }
    bool isSameTerminal(std::u16string_view first, std::u16string_view second, const nZVORB100::tGUID& deviceAtHand,
                        tStatus2& status) {
        return resolve(first, deviceAtHand, status) == resolve(second, deviceAtHand, status) && status.isNotFatal();
    }
};

struct tTerminalUtilitiesFactory {
    // The utilities serve the devices of that host; an empty name is this machine.
    static std::unique_ptr<iTerminalUtilities> createTerminalUtilities(std::string hostName);
};

}

DECLARE_IDENTITY(nZVMRU220::iTerminalUtilities);

using nZVMRU220::iTerminalUtilities;
