#include "simulation/supervisors/stream_supervisor.h"

#include "framework/streaming/buffer_stream_settings.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {
namespace {

struct tKnownWords {
    std::mutex lock;
    std::map<u32, nZVLMSL100::tTransferWords> byPrimitive;
};

tKnownWords& known() {
    static tKnownWords& words = *new tKnownWords; // never destroyed: a task may be a global object
    return words;
}

// The transfers of the boards find the buffer by themselves, so it only keeps the words for them.
class tStreamSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tStreamSupervisor(tComputer& owner) : computer(owner) {}
    ~tStreamSupervisor() {
        const std::lock_guard guard(known().lock);
        known().byPrimitive.erase(primitiveID);
    }
    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        u32 sentID = kNoPrimitive;
        auto sent = readSettings<nZVLMSRL100::tBufferStreamKernelModeFields>(externalForm, sentID, status);
        if (status.isFatal()) return;
        primitiveID = sentID;
        const std::lock_guard guard(known().lock);
        known().byPrimitive[primitiveID] = std::move(sent.words);
    }
    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        if (request == nZVLMSRL100::kCatchUp && status.isNotFatal()) computer.catchUp();
    }

  private:
    tComputer& computer;
    u32 primitiveID = kNoPrimitive;
};

}

std::optional<u32> findTransferWord(u32 kernelPrimitiveID, u32 wordID) {
    const std::lock_guard guard(known().lock);
    if (const auto found = known().byPrimitive.find(kernelPrimitiveID); found != known().byPrimitive.end())
        for (const auto& [attribute, value] : found->second)
            if (attribute == wordID) return value;
    return {};
}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createStreamSupervisor(std::string_view className, tComputer& computer) {
    if (className != nZVLMSRL100::tBufferInputStreamKernelModeSettings::kSupervisorClass &&
        className != nZVLMSRL100::tBufferOutputStreamKernelModeSettings::kSupervisorClass)
        return nullptr;
    return std::make_unique<tStreamSupervisor>(computer);
}

}
