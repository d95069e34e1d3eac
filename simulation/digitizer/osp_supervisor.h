#pragma once
// The kernel side of a digitizer's onboard signal processing.

#include "simulation/computer.h"

namespace nSimulation {

std::unique_ptr<nZVMRL100::iKernelSupervisor> createOspSupervisor(tComputer& computer);

}
