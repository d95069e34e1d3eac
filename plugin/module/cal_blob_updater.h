#pragma once
// Copies the constants of a board's own calibration to where experts look for them: the store of its host.

#include "plugin/hardware/eeprom/runtime_manager.h"

namespace nZVQLR100 {

class iWQSCalBlobUpdater : public nZVORB100::tInterface<iWQSCalBlobUpdater, nZVORB100::tObject> {
  public:
    // The storage has to be open; the area of the board's own calibration stays chosen.
    virtual void updateCalibrationBlob(const nZVORB100::tGUID& device, std::string_view hostName,
                                       tQIOEEPROMRuntimeManager& storage, const tDeviceDescriptor& board,
                                       tStatus2& status) = 0;
};

// The board has to be one with a calibration.
void runCalBlobUpdater(const nZVORB100::tGUID& device, std::string_view hostName, tQIOEEPROMRuntimeManager& storage,
                       const tDeviceDescriptor& board, tStatus2& status);

}
