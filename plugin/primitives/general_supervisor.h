#pragma once
// A supervisor for any hardware primitive: reserves the resource that its settings name, and passes configuration and
// requests on. Without settings or without a hardware primitive, operations that need them raise kUndefined.

#include "framework/runtime/hardware_primitive.h"
#include "framework/runtime/primitive_supervisor.h"
#include "plugin/primitives/general_settings.h"

namespace nZVGPL4QLR100 {

class tGeneralPrimitiveSupervisor : public tRegistered<tGeneralPrimitiveSupervisor, iPrimitiveSupervisor> {
  public:
    ~tGeneralPrimitiveSupervisor() override;

    void initialize(const iPrimitiveSettings& first, nZVORB100::tObject&, tStatus2& status) override {
        setSettings(first, status);
    }
    // Like an update by request, it reaches the hardware at once while that is committed.
    void setSettings(const iPrimitiveSettings& changed, tStatus2& status) override;
    void reserve(tStatus2& status) override;
    void unreserve(tStatus2& status) override;
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;
    void unwind(tStatus2& status) override;

    void attach(tStatus2&) override {}
    void detach(tStatus2&) override {}
    void commit(tStatus2&) override {} // the hardware is committed by a request
    void uncommit(tStatus2&) override {}
    void abort(tStatus2&) override {}

    // Null on an error, and while nothing is reserved.
    iHardwarePrimitive* getPrimitive(const tStatus2& status) const { return status.isFatal() ? nullptr : primitive; }

  private:
    void update(tFixedSizeControlParameterBlock* in, tStatus2& status);
    void writeObject(tFixedSizeControlParameterBlock* out, tStatus2& status);
    bool hasPrimitive(tStatus2& status) const;
    void nameDevice(tStatus2& status) const;

    tOwnedCopy<tGeneralPrimitiveSettings> settings;
    tOwnedCopy<iResourceIdentifier> reserved; // the settings may name another resource by the time it is released
    iHardwarePrimitive* primitive = nullptr;  // the value of that resource
    bool isCommitted = false;
};

}
