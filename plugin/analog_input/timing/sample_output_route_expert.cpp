/*
 * Exports the sample clock over two routes that are set up and committed together: the member
 * `pulse` brings the chosen signal to the sample-pulse terminal, and the inherited route leads on
 * to the user's terminal. initialize has to come first, since it gives both routes their context.
 */
#include "plugin/analog_input/timing/sample_output_route_expert.h"

#include "plugin/support/terminal_names.h"

REGISTER_CLASS(nZVQLX100, tSampleOutputRouteExpert);

namespace nZVQLX100 {

void tSampleOutputRouteExpert::initialize(const tRouteContext& context, u32 destinationsID, tStatus2& status) {
    tOutputRouteExpert::initialize(context, destinationsID, status);
    pulse._initialize(context, status);
}

void tSampleOutputRouteExpert::setDestinationTerminal(std::u16string_view signal, u32 signalModifiers,
                                                      std::u16string_view operationTerminal, tStatus2& status) {
    // The chosen signal goes to `pulse` alone; the inherited route is given the sample clock's
    // name whatever was chosen. Both get the same modifiers.
    pulse.routeToDestination(signal, nTerminals::kAISamplePulse, signalModifiers, status);
    tOutputRouteExpert::setDestinationTerminal(nTerminals::kAISampleClock, signalModifiers, operationTerminal, status);
}

void tSampleOutputRouteExpert::addCommitControlOperation(tControlOperationAdder& operations, tStatus2& status) {
    pulse.addCommitControlOperation(operations, status);
    tOutputRouteExpert::addCommitControlOperation(operations, status);
}

void tSampleOutputRouteExpert::addUncommitControlOperation(tControlOperationAdder& operations, tStatus2& status) {
    pulse.addUncommitControlOperation(operations, status);
    tOutputRouteExpert::addUncommitControlOperation(operations, status);
}

}
