#pragma once
// Brings the calibration constants of a board's analog outputs to the experts. All channels of a task share one.

#include "framework/devices/configuration_store.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

// What the channel at hand would need without a calibration.
struct tNominalScale {
    double gain = 0.0, offset = 0.0; // codes a volt, codes
    double offsetValue = 0.0;        // volts that the DAC adds
};

class iAOCalibrationDataRetriever : public nZVORB100::tInterface<iAOCalibrationDataRetriever, nZVORB100::tObject> {
  public:
    // Called once, before anything else. The board is not owned.
    virtual void initialize(const IwqsObjectEZPtr& device, const tDeviceDescriptor& board, tStatus2& status) = 0;
    virtual void loadCalibrationData(tStatus2& status) = 0;

    // Appends the constant term and the gain that convert volts to codes. Gain and offset are applied in a second step
    // after them, and are those of the channel that was asked for last.
    virtual void computeCoefficients(std::vector<double>& coefficients, i32 referenceCode, u32 channel,
                                     tStatus2& status) = 0;
    virtual double getGain(tStatus2& status) const = 0;
    virtual double getOffset(tStatus2& status) const = 0;

    tNominalScale nominal; // written before each computeCoefficients
};

}
