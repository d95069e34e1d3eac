#pragma once
// The controller chip of a simulated board, as it looks through its register window.

#include "framework/platform/register_window.h"
#include "simulation/analog_input/converter.h"

namespace nSimulation {

class tChip final : public iRegisterChip {
  public:
    explicit tChip(tConverter& analogInput) : converter(analogInput) {}

    u32 read(u32 offset, u32 bytes) override;
    void write(u32 offset, u32 bytes, u32 value) override;

    // The registers that do nothing here keep what was written to them.
    u32 peek(u32 offset, u32 bytes);

  private:
    tConverter& converter;
    std::mutex lock;
    std::array<u8, 620> registers{};
};

}
