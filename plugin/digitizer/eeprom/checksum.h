#pragma once
// The four kinds of checksum in a digitizer's EEPROM.

#include "framework/types.h"

#include <span>

namespace nZVHSDR4QLR100 {

// All CRCs run in a 32-bit register. The two short ones keep its low bits, so they are not the common CRC-8 and CRC-16.
enum class tChecksumKind : u32 { sum, crc8, crc16, crc32 };

// Computes a checksum over the bytes of a group, field by field. An unknown kind gives 0.
class tChecksumEngine {
  public:
    explicit tChecksumEngine(tChecksumKind kind);

    void feed(std::span<const u8> bytes);
    u32 getResult() const { return (state ^ inversion) & mask; }

  private:
    const u32* table = nullptr; // null for the sum
    u32 inversion = 0;          // the initial value and the final XOR
    u32 mask = 0;
    u32 state = 0;
};

}
