#pragma once
// A supervisor that runs in this process, made by class name and reached the same way as one on the kernel side.

#include "framework/broker/instance.h"
#include "framework/runtime/kernel.h"
#include "framework/runtime/primitive_settings.h"
#include "framework/runtime/primitive_supervisor.h"

namespace nZVMRL110 {

class tProcessSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    tProcessSupervisor(nZVORB100::tObject& runtime, std::string_view supervisorClass, std::string_view settingsClass,
                       tStatus2& status);

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override;
    iPrimitiveSupervisor* getObject() override { return supervisor.get(); }
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override {
        supervisor->control(request, in, out, status);
    }
    void enter(u32 phase, tStatus2& status) override;
    void abort(tStatus2& status) override { supervisor->abort(status); }
    void unwind(tStatus2& status) override { supervisor->unwind(status); }

  private:
    nZVORB100::tObject& owner;
    const tOwned<iPrimitiveSupervisor> supervisor;
    const nZVORB100::tClass settingsType;
    bool initialised = false;
};

}
