/*
 * Turns the coupling that is set for a channel into the code that the scan list takes. initialize
 * has to run first, since it stores the conditioning that compile looks at.
 */
#include "plugin/analog_input/channel/coupling.h"

#include "framework/attributes/catalogue/sensors.h"
#include "framework/status/catalogue/channels.h"
#include "plugin/settings/fields/ai_scan.h"

namespace nZVQLX100 {

using nZVQLR100::tAICouplingCode;

void tAICouplingSubExpert::initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status) {
    conditioning = &device.board.analogInput->conditioning;
    attributes.addAttribute(coupling, status);
}

i32 tAICouplingSubExpert::compile(const tSIValueOfKind& excitation, tStatus2& status) {
    const tCoupling wanted = coupling.getActualValue(status);
    if (status.isFatal()) return tAICouplingCode::kDC;
    switch (wanted) {
    case tCoupling::ac: return tAICouplingCode::kAC;
    case tCoupling::dc:
        // All three conditions have to hold, so an internal voltage or an external source still
        // goes with DC. DC is also returned after an error, so the code means something only when
        // the status is good.
        if (conditioning->frontEnd == nBoards::tFrontEnd::currentExcited &&
            excitation.kind == nBoards::nExcitation::internal && excitation.value.unit == kAmperes)
            raise(status, kACCouplingNeeded,
                  tReport()
                      .listed(kExcitationSource, tExcitationSource::internal)
                      .listed(kExcitationValue, siValueToDouble(excitation.value))
                      .listed(coupling.getID(), wanted));
        return tAICouplingCode::kDC;
    default: raise(status, kUndefined, about(coupling.getID()).value(wanted)); return tAICouplingCode::kDC;
    }
}

}
