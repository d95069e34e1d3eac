#include "framework/routing/specifier.h"

#include "framework/devices/configuration_store.h"
#include "framework/status/report.h"

#include <algorithm>

DEFINE_IDENTITY(nZVMRU220::iPrimitiveSettingsManager);
DEFINE_IDENTITY(nZVMRU220::tRouteSettings);

REGISTER_CLASS(nZVMRU220, tRouteSettings);

namespace nZVMRU220 {
namespace {

// Signals that every board has inside, whatever its terminals are.
constexpr std::u16string_view kInternalSources[]{u"None", u"Low", u"High", u"Software", u"MasterTimebase"};

// The first line of each bus that joins boards.
constexpr const char16_t* kBusLines[]{u"VRSB0", u"PXI_Trig0"};

bool isInternalSource(std::u16string_view name) {
    return std::ranges::any_of(kInternalSources, [&](auto known) { return compareCaseInsensitive(name, known) == 0; });
}

}

// A device without a class has no terminals.
tTopographyUse::tTopographyUse(std::string_view className, tStatus2& status) {
    if (className.empty()) return;
    topography = createInstanceOf<nZVMRU230::iReferenceCountingTopography>(className, status);
    if (topography) topography->acquire(status);
}

tTopographyUse::~tTopographyUse() {
    tStatus2 dropped;
    if (topography) topography->release(dropped);
}

bool tTopographyUse::hasTerminal(std::u16string_view name, tRouteEnd end) const {
    const auto* information = topography ? topography->getTopographyInformation() : nullptr;
    return information && information->hasTerminal(name, end);
}

std::vector<tCaseInsensitiveBasicString> tTopographyUse::getTerminals(tRouteEnd end) const {
    const auto* information = topography ? topography->getTopographyInformation() : nullptr;
    return information ? information->getTerminals(end) : std::vector<tCaseInsensitiveBasicString>();
}

void tSpecifier::initialize(iPrimitiveSettingsManager& owner, tStatus2& status) {
    if (status.isFatal()) return;
    task = &owner;
    terminals = tTerminalUtilitiesFactory::createTerminalUtilities(task->getHostName());
}

tTerminal tSpecifier::_find(std::u16string_view name, tRouteEnd end, u32 attribute, tStatus2& status) {
    if (status.isFatal()) return {};
    if (!terminals) {
        raise(status, kInternal);
        return {};
    }
    tTerminal terminal = terminals->resolve(name, defaultDevice, status);
    const bool isThere =
        (end == tRouteEnd::source && isInternalSource(terminal.name)) || hasTerminal(terminal, end, status);
    if (!isThere && status.isNotFatal()) {
        tReport report;
        if (attribute != 0) report.attributeID(attribute);
        report.refused(name);
        if (const auto board = boards.find(terminal.device); board != boards.end())
            report.add(tReportKey::allowedTerminals, board->second.getTerminals(end));
        raise(status, kValueNotAllowed, report);
    }
    return terminal;
}

bool tSpecifier::_hasPath(const tTerminal& source, const tTerminal& destination, tStatus2& status) {
    if (source.device == destination.device || source.device == nZVORB100::tGUID()) return true;
    return std::ranges::any_of(kBusLines, [&](const char16_t* line) {
        return hasTerminal({source.device, line}, tRouteEnd::destination, status) &&
               hasTerminal({destination.device, line}, tRouteEnd::source, status);
    });
}

bool tSpecifier::hasTerminal(const tTerminal& terminal, tRouteEnd end, tStatus2& status) {
    if (status.isFatal() || terminal.device == nZVORB100::tGUID()) return false;
    if (const auto known = boards.find(terminal.device); known != boards.end())
        return known->second.hasTerminal(terminal.name, end);
    const auto* store = tConfigurationStore::find(task->getHostName(), status);
    if (!store) return false;
    const std::string topography = store->getTopographyClass(terminal.device, status);
    if (status.isFatal()) return false;
    const auto board = boards.try_emplace(terminal.device, topography, status).first;
    if (status.isNotFatal()) return board->second.hasTerminal(terminal.name, end);
    boards.erase(board);
    return false;
}

void tSpecifier::_claim(tRouteFields route, tStatus2& status) {
    if (status.isFatal()) return;
    if (primitive.getPrimitiveID() == kNoPrimitive)
        primitive.initialize(*task, {tEnvironmentID::kKernel, 0, task->getHostName()},
                             std::string(kRouteSupervisorClass), status);
    primitive.settings.fields() = std::move(route);
    primitive.commit(status);
    if (status.isNotFatal()) claimed = true;
}

void tSpecifier::release(tStatus2& status) {
    if (status.isFatal()) return;
    claimed = false;
    primitive.uncommit(status);
}

}
