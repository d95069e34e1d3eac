/*
 * Builds the runtimes of one board, the library that measures with them and the calibrator that
 * the board's data names, and later gives the runtimes back. The library is made from the members
 * declared before it, so their order in the class matters.
 */
#include "plugin/calibration/board/calibration_helpers.h"

#include "framework/status/always.h"

namespace nZVQLR100 {

tCalibrationHelpers::tCalibrationHelpers(const tDriverProxy& device, const tDeviceDescriptor& board,
                                         tQIOEEPROMRuntimeManager& storage, tStatus2& status)
    : input(device, board, status), outputs(createAORuntimeManager(device, board, status)), pwm(device),
      library({storage, input, outputs.get(), pwm, board}) {
    pwm.createRuntime(status);
    calibrator = createInstanceOf<iDCalBoardCalibrator>(board.calibration->boardCalibratorClass, status);
    // The calibrator keeps both pointers, so the library must stay at this address while the
    // calibrator is in use.
    if (calibrator) calibrator->initialize(&library, &board, status);
}

std::unique_ptr<tCalibrationHelpers> tCalibrationHelpers::create(const tDriverProxy& device,
                                                                 const tDeviceDescriptor& board,
                                                                 tQIOEEPROMRuntimeManager& storage, tStatus2& status) {
    return guarded(status, [&] {
        std::unique_ptr<tCalibrationHelpers> made(new tCalibrationHelpers(device, board, storage, status));
        return status.isFatal() ? nullptr : std::move(made);
    });
}

void tCalibrationHelpers::release(tStatus2& status) {
    // Each call gets a status of its own, so that one failure doesn't leave the other runtimes
    // held.
    always(status, [&](tStatus2& own) { pwm.destroyRuntime(own); });
    always(status, [&](tStatus2& own) { input.stopAndReleaseRuntime(own); });
    if (outputs) always(status, [&](tStatus2& own) { outputs->release(own); });
}

}
