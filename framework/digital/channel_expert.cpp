#include "framework/digital/channel_expert.h"

#include "framework/status/catalogue/digital.h"

namespace nZVCDX100 {
namespace {

constexpr tRange<i32> kDigitalTypes = oneOf(i32(tChannelType::digitalInput), i32(tChannelType::digitalOutput));
constexpr tRange<u32> kOffOrOn = oneOf(0u, 1u);

}

void tDigChannelExpert::initialize(const tDigChannelOrigin& origin, tStatus2& status) {
    if (status.isFatal()) return;
    name = origin.name;
    output.channelName = origin.name;
    capabilities = &origin.capabilities;
    tree = &origin.tree;
    parent = origin.parent;
    for (const tLineCaps* line : origin.lines) lines.push_back(_createDigLineInfo(origin, *line, status));

    for (auto* attribute : getOwnAttributes()) attribute->setOwner(&origin.task);
    channelType.setDefaultValue(i32(tChannelType::digitalInput), status);
    channelType.setRange(&kDigitalTypes);
    fullName = capabilities->getName() + u'/' + std::u16string(origin.physicalChannel);
    onlyThisChannel = oneOf(std::u16string_view(fullName));
    physicalChannel.setDefaultValue(fullName, status);
    physicalChannel.setRange(&onlyThisChannel);
    _setTristateDefaultAndRange(tristate, status);
    inputMemoryMapped.setDefaultValue(0, status);
    outputMemoryMapped.setDefaultValue(0, status);
}

std::unique_ptr<tDigChannelExpert::tDigLineInfo>
tDigChannelExpert::_createDigLineInfo(const tDigChannelOrigin& origin, const tLineCaps& line, tStatus2&) {
    return std::make_unique<tDigLineInfo>(origin, line);
}

void tDigChannelExpert::_setTristateDefaultAndRange(tAttribute<u32>& attribute, tStatus2& status) {
    attribute.setDefaultValue(1, status);
    attribute.setRange(&kOffOrOn);
}

bool tDigChannelExpert::hasLine(const tLineCaps& wanted) const {
    return std::ranges::any_of(lines, [&](const auto& line) { return &line->node.caps == &wanted; });
}

tDigDirection tDigChannelExpert::getChannelType(tStatus2& status) {
    if (status.isFatal() || !channelType.hasChanged()) return direction;
    channelType.markUnchanged();
    switch (tChannelType{channelType.getActualValue(status)}) {
    case tChannelType::digitalInput: return direction = tDigDirection::input;
    case tChannelType::digitalOutput: return direction = tDigDirection::output;
    default: raise(status, kNoDigitalChannelType); return direction;
    }
}

tMemMapType tDigChannelExpert::getMemMapType(tStatus2& status) {
    const auto& wanted = getChannelType(status) == tDigDirection::input ? inputMemoryMapped : outputMemoryMapped;
    return wanted.getRequestedValue() != 0 ? tMemMapType::memoryMapped : tMemMapType::none;
}

void tDigChannelExpert::compile(tStatus2& status) {
    const bool isTristated = getChannelType(status) == tDigDirection::input && tristate.getRequestedValue() != 0;
    if (status.isFatal()) return;
    for (const auto& line : lines) line->node.isTristated = isTristated;
    const tLineCaps &first = lines.front()->node.caps, &last = lines.back()->node.caps;
    input.place = output.place = {.byteOffset = tree->getByteOffset(first.port),
                                  .portBytes = capabilities->getPorts()[first.port].getByteCount(),
                                  .lowestLine = std::min(first.line, last.line),
                                  .lineCount = static_cast<u32>(lines.size()),
                                  .isDescending = last.line < first.line};
}

void tDigChannelExpert::setCoercedAndMarkVerified(tStatus2& status) {
    if (status.isFatal()) return;
    for (auto* attribute : getOwnAttributes()) attribute->markUnchanged();
}

iAttribute* tDigChannelExpert::getAttribute(u32 id, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    for (auto* attribute : getOwnAttributes())
        if (attribute->getID() == id) return attribute;
    return nullptr;
}

iAttribute* tDigChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (status.isFatal() || (id == kDITristate && getChannelType(status) != tDigDirection::input)) return nullptr;
    if (iAttribute* const own = tDigChannelExpert::getAttribute(id, status)) return own;
    if (iAttribute* const ofLine = lines.size() == 1 ? lines.front()->getAttribute(id) : nullptr) return ofLine;
    return parent ? parent->queryChannelAttributePtr(id, status) : nullptr;
}

iAttribute* tDigChannelExpert::queryLineAttributePtr(u32 id, std::u16string_view wanted, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const auto [device, rest] = parseFullyQualifiedPhysicalChannel(wanted);
    if (compareCaseInsensitive(device, capabilities->getName()) == 0) wanted = rest;
    for (const auto& line : lines)
        if (compareCaseInsensitive(line->node.caps.name, wanted) == 0) return line->getAttribute(id);
    return nullptr;
}

nZVORB100::tObject* tDigChannelExpert::queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted,
                                                                                tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (___CPPKRLDynamicCast(wanted)) return this;
    return parent ? parent->queryChannelExpertInterfaceChainToParent(wanted, status) : nullptr;
}

void tDigChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    for (const auto* attribute : getOwnAttributes())
        if (status.isNotFatal()) attribute->exportUserDesiredValue(writer, status);
}

}
