#include "simulation/digital/supervisors.h"

#include "plugin/boards/tables/digital.h"
#include "simulation/digital/change_detection_supervisor.h"
#include "simulation/digital/transfer_supervisors.h"
#include "simulation/supervisors/runtime_state.h"
#include "simulation/supervisors/supervisor_class.h"

namespace nSimulation {
namespace {

using namespace nBoards;
using namespace nZVCDR100;
using namespace nZVQLR100;

// The supervisors of a runtime share one task.
template <class Supervisor> std::unique_ptr<nZVMRL100::iKernelSupervisor> inTask(tComputer& computer, u32 runtimeID) {
    return std::make_unique<Supervisor>(getRuntimeState<tDigitalTask>(runtimeID, computer));
}

// clang-format off
constexpr tSupervisorClass kClasses[]{
    {kClockedPort,                     inTask<tPortSupervisor>},
    {kTerminalPort,                    inTask<tPortSupervisor>},
    {kDSubPort,                        inTask<tPortSupervisor>},
    {kSmallUSBPort,                    inTask<tPortSupervisor>},
    {kPlainPort,                       inTask<tPortSupervisor>},
    {kImmedDigReaderSupName,           inTask<tPortAccessSupervisor<false>>},
    {kImmedDigWriterSupName,           inTask<tPortAccessSupervisor<true>>},
    {kDigCombiningReaderSupName,       inTask<tSplittingCombiningSupervisor<false>>},
    {kDigSplittingWriterSupName,       inTask<tSplittingCombiningSupervisor<true>>},
    {kDigInputStreamSupName,           inTask<tPortInputStreamSupervisor>},
    {kDigOutputStreamSupName,          inTask<tPortOutputStreamSupervisor>},
    {kChangeDetectionSupervisorClass,  inTask<tChangeDetectionSupervisor>},
    {kClockedInput.fifo,               inTask<tDigitalFIFOSupervisor<false>>},
    {kClockedInput.dmaTransfer,        inTask<tTransferSupervisor<tCDI_DMATransferFields, false>>},
    {kClockedUSBInput.dmaTransfer,     inTask<tTransferSupervisor<tCDI_DMATransferFields, false>>},
    {kClockedInput.interruptTransfer,  inTask<tTransferSupervisor<tCDIInterruptTransferFields, false>>},
    {kClockedInput.immediateTransfer,  inTask<tTransferSupervisor<tCDIImmediateTransferFields, false>>},
    {kClockedOutput.fifo,              inTask<tDigitalFIFOSupervisor<true>>},
    {kClockedOutput.dmaTransfer,       inTask<tTransferSupervisor<tCDO_DMATransferFields, true>>},
    {kClockedUSBOutput.dmaTransfer,    inTask<tTransferSupervisor<tCDO_DMATransferFields, true>>},
    {kClockedOutput.interruptTransfer, inTask<tTransferSupervisor<tCDOInterruptTransferFields, true>>},
    {kClockedOutput.immediateTransfer, inTask<tTransferSupervisor<tCDOImmediateTransferFields, true>>},
};
// clang-format on

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createDigitalSupervisor(std::string_view className, u32 runtimeID,
                                                                      tComputer& computer) {
    return createFromTable(kClasses, className, runtimeID, computer);
}

}
