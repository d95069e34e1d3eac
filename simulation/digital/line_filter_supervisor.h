#pragma once
// The supervisor of a simulated board's line filters: they are in effect from its commit to its uncommit.

#include "plugin/settings/fields/digital_lines.h"
#include "simulation/computer.h"

namespace nSimulation {

class tLineFilterSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tLineFilterSupervisor(tComputer& owner) : computer(owner) {}
    ~tLineFilterSupervisor();

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override;
    // Primitives may share a line. A commit gives kWrongState, and sets no filter, when a line has another setting
    // already.
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;

  private:
    void commit(tBoard& board, tStatus2& status);
    void uncommit(tBoard& board);

    tComputer& computer;
    nZVQLR100::tTarskLineFilterFields settings;
    std::vector<nZVQLR100::tTarskLineFilterEntry> held;
};

}
