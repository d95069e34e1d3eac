#pragma once
// Runs the plan of a class of boards. The calibration of a board names the class that is made for it.

#include "framework/broker/registered.h"
#include "plugin/calibration/board/calibration_library.h"

namespace nZVQLR100 {

class iDCalBoardCalibrator : public nZVORB100::tInterface<iDCalBoardCalibrator, nZVORB100::tObject> {
  public:
    // Library and board must outlive the calibrator. A missing one raises kUnexpectedCalibrationData, and so does
    // calibrating without them.
    virtual void initialize(tDCalSWCalibrationLib* library, const nBoards::tDeviceDescriptor* board,
                            tStatus2& status) = 0;

    // Both stage all constants. Self-calibration uses the stored value of the onboard reference; external calibration
    // first measures that reference against the voltage at the first input.
    virtual void selfCalibrate(tStatus2& status) = 0;
    virtual void adjustExternal(double referenceValue, tStatus2& status) = 0;

    // These are called after a calibration. They return the temperature in degrees Celsius, and the value of the
    // onboard reference that was used, in volts.
    virtual float measureBoardTemperature(tStatus2& status) = 0;
    virtual float getReferenceVoltage() const = 0;
};

// Without a plan it calibrates nothing.
class tDCalBoardCalibrator : public tRegistered<tDCalBoardCalibrator, iDCalBoardCalibrator> {
  public:
    void initialize(tDCalSWCalibrationLib* steps, const nBoards::tDeviceDescriptor* product, tStatus2& status) override;
    void selfCalibrate(tStatus2& status) override { calibrate({}, status); }
    void adjustExternal(double referenceValue, tStatus2& status) override { calibrate(referenceValue, status); }
    float measureBoardTemperature(tStatus2& status) override;
    float getReferenceVoltage() const override { return static_cast<float>(referenceVoltage); }

  private:
    virtual const tCalibrationPlan* _getPlan() const { return nullptr; }

    void calibrate(std::optional<double> externalVolts, tStatus2& status);
    void calibrateRanges(const tCalibrationPlan& plan, const tSignalPath& path, tStatus2& status);
    void calibrateOutputs(const tCalibrationPlan& plan, tSignalPath path, tStatus2& status);

    tDCalSWCalibrationLib* library = nullptr;
    const nBoards::tDeviceDescriptor* board = nullptr;
    double referenceVoltage = 0.0;
};

}
