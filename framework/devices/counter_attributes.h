#pragma once
// The device attributes of a board's counters, which the library that drives them answers.

#include "framework/devices/device_attributes.h"

namespace nZVQTCR100 {

class tAttributeReflector final : public tRegistered<tAttributeReflector, nZVDCL100::iDeviceAttributes> {
  public:
    void initialize(u32 productID, tStatus2& status);
    void getAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                      tStatus2& status) override;

  private:
    u32 product = 0; // 0: not initialised
};

}
