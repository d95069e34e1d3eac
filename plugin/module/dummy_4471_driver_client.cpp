// The driver client of the lab board's oscilloscope, a digitizer without a USB carrier: it hands out the lab board's
// own driver proxy.

#include "framework/broker/registered.h"
#include "framework/runtime/usb4471_driver_client.h"
#include "plugin/module/device_part.h"

namespace nZVQLR100 {

class tDummy4471DriverClient final
    : public tRegistered<tDummy4471DriverClient, iDevicePart, nZVHSDR4QLR100::iUSB4471DriverClient> {
  public:
    void initialize(const tDevice& device, tStatus2&) override { proxy = &device.proxy; }

    const tDriverProxy* getDriverProxy() const override { return proxy; }
    tSSVersion getFirmwareVersion(tStatus2&) const override { return {}; }
    std::string getCarrierDescription(tStatus2&) const override { return {}; }

  private:
    const tDriverProxy* proxy = nullptr;
};

}

REGISTER_CLASS(nZVHSDR4QLR100, iUSB4471DriverClient);
REGISTER_CLASS(nZVQLR100, tDummy4471DriverClient);
