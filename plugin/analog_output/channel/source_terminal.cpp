/*
 * Turns the terminal name asked for as a DAC's reference or offset into the code for the DAC. The
 * requested name is first resolved to a local and a full form for this device, then compared with
 * the listed terminals in one pass. A match stores the full name in the attribute and returns its
 * code. The names passed over on the way are collected, so that a failure can report what would
 * have been accepted.
 */
#include "plugin/analog_output/channel/source_terminal.h"

#include "plugin/experts/terminal_name.h"
#include "plugin/settings/fields/ao_codes.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

using nZVQLR100::tDACSource;

// clang-format off
constexpr struct { std::string_view name; i32 code; } kSourceCodes[]{
    {"EXTREF", tDACSource::kExternalPin},
    {"ATXF0",  tDACSource::kFirstTriggerInput},
    {"ATXF1",  tDACSource::kFirstTriggerInput + 1},
    {"ao0",    tDACSource::kFirstOutput},
    {"ao1",    tDACSource::kFirstOutput + 1},
    {"ao2",    tDACSource::kFirstOutput + 2},
    {"ao3",    tDACSource::kFirstOutput + 3},
    {"AOGND",  tDACSource::kGround},
};
// clang-format on

i32 toCode(std::string_view terminal, tStatus2& status) {
    for (const auto& [name, code] : kSourceCodes)
        if (name == terminal) return code;
    raise(status, kUndefined, aboutName(terminal));
    return tDACSource::kGround;
}

struct tResolvedName {
    std::u16string local, full;
};

// Channels are named without a slash in front, "Dev1/ao0", and other terminals with one. Empty for another device.
tResolvedName resolve(const tOutputDevice& device, const std::u16string& name, tStatus2& status) {
    const tTerminalName parts = splitTerminalName(name);
    if (isTerminalInLists(parts, device.board)) {
        // A name without a device is taken as one of this device, and its full name is built. A
        // name with a device is kept as the user wrote it, provided that it resolves to this
        // device.
        if (!parts.device) return {parts.terminal, buildTerminalName(parts, device.guid, device.terminals, status)};
        return resolveTerminalName(parts, device.guid, device.terminals) ? tResolvedName{parts.terminal, name}
                                                                         : tResolvedName();
    }
    // This lookup has its own status, so a name that it cannot resolve ends in the caller's list
    // of allowed names instead of the lookup's error.
    tStatus2 unknownDevice;
    const auto found = device.terminals.resolve(name, device.guid, unknownDevice);
    if (unknownDevice.isFatal() || found.device != device.guid) return {};
    return {found.name, device.terminals.getFullName(found, status)};
}

}

// Failures return kGround, which is also the code of AOGND, so only the status tells the two
// apart.
i32 resolveSourceTerminal(const tOutputDevice& device, std::span<const std::string_view> listed, u32 channel,
                          tAttribute<tText>& terminal, tStatus2& status) {
    if (status.isFatal()) return tDACSource::kGround;
    tResolvedName wanted = resolve(device, terminal.getRequestedValue(), status);
    std::vector<std::u16string> allowed;
    for (const std::string_view name : listed) {
        const i32 code = toCode(name, status);
        // The channel's own output is neither matched nor offered: for channel 1, "ao1" has the
        // code kFirstOutput + 1 and is skipped. After a fatal status the remaining names are
        // skipped too.
        if (status.isFatal() || code == tDACSource::kFirstOutput + static_cast<i32>(channel)) continue;
        const std::u16string wide = toUtf16(name);
        // The local name is empty for a terminal of another device, so it equals none of the names
        // that have a code.
        if (compareCaseInsensitive(wide, wanted.local) == 0) {
            terminal.setActualValue(std::move(wanted.full));
            return code;
        }
        allowed.push_back(resolve(device, wide, status).full);
    }
    raise(status, kValueNotAllowed, terminal.refused().allowed(allowed));
    return tDACSource::kGround;
}

}
