#pragma once
// What the lab board needs beyond the others: its two chips talk to each other over a route, and its oscilloscope has
// constants of its own.

#include "framework/runtime/driver_proxy.h"
#include "plugin/hardware/eeprom/runtime_manager.h"

namespace nZVQLR100 {

void connectHarlo2InternalTxf15Route(const nZVORB100::tGUID& device, tStatus2& status);
void disconnectHarlo2InternalTxf15Route(const nZVORB100::tGUID& device, tStatus2& status);

// Raises kLabBoardFault when the board reports a fault, kUndefined without a proxy.
void checkHarlo2DeviceState(const tDriverProxy* device, tStatus2& status);

// The lab board's own EEPROM manager.
class iScopeCalibrationStorage : public nZVORB100::tInterface<iScopeCalibrationStorage, nZVORB100::tObject> {
  public:
    // Derives the constants of the oscilloscope anew where that is due.
    virtual void updateScopeCalibrationData(tStatus2& status) = 0;
};

void updateScopeCalibration(const tDriverProxy& device, const tDeviceDescriptor& board, tStatus2& status);

}
