#include "plugin/digital/clocked/channel_expert.h"

#include "framework/status/catalogue/digital.h"
#include "plugin/boards/attributes/initializers.h"
#include "plugin/digital/clocked/device_capabilities.h"
#include "plugin/digital/clocked/multi_attribute_persister.h"

REGISTER_CLASS(nZVQLX100, tCDIOChannelExpert);

namespace nZVQLX100 {

using namespace nZVCDX100;

class tCDIOChannelExpert::tCDIOLineInfo final : public tDigLineInfo {
  public:
    tCDIOLineInfo(const tDigChannelOrigin& origin, const tLineCaps& line, tStatus2& status)
        : tDigLineInfo(origin, line), clockedNode(castTo<tCDIOLineNode>(&node, status)) {
        attributes.forEach([&](auto& attribute) {
            attribute.setOwner(&origin.task);
            attribute.setDefaultValue({}, status);
        });
    }

    iAttribute* getAttribute(u32 id) override {
        iAttribute* found = nullptr;
        attributes.forEach([&](auto& attribute) {
            if (attribute.getID() == id) found = &attribute;
        });
        return found;
    }

    tCDIOLineNode* const clockedNode;
    tCDIOLineAttributes attributes;
};

std::unique_ptr<tDigChannelExpert::tDigLineInfo>
tCDIOChannelExpert::_createDigLineInfo(const tDigChannelOrigin& origin, const tLineCaps& line, tStatus2& status) {
    return std::make_unique<tCDIOLineInfo>(origin, line, status);
}

tCDIOLineAttributes& tCDIOChannelExpert::getAttributes(tDigLineInfo& line) {
    return static_cast<tCDIOLineInfo&>(line).attributes;
}

std::array<nZVMEL200::tAttributeBase*, 9> tCDIOChannelExpert::getTransferAttributes() {
    return {&inputTransfer.mechanism,  &inputCondition,  &inputTransfer.usbRequests,  &inputTransfer.usbRequestBytes,
            &outputTransfer.mechanism, &outputCondition, &outputTransfer.usbRequests, &outputTransfer.usbRequestBytes,
            &onboardMemoryOnly};
}

void tCDIOChannelExpert::initialize(const tDigChannelOrigin& origin, tStatus2& status) {
    tDigChannelExpert::initialize(origin, status);
    plan = findPlan(origin.tree, status);
    for (auto* attribute : getTransferAttributes()) attribute->setOwner(&origin.task);
    if (const auto* device = castTo<tCDIODeviceCapabilities>(capabilities, status))
        board = device->getDeviceRecord(status);
    if (board) getCDIOChannelInitializer(*board, status)(*this, status);
}

void tCDIOChannelExpert::compile(tStatus2& status) {
    tDigChannelExpert::compile(status);
    if (status.isFatal()) return;
    for (const auto& line : lines) static_cast<tCDIOLineInfo&>(*line).clockedNode->attributes = &getAttributes(*line);
    const tLineCaps& first = lines.front()->node.caps; // all are of one port
    if (getMemMapType(status) != tMemMapType::memoryMapped ||
        board->clockedDigital->memoryMappedPorts >> first.port & 1)
        return;
    raise(status, kPortNotMemoryMapped,
          tReport()
              .add(tReportKey::connectedChannels, capabilities->getName() + u'/' + first.name)
              .attributeID(getChannelType(status) == tDigDirection::input ? kDIMemoryMapped : kDOMemoryMapped));
}

void tCDIOChannelExpert::setCoercedAndMarkVerified(tStatus2& status) {
    tDigChannelExpert::setCoercedAndMarkVerified(status);
    if (status.isFatal()) return;
    const auto show = [](tCDIOTransferAttributes& attributes, const tCDIOTransfer& transfer) {
        attributes.mechanism.setActualValue(transfer.mechanism.value);
        attributes.condition.setActualValue(transfer.condition.value);
        attributes.usbRequests.setActualValue(transfer.usbRequests.value);
        attributes.usbRequestBytes.setActualValue(transfer.usbRequestBytes.value);
    };
    show(inputTransfer, plan->input);
    show(outputTransfer, plan->output);
    onboardMemoryOnly.setActualValue(plan->onboardMemoryOnly);
    for (auto* attribute : getTransferAttributes()) attribute->markUnchanged();
    for (const auto& line : lines) getAttributes(*line).forEach([](auto& attribute) { attribute.markUnchanged(); });
}

iAttribute* tCDIOChannelExpert::getAttribute(u32 id, tStatus2& status) {
    for (auto* attribute : getTransferAttributes())
        if (attribute->getID() == id && status.isNotFatal()) return attribute;
    return tDigChannelExpert::getAttribute(id, status);
}

iAttribute* tCDIOChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (id == kDIUsbRequestCount || id == kDIUsbRequestSize || id == kDOUsbRequestCount || id == kDOUsbRequestSize)
        return board && !board->isPlugIn() ? getAttribute(id, status) : nullptr;
    const bool isOutput = getChannelType(status) == tDigDirection::output;
    const bool isOwn = isOutput ? id == kDOTransferMechanism || id == kDOTransferCondition || id == kDOOnboardMemoryOnly
                                : id == kDITransferMechanism || id == kDITransferCondition;
    return isOwn ? getAttribute(id, status) : tDigChannelExpert::queryChannelAttributePtr(id, status);
}

nZVORB100::tObject* tCDIOChannelExpert::queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted,
                                                                                tStatus2& status) {
    if (wanted == &nZVMSEL200::iInputProviderExpert::___classID && getChannelType(status) == tDigDirection::output &&
        plan->streamBuilderKind == tStreamBuilderKind::clocked)
        return nullptr;
    return queryChannelExpertInterfaceChainToParent(wanted, status);
}

template <class T> void tCDIOChannelExpert::exportLines(tAttribute<T> tCDIOLineAttributes::*attribute,
                                                        nZVORB100::iObjectWriter& writer, tStatus2& status) {
    std::vector<tAttribute<T>*> list;
    for (const auto& line : lines) list.push_back(&(getAttributes(*line).*attribute));
    if (status.isNotFatal()) exportMultiAttribute<T>(list, writer, status);
}

void tCDIOChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    guarded(status, [&] {
        for (const auto* attribute : getTransferAttributes()) attribute->exportUserDesiredValue(writer, status);
        exportLines(&tCDIOLineAttributes::option8662, writer, status);
        exportLines(&tCDIOLineAttributes::option8663, writer, status);
        exportLines(&tCDIOLineAttributes::option11990, writer, status);
        exportLines(&tCDIOLineAttributes::option11989, writer, status);
        exportLines(&tCDIOLineAttributes::option12030, writer, status);
        tDigChannelExpert::exportChannelAttributes(writer, status);
    });
}

}
