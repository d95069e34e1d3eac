#pragma once
// Names of terminals. A user may write "TXF0" for a terminal of the device at hand, or "/Dev1/TXF0" for one of any
// device.

#include "framework/broker/guid.h"
#include "framework/broker/object.h"
#include "framework/status/status.h"

namespace nZVMRU220 {

struct tTerminal {
    nZVORB100::tGUID device;
    std::u16string name; // without the device
};

class iTerminalUtilities : public nZVORB100::tInterface<iTerminalUtilities, nZVORB100::tObject> {
  public:
    // A name without a device belongs to the device at hand.
    virtual tTerminal resolve(std::u16string_view name, const nZVORB100::tGUID& deviceAtHand, tStatus2& status) = 0;
    // "/Dev1/TXF0"
    virtual std::u16string getFullName(const tTerminal& terminal, tStatus2& status) = 0;

    std::u16string getFullName(std::u16string_view name, const nZVORB100::tGUID& deviceAtHand, tStatus2& status) {
        return getFullName(resolve(name, deviceAtHand, status), status);
    }
};

}

DECLARE_IDENTITY(nZVMRU220::iTerminalUtilities);

using nZVMRU220::iTerminalUtilities;
