#pragma once
// Reads the constants of a board's own calibration and keeps them as one block in the store of its host, where experts
// find them without a board at hand.

#include "plugin/module/cal_blob_updater.h"

namespace nZVQLR100 {

class tDCalWQSLoader final : public tRegistered<tDCalWQSLoader, iWQSCalBlobUpdater> {
  public:
    void updateCalibrationBlob(const nZVORB100::tGUID& device, std::string_view hostName,
                               tQIOEEPROMRuntimeManager& storage, const tDeviceDescriptor& board,
                               tStatus2& status) override;
};

}
