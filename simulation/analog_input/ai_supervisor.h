#pragma once
// The kernel-side supervisors of an analog-input task: they hand the settings of their primitives to the board, and the
// one of the subsystem starts and stops the task.

#include "simulation/computer.h"

namespace nSimulation {

// Gives null for a class that is not among these supervisors.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createAISupervisor(std::string_view className, u32 runtimeID,
                                                                 tComputer& computer);

}
