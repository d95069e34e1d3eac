#include "simulation/digital/supervisors.h"

#include "plugin/boards/tables/digital.h"
#include "simulation/digital/change_detection_supervisor.h"
#include "simulation/digital/transfer_supervisors.h"

namespace nSimulation {
namespace {

using namespace nBoards;
using namespace nZVCDR100;
using namespace nZVQLR100;

// The one task of a runtime.
std::shared_ptr<tDigitalTask> getTask(u32 runtimeID, tComputer& computer) {
    static std::mutex lock;
    static std::map<u32, std::weak_ptr<tDigitalTask>> tasks;
    const std::lock_guard guard(lock);
    std::erase_if(tasks, [](const auto& known) { return known.second.expired(); });
    auto task = tasks[runtimeID].lock();
    if (!task) tasks[runtimeID] = task = std::make_shared<tDigitalTask>(computer);
    return task;
}

template <class Supervisor> std::unique_ptr<nZVMRL100::iKernelSupervisor> create(std::shared_ptr<tDigitalTask> task) {
    return std::make_unique<Supervisor>(std::move(task));
}

// clang-format off
constexpr struct {
    std::string_view className;
    std::unique_ptr<nZVMRL100::iKernelSupervisor> (*create)(std::shared_ptr<tDigitalTask> task);
} kClasses[]{
    {kClockedPort,                     create<tPortSupervisor>},
    {kTerminalPort,                    create<tPortSupervisor>},
    {kDSubPort,                        create<tPortSupervisor>},
    {kSmallUSBPort,                    create<tPortSupervisor>},
    {kPlainPort,                       create<tPortSupervisor>},
    {kImmedDigReaderSupName,           create<tPortAccessSupervisor<false>>},
    {kImmedDigWriterSupName,           create<tPortAccessSupervisor<true>>},
    {kDigCombiningReaderSupName,       create<tSplittingCombiningSupervisor<false>>},
    {kDigSplittingWriterSupName,       create<tSplittingCombiningSupervisor<true>>},
    {kDigInputStreamSupName,           create<tPortInputStreamSupervisor>},
    {kDigOutputStreamSupName,          create<tPortOutputStreamSupervisor>},
    {kChangeDetectionSupervisorClass,  create<tChangeDetectionSupervisor>},
    {kClockedInput.fifo,               create<tDigitalFIFOSupervisor<false>>},
    {kClockedInput.dmaTransfer,        create<tTransferSupervisor<tCDI_DMATransferFields, false>>},
    {kClockedUSBInput.dmaTransfer,     create<tTransferSupervisor<tCDI_DMATransferFields, false>>},
    {kClockedInput.interruptTransfer,  create<tTransferSupervisor<tCDIInterruptTransferFields, false>>},
    {kClockedInput.immediateTransfer,  create<tTransferSupervisor<tCDIImmediateTransferFields, false>>},
    {kClockedOutput.fifo,              create<tDigitalFIFOSupervisor<true>>},
    {kClockedOutput.dmaTransfer,       create<tTransferSupervisor<tCDO_DMATransferFields, true>>},
    {kClockedUSBOutput.dmaTransfer,    create<tTransferSupervisor<tCDO_DMATransferFields, true>>},
    {kClockedOutput.interruptTransfer, create<tTransferSupervisor<tCDOInterruptTransferFields, true>>},
    {kClockedOutput.immediateTransfer, create<tTransferSupervisor<tCDOImmediateTransferFields, true>>},
};
// clang-format on

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createDigitalSupervisor(std::string_view className, u32 runtimeID,
                                                                      tComputer& computer) {
    for (const auto& known : kClasses)
        if (known.className == className) return known.create(getTask(runtimeID, computer));
    return nullptr;
}

}
