#include "plugin/analog_input/channel/bridge.h"

#include <algorithm>

#include "framework/attributes/catalogue/sensors.h"
#include "framework/status/catalogue/channels.h"

namespace nZVQLX100 {
namespace {

constexpr std::u16string_view kGround = u"_aignd_vs_aignd", kExternal = u"_external_channel";

}

void tAIBridgeSubExpert::initialize(tQIOAttributeMap& attributes, tStatus2& status) {
    attributes.addAttributes({&strainGage, &configuration, &shuntCalibration, &shunt, &nominalResistance}, status);
}

i32 tAIBridgeSubExpert::codeOf(tBridgeConfiguration configuration) {
    constexpr tBridgeConfiguration kByCode[]{tBridgeConfiguration{10182}, tBridgeConfiguration{10187},
                                             tBridgeConfiguration::quarter, tBridgeConfiguration::none};
    return static_cast<i32>(std::ranges::find(kByCode, configuration) - kByCode);
}

void tAIBridgeSubExpert::compile(tAttribute<tCaseInsensitiveBasicString>& inputSource,
                                 tAttributeEnum<tCoupling>& coupling, nZVQLR100::tAIScanListEntry& entry,
                                 tStatus2& status) {
    if (status.isFatal()) return;
    entry.secondBridgeWord = shuntCalibration.getActualValue(status);
    entry.firstBridgeWord = codeOf(configuration.getRequestedValue());

    const tCoupling wanted = coupling.getActualValue(status);
    const tCaseInsensitiveBasicString source = inputSource.getActualValue(status);
    if (status.isFatal()) return;
    if (coupling.isDefault() && inputSource.isDefault()) {
        inputSource.setActualValue(kExternal);
        coupling.setActualValue(tCoupling::dc);
    } else if (inputSource.isDefault()) {
        inputSource.setActualValue(wanted == tCoupling::ground ? kGround : kExternal);
    } else if (coupling.isDefault()) {
        if (source != kGround && source != kExternal)
            return raise(status, kOutOfRange, about(inputSource.getID()).value(source));
        coupling.setActualValue(source == kGround ? tCoupling::ground : tCoupling::dc);
    } else if ((wanted == tCoupling::ground && source != kGround) || (wanted == tCoupling::dc && source != kExternal)) {
        return raise(status, kCouplingConflictsWithSource,
                     conflict(coupling.getID(), wanted).with(inputSource.getID(), source));
    }
    entry.thirdBridgeWord = coupling.getActualValue(status) == tCoupling::ground;
}

}
