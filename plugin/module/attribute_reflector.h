#pragma once
// Answers what users ask about a device, from the board's data; what is asked about counters goes to their library.

#include "framework/devices/counter_attributes.h"
#include "plugin/module/reflector/digital.h"

#include <optional>

namespace nZVQLR100 {

class tAttributeReflector final : public tRegistered<tAttributeReflector, nZVDCL100::iDeviceAttributes> {
  public:
    // This is called before the first question.
    void initialize(std::string_view hostName, const nZVORB100::tGUID& device, const tDeviceDescriptor& descriptor,
                    tStatus2& status);
    void getAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                      tStatus2& status) override;

  private:
    tAnswer _answer(u32 attributeID, std::u16string_view qualifier, tStatus2& status);

    const tDeviceDescriptor* board = nullptr;
    std::optional<tDigitalReflector> digital;
    nZVQTCR100::tAttributeReflector counters;
};

}
