#pragma once
// A piece of hardware that a general supervisor drives. It is the value of a resource in the pool (resource_pool.h),
// and may be an input or an output stream as well.

#include "framework/runtime/control_block.h"
#include "framework/runtime/primitive_settings.h"
#include "framework/runtime/resource.h"

namespace nZVGPL4QLR100 {

// The requests that a general supervisor answers itself, beside commit and uncommit (control_operation.h).
struct tGeneralRequest {
    static constexpr u32 kUpdateSettings = 257; // in: a settings object
    static constexpr u32 kGetObject = 258;      // out: the object of the hardware primitive
};

class iHardwarePrimitive : public nZVORB100::tInterface<iHardwarePrimitive, nZVORB100::tObject> {
  public:
    // The settings are valid only during the call.
    virtual void configure(const iPrimitiveSettings& settings, tStatus2& status) = 0;
    virtual void unconfigure(tStatus2& status) = 0;
    // An object that the primitive offers, such as its present settings. The primitive keeps owning it. It may be null.
    virtual nZVORB100::tObject* getObject(tStatus2& status) = 0;
    // A parameter block that the request does not need is null.
    virtual void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                         tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVGPL4QLR100::iHardwarePrimitive);
DECLARE_IDENTITY(nZVMRL120::iTypeSafeResource<nZVGPL4QLR100::iHardwarePrimitive*>);
