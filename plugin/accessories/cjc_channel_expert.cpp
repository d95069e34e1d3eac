#include "plugin/accessories/cjc_channel_expert.h"

#include "framework/broker/instance.h"

REGISTER_CLASS(nZVQLX100, tCJCAccessoryChannelExpert);

namespace nZVQLX100 {

using nZVMSEL200::iInputProviderExpert;

tCJCAccessoryChannelExpert::tCJCAccessoryChannelExpert(nZVMEL200::iTaskFacade& owner, iChannelExpert& parentExpert,
                                                       std::u16string_view name, const tCJCChannelEntry* channelEntry,
                                                       std::u16string cjcChannelName, tStatus2& status)
    : cjcChannel(std::move(cjcChannelName)) {
    initialize(name, owner, &parentExpert, status);
    for (auto* attribute : listAttributes()) attribute->setOwner(&owner);
    mode.setDefaultValue(tCoefficientMode::none, status);
    firstList.setDefaultValue({}, status);
    secondList.setDefaultValue({}, status);
    if (!channelEntry || channelEntry->channelRanges.empty()) return;
    if (const auto ranges =
            createInstanceOf<nZVMEL200::iAttributeRangeInitializer>(channelEntry->channelRanges, status))
        ranges->initialize(*this, status);
    if (status.isFatal()) return;
    entry = channelEntry;
    showEntry();
}

// Actual values are not checked: the range of the CJC channel covers the first connector only.
void tCJCAccessoryChannelExpert::showEntry() {
    const auto show = [](auto& attribute, const auto& value) {
        if (attribute.getState() != tAttributeState::byUser && attribute.getActualValue() != value)
            attribute.setActualValue(value);
    };
    if (!cjcChannel.empty()) show(coldJunctionChannel, cjcChannel);
    show(sensorRanges, entry->sensorRanges);
    if (!entry->coefficients) return;
    const auto& [first, second] = *entry->coefficients;
    show(mode, tCoefficientMode::lists);
    show(firstList, tNumbers(first.begin(), first.end()));
    show(secondList, tNumbers(second.begin(), second.end()));
}

nZVMEL200::iAttribute* tCJCAccessoryChannelExpert::getAttribute(u32 id, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    for (auto* attribute : listAttributes())
        if (attribute->getID() == id) return attribute;
    return nullptr;
}

nZVMEL200::iAttribute* tCJCAccessoryChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    auto* const own = getAttribute(id, status);
    return own ? own : tAccessoryChannelExpert::queryChannelAttributePtr(id, status);
}

void tCJCAccessoryChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    for (const auto* attribute : listAttributes())
        if (status.isNotFatal()) attribute->exportUserDesiredValue(writer, status);
    tAccessoryChannelExpert::exportChannelAttributes(writer, status);
}

nZVORB100::tObject* tCJCAccessoryChannelExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isFatal() || wanted != &iInputProviderExpert::___classID) return nullptr;
    return static_cast<iInputProviderExpert*>(this);
}

iInputProviderExpert* tCJCAccessoryChannelExpert::findInput(tStatus2& status) {
    auto* const input = castTo<iInputProviderExpert>(
        parent ? parent->queryChannelExpertInterfaceChainToParent(&iInputProviderExpert::___classID, status) : nullptr);
    if (!input) raise(status, kWrongInterface);
    return input;
}

void tCJCAccessoryChannelExpert::compile(tStatus2& status) {
    if (status.isFatal()) return;
    if (entry) showEntry(); // the user may have restored a default
    findInput(status);
    _addChannelNameToStatus(status);
}

const iInputExpression* tCJCAccessoryChannelExpert::getInputExpression(bool& changed, tStatus2& status) {
    iInputProviderExpert* const input = status.isFatal() ? nullptr : findInput(status);
    return input ? input->getInputExpression(changed, status) : nullptr;
}

}
