#pragma once
// The kernel side of a buffered stream: a reader or writer that waits asks here for what is due.

#include "simulation/computer.h"

namespace nSimulation {

// The word of that number in the settings of a transfer; empty when the stream has no such word.
std::optional<u32> findTransferWord(u32 kernelPrimitiveID, u32 wordID);

// Gives null for a class that is not among these supervisors.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createStreamSupervisor(std::string_view className, tComputer& computer);

}
