#pragma once
// The device expert of the two Lanvex digitizers, 8 bits at 50 MS/s or at 100 MS/s.

#include "plugin/digitizer/experts/usb4471_device_expert.h"

namespace nZVHSDE4QLR100 {

class tLanvexDeviceExpert : public tRegisteredDerived<tLanvexDeviceExpert, tUSB4471DeviceExpert> {
  protected:
    std::unique_ptr<nZVHSDR4QLR100::iEepromMap> createEepromMap(tStatus2& status) override;
    tDeviceLimits initializeDeviceLimits(tStatus2& status) override;
};

}
