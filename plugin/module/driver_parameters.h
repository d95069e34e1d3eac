#pragma once
// Numbers that the settings of the machine hold for a driver's modules.

#include "framework/status/status.h"

#include <optional>
#include <string_view>

namespace nZVMRTB100 {

class iGlobalDriverParametersDataProvider {
  public:
    virtual ~iGlobalDriverParametersDataProvider() = default;
    // A missing parameter is no error, and returns nothing.
    virtual std::optional<u32> getParameter(std::string_view moduleName, std::u16string_view name,
                                            tStatus2& status) const = 0;
};

// The modules of one driver share their parameters: "zvqlru" and "zvqlrk" are its user and its kernel side. Raises
// kOutOfRange for a name that is empty or would lead to another key, kUndefined when the parameter is no number.
class tRegistryDriverParametersDataProvider final : public iGlobalDriverParametersDataProvider {
  public:
    std::optional<u32> getParameter(std::string_view moduleName, std::u16string_view name,
                                    tStatus2& status) const override;
};

}
