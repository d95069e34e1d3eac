#pragma once
// The supervisor of the comparator behind a simulated board's analog triggers.

#include "simulation/computer.h"

namespace nSimulation {

class tComparatorSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tComparatorSupervisor(tComputer& owner) : computer(owner) {}
    ~tComparatorSupervisor();

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override;
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;

  private:
    tComputer& computer;
    nZVQLR100::tAnalogTriggerFields settings;
    bool isCommitted = false;
};

}
