#include "plugin/digitizer/builders/route_table.h"

namespace nZVHSDE4QLR100 {
namespace {

struct tRow {
    tRoute route;
    std::u16string_view source, destination;
};

using enum tRoute;

// In the order of registration.
// clang-format off
constexpr tRow kRows[]{
    {toStartTrigger,             u"",                            u"StartTrigger"},
    {toReferenceTrigger,         u"",                            u"ReferenceTrigger"},
    {toArmTrigger,               u"",                            u"ArmTrigger"},
    {toAdvanceTrigger,           u"",                            u"RecordAdvanceTrigger"},
    {toTdcInput,                 u"",                            u"TDCInput"},
    {toSampleClock,              u"",                            u"SampleClock"},
    {toReferenceClock,           u"",                            u"ReferenceClock"},
    {toTdcTrigger,               u"",                            u"TDCTrigger"},
    {fromJClock,                 u"JClock",                      u""},
    {fromClock10Pulse,           u"Clock10Pulse",                u""},
    {toClk10,                    u"",                            u"CLK10"},
    {fromOscillator,             u"Internal10MHzOsc",            u""},
    {secondFromOscillator,       u"Internal10MHzOsc",            u""},
    {fromReadyForReference,      u"ReadyForReferenceEvent",      u""},
    {fromReadyForAdvance,        u"ReadyForAdvanceEvent",        u""},
    {fromReadyForStart,          u"ReadyForStartEvent",          u""},
    {fromReadyForStartOrAdvance, u"ReadyForStartOrAdvanceEvent", u""},
    {fromStarted,                u"StartedEvent",                u""},
    {fromEndOfRecord,            u"EndOfRecordEvent",            u""},
    {fromDone,                   u"DoneEvent",                   u""},
    {fromFrequencyOut,           u"FrequencyOut",                u""},
    {fromReferenceClock,         u"ReferenceClock",              u""},
    {fromStartTrigger,           u"StartTrigger",                u""},
    {fromReferenceTrigger,       u"ReferenceTrigger",            u""},
    {fromAnalogReferenceEvent,   u"AsyncAnalogReferenceEvent",   u""},
    {secondToTdcInput,           u"",                            u"TDCInput"},
    {fromAdvanceTrigger,         u"RecordAdvanceTrigger",        u""},
    {fromArmTrigger,             u"ArmTrigger",                  u""},
    {fromDividedSampleClock,     u"SampleDivNClock",             u""},
    {fromSampleClock,            u"SampleClock",                 u""},
    {fromReadyForReferenceArm,   u"ReadyForReferenceArmEvent",   u""},
};
// clang-format on
static_assert(std::size(kRows) == tRouteSpecifiers::kRouteCount);

}

void tRouteSpecifiers::initialize(iPrimitiveSettingsManager& owner, const nZVORB100::tGUID& defaultDevice,
                                  bool withoutHardware, tStatus2& status) {
    guarded(status, [&] {
        task = &owner;
        device = defaultDevice;
        isWithoutHardware = withoutHardware;
        registered.clear();
        registered.reserve(kRouteCount);
        for (const tRow& row : kRows) {
            tRouteSpecifier& route = (*this)[row.route];
            addRouteSpecifier(route, status);
            route.setSource(row.source, status);
            route.setDestination(row.destination, status);
        }
    });
}

void tRouteSpecifiers::addRouteSpecifier(nZVMRU220::tSpecifier& specifier, tStatus2& status) {
    guarded(status, [&] {
        if (!task) return raise(status, kNullPointer);
        registered.push_back(&specifier);
        specifier.initialize(*task, status);
        specifier.setDefaultDevice(device, status);
        specifier.setCompileEnabled(!isWithoutHardware, status);
    });
}

void tRouteSpecifiers::collectCommitOperations(tOperations& operations, tStatus2& status) const {
    for (const auto* specifier : registered)
        if (specifier->expectsControlOperations(status))
            operations.add(specifier->getCommitControlOperation(status), status);
}

void tRouteSpecifiers::collectUncommitOperations(tOperations& operations, tStatus2& status) const {
    for (const auto* specifier : registered)
        if (specifier->expectsControlOperations(status))
            operations.add(specifier->getUncommitControlOperation(status), status);
}

}
