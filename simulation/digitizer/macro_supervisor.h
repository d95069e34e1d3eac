#pragma once
// The kernel side of a digitizer's primitive: it takes the K settings and carries requests to the board they name.

#include "simulation/computer.h"

namespace nSimulation {

// The product that has one gets it when it is plugged in; any other board can be given one.
tDigitizer& addDigitizer(tBoard& board);

// Null for another class.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createDigitizerSupervisor(std::string_view className,
                                                                        tComputer& computer);

}
