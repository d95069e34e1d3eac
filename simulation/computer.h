#pragma once
// A simulated computer: a host's kernel side and what it remembers, with the boards that are plugged into it.
//
//   nSimulation::tComputer computer;
//   nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});
//   tDriverBroker::startDevice(tDriverProxy(board.getGUID()), status);

#include "framework/devices/configuration_store.h"
#include "framework/platform/host_name.h"
#include "simulation/board.h"

namespace nSimulation {

class tComputer final : public nZVMRL100::iKernel {
  public:
    // A computer without a name is the local one.
    explicit tComputer(std::string_view hostName = {})
        : configuration(hostName), slots(isLocalHost(hostName)),
          hostTag(isLocalHost(hostName) ? 0 : std::hash<std::string_view>()(hostName)), connection(hostName, *this) {}

    // The board stays until the computer goes, which has to outlive its tasks. It is "Dev1", the next one "Dev2".
    tBoard& plug(tBoardOptions options);
    // Cables an accessory to a connector of a board. Gives the connection as the configuration store has it.
    tConfiguredObject cable(const tBoard& board, u32 accessoryProductID, u32 connector = 0);
    // Gives kNoDevice and null when there is no such board.
    tBoard* findBoard(const tGUID& guid, tStatus2& status);

    // Lets all boards do what is due by now.
    void catchUp();

    nZVMRL100::tDriverClasses getDriverClasses(const tGUID& device, tStatus2& status) override;
    void controlDriver(const tGUID& device, u32 request, tFixedSizeControlParameterBlock* in,
                       tFixedSizeControlParameterBlock* out, tStatus2& status) override;
    std::unique_ptr<nZVMRL100::iKernelSupervisor> createSupervisor(std::string_view className, u32 runtimeID,
                                                                   tStatus2& status) override;
    std::unique_ptr<nZVMRL100::iKernelListener> openListener(std::string_view component, std::string_view name,
                                                             tStatus2& status) override;

    tConfigurationStore configuration;

  private:
    tScheduler scheduler;
    std::mutex lock; // guards the list of boards, and is taken after the lock of the scheduler
    std::vector<std::unique_ptr<tBoard>> boards;
    u32 accessoryCount = 0;
    tSlots slots;
    const u64 hostTag; // makes the GUIDs of its boards differ from those of other computers
    nZVMRL100::tKernelConnection connection;
};

}
