#pragma once
// The supervisor of a simulated board's calibration PWM, which runs only while the supervisor is committed. The PWM
// serves one calibration at a time: a second reservation gives kWrongState.

#include "simulation/computer.h"

namespace nSimulation {

class tPWMSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tPWMSupervisor(tComputer& owner) : computer(owner) {}

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override;
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;

  private:
    void serve(u32 request, tFixedSizeControlParameterBlock* in, tStatus2& status);

    tComputer& computer;
    tBoard* board = nullptr;
    bool isCommitted = false;
};

}
