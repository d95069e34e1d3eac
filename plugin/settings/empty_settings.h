#pragma once
// Settings and runtime data for primitives that need none. Other libraries link against these two classes, so they have
// exactly these members under exactly these names; the frame of settings classes would give them others.

#include "framework/broker/class.h"
#include "framework/runtime/primitive_settings.h"

namespace nZVQLR100 {

class tEmptySettings : public tPrimitiveSettings {
  public:
    tEmptySettings();
    tEmptySettings(const tEmptySettings& other);
    tEmptySettings& operator=(const tEmptySettings& other);
    ~tEmptySettings() override;

    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

    nZVORB100::tClass getClass(i32& status) const override;
    static nZVORB100::tClass staticGetClass(i32& status);
    void* ___CPPKRLDynamicCast(nZVORB100::tClassID wanted) override;
    virtual const void* ___CPPKRLDynamicCast(nZVORB100::tClassID wanted) const;
    virtual nZVORB100::tObject& ___ORBGetTObject();

    static void* const ___classID;

  protected:
    static void* ___CPPKRLCast(tEmptySettings* object, nZVORB100::tClassID wanted);
    static const void* ___CPPKRLCast(const tEmptySettings* object, nZVORB100::tClassID wanted);
};

class tEmptyRuntimeData {
  public:
    tEmptyRuntimeData();
    tEmptyRuntimeData(const tEmptyRuntimeData& other);
    tEmptyRuntimeData& operator=(const tEmptyRuntimeData& other);
    ~tEmptyRuntimeData();

    void serialize(nZVORB100::iObjectWriter& writer, i32& status) const;
    void deserialize(nZVORB100::iObjectReader& reader, i32& status);
    void checkStatus(i32& status) const;
    void checkStatus(tStatus2& status) const;

    // There is only one value: 1 and 0, in the width that callers expect.
    u32 operator==(const tEmptyRuntimeData& other) const;
    u32 operator!=(const tEmptyRuntimeData& other) const;
};

}
