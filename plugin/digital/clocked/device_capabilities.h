#pragma once
// The ports of a device whose port 0 can follow a clock.

#include "plugin/digital/static_io/device_capabilities.h"

namespace nZVQLX100 {

class tCDIODeviceCapabilities : public nZVORB100::tDerived<tCDIODeviceCapabilities, tQIODigDeviceCapabilities> {
  public:
    // Null before the initialization, and on a board without clocked lines.
    const nBoards::tClockedDigital* getClockedRecord() const {
        tStatus2 missing;
        const tDeviceDescriptor* const board = getDeviceRecord(missing);
        return board && board->clockedDigital ? &*board->clockedDigital : nullptr;
    }
};

}
