#pragma once
// The device expert of the lab board's oscilloscope.

#include "plugin/digitizer/experts/lanvex_device_expert.h"

namespace nZVQLX100 {

class tHarlo2LanvexDeviceExpert final
    : public tRegisteredDerived<tHarlo2LanvexDeviceExpert, nZVHSDE4QLR100::tLanvexDeviceExpert> {};

}
