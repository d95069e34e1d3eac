/*
 * Reads a device's ports and lines from the driver's configuration and resolves channel names
 * against them. initialize fills both lists; expand lets the configuration interpret a name and
 * then maps each line name it gets to an entry of the list. The pointers handed out lead into that
 * vector, so it must not change after initialize.
 */
#include "framework/digital/device_capabilities.h"

#include "framework/values/case_folding.h"

#include <algorithm>

namespace nZVCDX100 {

// Both views point into the argument. A name without a further slash is all device: "/Dev1" gives
// "Dev1" and an empty channel.
std::pair<std::u16string_view, std::u16string_view> parseFullyQualifiedPhysicalChannel(std::u16string_view name) {
    if (name.starts_with(u'/')) name.remove_prefix(1);
    const std::size_t slash = name.find(u'/');
    if (slash == name.npos) return {name, {}};
    return {name.substr(0, slash), name.substr(slash + 1)};
}

void tDigDeviceCapabilities::initialize(std::string_view hostName, const IwqsObjectEZPtr& device, tStatus2& status) {
    guid = device.getDeviceGUID(status);
    if (status.isFatal()) return;
    configuration = std::make_unique<tMHWConfiguration>(hostName, status);
    auto& devices = configuration->getDeviceConfiguration();
    name = devices.getDeviceIdentifier(guid, status);
    for (const tPhysicalChannelInfo& channel : devices.getPhysicalChannels(guid, status)) {
        if (!channel.isPort) continue;
        tPortCaps& port = ports.emplace_back(channel.portNumber, 0);
        for (const std::u16string& line : channel.expansion) lines.push_back({line, port.number, port.lineCount++});
    }
}

const tLineCaps* tDigDeviceCapabilities::findPhysicalChannelByName(std::u16string_view wanted) const {
    const auto found = std::ranges::find_if(
        lines, [&](const tLineCaps& line) { return compareCaseInsensitive(line.name, wanted) == 0; });
    return found == lines.end() ? nullptr : &*found;
}

bool tDigDeviceCapabilities::hasPhysicalChannel(std::u16string_view channel, tStatus2& status) const {
    return configuration->getDeviceConfiguration().findPhysicalChannel(guid, channel, status) != nullptr;
}

std::vector<const tLineCaps*> tDigDeviceCapabilities::expand(std::u16string_view channel, tStatus2& status) const {
    if (status.isNotFatal() && !configuration) raise(status, kInternal);
    if (status.isFatal()) return {};
    std::vector<const tLineCaps*> found;
    for (const auto& line : configuration->getDeviceConfiguration().expandPortPhysicalChannel(guid, channel, status))
        found.push_back(findPhysicalChannelByName(line));
    return found;
}

}
