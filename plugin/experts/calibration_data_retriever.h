#pragma once
// Brings the calibration constants of an instrument to its experts.

#include "framework/broker/object.h"
#include "framework/status/status.h"

#include <vector>

namespace nZVMEL200 {
class iChannelExpert;
}

namespace nZVQLX100 {

class iCalibrationDataRetriever : public nZVORB100::tInterface<iCalibrationDataRetriever, nZVORB100::tObject> {
  public:
    // Offset and gain of the channel.
    virtual std::vector<double> retrieveCoefficients(nZVMEL200::iChannelExpert& channel, tStatus2& status) = 0;
};

}
