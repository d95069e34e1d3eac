#pragma once
// Owns a digitizer's mega primitive, binds it to the device's primitives, and turns requests into its operations.

#include "framework/runtime/passive_supervisor.h"
#include "framework/runtime/runtime.h"
#include "plugin/digitizer/runtime/mega_primitive.h"

#include <optional>

namespace nZVHSDR4QLR100 {

class tMegaSupervisor final : public tPassiveSupervisor<tRegistered<tMegaSupervisor, iPrimitiveSupervisor>> {
  public:
    // The settings are U settings and the owner is a runtime; else kWrongInterface. New settings reach the primitive
    // with the next commit request.
    void initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& owner, tStatus2& status) override;
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override;

    void attach(tStatus2& status) override;
    void detach(tStatus2& status) override;

    // Handles the control operations and the requests of nMegaRequest. Stopping reports no error, and uncommitting does
    // nothing.
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;
    // Between an abort and the next unwind, fetches end early.
    void abort(tStatus2&) override { isAborted = true; }
    void unwind(tStatus2&) override { isAborted = false; }

    iMegaPrimitive& getPrimitive() { return primitive; }

  private:
    iDevicePrimitive* findDevicePrimitive(u32 id, tStatus2& status);

    tRuntime* runtime = nullptr;
    std::optional<tGroupedUSettings> settings;
    std::atomic<bool> isAborted = false;
    tYurnMegaPrimitive primitive;
};

}
