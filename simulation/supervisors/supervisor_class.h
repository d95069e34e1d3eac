#pragma once
// The row of a table that makes kernel-side supervisors by their class names.

#include "framework/runtime/kernel.h"

#include <memory>
#include <span>
#include <string_view>

namespace nSimulation {

class tComputer;

struct tSupervisorClass {
    std::string_view name;
    std::unique_ptr<nZVMRL100::iKernelSupervisor> (*create)(tComputer& computer, u32 runtimeID);
};

template <class Supervisor> std::unique_ptr<nZVMRL100::iKernelSupervisor> create(tComputer& computer, u32 runtimeID) {
    return std::make_unique<Supervisor>(computer, runtimeID);
}

// Null when the table has no such class.
inline std::unique_ptr<nZVMRL100::iKernelSupervisor> createFromTable(std::span<const tSupervisorClass> classes,
                                                                     std::string_view className, u32 runtimeID,
                                                                     tComputer& computer) {
    for (const tSupervisorClass& known : classes)
        if (known.name == className) return known.create(computer, runtimeID);
    return nullptr;
}

}
