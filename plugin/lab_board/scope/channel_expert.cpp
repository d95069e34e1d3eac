#include "plugin/lab_board/scope/channel_expert.h"

#include "plugin/boards/attributes/fixed_lists.h"
#include "plugin/digitizer/graph/attributes.h"

REGISTER_CLASS(nZVQLX100, tHarlo2LanvexChannelExpert);

namespace nZVQLX100 {

using nZVMEL200::iAttribute;

tHarlo2LanvexChannelExpert::tHarlo2LanvexChannelExpert(nZVMEL200::iTaskFacade* owner) {
    for (auto* attribute : getAttributes()) attribute->setOwner(owner);
}

void tHarlo2LanvexChannelExpert::initialize(std::u16string_view channelName,
                                            const tPhysicalChannelConfiguration& physical, u32 channelIndex,
                                            nZVHSDE4QLR100::tAttributes& attributeSet, tStatus2& status) {
    tYurnChannelExpert::initialize(channelName, physical, channelIndex, attributeSet, status);
    guarded(status, [&] {
        static constexpr tRange<u32> kOn = oneOf(1u);               // a task reads every channel that it has
        static constexpr tRange<u32> kTrimCodes = between(0u, 31u); // of each of the two DACs
        initializeScopeChannelAttributes(*this, status);
        const nZVHSDE4QLR100::tAttributeBlock& channel = attributeSet.channel(channelIndex);
        channel.get(kChannelEnabled).setRange(&kOn);
        for (const auto id : {kTrimCap1Code, kTrimCap2Code}) channel.get(id).setRange(&kTrimCodes);
        channel[kAttenuation].restrictToDefault(); // follows the attribute of the lab board
    });
}

iAttribute* tHarlo2LanvexChannelExpert::getAttribute(u32 id, tStatus2& status) {
    if (id == kMeasurementType || id == kChannelType) return _callDeviceExpert(id, status);
    return status.isFatal() ? nullptr : nZVHSDE4QLR100::findByID(getAttributes(), id);
}

iAttribute* tHarlo2LanvexChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (iAttribute* const own = getAttribute(id, status)) return own;
    const bool isHidden = id == kRangeHigh || id == kRangeLow || id == kPhysicalChannel;
    return isHidden ? nullptr : _callDeviceExpert(id, status);
}

void tHarlo2LanvexChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    for (const auto* attribute : getAttributes()) attribute->exportUserDesiredValue(writer, status);
    if (attributes)
        attributes->exportUserDesiredValues(nZVHSDE4QLR100::tAttributeScope::channel, index, writer, status);
}

void tHarlo2LanvexChannelExpert::pushChannelSettings(tStatus2& status) {
    constexpr double kFilteredBandwidth = 2e7, kFullBandwidth = -1.0;
    auto& channel = attributes->channel(index);
    const double bandwidth = filterEnable.getActualValue(status) == 1 ? kFilteredBandwidth : kFullBandwidth;
    channel[kFilterCutoff].setValueWithState(tAttributeState::byUser, bandwidth, status);
    channel[kAttenuation].setValueWithState(tAttributeState::byExpert, probeAttenuation.getRequestedValue(), status);
}

void tHarlo2LanvexChannelExpert::pullChannelSettings(tStatus2& status) {
    const double attenuation = attributes->channel(index)[kAttenuation].getValue(status);
    if (status.isFatal()) return;
    probeAttenuation.setActualValue(attenuation);
    for (auto* attribute : getAttributes()) attribute->markUnchanged();
}

}
