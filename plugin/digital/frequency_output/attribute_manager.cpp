/*
 * Sets up the attribute maps for timing and channel and connects the routes to them, and replaces
 * the plain refusal of a frequency with one that gives the generator's limits. The order in
 * initialize() matters, because each route context refers to the terminal utilities and to a map
 * that has to be initialized first.
 */
#include "plugin/digital/frequency_output/attribute_manager.h"

#include "plugin/digital/frequency_output/frequency_plan.h"

namespace nZVQLX100 {
namespace {

// The reference clock IDs are listed for every board, though no attribute is added for them where
// the board has no such clock.
constexpr tAttributeList kTimingAttributes({kReferenceClockDestinations, kReferenceClockRate, kReferenceClockSource,
                                            kAcquisitionType, kSamplesPerChannel, kTimingType});
constexpr tAttributeList kChannelAttributes({kChannelType, kCounterOutputType, kOption6438, kOption4470,
                                             kPulseFrequency, kOption665, kPulseFrequencyUnits, kOption4464,
                                             kPulseTerminal});

}

u32 tFrequencyAttribute::setValue(tAttributeState newState, const double& hertz, tStatus2& status) {
    if (status.isFatal()) return 0;
    // A separate status makes the base class's refusal recognizable by its code. The detailed
    // report is raised before the merge, and other errors or warnings pass through the merge
    // unchanged.
    tStatus2 own;
    const u32 result = tAttribute::setValue(newState, hertz, own);
    if (own.getCode() == kValueNotAllowed)
        guarded(status, [&] { raise(status, kValueNotAllowed, describeRefusal(hertz)); });
    status.merge(own);
    return result;
}

// The limits follow from the timebase, so initialize() must have set it.
tReport tFrequencyAttribute::describeRefusal(double hertz) const {
    return _refused(hertz).between(getLowestFrequency(timebase), getHighestFrequency(timebase));
}

void tTarskCtrAttributeManager::initialize(iPrimitiveSettingsManager& task, const nZVORB100::tGUID& device,
                                           const nBoards::tTimebase& timebase, tStatus2& status) {
    if (status.isFatal()) return;
    terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities(task.getHostName());
    tMRURouteSpecifierStrategyParamBlock routeParameters;

    timingAttributes.initialize(&task, kTimingAttributes);
    timingAttributes.addAttributes({&timingType, &acquisitionType, &samples}, status);
    // A rate of exactly 0 marks a board without a reference clock. Both optionals then stay empty
    // and must be tested before use.
    if (timebase.referenceClock != 0.0) {
        const tRouteContext context{&task, *terminals, device, &routeParameters, timingAttributes};
        referenceClock.emplace(context, timebase, status);
        referenceClockExport.emplace().initialize(context, kReferenceClockDestinations, status);
    }

    frequency.timebase = timebase.frequency;
    channelAttributes.initialize(&task, kChannelAttributes);
    channelAttributes.addAttributes(
        {&channelType, &outputType, &text6438, &level4464, &units, &frequency, &number4470, &number665}, status);
    outputRoute.emplace(tRouteContext{&task, *terminals, device, &routeParameters, channelAttributes}, status);
}

}
