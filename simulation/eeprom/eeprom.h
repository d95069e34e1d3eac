#pragma once
// The calibration EEPROM of a simulated board: its bytes, and sessions that read and change them.

#include "framework/devices/eeprom_layout.h"

#include <map>

namespace nSimulation {

struct tEEPROM {
    explicit tEEPROM(std::vector<u8> content) : bytes(std::move(content)) { readLayout(); }

    // What the header says now; a blank EEPROM has no places yet.
    void readLayout();
    bool isBlank() const { return bytes[0] == 0 && bytes[1] == 0; }

    std::vector<u8> bytes;
    tEEPROMLayout layout;
};

// Answers the requests of one user. What it has staged waits for its commit and goes with it.
class tEEPROMSession {
  public:
    explicit tEEPROMSession(tEEPROM& board) : eeprom(board) {}

    // A request that is not known gives kOutOfRange, and so does anything that has no place in the EEPROM.
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status);

  private:
    enum class tView { committed, staged };
    using tBlock = tFixedSizeControlParameterBlock;

    void setArea(u32 wanted, tStatus2& status);
    tEEPROMLocation locateInArea(tEEPROMLocation place, tStatus2& status) const;
    tEEPROMLocation locateBytes(u32 address, u32 size, tStatus2& status) const;
    void write(tEEPROMLocation place, tView view, bool reversed, tBlock& in, tStatus2& status);
    void read(tEEPROMLocation place, tView view, bool reversed, tBlock& out, tStatus2& status) const;
    void commit();
    void copyExternalToSelf(tStatus2& status);

    tEEPROM& eeprom;
    u32 area = kSelfCalibration;
    std::map<u32, u8> stagedBytes;
};

}
