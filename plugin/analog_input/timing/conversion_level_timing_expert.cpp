/*
 * Ties the attributes, the signals and the timing controller of an analog input to the life of its
 * task. initializeForDevice has to succeed first: it fills the attribute list, prepares the
 * controller and only then hands over `signals`. The methods that use `signals` test the pointer,
 * so before that they give an empty answer or add nothing. Commit, uncommit and start collect
 * control operations from the signals, and commit and uncommit also from the base class, while
 * updateTimingSettings changes the controller's settings and commits them itself.
 */
#include "plugin/analog_input/timing/conversion_level_timing_expert.h"

#include "framework/attributes/catalogue/triggers.h"
#include "framework/platform/process.h"
#include "plugin/analog_input/attribute_lists.h"
#include "plugin/boards/attributes/initializers.h"
#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tAITimingExpert);
REGISTER_CLASS(nZVQLX100, tAIConversionLevelTimingExpert);

namespace nZVQLX100 {

void tAIConversionLevelTimingExpert::initializeForDevice(nZVMEL200::iTaskFacade& task,
                                                         const IwqsObjectEZPtr& configuration,
                                                         iTerminalUtilities& terminals, const nZVORB100::tGUID& device,
                                                         const tDeviceDescriptor& descriptor, tStatus2& status) {
    initialize(&task, configuration, terminals, device, &descriptor, kAITimingAttributes, nTerminals::kAISampleClock,
               status);
    // Raised only when nothing fatal came before, so an error of the base initialization is not
    // mixed with this one.
    if (status.isNotFatal() && !descriptor.analogInput) raise(status, kUndefined);
    if (status.isFatal()) return;

    attributes.addAttributes(
        {&acquisition,   &samples,           &timingType,      &highestSampleRate,  &convertClockPolarity,
         &convertRate,   &convertDivisor,    &convertTimebase, &highestConvertRate, &convertDelayUnits,
         &convertDelay,  &sampleClockExport, &pulseSelector,   &pulseKind,          &controllerTime,
         &transferBlock, &waitCount,         &waitOption,      &waitMode,           &unused},
        status);
    // Held locally until every later step has passed, so that `signals` is either null or fully
    // set up. After a failure the list of attributes is emptied below, before the local pointer
    // destroys the signals at the end of the function.
    auto created = std::make_unique<tScanSignals>(tRouteContext{&task, terminals, device, &parameterBlock, attributes},
                                                  descriptor, status);
    controller.initialize(task, {tEnvironmentID::kKernel},
                          std::string(descriptor.getInputSupervisors().timingController), status);
    controller.settings.identifier = {device, std::string(nPrimitives::kAITimingController), 0};
    // The lookup runs before the status is tested, so the defaults are set only if both the lookup
    // and all steps above went well.
    if (const auto setDefaults = getAITimingInitializer(descriptor, status); status.isNotFatal())
        setDefaults(attributes, status);
    if (status.isNotFatal())
        signals = std::move(created);
    else
        attributes.initialize(&task, {}); // most of them go with the signals
}

nZVMEL200::iAttribute* tAIConversionLevelTimingExpert::getAttribute(u32 id, tStatus2& status) {
    const bool isPulseKind = id == pulseKind.getID(),
               isOfWait = id == waitCount.getID() || id == waitOption.getID() || id == waitMode.getID();
    // The attribute stays in the list and is hidden here alone: the caller gets null, and the
    // status is left as it was. While `board` is null nothing is hidden.
    if (board && isPulseKind && board->smallUSB != nBoards::tSmallUSB::no) return nullptr;
    if (board && isOfWait && !board->isPlugIn()) return nullptr;
    return tAITimingExpert::getAttribute(id, status);
}

void tAIConversionLevelTimingExpert::getSupportedSyncStrategies(iItemAdder<std::string>& names, tStatus2& status) {
    guarded(status, [&] {
        if (board && board->isLabBoard()) names.add("nZVMAS100::tHarlo2SyncStrategy", status);
    });
}

bool tAIConversionLevelTimingExpert::hasSampleClockWithoutStartTrigger(tStatus2& status) {
    // The status is touched only as far as needed: without signals no attribute is read, and the
    // trigger is asked only under a sample clock. On-demand timing therefore gives false even when
    // there is no start trigger.
    return signals && timingType.getActualValue(status) == tSampleTimingType::sampleClock &&
           signals->startTrigger.getTriggerType().getType(status) == tTriggerType::none;
}

std::array<tChannelNameAttribute*, 3> tAIConversionLevelTimingExpert::getAnalogTriggerParts(tStatus2& status) {
    // An empty initializer makes all three pointers null.
    if (!signals) return {};
    return {signals->startTrigger._attributeForTriggerType(status),
            signals->referenceTrigger._attributeForTriggerType(status),
            signals->pauseTrigger._attributeForTriggerType(status)};
}

void tAIConversionLevelTimingExpert::updateTimingSettings(bool readsInProcess, bool withoutPulse, tStatus2& status) {
    if (status.isFatal()) return;
    auto& settings = controller.settings;
    // Written on every call, so a process ID from an earlier call is cleared by 0. The pulse is
    // different: `withoutPulse` removes it from the stored settings, and a later call with false
    // does not bring it back.
    settings.configuration.processID = readsInProcess ? getCurrentProcessId() : 0;
    if (withoutPulse) {
        settings.pulseSelector = kNoPulse;
        settings.configuration.pulseCode = 0;
    }
    controller.commit(1, status);
}

void tAIConversionLevelTimingExpert::addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    // The signals come before the base class here and after it in the uncommit, so what was added
    // last for the commit comes first when it is undone.
    if (signals) signals->addCommitControlOperations(operations, status);
    tAITimingExpert::addCommitControlOperations(operations, status);
}

void tAIConversionLevelTimingExpert::addUncommitControlOperations(tControlOperationAdder& operations,
                                                                  tStatus2& status) {
    tAITimingExpert::addUncommitControlOperations(operations, status);
    if (signals) signals->addUncommitControlOperations(operations, status);
}

void tAIConversionLevelTimingExpert::addStartControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    // Of the signals, only the comparator takes part in the start, and the base class is not
    // called.
    if (signals) signals->comparator.addStartControlOperations(operations, status);
}

}
