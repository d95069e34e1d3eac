#pragma once
// The supervisor of a simulated board's frequency output: between start and stop it puts out a divided timebase.

#include "plugin/settings/fields/digital_lines.h"
#include "simulation/computer.h"

namespace nSimulation {

class tFrequencyOutputSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tFrequencyOutputSupervisor(tComputer& owner) : computer(owner) {}
    ~tFrequencyOutputSupervisor();

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override;
    // A commit gives kWrongState while another task has the generator.
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;

  private:
    void checkFree(const tBoard& board, tStatus2& status) const;
    void commit(tBoard& board, tStatus2& status);
    void start(tBoard& board, tStatus2& status);
    void stop(tBoard& board);
    void uncommit(tBoard& board);

    tComputer& computer;
    nZVQLR100::tTarskFREQOUTPrimitiveFields settings;
    tBoardTime period = 0; // while it is committed
};

}
