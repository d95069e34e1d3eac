#include "plugin/module/driver_initializer.h"

#include "framework/status/always.h"
#include "plugin/module/cal_blob_updater.h"
#include "plugin/module/eeprom_setup.h"
#include "plugin/module/fpga_file.h"
#include "plugin/module/image_download.h"
#include "plugin/module/lab_board.h"

namespace nZVQLR100 {
namespace {

using tBlock = tFixedSizeControlParameterBlock;

// 0 when the FPGA wants the next image too.
u32 sendImage(const tDriverProxy& device, i32 kind, std::string_view fileName, tBlock* answer, tStatus2& status) {
    downloadImage(device, kind, readFPGAFile(fileName, status), answer, status);
    return answer ? answer->readU32(status) : 0;
}

void sendImages(const tDriverProxy& device, const tDeviceDescriptor& board, tStatus2& status) {
    const auto files = board.getFPGAImages();
    if (files.empty()) return;
    constexpr i32 first = 3, second = 4;
    tBlock answer(4);
    if (sendImage(device, first, files[0], &answer, status) == 0) sendImage(device, second, files[1], nullptr, status);
}

void publishConstants(const tDriverProxy& device, const tDeviceDescriptor& board, tStatus2& status) {
    tQIOEEPROMRuntimeManager storage;
    storage.initialize(device, status);
    if (!isEEPROMInitialized(storage, status)) initializeEEPROM(storage, status);
    storage.open(status);
    runCalBlobUpdater(device.getDeviceGUID(), {}, storage, board, status);
    tStatus2 closing; // the constants are where they belong
    storage.close(closing);
}

void bringUp(const tDriverProxy& device, tStatus2& status) {
    const bool withoutHardware = device.query(nDriverRequest::kIsWithoutHardware, status) != 0;
    if (withoutHardware) device.control(nDriverRequest::kFinishBringUp, nullptr, nullptr, status);
    const auto* board = findDeviceDescriptor(device.query(nDriverRequest::kGetProductID, status), status);
    if (!board) return;
    if (!withoutHardware) {
        sendImages(device, *board, status);
        device.control(nDriverRequest::kFinishBringUp, nullptr, nullptr, status);
        if (device.query(nDriverRequest::kNeedsNoSetup, status) != 0) return;
        if (board->hasEEPROM()) publishConstants(device, *board, status);
        if (board->labBoard == nBoards::tLabBoard::sharedConverter) updateScopeCalibration(device, *board, status);
    }
    if (board->isLabBoard()) connectHarlo2InternalTxf15Route(device.getDeviceGUID(), status);
}

}

void tDriverInitializer::initialize(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] { bringUp(device, status); });
}

}

REGISTER_CLASS(nZVQLR100, tDriverInitializer);
REGISTER_CLASS(nZVQLR100, tDriverFinalizer);
