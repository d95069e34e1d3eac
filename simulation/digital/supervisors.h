#pragma once
// The supervisors of digital tasks, by their class names.

#include "simulation/computer.h"

namespace nSimulation {

// Null when the class is none of them.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createDigitalSupervisor(std::string_view className, u32 runtimeID,
                                                                      tComputer& computer);

}
