#pragma once
// The kernel side of a host: the drivers of its devices, and the supervisors that run beside them. The framework only
// carries requests there; whoever stands in for the kernel side connects itself here.

#include "framework/broker/guid.h"
#include "framework/broker/object.h"
#include "framework/runtime/control_block.h"

#include <memory>
#include <string>

namespace nZVMRL100 {

// The classes that serve a device in the user's process, made by name.
struct tDriverClasses {
    std::string initializer, finalizer, client;
};

class iPrimitiveSupervisor;

// A primitive's supervisor on the kernel side, from its settings to its end.
class iKernelSupervisor {
  public:
    virtual ~iKernelSupervisor() = default;
    virtual void setSettings(std::span<const u8> externalForm, tStatus2& status) = 0;
    // Sends a request that this class of supervisor defines; a missing block is null.
    virtual void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                         tStatus2& status) = 0;
    // Enters a phase (primitive_supervisor.h). By default the phase is sent as a request, which works only if the
    // supervisor's own requests have other numbers.
    virtual void enter(u32 phase, tStatus2& status) { control(phase, nullptr, nullptr, status); }
    // These work as in primitive_supervisor.h. A supervisor overrides them if it has something to end or to undo.
    virtual void abort(tStatus2&) {}
    virtual void unwind(tStatus2&) {}
    // Null unless the supervisor lives in this process.
    virtual iPrimitiveSupervisor* getObject() { return nullptr; }
    // The stream of a primitive on the kernel side (framework/streaming/stream.h); null when it has none.
    virtual nZVORB100::tObject* getStream() { return nullptr; }
    // If the primitive's requests change what samples mean: the number of scans of this run before the last such
    // request.
    virtual u64 getScansBeforeChange() { return 0; }
};

// The kernel-side half of a hardware primitive in the user's process, reached by name (kernel_socket.h).
class iKernelListener {
  public:
    virtual ~iKernelListener() = default;
    virtual void answer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) = 0;
};

// Requests come from any thread.
class iKernel {
  public:
    virtual ~iKernel() = default;

    // Both give kNoDevice for a device that is not there.
    virtual tDriverClasses getDriverClasses(const nZVORB100::tGUID& device, tStatus2& status) = 0;
    virtual void controlDriver(const nZVORB100::tGUID& device, u32 request, tFixedSizeControlParameterBlock* in,
                               tFixedSizeControlParameterBlock* out, tStatus2& status) = 0;

    // Creates a supervisor of that class, still without settings; null on an error. The supervisors of one runtime work
    // together.
    virtual std::unique_ptr<iKernelSupervisor> createSupervisor(std::string_view className, u32 runtimeID,
                                                                tStatus2& status) = 0;

    // Raises kNoDevice and returns null when that component has no listener of that name.
    virtual std::unique_ptr<iKernelListener> openListener(std::string_view, std::string_view, tStatus2& status) {
        raise(status, kNoDevice);
        return nullptr;
    }
};

// Connects a kernel side to a host for as long as this object lives; an empty name is this machine. The last one
// connected answers.
class tKernelConnection {
  public:
    tKernelConnection(std::string_view hostName, iKernel& connected);
    ~tKernelConnection();
    tKernelConnection(const tKernelConnection&) = delete;
    tKernelConnection& operator=(const tKernelConnection&) = delete;

  private:
    iKernel& kernel;
};

// Raises kNoDevice and returns null when the host has none.
iKernel* findKernel(std::string_view hostName, tStatus2& status);

}
