#pragma once
// The steps of a board's calibration. They set the PWM, average what the analog input reads, check the constants that
// follow against the board's limits, and stage those that are accepted.

#include "framework/devices/eeprom_layout.h"
#include "plugin/calibration/board/fits.h"
#include "plugin/calibration/board/plans.h"

namespace nBoards {
struct tDeviceDescriptor;
struct tOutputRangeLimits;
}

namespace nZVQLR100 {

class tQIOEEPROMRuntimeManager;
class tAIRuntimeManager;
class iAORuntimeManager;
class tCalPWMRuntimeManager;

// A signal path of the analog input, with or without the filter, and its measured linearity.
struct tSignalPath {
    bool isFiltered = false;
    tLinearityTable table{};
    tCubic polynomial{};

    u32 getSet() const { return isFiltered ? 2 : 1; } // under which its polynomial is stored
};

// A constant outside its limits gives kInputConstantOutOfLimits for the input and kOutputConstantOutOfLimits for an
// output, with the range in the report. Clipped and implausible readings, and ranges that have no constants, give
// kUnexpectedCalibrationData.
class tDCalSWCalibrationLib {
  public:
    // These objects must outlive the library. A board without outputs has no manager for them.
    struct tHardware {
        tQIOEEPROMRuntimeManager& storage;
        tAIRuntimeManager& input;
        iAORuntimeManager* outputs;
        tCalPWMRuntimeManager& pwm;
        const nBoards::tDeviceDescriptor& board;
    };

    explicit tDCalSWCalibrationLib(const tHardware& parts) : hardware(parts) {}

    void calibrateLinearity(tSignalPath& path, const tSIRange& range, tStatus2& status);
    // The voltage of the onboard reference: as it is stored in the selected area, and as it is measured against the
    // voltage at the first input.
    double readReferenceVoltage(tStatus2& status);
    double measureReferenceVoltage(double externalVolts, const tSignalPath& path, const tSIRange& range,
                                   tStatus2& status);
    void calibrateReferenceRange(double referenceVolts, const tSignalPath& path, const tSIRange& range,
                                 tStatus2& status);
    // Returns the slope in volts per full duty cycle. The step's range has to be calibrated; the reading in the
    // previous one is not used.
    double measurePWMStepSlope(const tPlanStep& step, const tSignalPath& path, const tSIRange& previous,
                               tStatus2& status);
    void calibrateRangeFromPWMStep(double slope, const tPlanStep& step, const tSignalPath& path, tStatus2& status);
    // Rescales the path's polynomial to the codes of the path on which the step's range and the slope were measured.
    void rescaleLinearity(tSignalPath& path, double slope, const tPlanStep& step, tStatus2& status);
    void switchPWMOff(tStatus2& status);

    // The input range of the same size has to be calibrated.
    void calibrateAOChannel(u32 channel, const nBoards::tOutputRangeLimits& range, i32 firstCode, i32 lastCode,
                            const tSignalPath& path, tStatus2& status);
    // Measures in degrees Celsius, with the constants that this library has found.
    float measureBoardTemperature(tStatus2& status);

    u32 sampleDivisor = 0; // of all acquisitions

  private:
    struct tStepReading {
        double codes, ratio; // by how much each has changed
    };

    tPWMSetting setPWMDuty(double dutyPercent, double hertz, bool waitsFixedTime, tStatus2& status);
    // For the readings that are not used.
    tRawSamples acquireUnchecked(u32 positive, u32 negative, const tSIRange& range, u32 samples, bool isFiltered,
                                 tStatus2& status);
    tRawSamples acquire(u32 positive, u32 negative, const tSIRange& range, u32 samples, bool isFiltered,
                        tStatus2& status);
    double measure(u32 positive, u32 negative, const tSIRange& range, u32 samples, const tSignalPath& path,
                   tStatus2& status);
    tStepReading measureStep(const tPlanStep& step, const tSignalPath& path, const tSIRange* previous,
                             tStatus2& status);
    double measureZero(const tSIRange& range, u32 samples, const tSignalPath& path, tStatus2& status);
    tGainOffset& getConstants(const tSIRange& range, tStatus2& status);
    void storeRangeGainOffset(double gain, double zeroCodes, const tSIRange& range, tStatus2& status);
    void storePolynomial(const tSignalPath& path, const tSIRange& range, tStatus2& status);
    void storeGainOffset(const tGainOffset& line, u32 kind, u32 channel, const tSIRange& range, tStatus2& status);

    const tHardware hardware;
    std::array<tGainOffset, std::size(kCalibratedRanges)> constants{}; // from codes to volts
    std::optional<double> pwmRatio;                                    // the last one that was set
};

// The board's sensor gives 0.5 V at 0 degrees and 10 mV for each more. The input reads its voltage negated.
constexpr double toDegreesCelsius(double sensorVolts) { return (sensorVolts - 0.5) * 100.0; }

}
