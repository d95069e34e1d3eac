#include "plugin/module/driver_parameters.h"

#include "framework/platform/settings_store.h"
#include "plugin/support/text_conversion.h"

namespace nZVMRTB100 {

std::optional<u32> tRegistryDriverParametersDataProvider::getParameter(std::string_view moduleName,
                                                                       std::u16string_view name,
                                                                       tStatus2& status) const {
    if (status.isFatal()) return {};
    if (moduleName.empty() || moduleName.find_first_of("\\/") != moduleName.npos) {
        raise(status, kOutOfRange);
        return {};
    }
    if (moduleName.back() == 'k' || moduleName.back() == 'u') moduleName.remove_suffix(1);
    return findNumberSetting(uR"(SYSTEM\CurrentControlSet\Services\)" + widenBytes(moduleName) + uR"(k\Parameters)",
                             name, status);
}

}
