#pragma once
// What the driver client of a digitizer answers, and the requests that reach the digitizer's EEPROM through it.

#include "framework/broker/object.h"
#include "framework/platform/version.h"
#include "framework/runtime/driver_proxy.h"

namespace nDriverRequest {

constexpr u32 kReadDigitizerEEPROM = 10002;  // {offset, count}, answered with the bytes
constexpr u32 kWriteDigitizerEEPROM = 10003; // {offset, count, bytes}

}

namespace nZVHSDR4QLR100 {

class iUSB4471DriverClient : public nZVORB100::tInterface<iUSB4471DriverClient, nZVORB100::tObject> {
  public:
    // The driver client owns the proxy. It is null when the client is bound to no device.
    virtual const tDriverProxy* getDriverProxy() const = 0;
    virtual tSSVersion getFirmwareVersion(tStatus2& status) const = 0;
    // What the USB carrier adds to the description of the device.
    virtual std::string getCarrierDescription(tStatus2& status) const = 0;
};

}

DECLARE_IDENTITY(nZVHSDR4QLR100::iUSB4471DriverClient);
