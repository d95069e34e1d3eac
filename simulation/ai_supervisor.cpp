#include "simulation/ai_supervisor.h"

#include "framework/broker/byte_stream.h"
#include "framework/runtime/control_operation.h"

#include <algorithm>

namespace nSimulation {
namespace {

template <auto primitive> class tAISupervisor;
template <class Fields, Fields tAITask::*primitive> class tAISupervisor<primitive> final
    : public nZVMRL100::iKernelSupervisor {
  public:
    tAISupervisor(tComputer& owner, u32 runtimeID) : computer(owner), runtime(runtimeID) {}
    ~tAISupervisor() {
        if (isSubsystem && task) input->stop(*task);
    }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        tPlainSettings<Fields> settings;
        nZVORB100::tByteReader reader(externalForm);
        settings.readExternal(reader, status.plain());
        tBoard* board = computer.findBoard(settings.identifier.device, status);
        if (board && !board->analogInput) raise(status, kNoDevice);
        if (status.isFatal()) return;
        input = board->analogInput.get();
        task = input->getTask(runtime);
        input->set(*task, primitive, settings.fields());
    }

    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        if (!isSubsystem || status.isFatal()) return;
        if (request == tControlOperation::kCommit) input->start(*task, status);
        if (request == tControlOperation::kUncommit) input->stop(*task);
    }

  private:
    static constexpr bool isSubsystem = std::is_same_v<Fields, nZVQLR100::tAISubsystemFields>;

    tComputer& computer;
    const u32 runtime;
    tAnalogInput* input = nullptr;
    std::shared_ptr<tAITask> task;
};

template <auto primitive> std::unique_ptr<nZVMRL100::iKernelSupervisor> create(tComputer& computer, u32 runtimeID) {
    return std::make_unique<tAISupervisor<primitive>>(computer, runtimeID);
}

constexpr struct {
    std::string_view className;
    std::unique_ptr<nZVMRL100::iKernelSupervisor> (*create)(tComputer& computer, u32 runtimeID);
} kClasses[]{
    {"nZVQLR100::tBaseAIScanningFrontEndSupervisor", create<&tAITask::frontEnd>},
    {"nZVQLR100::tBaseAITimingControllerSupervisor", create<&tAITask::timing>},
    {"nZVQLR100::tBaseAI_ADCSupervisor", create<&tAITask::adc>},
    {"nZVQLR100::tBaseAIDeviceFIFOSupervisor", create<&tAITask::fifo>},
    {"nZVQLR100::tBaseAISubsystemSupervisor", create<&tAITask::subsystem>},
    {"nZVQLR100::tAIImmediateTransferSupervisor", create<&tAITask::transfer>},
    {"nZVQLR100::tAIImmediateDMATransferSupervisor", create<&tAITask::transfer>},
};

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createAISupervisor(std::string_view className, u32 runtimeID,
                                                                 tComputer& computer) {
    for (const auto& known : kClasses)
        if (known.className == className) return known.create(computer, runtimeID);
    return nullptr;
}

}
