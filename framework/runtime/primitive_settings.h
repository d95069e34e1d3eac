#pragma once
// What every settings object has: the ID of the runtime primitive that it is for.

#include "framework/broker/object_stream.h"
#include "framework/status/status.h"

namespace nZVMRL100 {

constexpr u32 kNoPrimitive = 0xFFFFFFFF;

class iPrimitiveSettings : public nZVORB100::tInterface<iPrimitiveSettings, nZVORB100::iCloneableExternalizable> {
  public:
    virtual void setRuntimePrimitiveID(u32 id, tStatus2& status) = 0;
    virtual u32 getRuntimePrimitiveID(tStatus2& status) const = 0;
};

// The settings base. It has an external form of its own, which settings classes put before or behind theirs.
class tPrimitiveSettings : public nZVORB100::tInterface<tPrimitiveSettings, iPrimitiveSettings> {
  public:
    void setRuntimePrimitiveID(u32 id, tStatus2& status) override;
    u32 getRuntimePrimitiveID(tStatus2& status) const override; // kNoPrimitive on an error
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    // The ID stays as it is when the reader has none.
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    u32 runtimePrimitiveID = kNoPrimitive;
};

}

DECLARE_IDENTITY(nZVMRL100::iPrimitiveSettings);
DECLARE_IDENTITY(nZVMRL100::tPrimitiveSettings);

using nZVMRL100::iPrimitiveSettings;
using nZVMRL100::kNoPrimitive;
using nZVMRL100::tPrimitiveSettings;
