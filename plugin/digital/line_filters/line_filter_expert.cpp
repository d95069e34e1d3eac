/*
 * Collects the filter requests of a task and hands them to the line filter primitives.
 * configureLineFilter resolves a terminal to a line, chooses a setting and lets request merge it
 * into the pending entries; commit then writes the whole pending list to the primitives. The
 * committed list records what the last successful commit wrote, and request compares against it to
 * tell a legitimate change from a conflict. initialize has to come first, as it supplies the
 * board, the terminal utilities and the primitives.
 */
#include "plugin/digital/line_filters/line_filter_expert.h"

#include "framework/broker/instance.h"
#include "framework/devices/driver_requests.h"
#include "framework/routing/primitive_settings_manager.h"
#include "framework/runtime/driver_proxy.h"
#include "framework/status/catalogue/terminals.h"
#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tTarskLineFilterExpert);
REGISTER_CLASS(nZVQLX100, tSorvathLineFilterExpert);

namespace nZVQLX100 {

void tTarskLineFilterExpert::initialize(const nZVORB100::tGUID& deviceGUID, u32 primitiveCount,
                                        nZVMEL200::iTaskFacade& task, iTerminalUtilities& terminalUtilities,
                                        tStatus2& status) {
    guarded(status, [&] {
        device = deviceGUID;
        terminals = &terminalUtilities;
        const auto* const manager = castTo<iPrimitiveSettingsManager>(&task, status);
        if (!manager) return;
        const tDriverProxy driver(device, manager->getHostName());
        board = findDeviceDescriptor(driver.query(nDriverRequest::kGetProductID, status), status);
        // A repeated initialization starts with fresh primitives, but the pending and committed
        // entries are kept.
        primitives.clear();
        for (u32 i = 0; i < primitiveCount && status.isNotFatal(); ++i) {
            auto& primitive = primitives.emplace_back();
            primitive.initialize(task, {tEnvironmentID::kKernel}, std::string(nZVQLR100::kLineFilterSupervisorClass),
                                 status);
            // The primitives share the device and the name and differ only in their index, which
            // starts at 0.
            primitive.settings.identifier = {device, std::string(nPrimitives::kLineFilter), static_cast<i32>(i)};
        }
    });
}

void tTarskLineFilterExpert::configureLineFilter(const nZVQTCR100::tLineFilterAttributes& attributes,
                                                 tStatus2& status) {
    guarded(status, [&] {
        if (!board) return raise(status, kInternal);
        const bool isEnabled = attributes.isEnabled.getActualValue(status) != 0;
        // This is refused even when the request turns the filter off.
        if (attributes.unsupported.getState() == tAttributeState::byUser)
            return raise(status, kNotAnswered, aboutDevice(device).attributeID(attributes.unsupported.getID()));
        const auto terminal = terminals->resolve(attributes.terminal.getActualValue(status), device, status);
        if (status.isFatal()) return;
        // A terminal of another device counts as one without a filter. Turning the filter off
        // there is accepted and does nothing; turning it on raises an error.
        const auto line = terminal.device == device ? resolveFilterLine(terminal.name) : std::nullopt;
        if (line)
            request(*line, isEnabled ? chooseSetting(attributes.minimumPulseWidth, status) : tLineFilterCode::kNoFilter,
                    status);
        else if (isEnabled)
            raise(status, kTerminalHasNoFilter);
    });
}

u32 tTarskLineFilterExpert::chooseSetting(tAttribute<double>& width, tStatus2& status) const {
    // There is no default width: an enabled filter needs one that the user has set.
    if (width.getState() != tAttributeState::byUser) {
        raise(status, kFilterWidthNeeded, aboutDevice(device).attributeID(width.getID()));
        return tLineFilterCode::kNoFilter;
    }
    const double seconds = width.getActualValue(status);
    if (const auto setting = findFilterSetting(seconds)) return *setting;
    std::vector<double> legal;
    for (const tFilterWidth& known : kFilterWidths) legal.push_back(known.seconds);
    raise(status, kValueNotAllowed, about(width.getID()).refused(seconds).allowed(legal));
    // This value only completes the return. The status is fatal by now, and request checks it
    // before touching the entries.
    return tLineFilterCode::kNoFilter;
}

// A pending entry can be replaced only while it equals the committed one.
void tTarskLineFilterExpert::request(const tFilterLine& line, u32 setting, tStatus2& status) {
    if (status.isFatal()) return;
    const auto isOfLine = [&](const auto& entry) { return tFilterLine{entry.lineKind, entry.lineNumber} == line; };
    if (const auto earlier = std::ranges::find_if(pending, isOfLine); earlier != pending.end()) {
        if (earlier->filterCode == setting) return;
        // Suppose 125 ns is both committed and pending. A request for 6.425 us replaces the
        // pending entry, but a further one for 2.56 ms before the next commit gives
        // kFilterChangedTwice, as pending and committed now differ. If nothing was committed for
        // the line, two different requests give kFilterRequestsDiffer.
        const auto inForce = std::ranges::find_if(committed, isOfLine);
        if (inForce == committed.end() || inForce->filterCode != earlier->filterCode)
            return raise(status, inForce == committed.end() ? kFilterRequestsDiffer : kFilterChangedTwice,
                         aboutDevice(device)
                             .add(tReportKey::filteredTerminal, nameOf(line))
                             .refused(describeFilterSetting(setting))
                             .add(tReportKey::earlierValue, describeFilterSetting(earlier->filterCode)));
        pending.erase(earlier);
    }
    pending.push_back({.lineNumber = line.number, .filterCode = setting, .lineKind = line.kind});
}

void tTarskLineFilterExpert::commit(tStatus2& status) {
    constexpr u32 kUpdateFlags = 1;
    guarded(status, [&] {
        // The pending entries are not cleared, so a later commit writes the earlier lines again
        // together with the new ones.
        tEntries entries = pending;
        for (auto& primitive : primitives) primitive.settings.filterEntries = entries;
        for (auto& primitive : primitives) primitive.commit(kUpdateFlags, status);
        // After a failure the old list stays, so request goes on treating the new entries as
        // uncommitted changes.
        if (status.isNotFatal()) committed = std::move(entries);
    });
}

void tTarskLineFilterExpert::addCommitControlOperations(tOperations& operations, tStatus2& status) {
    // One operation is added for each primitive, in the order of their indices.
    for (const auto& primitive : primitives)
        operations.add({primitive.getPrimitiveID(), tControlOperation::kCommit}, status);
}

void tTarskLineFilterExpert::addUncommitControlOperations(tOperations& operations, tStatus2& status) {
    for (const auto& primitive : primitives)
        operations.add({primitive.getPrimitiveID(), tControlOperation::kUncommit}, status);
}

}
