#include "plugin/digitizer/experts/yurn_channel_expert.h"

#include "framework/status/catalogue/digitizer_experts.h"
#include "plugin/digitizer/graph/attributes.h"

REGISTER_CLASS(nZVHSDE4QLR100, tYurnChannelExpert);

namespace nZVHSDE4QLR100 {

void tYurnChannelExpert::initialize(std::u16string_view channelName, const tPhysicalChannelConfiguration&,
                                    u32 channelIndex, tAttributes& attributeSet, tStatus2& status) {
    guarded(status, [&] {
        name = channelName;
        index = channelIndex;
        samples.hasOwnStream = true;
        attributes = &attributeSet;
    });
}

bool tYurnChannelExpert::isInitialized(tStatus2& status) const {
    if (!attributes) raise(status, kChannelNotInitialized);
    return status.isNotFatal();
}

iAttribute* tYurnChannelExpert::_callDeviceExpert(u32 id, tStatus2& status) const {
    return isInitialized(status) ? attributes->getAttribute(tAttributeScope::channel, index, id, status) : nullptr;
}

// The code of an integer type is its width in bytes. The attribute can change while the stream keeps its compiled type.
const iInputExpression* tYurnChannelExpert::getInputExpression(bool& changed, tStatus2& status) {
    if (!isInitialized(status)) return nullptr;
    const tHsdReadDataType requested = (*attributes)[kFetchDataType].getDesiredValue(status);
    const u32 bytes = samples.getSize();
    samples.isReadInOtherFormat = readType.code != bytes || (requested != tHsdReadDataType::asStored &&
                                                             std::max(static_cast<u32>(requested), 1u) != bytes);
    return tLinearChannelExpert::getInputExpression(changed, status);
}

nZVORB100::tObject* tYurnChannelExpert::queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted,
                                                                                 tStatus2& status) {
    if (wanted != &iChannelExpertScaler::___classID)
        return tLinearChannelExpert::queryChannelExpertInterfaceChainToParent(wanted, status);
    if (isInitialized(status) && (*attributes)[kIsSimulated].getValue(status) == 0) raise(status, kUndefined);
    return status.isFatal() ? nullptr : this;
}

double tYurnChannelExpert::scale(double, u32 selector, nZVMEL200::tScaling, u32, u32*, tStatus2& status) {
    auto* const resolution = castToAttribute<tAttribute<double>>(_callDeviceExpert(kResolution, status), status);
    if (!resolution) return 0.0;
    const double bits = resolution->getActualValue(status);
    if (!(bits >= 1.0 && bits < 33.0))
        guarded(status, [&] { raise(status, kOutOfRange, about(kResolution).refused(bits).between(1.0, 32.0)); });
    if (status.isFatal()) return 0.0;
    const double highest = 0x7FFFFFFFu >> (32 - static_cast<u32>(bits));
    return selector == kHighestCode ? highest : 1.0 - highest;
}

}
