#pragma once
// The device expert of a digitizer on the USB carrier: it opens the device. A model adds its EEPROM map and its limits.

#include "framework/runtime/usb4471_driver_client.h"
#include "plugin/digitizer/experts/gavrik_device_expert.h"

namespace nZVHSDE4QLR100 {

class tUSB4471DeviceExpert : public tRegisteredDerived<tUSB4471DeviceExpert, tGavrikDeviceExpert> {
  public:
    // Runs once, even if it fails: kAlreadyInitialized the second time. Raises kNoConfigurationObject without a device.
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) override;

  protected:
    struct tDeviceLimits {
        double maxSampleRate = 0.0; // Hz
        u32 rawSampleBits = 0, resolutionBits = 0;
    };

    virtual tDigitizerDescription describeDigitizer() const { return describeUSB4471(); }
    // These two give kUndefined until a model replaces them.
    virtual std::unique_ptr<nZVHSDR4QLR100::iEepromMap> createEepromMap(tStatus2& status);
    virtual tDeviceLimits initializeDeviceLimits(tStatus2& status);

    u32 productID = 0;

  private:
    void openDevice(const IwqsObjectEZPtr& device, tStatus2& status);
    void openDriverClient(tStatus2& status);
    void openEepromMap(tStatus2& status);
    void createPrimitives(tStatus2& status);
    void setModelDefaults(tStatus2& status);
    std::string describeDevice(tStatus2& status) const;

    const nZVHSDR4QLR100::iUSB4471DriverClient* usbDriverClient = nullptr; // a part of the driver client
};

}
