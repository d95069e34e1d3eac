/*
 * Compiles the requested frequency into a timebase selection and a divider, commits these to the
 * generator and then routes its output to the terminal. The attributes live in the shared manager,
 * which must be initialized before this expert is constructed, since the constructor fills in
 * defaults and compile() uses its output route.
 */
#include "plugin/digital/frequency_output/channel_expert.h"

#include "framework/status/catalogue/terminals.h"
#include "plugin/digital/frequency_output/frequency_plan.h"
#include "plugin/support/primitive_names.h"
#include "plugin/support/terminal_names.h"

namespace nZVQLX100 {

// The board must have a timebase record, which is dereferenced without a check.
tTarskFREQOUTChannelExpert::tTarskFREQOUTChannelExpert(nZVMEL200::iTaskFacade& owner, std::u16string_view name,
                                                       const tPhysicalChannelConfiguration& physical,
                                                       iChannelExpert* parentExpert,
                                                       tTarskCtrAttributeManager& attributeManager,
                                                       const tDeviceDescriptor& board, tStatus2& status)
    : manager(attributeManager), timebase(board.timebase->frequency) {
    // Comes first because the later steps add the channel's name to the status.
    initialize(name, owner, parentExpert, status);
    generator.initialize(owner, {tEnvironmentID::kKernel}, std::string(nZVQLR100::kFrequencyOutputSupervisorClass),
                         status);
    generator.settings.identifier.device = physical.device;
    generator.settings.identifier.name = nPrimitives::kFrequencyOutput;
    initFreqOutChannelAttributes(chooseFrequencyTerminal(board), manager.channelAttributes, status);
    _addChannelNameToStatus(status);
}

void tTarskFREQOUTChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    manager.channelAttributes.exportAttributes(writer, status);
    _addChannelNameToStatus(status);
}

void tTarskFREQOUTChannelExpert::compile(tStatus2& status) {
    if (status.isFatal()) return;
    // Works from the requested value, not the actual one, so compiling again does not build on an
    // already adjusted frequency.
    const double requested = manager.frequency.getRequestedValue();
    const auto plan = planFrequency(timebase, requested);
    // Returns before anything is changed: the generator keeps its settings and the attribute its
    // actual value. This report names the channel itself, so the call at the end is not needed.
    if (!plan)
        return raise(status, kFrequencyOutOfReach,
                     manager.frequency.describeRefusal(requested)
                         .ofDevice(generator.settings.identifier.device)
                         .onChannel(channelName));
    // Reading the attribute back now gives the frequency that the plan achieves, which can differ
    // from the request.
    manager.frequency.setActualValue(plan->frequency);
    generator.settings.timebaseSelect = plan->timebaseSelect;
    generator.settings.divisor = plan->divider;
    // The selection and the divider have to be in the settings by now, as the commit is what
    // applies them.
    generator.commit(status);
    manager.outputRoute->routeFromSource(nTerminals::kFrequencyOutput, tSignalModifiers::kNone, status);
    _addChannelNameToStatus(status);
}

}
