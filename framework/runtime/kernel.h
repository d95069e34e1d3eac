#pragma once
// The kernel side of a host: the drivers of its devices, and the supervisors that run beside them. The framework only
// carries requests there; whoever stands in for the kernel side connects itself here.

#include "framework/broker/guid.h"
#include "framework/runtime/control_block.h"

#include <memory>
#include <string>

namespace nZVMRL100 {

// The classes that serve a device on this side, made by name.
struct tDriverClasses {
    std::string initializer, finalizer, client;
};

// A primitive's supervisor on the kernel side, from its settings to its end.
class iKernelSupervisor {
  public:
    virtual ~iKernelSupervisor() = default;
    virtual void setSettings(std::span<const u8> externalForm, tStatus2& status) = 0;
    // A phase (primitive_supervisor.h) or a request of the supervisor's own; a missing block is null.
    virtual void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                         tStatus2& status) = 0;
};

// Requests come from any thread.
class iKernel {
  public:
    virtual ~iKernel() = default;

    // Both give -50002 for a device that is not there.
    virtual tDriverClasses getDriverClasses(const nZVORB100::tGUID& device, tStatus2& status) = 0;
    virtual void controlDriver(const nZVORB100::tGUID& device, u32 request, tFixedSizeControlParameterBlock* in,
                               tFixedSizeControlParameterBlock* out, tStatus2& status) = 0;

    // A supervisor of that class, still without settings; null on an error.
    virtual std::unique_ptr<iKernelSupervisor> createSupervisor(std::string_view className, tStatus2& status) = 0;
};

// Makes a kernel side the one of a host for as long as it lives; an empty name is this machine. The last one connected
// answers.
class tKernelConnection {
  public:
    tKernelConnection(std::string_view hostName, iKernel& connected);
    ~tKernelConnection();
    tKernelConnection(const tKernelConnection&) = delete;
    tKernelConnection& operator=(const tKernelConnection&) = delete;

  private:
    iKernel& kernel;
};

// -50002 and null when the host has none.
iKernel* findKernel(std::string_view hostName, tStatus2& status);

}
