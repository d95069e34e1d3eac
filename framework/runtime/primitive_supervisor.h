#pragma once
// What drives one runtime primitive. The runtime makes it by class name, takes it through its phases and hands it the
// requests of whoever uses the primitive.

#include "framework/runtime/control_block.h"

#include "framework/broker/object.h"

namespace nZVMRL100 {

class iPrimitiveSettings;

// The numbers under which a supervisor's phases are known.
struct tPhase {
    static constexpr u32 kInitialize = 4096, kAttach = 4097, kReserve = 4098, kCommit = 4099, kUncommit = 4102,
                         kUnreserve = 4103, kDetach = 4104, kUnwind = 4105;
};

class iPrimitiveSupervisor : public nZVORB100::tInterface<iPrimitiveSupervisor, nZVORB100::tObject> {
  public:
    // The owner is what the primitive works for: its runtime, or a stream. Settings last for the call only.
    virtual void initialize(const iPrimitiveSettings& settings, nZVORB100::tObject& owner, tStatus2& status) = 0;
    virtual void setSettings(const iPrimitiveSettings& settings, tStatus2& status) = 0;

    // Each phase but the last has a counterpart that undoes it, and that runs even after an error.
    virtual void attach(tStatus2& status) = 0;
    virtual void reserve(tStatus2& status) = 0;
    virtual void commit(tStatus2& status) = 0;
    virtual void uncommit(tStatus2& status) = 0;
    virtual void unreserve(tStatus2& status) = 0;
    virtual void detach(tStatus2& status) = 0;

    // Handles a request that this class of supervisor defines; a missing block is null.
    virtual void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                         tStatus2& status) = 0;
    // Ends what is running; may come from another thread.
    virtual void abort(tStatus2& status) = 0;
    // Takes back the requests that are still in effect.
    virtual void unwind(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMRL100::iPrimitiveSupervisor);

using nZVMRL100::iPrimitiveSupervisor;
