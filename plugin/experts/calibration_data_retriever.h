#pragma once
// Brings the calibration constants of an instrument to its experts.

#include "framework/broker/object.h"
#include "framework/status/status.h"

#include <vector>

class IwqsObjectEZPtr;

namespace nBoards {
struct tDeviceDescriptor;
}

namespace nZVMEL200 {
class iChannelExpert;
}

namespace nZVQLX100 {

class iCalibrationDataRetriever : public nZVORB100::tInterface<iCalibrationDataRetriever, nZVORB100::tObject> {
  public:
    // Called once, before anything else. The board is not owned.
    virtual void initialize(const IwqsObjectEZPtr& device, const nBoards::tDeviceDescriptor& board,
                            tStatus2& status) = 0;
    virtual void loadCalibrationData(tStatus2& status) = 0;
    // Offset and gain of the channel.
    virtual std::vector<double> retrieveCoefficients(nZVMEL200::iChannelExpert& channel, tStatus2& status) = 0;
};

// These interfaces are registered for boards that keep constants of their analog trigger or of other circuits. No board
// in the table does.
class iAnalogTriggerCalibrationDataRetriever
    : public nZVORB100::tInterface<iAnalogTriggerCalibrationDataRetriever, nZVORB100::tObject> {};
class iHardwareCalibrationDataRetriever
    : public nZVORB100::tInterface<iHardwareCalibrationDataRetriever, nZVORB100::tObject> {};

}
