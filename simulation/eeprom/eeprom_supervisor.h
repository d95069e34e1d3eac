#pragma once
// The supervisor of a simulated board's EEPROM.

#include "plugin/settings/fields/eeprom.h"
#include "simulation/computer.h"

#include <optional>

namespace nSimulation {

class tEEPROMSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tEEPROMSupervisor(tComputer& owner) : computer(owner) {}

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override;
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;

  private:
    void serve(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
               tStatus2& status);

    tComputer& computer;
    tBoard* board = nullptr;
    std::optional<tEEPROMSession> session;
};

}
