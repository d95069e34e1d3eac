#pragma once
// The ports of a device, tied to its row in the table of boards.

#include "framework/digital/device_capabilities.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

class tQIODigDeviceCapabilities
    : public nZVORB100::tDerived<tQIODigDeviceCapabilities, nZVCDX100::tDigDeviceCapabilities> {
  public:
    // Raises kUnknownProduct for a product that is not in the table.
    void initialize(std::string_view hostName, const IwqsObjectEZPtr& device, tStatus2& status) override;

    // Both give kNullPointer until the initialization has succeeded.
    const tDeviceDescriptor* getDeviceRecord(tStatus2& status) const;
    std::string getSubdeviceSupervisorName(u32 port, tStatus2& status) const;

  protected:
    virtual const tDeviceDescriptor* _findDeviceRecord(u32 productID, tStatus2& status) const {
        return findDeviceDescriptor(productID, status);
    }

  private:
    const tDeviceDescriptor* record = nullptr;
};

}
