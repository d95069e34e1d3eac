#pragma once
// A digitizer's EEPROM behind its driver: each read and each write is one request.

#include "framework/runtime/driver_proxy.h"
#include "plugin/digitizer/eeprom/eeprom.h"

#include <optional>

namespace nZVHSDR4QLR100 {

class tDriverEepromProxy : public nZVGPL4QLR100::iEEPROM {
  public:
    // The driver is null for a device without hardware: a read then leaves the bytes as they are, and a write does
    // nothing.
    explicit tDriverEepromProxy(const tDriverProxy* driver) {
        if (driver) channel = *driver;
    }

    void read(u32 offset, std::span<u8> bytes, tStatus2& status) override;
    void write(u32 offset, std::span<const u8> bytes, tStatus2& status) override;

  private:
    std::optional<tDriverProxy> channel;
};

}
