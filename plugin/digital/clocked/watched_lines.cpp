/*
 * Turns the two lists of line names into 32-bit masks of port 0 and splits each between the task's
 * line nodes and the plan. Both lists are resolved completely before anything is written, so a bad
 * entry leaves the tree and the plan untouched.
 */
#include "plugin/digital/clocked/watched_lines.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/digital.h"

namespace nZVQLX100 {
namespace {

using namespace nZVCDX100;

// A bit for each line of port 0 that the entry names.
u32 resolve(const tText& entry, const tConfigurationStore& store, const tDigDeviceCapabilities& device,
            tStatus2& status) {
    // Returns an empty mask after raising, so that a refusal can be returned directly.
    const auto refuse = [&](i32 code) {
        raise(status, code, aboutDevice(device.getGUID()).add(tReportKey::connectedChannels, entry));
        return 0u;
    };
    const auto [deviceName, channel] = parseFullyQualifiedPhysicalChannel(entry);
    if (store.findDevice(deviceName, status) != device.getGUID()) return refuse(kWatchedLineOfOtherDevice);
    // Expansion gets its own status so that its error can be replaced: a channel that exists on
    // the device but does not expand to lines is reported as unwatchable. For an unknown channel,
    // the expansion's own error is passed on.
    tStatus2 expansion;
    const auto lines = device.expand(channel, expansion);
    if (expansion.isFatal() && device.hasPhysicalChannel(channel, status)) return refuse(kLineCannotBeWatched);
    status.merge(expansion);
    u32 mask = 0;
    for (const tLineCaps* line : lines) {
        if (line->port != 0) return refuse(kLineCannotBeWatched);
        // "Dev1/port0/line0:3" gives 0b1111. Naming a line twice changes nothing.
        mask |= 1u << line->line;
    }
    return mask;
}

tReport describeEmptyLists(const nZVORB100::tGUID& device) {
    tReport report = aboutDevice(device).listed(kTimingType, tSampleTimingType::changeDetection);
    for (const u32 list : {kChangeDetectionRisingLines, kChangeDetectionFallingLines})
        report.addReportItem(tReportKey::missingAttributeID, std::make_shared<nZVMDBG100::tPropertyIDReportable>(list));
    return report;
}

}

void markWatchedLines(const tWatchedLines& lists, std::string_view hostName, const tDigDeviceCapabilities& device,
                      tLineTree& tree, tCDIOPlan& plan, tStatus2& status) {
    // With a fatal status the store stays null, and resolveAll() skips the entries before
    // dereferencing it.
    const tConfigurationStore* const store = status.isFatal() ? nullptr : tConfigurationStore::find(hostName, status);
    const auto resolveAll = [&](std::span<const tText> list) {
        u32 mask = 0;
        for (const tText& entry : list)
            if (!entry.empty() && status.isNotFatal()) mask |= resolve(entry, *store, device, status);
        return mask;
    };
    u32 rising = resolveAll(lists.rising), falling = resolveAll(lists.falling);
    if (status.isFatal()) return;
    // One empty list is fine; both together are refused.
    if ((rising | falling) == 0) return raise(status, kNoLinesToWatch, describeEmptyLists(device.getGUID()));

    for (auto& [port, subdevice] : tree.getSubdevices())
        for (auto& [number, node] : subdevice.lines) {
            auto* const line = castTo<tCDIOLineNode>(node.get(), status);
            if (!line) return;
            // A line of another port gets 0, which also clears marks left from an earlier call.
            const u32 own = port == 0 ? line->getMask() : 0;
            line->watchesRising = rising & own;
            line->watchesFalling = falling & own;
            // Marked bits are removed, so the plan receives just the lines outside the task. If
            // rising is 0x0F and a node's mask is 0x04, 0x0B remains.
            rising &= ~own;
            falling &= ~own;
        }
    plan.extraRisingLines = rising;
    plan.extraFallingLines = falling;
}

}
