#pragma once
// An object by which a higher-level component of the plug-in serves a device. The driver client makes it by class name
// on first request, and keeps it.

#include "framework/broker/object.h"
#include "framework/runtime/driver_proxy.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLR100 {

// The device that a part serves. All of these objects outlive the parts.
struct tDevice {
    const tDriverProxy& proxy;
    const tDeviceDescriptor& board;
    bool withoutHardware;
};

class iDevicePart : public nZVORB100::tInterface<iDevicePart, nZVORB100::tObject> {
  public:
    virtual void initialize(const tDevice& device, tStatus2& status) = 0;
};

// The calibration manager for devices of other hosts: it has the device's own manager created on that host.
class iRemoteCalibration : public nZVORB100::tInterface<iRemoteCalibration, nZVORB100::tObject> {
  public:
    virtual void setRemoteManagerClass(std::string_view className) = 0;
};

}
