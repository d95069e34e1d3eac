#include "plugin/module/cal_blob_updater.h"

#include "framework/broker/instance.h"

namespace nZVQLR100 {

void runCalBlobUpdater(const nZVORB100::tGUID& device, std::string_view hostName, tQIOEEPROMRuntimeManager& storage,
                       const tDeviceDescriptor& board, tStatus2& status) {
    if (const auto updater = createInstanceOf<iWQSCalBlobUpdater>(nBoards::kBlobUpdaterClass, status))
        updater->updateCalibrationBlob(device, hostName, storage, board, status);
}

}

REGISTER_CLASS(nZVQLR100, iWQSCalBlobUpdater);
