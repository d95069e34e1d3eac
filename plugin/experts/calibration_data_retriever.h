#pragma once
// Brings a device's calibration constants to the experts.

#include "framework/broker/object.h"

namespace nZVQLX100 {

class iCalibrationDataRetriever : public nZVORB100::tInterface<iCalibrationDataRetriever, nZVORB100::tObject> {};

}
