#include "simulation/stream_supervisor.h"

#include "framework/streaming/buffer_stream_settings.h"

namespace nSimulation {
namespace {

// The transfers of the boards find the buffer by themselves, so there is nothing to set up.
class tStreamSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tStreamSupervisor(tComputer& owner) : computer(owner) {}
    void setSettings(std::span<const u8>, tStatus2&) override {}
    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        if (request == nZVLMSRL100::kCatchUp && status.isNotFatal()) computer.catchUp();
    }

  private:
    tComputer& computer;
};

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createStreamSupervisor(std::string_view className, tComputer& computer) {
    if (className != nZVLMSRL100::tBufferInputStreamKernelModeSettings::kSupervisorClass &&
        className != nZVLMSRL100::tBufferOutputStreamKernelModeSettings::kSupervisorClass)
        return nullptr;
    return std::make_unique<tStreamSupervisor>(computer);
}

}
