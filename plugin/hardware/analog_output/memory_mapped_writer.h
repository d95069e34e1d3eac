#pragma once
// Sets one output of a board by writing straight into the register of its converter.

#include "framework/platform/device_tree.h"

namespace nZVQLP100 {

class tTarskAOMemoryMappedWriter {
  public:
    // Null on an error: kOutOfRange for a converter that the chip does not have, kNoDevice for a board out of reach.
    static std::unique_ptr<tTarskAOMemoryMappedWriter> create(u32 deviceID, u32 converter, tStatus2& status);

    void write(i16 value) { window->write(offset, static_cast<u16>(value)); }

  private:
    tTarskAOMemoryMappedWriter(std::shared_ptr<const tRegisterWindow> registers, u32 place)
        : window(std::move(registers)), offset(place) {}

    const std::shared_ptr<const tRegisterWindow> window;
    const u32 offset;
};

}
