#include "plugin/digitizer/experts/gavrik_device_expert.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_experts.h"
#include "plugin/digitizer/experts/scope_channels.h"

REGISTER_CLASS(nZVHSDE4QLR100, iHSDDeviceExpert);
REGISTER_CLASS(nZVHSDE4QLR100, tGavrikDeviceExpert);

namespace nZVHSDE4QLR100 {
namespace {

void invalidateIfChanged(const tAttributeBlock& block, u32 id, tStatus2& status) {
    if (tDepAttributeBase* const node = block.getMap().find(id)) node->invalidateIfChanged(status);
}

}

bool tGavrikDeviceExpert::isOpen(tStatus2& status) const {
    if (state != tState::open) raise(status, kDigitizerNotOpen);
    return status.isNotFatal();
}

std::unique_ptr<tYurnChannelExpert> tGavrikDeviceExpert::createChannelExpert(tStatus2& status) {
    return status.isFatal() ? nullptr : std::make_unique<tYurnChannelExpert>();
}

iChannelExpert* tGavrikDeviceExpert::createChannel(std::u16string_view name,
                                                   const tPhysicalChannelConfigurationItr& connectedTo,
                                                   tStatus2& status) {
    const tPhysicalChannelConfiguration& physical = connectedTo.getPhysicalChannelConfigurationRef();
    const u32 index =
        guarded(status, [&] { return nZVQLX100::getScopeChannelIndex(getPhysicalChannel(physical, status), status); });
    if (state != tState::open) raise(status, kDigitizerInternal);
    std::unique_ptr<tYurnChannelExpert>& bound = channels[index].expert;
    guarded(status, [&] {
        if (bound) return refuseSecondChannel(*bound, name, physical, status);
        auto created = createChannelExpert(status);
        if (status.isFatal()) return;
        tAttributes& attributes = configuration->attributes;
        created->initialize(name, physical, index, attributes, status);
        const tAttributeBlock& block = attributes.channel(index);
        block.setDefault(kChannelName, tText(name), status);
        block.get(kChannelName).setValue(tAttributeState::byExpert, tText(name), status);
        if (status.isNotFatal()) bound = std::move(created);
    });
    return status.isFatal() ? nullptr : bound.get();
}

void tGavrikDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    for (u32 index = 0; index < channels.size() && status.isNotFatal(); ++index) {
        auto& expert = channels[index].expert;
        if (!expert || compareCaseInsensitive(expert->getName(), name) != 0) continue;
        expert.reset();
        return restoreChannelDefaults(index, status);
    }
}

// The device acquires the channel all the same. Its old name must not be a trigger source any more, and its old values,
// which the user cannot reach now, must not fail a compile.
void tGavrikDeviceExpert::restoreChannelDefaults(u32 index, tStatus2& status) {
    const tAttributeBlock& block = configuration->attributes.channel(index);
    always(status, [&](tStatus2& own) { block.setDefault(kChannelName, u"", own); });
    for (const tAttributeMap::tEntry& entry : block.getMap())
        if (entry.node->getState() != tAttributeState::isDefault)
            always(status, [&](tStatus2& own) { entry.node->restoreDefault(own); });
}

iAttribute* tGavrikDeviceExpert::findAttribute(tAttributeScope scope, u32 id, tStatus2& status) const {
    return state == tState::open ? configuration->attributes.getAttribute(scope, 0, id, status) : nullptr;
}

iAttribute* tGavrikDeviceExpert::queryDeviceAttributePtr(u32 id, tStatus2& status) {
    return findAttribute(tAttributeScope::device, id, status);
}

iAttribute* tGavrikDeviceExpert::getAttribute(u32 id, tStatus2& status) {
    return findAttribute(tAttributeScope::timing, id, status);
}

void tGavrikDeviceExpert::compile(tStatus2& status) {
    if (!isOpen(status)) return;
    guarded(status, [&] {
        const tAttributes& attributes = configuration->attributes;
        u.settings.timing.simulated = isWithoutHardware;
        if (attributes[kVerifyChecksums].getValue(status) && !isWithoutHardware) eepromMap->verifyChecksums(status);
        softwareTriggers.update(*task, attributes, u.getPrimitiveID(), status);
        configuration->verifyConfiguration(status);
        if (attributes[kVerifyFetchOnCompile].getValue(status)) configuration->verifyFetch(status);
        if (status.isFatal()) return;

        u.settings.acquisition = k.settings.acquisition;
        u.commit(status);
        if (!isWithoutHardware) {
            ospAspect.requestOspSupervisor(status);
            k.commit(status);
        }
        for (u32 index = 0; index < channels.size() && status.isNotFatal(); ++index) compileStream(index, status);
    });
}

void tGavrikDeviceExpert::compileStream(u32 index, tStatus2& status) {
    auto& [stream, terminal, expert] = channels[index];
    stream.settings.userSettings = u.settings;
    stream.settings.streamIndex = index;
    stream.commit(status);
    if (!expert || status.isFatal()) return;
    const nZVHSDR4QLR100::tGroupedUChannelRecord& channel = u.settings.channels[index];
    expert->setReadType(u.settings.fetch.readDataType);
    expert->setScaling(terminal.primitiveID, channel.readScaleGain, channel.readScaleOffset,
                       configuration->attributes[kSampleSize].getValue(status), status);
}

void tGavrikDeviceExpert::addCommitControlOperations(tOperations& operations, tStatus2& status) {
    if (!isOpen(status)) return;
    if (!isWithoutHardware) configuration->routes.collectCommitOperations(operations, status);
    operations.add({u.getPrimitiveID(), tControlOperation::kCommit}, status);
    if (!isWithoutHardware) ospAspect.addCommitControlOperation(operations, status);
}

void tGavrikDeviceExpert::addStartControlOperations(tOperations& operations, tStatus2& status) {
    if (!isOpen(status)) return;
    if (!isWithoutHardware) ospAspect.addStartControlOperation(operations, status);
    for (const tChannel& channel : channels)
        operations.add({channel.terminal.primitiveID, tControlOperation::kStart}, status);
    operations.add({u.getPrimitiveID(), tControlOperation::kStart}, status);
}

void tGavrikDeviceExpert::addStopControlOperations(tOperations& operations, tStatus2& status) {
    if (isOpen(status)) operations.add({u.getPrimitiveID(), tControlOperation::kStop}, status);
}

void tGavrikDeviceExpert::addUncommitControlOperations(tOperations& operations, tStatus2& status) {
    if (!isOpen(status)) return;
    operations.add({u.getPrimitiveID(), tControlOperation::kUncommit}, status);
    if (!isWithoutHardware) configuration->routes.collectUncommitOperations(operations, status);
}

bool tGavrikDeviceExpert::addTerminals(iItemAdder<nZVMSEL200::tTerminal>& list, tStatus2& status) {
    if (state != tState::open) return false;
    for (const tChannel& channel : channels) list.add(channel.terminal, status);
    return true;
}

void tGavrikDeviceExpert::buildFetchSettings(nZVHSDR4QLR100::tGroupedUSettings& settings, tStatus2& status) {
    if (!isOpen(status)) return;
    guarded(status, [&] {
        configuration->verifyFetch(status);
        if (status.isNotFatal()) settings = u.settings;
    });
}

void tGavrikDeviceExpert::invalidateChannelAttribute(u32 id, std::span<const std::u16string> channelNames,
                                                     tStatus2& status) {
    if (!isOpen(status)) return;
    guarded(status, [&] {
        for (const std::u16string& name : channelNames)
            invalidateIfChanged(configuration->attributes.channel(nZVQLX100::getScopeChannelIndex(name, status)), id,
                                status);
    });
}

void tGavrikDeviceExpert::invalidateDeviceAttribute(u32 id, tStatus2& status) {
    if (isOpen(status)) invalidateIfChanged(configuration->attributes, id, status);
}

u32 tGavrikDeviceExpert::getAcquisitionPrimitiveId(tStatus2& status) const {
    return status.isFatal() ? kNoPrimitive : u.getPrimitiveID();
}

u32 tGavrikDeviceExpert::getConfigurationPrimitiveId(tStatus2& status) const {
    return status.isFatal() ? kNoPrimitive : k.getPrimitiveID();
}

}
