#pragma once
// The supervisors of digital tasks, by their class names.

#include "simulation/computer.h"

namespace nSimulation {

// Gives null for a class that is not among these supervisors.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createDigitalSupervisor(std::string_view className, u32 runtimeID,
                                                                      tComputer& computer);

}
