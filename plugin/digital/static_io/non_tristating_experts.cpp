// The experts of ports whose direction is fixed, so that their lines are never released.

#include "plugin/digital/static_io/device_expert.h"

namespace nZVQLX100 {

// Leaves 0 as both the default and the only permitted value of the tristate attribute.
class tNonTristatingDigChannelExpert final
    : public tRegisteredDerived<tNonTristatingDigChannelExpert, nZVCDX100::tDigChannelExpert> {
    void _setTristateDefaultAndRange(tAttribute<u32>& attribute, tStatus2& status) override {
        // The range is static because the attribute is given its address, which has to stay valid
        // after this call.
        static constexpr tRange<u32> never = oneOf(0u);
        attribute.setDefaultValue(0, status);
        attribute.setRange(&never);
    }
};

// Only the channel expert is replaced; the check for input-only lines in compile is inherited.
class tNonTristatingDigDeviceExpert final
    : public tRegisteredDerived<tNonTristatingDigDeviceExpert, tQIODigDeviceExpert> {
    tOwned<nZVCDX100::tDigChannelExpert> _createChannelExpert(tStatus2& status) override {
        return createInstanceOf<nZVCDX100::tDigChannelExpert>(tNonTristatingDigChannelExpert::staticGetClass(), status);
    }
};

}

REGISTER_CLASS(nZVQLX100, tNonTristatingDigChannelExpert);
REGISTER_CLASS(nZVQLX100, tNonTristatingDigDeviceExpert);
