#pragma once
// Who calibrates a device, and where its manager is obtained.

#include "framework/runtime/driver_proxy.h"

#include "framework/broker/object.h"

namespace nZVCAL110 {

class iCalibrationManager : public nZVORB100::tInterface<iCalibrationManager, nZVORB100::tObject> {
  public:
    // Binds the manager to its device, before anything else.
    virtual void initialize(const tDriverProxy& device, tStatus2& status) = 0;
};

}

namespace nZVCAL100 {

class iCalibrationManagerBroker : public nZVORB100::tInterface<iCalibrationManagerBroker, nZVORB100::tObject> {
  public:
    // Null for a device that cannot be calibrated. The broker keeps the manager until it is released; of several the
    // newest goes first.
    virtual nZVCAL110::iCalibrationManager* createCalibrationManager(tStatus2& status) = 0;
    // Runs whatever the status holds.
    virtual void releaseCalibrationManager(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationManager);
DECLARE_IDENTITY(nZVCAL100::iCalibrationManagerBroker);
