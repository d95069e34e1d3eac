#pragma once
// How one digitizer's attribute set differs from another's.

#include "plugin/digitizer/graph/capabilities.h"
#include "plugin/digitizer/graph/internal_nodes.h"

#include <functional>
#include <variant>

namespace nZVHSDE4QLR100 {

// A default that takes the place of the one in attribute_table.cpp.
struct tChangedDefault {
    template <class T> tChangedDefault(tAttributeID<T> attribute, std::type_identity_t<T> changed)
        : id(attribute), value(tStored<T>(changed)) {}

    u32 id;
    std::variant<i32, u32, u64, double> value;
};

struct tDigitizerDescription {
    tDigitizerCapabilities capabilities; // without groupSupported
    // Variants below 3 also support every group up to group14.
    std::vector<tSupportGroup> supportedGroups;
    std::vector<u32> unsupportedAttributes;                       // of the device, although their group is supported
    std::vector<tChangedDefault> deviceDefaults, channelDefaults; // a later entry overrides an earlier one
    std::function<void(tDeviceNodes&)> presetInternalNodes;
};

// The digitizer of the USB carrier, which is also the lab board's scope.
tDigitizerDescription describeUSB4471();

}
