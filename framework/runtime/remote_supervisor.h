#pragma once
// A supervisor of a process on another host. It runs in this one, and finds the devices of its own host there.

#include "framework/platform/current_host.h"
#include "framework/runtime/kernel.h"

namespace nZVMRL110 {

class tRemoteSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    tRemoteSupervisor(std::string host, std::unique_ptr<iKernelSupervisor> served)
        : hostName(std::move(host)), supervisor(std::move(served)) {}
    ~tRemoteSupervisor() override {
        const tCurrentHost there(hostName);
        supervisor.reset();
    }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        const tCurrentHost there(hostName);
        supervisor->setSettings(externalForm, status);
    }
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override {
        const tCurrentHost there(hostName);
        supervisor->control(request, in, out, status);
    }
    void enter(u32 phase, tStatus2& status) override {
        const tCurrentHost there(hostName);
        supervisor->enter(phase, status);
    }
    void abort(tStatus2& status) override {
        const tCurrentHost there(hostName);
        supervisor->abort(status);
    }
    void unwind(tStatus2& status) override {
        const tCurrentHost there(hostName);
        supervisor->unwind(status);
    }
    nZVMRL100::iPrimitiveSupervisor* getObject() override { return supervisor->getObject(); }

  private:
    const std::string hostName;
    std::unique_ptr<iKernelSupervisor> supervisor;
};

}
