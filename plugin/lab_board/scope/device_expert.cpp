#include "plugin/lab_board/scope/device_expert.h"

#include "framework/status/catalogue/task_state.h"
#include "framework/status/catalogue/triggers.h"
#include "plugin/boards/attributes/fixed_lists.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "plugin/digitizer/runtime/mega_primitive_interface.h"
#include "plugin/lab_board/scope/channel_expert.h"

REGISTER_CLASS(nZVQLX100, tHarlo2LanvexDeviceExpert);

namespace nZVQLX100 {

using nZVMEL200::iAttribute;

namespace {

// A task reads its one record in pieces, each from where the last has ended, and scales them as the last compile says.
void restrictFetchAttributes(const nZVHSDE4QLR100::tAttributes& attributes) {
    static constexpr tRange<i32> kReadPosition = oneOf(static_cast<i32>(tReadRelativeTo::currentReadPosition));
    static constexpr tRange<i32> kNoOffset = oneOf(0), kOneRecordOrAll = oneOf(1, -1);
    static constexpr tRange<u32> kOn = oneOf(1u);
    attributes.get(kFetchRelativeTo).setRange(&kReadPosition);
    attributes.get(kFetchOffset).setRange(&kNoOffset);
    attributes.get(kFetchRecordCount).setRange(&kOneRecordOrAll);
    attributes.get(kVerifyFetchOnCompile).setRange(&kOn);
}

// Facts of the hardware, and one that follows kAutoTriggerEnable.
constexpr u32 kFixed[]{kOnboardTimebaseRate, kMinimumTimebaseRate, kMaximumTimebaseDivisor, kDividerBaseFrequency,
                       kTriggerModifier};

}

void tHarlo2LanvexDeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) {
    if (state == tState::constructed && device)
        guarded(status, [&] {
            for (auto* attribute : getAttributes()) attribute->setOwner(&owner);
            wasAutoTriggered.setRetrievalStrategy(this);
            descriptorRecord =
                findDeviceDescriptor(device.getU32Property(tDeviceProperty::kProductNumber, status), status);
        });
    tLanvexDeviceExpert::initialize(owner, device, status);
    guarded(status, [&] {
        initializeScopeTimingAttributes(*this, status);
        initializeScopeDeviceAttributes(*this, status);
        nZVHSDE4QLR100::tAttributes& attributes = configuration->attributes;
        // The board has no such time to ask for or to set.
        const nZVHSDE4QLR100::tStrategyTarget nobody{.task = task, .disabled = true};
        attributes.triggerToJClkCommit.bind(nobody);
        attributes.triggerToJClkRetrieval.bind(nobody);
        restrictFetchAttributes(attributes);
        for (const u32 id : kFixed) attributes.getMap().find(id)->restrictToDefault();
    });
}

std::unique_ptr<nZVHSDE4QLR100::tYurnChannelExpert> tHarlo2LanvexDeviceExpert::createChannelExpert(tStatus2& status) {
    return status.isFatal() ? nullptr : std::make_unique<tHarlo2LanvexChannelExpert>(task);
}

iAttribute* tHarlo2LanvexDeviceExpert::getAttribute(u32 id, tStatus2& status) {
    iAttribute* const own = status.isFatal() ? nullptr : nZVHSDE4QLR100::findByID(getAttributes(), id);
    return own ? own : tLanvexDeviceExpert::getAttribute(id, status);
}

void tHarlo2LanvexDeviceExpert::exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    autoTriggerEnable.exportUserDesiredValue(writer, status);
}

void tHarlo2LanvexDeviceExpert::exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    if (state == tState::open)
        configuration->attributes.exportUserDesiredValues(nZVHSDE4QLR100::tAttributeScope::timing, 0, writer, status);
    bufferSize.exportUserDesiredValue(writer, status);
}

void tHarlo2LanvexDeviceExpert::retrieve(iAttribute&, tStatus2& status) {
    guarded(status, [&] {
        tFixedSizeControlParameterBlock answer(sizeof(u32));
        if (!task->control({u.getPrimitiveID(), nZVHSDR4QLR100::nMegaRequest::kGetAutoTriggerTimedOut}, nullptr,
                           &answer, status))
            raise(status, kNeedsActiveTask, about(kWasAutoTriggered));
        const bool hasTimedOut = answer.readU32(status) != 0;
        if (status.isNotFatal()) wasAutoTriggered.setActualValue(hasTimedOut);
    });
}

// What fails for a channel is not passed on.
void tHarlo2LanvexDeviceExpert::forEachChannel(void (tHarlo2LanvexChannelExpert::*step)(tStatus2&),
                                               const tStatus2& status) {
    for (const tChannel& channel : channels) {
        tStatus2 dropped = status;
        if (channel.expert) (static_cast<tHarlo2LanvexChannelExpert&>(*channel.expert).*step)(dropped);
    }
}

void tHarlo2LanvexDeviceExpert::analyzeChannels(tStatus2& status) {
    if (state != tState::open || status.isFatal()) return;
    const tModifier modifier = autoTriggerEnable.getRequestedValue() ? tModifier::autoTrigger : tModifier::none;
    configuration->attributes[kTriggerModifier].setValueWithState(tAttributeState::byExpert, modifier, status);
    forEachChannel(&tHarlo2LanvexChannelExpert::pushChannelSettings, status);
}

void tHarlo2LanvexDeviceExpert::compile(tStatus2& status) {
    if (state == tState::open) guarded(status, [&] { checkLabBoardTiming(status); });
    tLanvexDeviceExpert::compile(status);
    if (status.isFatal()) return;
    forEachChannel(&tHarlo2LanvexChannelExpert::pullChannelSettings, status);
    maximumSampleRate.setActualValue(configuration->attributes[kOnboardTimebaseRate].getValue(status));
}

// A trigger needs a sample before it and two from it on.
void tHarlo2LanvexDeviceExpert::checkLabBoardTiming(tStatus2& status) const {
    constexpr u64 kLongestRecord = 16384;
    const auto& attributes = configuration->attributes;
    const tTriggerType type = attributes[kReferenceTriggerType].getDesiredValue(status);
    const bool hasTrigger = type != tTriggerType::none && type != tTriggerType::immediate;
    const u64 length = attributes[kSamplesPerChannel].getDesiredValue(status), shortest = hasTrigger ? 3 : 2;
    const u64 pretrigger = attributes[kPretriggerSamples].getDesiredValue(status);
    const auto aboutScope = [&] { return aboutDevice(deviceGUID); };
    if (length < shortest || length > kLongestRecord)
        return raise(status, kValueNotAllowed,
                     aboutScope().with(kSamplesPerChannel, length).between(shortest, kLongestRecord));
    if (hasTrigger && (pretrigger < 1 || pretrigger > length - 2))
        return raise(status, kValueNotAllowed,
                     aboutScope()
                         .with(kPretriggerSamples, pretrigger)
                         .between(u64{1}, length - 2)
                         .with(kSamplesPerChannel, length));

    for (const auto& [trigger, source] : {std::pair(kStartTriggerType, kStartTriggerDigitalSource),
                                          std::pair(kReferenceTriggerType, kReferenceTriggerDigitalSource)})
        if (attributes[trigger].getDesiredValue(status) == tTriggerType::digitalEdge &&
            std::u16string_view(attributes[source].getDesiredValue(status)).empty())
            raise(status, kTriggerSourceMissing, conflict(source, u""));
}

}
