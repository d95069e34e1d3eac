#pragma once
// All that one calibration of a board works with. It holds runtimes on the board from its creation until it is
// released.

#include "plugin/calibration/board/board_calibrator.h"
#include "plugin/calibration/runtime/ai_runtime_manager.h"
#include "plugin/calibration/runtime/ao_runtime_manager.h"
#include "plugin/calibration/runtime/pwm_runtime_manager.h"

namespace nZVQLR100 {

class tCalibrationHelpers {
  public:
    // Null on an error. The storage outlives the helpers.
    static std::unique_ptr<tCalibrationHelpers> create(const tDriverProxy& device, const tDeviceDescriptor& board,
                                                       tQIOEEPROMRuntimeManager& storage, tStatus2& status);
    // Switches the PWM off and gives everything back, whatever the status holds. So does the destructor, without a
    // report.
    void release(tStatus2& status);

    iDCalBoardCalibrator& getCalibrator() { return *calibrator; }

  private:
    tCalibrationHelpers(const tDriverProxy& device, const tDeviceDescriptor& board, tQIOEEPROMRuntimeManager& storage,
                        tStatus2& status);

    tAIRuntimeManager input;
    const std::unique_ptr<iAORuntimeManager> outputs;
    tCalPWMRuntimeManager pwm;
    tDCalSWCalibrationLib library;
    tOwned<iDCalBoardCalibrator> calibrator;
};

}
