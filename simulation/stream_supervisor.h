#pragma once
// The kernel side of a buffered stream: a reader or writer that waits asks here for what is due.

#include "simulation/computer.h"

namespace nSimulation {

// Null when the class is none of these.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createStreamSupervisor(std::string_view className, tComputer& computer);

}
