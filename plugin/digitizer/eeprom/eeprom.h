#pragma once
// The bytes of an EEPROM, as a map reaches them.

#include "framework/status/status.h"

#include <span>

namespace nZVGPL4QLR100 {

class iEEPROM {
  public:
    virtual ~iEEPROM() = default;

    virtual void read(u32 offset, std::span<u8> bytes, tStatus2& status) = 0;
    virtual void write(u32 offset, std::span<const u8> bytes, tStatus2& status) = 0;
};

}
