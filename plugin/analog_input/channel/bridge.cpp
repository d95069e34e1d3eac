/*
 * Writes the bridge settings of a channel into its scan list entry and brings coupling and input
 * source into line with each other. Whichever of the two is still at its default is derived from
 * the other, and only a pair that the user has set completely can conflict. The results are actual
 * values, so the caller has to put the requested ones back before it compiles again.
 */
#include "plugin/analog_input/channel/bridge.h"

#include <algorithm>

#include "framework/attributes/catalogue/sensors.h"
#include "framework/status/catalogue/channels.h"
#include "plugin/support/terminal_names.h"

namespace nZVQLX100 {

using nTerminals::kExternalChannel, nTerminals::kGroundAgainstGround;

void tAIBridgeSubExpert::initialize(tQIOAttributeMap& attributes, tStatus2& status) {
    attributes.addAttributes({&strainGage, &configuration, &shuntCalibration, &shunt, &nominalResistance}, status);
}

i32 tAIBridgeSubExpert::codeOf(tBridgeConfiguration configuration) {
    constexpr tBridgeConfiguration kByCode[]{tBridgeConfiguration{10182}, tBridgeConfiguration{10187},
                                             tBridgeConfiguration::quarter, tBridgeConfiguration::none};
    // The position in the table is the code: quarter gives 2 and none gives 3. For an unknown
    // configuration the search ends behind the last of the four entries, which gives 4.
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
        inputSource.setActualValue(kExternalChannel);
        coupling.setActualValue(tCoupling::dc);
    } else if (inputSource.isDefault()) {
        // Only ground coupling selects the internal ground; every other coupling leads to the
        // external channel.
        inputSource.setActualValue(wanted == tCoupling::ground ? kGroundAgainstGround : kExternalChannel);
    } else if (coupling.isDefault()) {
        // Only these two sources have a matching coupling, so another one cannot be translated and
        // is refused.
        if (source != kGroundAgainstGround && source != kExternalChannel)
            return raise(status, kOutOfRange, about(inputSource.getID()).value(source));
        coupling.setActualValue(source == kGroundAgainstGround ? tCoupling::ground : tCoupling::dc);
    } else if ((wanted == tCoupling::ground && source != kGroundAgainstGround) ||
               (wanted == tCoupling::dc && source != kExternalChannel)) {
        // Only ground and DC coupling are tied to a source; a user's other couplings pass with
        // whichever source is set.
        return raise(status, kCouplingConflictsWithSource,
                     conflict(coupling.getID(), wanted).with(inputSource.getID(), source));
    }
    // Read after the cases above, so that a coupling derived from the source counts too; the word
    // is 1 for ground and 0 otherwise.
    entry.thirdBridgeWord = coupling.getActualValue(status) == tCoupling::ground;
}

}
