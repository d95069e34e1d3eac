#pragma once
// The kernel side of a digitizer's primitive: it takes the K settings and carries requests to the board they name.

#include "simulation/computer.h"

namespace nSimulation {

// The product that has a digitizer gets it when it is plugged in; this gives one to any other board.
tDigitizer& addDigitizer(tBoard& board);

// Returns null for a class that is not one of the digitizer's supervisors.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createDigitizerSupervisor(std::string_view className,
                                                                        tComputer& computer);

}
