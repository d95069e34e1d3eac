#pragma once
// The supervisor of a route: makes its connections on the simulated boards and undoes them.

#include "framework/routing/route_settings.h"
#include "simulation/computer.h"

namespace nSimulation {

class tRouteSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tRouteSupervisor(tComputer& owner) : computer(owner) {}
    ~tRouteSupervisor();

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override;
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;

  private:
    void checkTerminals(tStatus2& status);
    void connect(tStatus2& status);
    void disconnect(tStatus2& status);

    tComputer& computer;
    nZVMRU220::tRouteFields route;
    std::vector<nZVMRU220::tTerminal> connected;
    tConnection connection; // as it was made, whatever the settings have become
};

}
