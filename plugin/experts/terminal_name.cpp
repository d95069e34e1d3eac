#include "plugin/experts/terminal_name.h"

#include "framework/values/case_folding.h"

#include <algorithm>

namespace nZVQLX100 {

tTerminalName splitTerminalName(std::u16string_view name) {
    const std::size_t slash = name.find(u'/');
    if (slash == name.npos) return {std::u16string(name), {}};
    return {std::u16string(name.substr(slash + 1)), std::u16string(name.substr(0, slash))};
}

bool isTerminalInLists(const tTerminalName& name, const tDeviceDescriptor& board) {
    const auto has = [&](const auto& list) {
        return std::ranges::any_of(
            list, [&](const auto& channel) { return compareCaseInsensitive(channel.name, name.terminal) == 0; });
    };
    const nBoards::tChannels& channels = board.channels;
    return has(channels.outputs) || has(channels.inputs) || has(channels.calibration) || has(channels.internal) ||
           has(channels.digital) || has(channels.counters);
}

bool resolveTerminalName(const tTerminalName& name, const nZVORB100::tGUID& device, iTerminalUtilities& terminals) {
    if (!name.device) return true;
    tStatus2 notATerminal;
    const auto found = terminals.resolve(u"/" + *name.device + u"/" + name.terminal, device, notATerminal);
    return notATerminal.isNotFatal() && found.device == device;
}

std::u16string buildTerminalName(const tTerminalName& name, const nZVORB100::tGUID& device,
                                 iTerminalUtilities& terminals, tStatus2& status) {
    const std::u16string fullName = terminals.getFullName({device, name.terminal}, status);
    return status.isFatal() || fullName.empty() ? std::u16string() : fullName.substr(1);
}

}
