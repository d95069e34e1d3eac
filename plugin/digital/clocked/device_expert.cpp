#include "plugin/digital/clocked/device_expert.h"

#include "framework/runtime/control_block.h"
#include "framework/status/catalogue/digital.h"
#include "framework/status/catalogue/task_state.h"
#include "plugin/boards/attributes/initializers.h"
#include "plugin/digital/clocked/channel_expert.h"
#include "plugin/digital/clocked/channel_group.h"
#include "plugin/digital/clocked/device_capabilities.h"
#include "plugin/digital/clocked/immediate_settings_builder.h"
#include "plugin/settings/fields/digital_lines.h"

REGISTER_CLASS(nZVQLX100, tCDIODeviceExpert);

namespace nZVQLX100 {
namespace {

using namespace nZVCDX100;

constexpr tAttributeList kDeviceAttributes({kInputBufferSize, kInputFIFOSize, kOutputBufferSize, kOutputFIFOSize,
                                            kOverwriteMode, kReadSleepTime, kReadWaitMode, kOption10729, kOption10728,
                                            kOption10884, kRegenerationMode, kWriteSleepTime, kWriteWaitMode});
constexpr tAttributeList kTimingAttributes({kChangeDetectionFallingLines, kChangeDetectionRisingLines,
                                            kChangeDetectionDestinations, kSampleClockDestinations, kInputTransferBlock,
                                            kOutputTransferBlock, kChangeDetectionOverflow, kSampleClockEdge,
                                            kSampleClockRate, kSampleClockSource, kOption12540, kAcquisitionType,
                                            kSamplesPerChannel, kTimingType, kLinkedPulse, kLinkedPulseKind});

constexpr u32 kOfInput[]{kOverwriteMode, kInputBufferSize, kReadWaitMode, kReadSleepTime, kInputFIFOSize},
    kOfOutput[]{kRegenerationMode, kOutputBufferSize, kWriteWaitMode, kWriteSleepTime, kOutputFIFOSize},
    kOfChangeDetection[]{kChangeDetectionOverflow, kChangeDetectionRisingLines, kChangeDetectionFallingLines,
                         kChangeDetectionDestinations};

}

std::unique_ptr<tDigDeviceCapabilities> tCDIODeviceExpert::_createDeviceCapabilities() {
    return std::make_unique<tCDIODeviceCapabilities>();
}
std::unique_ptr<tImmedDigSettingsBuilder> tCDIODeviceExpert::_createImmedSettingsBuilder() {
    return std::make_unique<tCDIOImmedDigSettingsBuilder>();
}
tOwned<tDigChannelExpert> tCDIODeviceExpert::_createChannelExpert(tStatus2& status) {
    return createInstanceOf<tDigChannelExpert>(tCDIOChannelExpert::staticGetClass(), status);
}
std::unique_ptr<tLineTree> tCDIODeviceExpert::_createLineTree() { return std::make_unique<tCDIOLineTree>(); }
std::unique_ptr<tChannelGroup> tCDIODeviceExpert::_createChannelGroup() {
    return std::make_unique<tCDIOChannelGroup>();
}

void tCDIODeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) {
    tQIODigDeviceExpert::initialize(owner, device, status);
    guarded(status, [&] {
        addAttributes(status);
        createRoutes(status);
        if (const auto* known = castTo<tCDIODeviceCapabilities>(capabilities.get(), status))
            board = known->getDeviceRecord(status);
        if (!board) return;
        overflow.setRetrievalStrategy(this);
        getCDIODeviceInitializer(*board, status)(deviceAttributes, status);
        getCDIOTimingInitializer(*board, status)(timingAttributes, status);
        plan = findPlan(*tree, status);
    });
}

void tCDIODeviceExpert::addAttributes(tStatus2& status) {
    deviceAttributes.initialize(task, kDeviceAttributes);
    deviceAttributes.addAttributes({&inputBufferSize, &inputFIFOSize, &overwriteMode, &readWaitMode, &readSleepTime,
                                    &outputBufferSize, &outputFIFOSize, &regenerationMode, &writeWaitMode,
                                    &writeSleepTime},
                                   status);
    timingAttributes.initialize(task, kTimingAttributes);
    timingAttributes.addAttributes({&timingType, &sampleMode, &samplesPerChannel, &rate, &inputBlockSize,
                                    &outputBlockSize, &option12540, &risingLines, &fallingLines, &overflow,
                                    &linkedPulse, &linkedPulseKind},
                                   status);
}

void tCDIODeviceExpert::createRoutes(tStatus2& status) {
    terminalUtilities = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities(task->getHostName());
    tMRURouteSpecifierStrategyParamBlock parameters;
    const tRouteContext context{task, *terminalUtilities, capabilities->getGUID(), &parameters, timingAttributes};
    sampleClock.emplace(context, kSampleClockSource, kSampleClockEdge, false, status);
    sampleClockExport.initialize(context, kSampleClockDestinations, status);
    changeEventExport.initialize(context, kChangeDetectionDestinations, status);
}

nZVORB100::tObject* tCDIODeviceExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isNotFatal() && wanted == &iTimingExpert::___classID) return this;
    return tQIODigDeviceExpert::queryExpertInterface(wanted, status);
}

bool tCDIODeviceExpert::isOutputTask(tStatus2& status) {
    return !channels.empty() && channels.front()->getChannelType(status) == tDigDirection::output;
}

iAttribute* tCDIODeviceExpert::queryDeviceAttributePtr(u32 id, tStatus2& status) {
    if (std::ranges::count(isOutputTask(status) ? kOfOutput : kOfInput, id))
        return deviceAttributes.getAttribute(id, status);
    return tQIODigDeviceExpert::queryDeviceAttributePtr(id, status);
}

iAttribute* tCDIODeviceExpert::getAttribute(u32 id, tStatus2& status) {
    if (std::ranges::count(kOfChangeDetection, id) && isOutputTask(status)) return nullptr;
    return timingAttributes.getAttribute(id, status);
}

void tCDIODeviceExpert::exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    deviceAttributes.exportAttributes(writer, status);
    tQIODigDeviceExpert::exportDeviceAttributes(writer, status);
}

void tCDIODeviceExpert::exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    timingAttributes.exportAttributes(writer, status);
}

void tCDIODeviceExpert::addCommitControlOperations(tOperations& operations, tStatus2& status) {
    collectCommitOperations(getRoutes(), operations, status);
}

void tCDIODeviceExpert::addUncommitControlOperations(tOperations& operations, tStatus2& status) {
    for (tRouteExpert* route : getRoutes()) route->addUncommitControlOperation(operations, status);
}

void tCDIODeviceExpert::retrieve(iAttribute&, tStatus2& status) {
    guarded(status, [&] {
        if (!task->isLocked(status)) return raise(status, kNeedsActiveTask);
        tFixedSizeControlParameterBlock reply(sizeof(u32));
        if (plan->input.isImmediate() && plan->changeDetectionPrimitiveID != kNoPrimitive)
            task->control({plan->changeDetectionPrimitiveID, nZVQLR100::kGetChangeOverflow}, nullptr, &reply, status);
        const bool hasOverflow = reply.readU32(status) != 0;
        if (status.isNotFatal()) overflow.setActualValue(hasOverflow);
    });
}

}
