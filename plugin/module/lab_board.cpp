#include "plugin/module/lab_board.h"

#include "framework/broker/instance.h"
#include "framework/routing/facade.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/lab_board.h"

namespace nZVQLR100 {
namespace {

using nZVMRU220::tMRUFacade;
using nZVMRU220::tTerminal;

constexpr const char16_t* kLabChipTerminal = u"harlo2chip/TXF15_internalHarlo";
constexpr const char16_t* kControllerTerminal = u"harlo2chip/TXF15_internalTarsk";

}

void connectHarlo2InternalTxf15Route(const nZVORB100::tGUID& device, tStatus2& status) {
    tMRUFacade::getSingleton().connect({device, kLabChipTerminal}, {device, kControllerTerminal}, status);
}

void disconnectHarlo2InternalTxf15Route(const nZVORB100::tGUID& device, tStatus2& status) {
    tMRUFacade::getSingleton().disconnect({device, kLabChipTerminal}, {device, kControllerTerminal}, status);
}

void checkHarlo2DeviceState(const tDriverProxy* device, tStatus2& status) {
    if (status.isFatal()) return;
    if (!device) return raise(status, kUndefined);
    if (device->query(nDriverRequest::kGetDeviceState, status) != 0) raise(status, kLabBoardFault);
}

void updateScopeCalibration(const tDriverProxy& device, const tDeviceDescriptor& board, tStatus2& status) {
    const auto storage = createInstanceOf<tQIOEEPROMRuntimeManager>(board.getEEPROMRuntimeManagerClass(), status);
    if (!storage) return;
    storage->initialize(device, status);
    storage->open(status);
    const tFinally close(status, [&](tStatus2& own) { storage->close(own); });
    if (auto* scope = castTo<iScopeCalibrationStorage>(storage.get(), status))
        scope->updateScopeCalibrationData(status);
}

}
