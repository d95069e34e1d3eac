// Where a digitizer's clocks come from, and where its signals go.

#include "framework/routing/terminal_operation_specifier.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/routing_builder.h"
#include "plugin/support/rounding.h"

namespace nZVHSDE4QLR100 {
namespace {

constexpr u32 kNotExported = 4;

std::u16string_view withoutNone(std::u16string_view name) { return isNoTerminal(name) ? u"" : name; }

struct tGavrikRoutingDestinationBuilder final : tRoutingBuilder {
    tGavrikRoutingDestinationBuilder(const tWiring& wiring, tAttributeID<tTexts> id, tRoute signal)
        : tRoutingBuilder(wiring), destinations(reads(id)), route(signal) {}

    void compute(tStatus2& status) override { connect(route, destinations.getValue(status), status); }

    tReads<tTexts> destinations;
    const tRoute route;
};

// The base of the builders that export a signal which may come from outside.
struct tInputExportBuilder : tRoutingBuilder {
    explicit tInputExportBuilder(const tWiring& wiring) : tRoutingBuilder(wiring) {
        routes.addRouteSpecifier(operation, wiring.status);
    }

    // A terminal that is the signal's source too is no end of the route, but is switched to an output.
    void exportInput(tRoute input, tRoute signal, tTexts destinations, tStatus2& status) {
        const std::u16string& source = routes[input].getSource();
        if (std::erase_if(destinations, [&](const tText& name) { return terminalNameIs(name, source, status); }) != 0) {
            operation.setTerminal(source, status);
            operation.compile(status);
        } else {
            operation.release(status);
        }
        connect(signal, destinations, status);
    }

    tTerminalOperationSpecifier operation;
};

struct tStartTriggerExportBuilder final : tInputExportBuilder {
    using tInputExportBuilder::tInputExportBuilder;
    tReads<tTexts> destinations = reads(kStartTriggerDestinations);
    tLinks input = waitsFor(kStartTriggerType, kStartTriggerDigitalSource, kStartTriggerLevelSource);

    void compute(tStatus2& status) override {
        exportInput(tRoute::toStartTrigger, tRoute::fromStartTrigger, destinations.getValue(status), status);
    }
};

struct tReferenceTriggerExportBuilder final : tInputExportBuilder {
    using tInputExportBuilder::tInputExportBuilder;
    tReads<tTexts> destinations = reads(kReferenceTriggerDestinations);
    tLinks input = waitsFor(kReferenceTriggerType, kReferenceTriggerDigitalSource);

    void compute(tStatus2& status) override {
        exportInput(tRoute::toReferenceTrigger, tRoute::fromReferenceTrigger, destinations.getValue(status), status);
    }
};

struct tGavrikRoutingSourceBuilder final : tRoutingBuilder {
    tGavrikRoutingSourceBuilder(const tWiring& wiring, tAttributeID<tText> id, tRoute input)
        : tRoutingBuilder(wiring), source(coerces(id)), route(input) {}

    void compute(tStatus2& status) override {
        source.setValue(withoutNone(source.getValue(status)), status);
        connect(source.getValue(status), route, status);
    }

    tCoerces<tText> source;
    const tRoute route;
};

struct tUSB4471SampleClockSource final : tRoutingBuilder {
    using tRoutingBuilder::tRoutingBuilder;
    tReads<tText> timebase = reads(kTimebaseSource);
    tReads<tClockScheme> scheme = reads(attributes.clockScheme);

    void compute(tStatus2& status) override {
        switch (scheme.getValue(status)) {
        case tClockScheme::lockedToReference: return raise(status, kNoLockToReference, report());
        case tClockScheme::onboardClock: return connect(u"VCXO", tRoute::toSampleClock, status);
        case tClockScheme::externalTimebase:
            if (isNoTerminal(timebase.getValue(status)))
                return raise(status, kValueNotAllowed,
                             refusal(timebase, timebase.getDesiredValue(status)).choices().choice(u"OnboardClock"));
            return connect(timebase.getValue(status), tRoute::toSampleClock, status);
        }
        raise(status, kDigitizerInternal);
    }
};

struct tGavrikSampleClockSourceBuilder final : tRoutingBuilder {
    using tRoutingBuilder::tRoutingBuilder;
    tReads<tClockScheme> scheme = reads(attributes.clockScheme);
    tReads<tText> timebase = reads(kTimebaseSource);

    void use(std::u16string_view source, u32 code, tStatus2& status) {
        k.clocking.sampleClockSourceCode = code;
        connect(source, tRoute::toSampleClock, status);
    }

    void compute(tStatus2& status) override {
        constexpr tCodeRow<std::u16string_view> kInputs[]{{u"PXI_Star", 3}, {u"ClkIn", 0}};
        constexpr u32 kInternalClock = 4;
        const std::u16string_view input = withoutNone(timebase.getDesiredValue(status));
        switch (scheme.getValue(status)) {
        case tClockScheme::lockedToReference: return use(u"PLL", kInternalClock, status);
        case tClockScheme::onboardClock: return use(u"VCXO", kInternalClock, status);
        case tClockScheme::externalTimebase:
            if (const auto code = findTerminal(input, kInputs, status)) return use(input, *code, status);
            return raise(status, kTimebaseSourceNotSupported, report());
        }
        raise(status, kDigitizerInternal);
    }
};

// A divided sample clock leaves through a terminal of its own, which not every device has.
struct tGavrikSampleClockDestinationBuilder final : tInputExportBuilder {
    using tInputExportBuilder::tInputExportBuilder;
    tReads<tTexts> destinations = reads(kSampleClockDestinations);
    tReads<u32> divisor = reads(attributes.sampleClockDivisor), ospInUse = reads(attributes.ospInUse);
    tLinks input = waitsFor(attributes.clockScheme, kTimebaseSource);

    void compute(tStatus2& status) override {
        const tTexts &requested = destinations.getDesiredValue(status), none;
        const bool isExported = !requested.empty(), isDivided = divisor.getValue(status) >= 2;
        k.clocking.sampleClockExportCode = isExported ? 0 : kNotExported;
        if (isExported && ospInUse.getValue(status)) raise(status, kClockExportWithProcessing, report());
        if (isExported && isDivided && !readCapability(capabilities.sampleClockDestinationFlag, status))
            raise(status, kDividedClockExport);
        exportInput(tRoute::toSampleClock, tRoute::fromSampleClock, isDivided ? none : requested, status);
        connect(tRoute::fromDividedSampleClock, isDivided ? requested : none, status);
    }
};

struct tGavrikReferenceClockSourceBuilder final : tRoutingBuilder {
    using tRoutingBuilder::tRoutingBuilder;
    tReads<tClockScheme> scheme = reads(attributes.clockScheme);
    tReads<tText> source = reads(kReferenceClockSource);
    tWrites<u32> kind = writes(attributes.referenceClockKind);

    void compute(tStatus2& status) override {
        using namespace nReferenceSource;
        constexpr tCodeRow<std::u16string_view> kInputs[]{
            {u"PXI_Clk10", kBackplane10MHz}, {u"PXI_Trig7", kBackplane10MHz},   {u"Internal10MHzOsc", kOscillator},
            {u"ClkIn", kClockInput},         {u"PXI_Clk100", kBackplane100MHz}, {u"PXI_Clk", kBackplane}};
        const std::u16string_view input = withoutNone(source.getValue(status));
        const tClockScheme inForce = scheme.getValue(status);
        if (inForce > tClockScheme::externalTimebase) return raise(status, kDigitizerInternal);
        u32& code = k.clocking.referenceClockSourceCode;
        code = inForce == tClockScheme::lockedToReference ? findTerminal(input, kInputs, status).value_or(code) : kNone;
        kind.setValue(code, status);
        connect(input, tRoute::toReferenceClock, status);
    }
};

struct tGavrikReferenceClockDestinationBuilder final : tInputExportBuilder {
    using tInputExportBuilder::tInputExportBuilder;
    tReads<tTexts> destinations = reads(kExportedReferenceClockDestinations);
    tReads<tText> timebase = reads(kTimebaseSource);
    tLinks input = waitsFor(kReferenceClockSource);

    void compute(tStatus2& status) override {
        k.clocking.referenceClockExportCode = kNotExported;
        const tTexts& requested = destinations.getValue(status);
        if (!requested.empty() && !isOnboardClock(timebase.getValue(status), deviceGuid, terminalUtilities, status))
            raise(status, kReferenceExportWithTimebase, report());
        exportInput(tRoute::toReferenceClock, tRoute::fromReferenceClock, requested, status);
    }
};

// To export a reference clock that has no source makes the internal oscillator its source. On the backplane's clock
// line the oscillator goes out itself and is taken back in, so that this device sees the same edges as the others.
struct tGavrikReferenceClockCoercionBuilder final : tRoutingBuilder {
    using tRoutingBuilder::tRoutingBuilder;
    tCoerces<tTexts> clockDestinations = coerces(kExportedReferenceClockDestinations);
    tCoerces<tText> source = coerces(kReferenceClockSource);
    tCoerces<tTexts> oscillatorDestinations = coerces(kOscillatorDestinations);

    void compute(tStatus2& status) override {
        constexpr std::u16string_view kClockLine = u"PXI_Trig7";
        const auto isClockLine = [&](const tText& name) { return terminalNameIs(kClockLine, name, status); };
        tTexts ofClock = clockDestinations.getDesiredValue(status);
        tTexts ofOscillator = oscillatorDestinations.getDesiredValue(status);
        tText chosen = source.getDesiredValue(status);
        if (isNoTerminal(chosen)) {
            chosen = ofClock.empty() ? u"none" : u"Internal10MHzOsc";
            if (std::erase_if(ofClock, isClockLine) != 0) {
                chosen = kClockLine;
                if (std::ranges::none_of(ofOscillator, isClockLine)) ofOscillator.push_back(chosen);
                for (tTexts* list : {&ofClock, &ofOscillator}) std::sort(list->begin(), list->end());
            }
        }
        oscillatorDestinations.setValue(ofOscillator, status);
        source.setValue(chosen, status);
        clockDestinations.setValue(ofClock, status);
    }
};

struct tGavrikEventPulseWidthBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<double> boardRate = reads(attributes.boardClockRate);

    void compute(tStatus2& status) override {
        constexpr double kPulseWidth = 1.4998999999999998e-7; // just under 150 ns, which is 15 ticks at 100 MHz
        for (auto& line : k.routing.lines) line.pulseWidthTicks = ceilToU32(boardRate.getValue(status) * kPulseWidth);
    }
};

struct tExport {
    tAttributeID<tTexts> destinations;
    tRoute route;
};

void addExports(tWiring& wiring, std::initializer_list<tExport> exports) {
    for (const auto& [destinations, route] : exports) wiring.add<tGavrikRoutingDestinationBuilder>(destinations, route);
}

// clang-format off
constexpr tExport
    kDoneExport             {kDoneEventDestinations,         tRoute::fromDone},
    kEndOfRecordExport      {kEndOfRecordDestinations,       tRoute::fromEndOfRecord},
    kReadyForStartExport    {kReadyForStartDestinations,     tRoute::fromReadyForStart},
    kReadyForReferenceExport{kReadyForReferenceDestinations, tRoute::fromReadyForReference},
    kFrequencyOutExport     {kFrequencyOutDestinations,      tRoute::fromFrequencyOut};
// clang-format on

}

void wireScopeRouting(tWiring& wiring) {
    wireScopeTriggerInputs(wiring);
    wiring.add<tStartTriggerExportBuilder>();
    wiring.add<tReferenceTriggerExportBuilder>();
    addExports(wiring, {kDoneExport, kReadyForStartExport, kReadyForReferenceExport});
    addClockSchemeBuilder(wiring);
    wiring.add<tUSB4471SampleClockSource>();
    wiring.add<tGavrikReferenceClockDestinationBuilder>();
    wiring.add<tGavrikSampleClockDestinationBuilder>();
    addExports(wiring, {kFrequencyOutExport, kEndOfRecordExport});
}

void wireSynchronizedRouting(tWiring& wiring) {
    wiring.add<tGavrikSampleClockSourceBuilder>();
    wiring.add<tGavrikSampleClockDestinationBuilder>();
    wiring.add<tGavrikReferenceClockSourceBuilder>();
    wiring.add<tGavrikReferenceClockDestinationBuilder>();
    wireSynchronizedTriggerInputs(wiring);
    wiring.add<tGavrikRoutingSourceBuilder>(kClk10Source, tRoute::toClk10);
    wiring.add<tStartTriggerExportBuilder>();
    wiring.add<tReferenceTriggerExportBuilder>();
    addExports(wiring, {kDoneExport,
                        kEndOfRecordExport,
                        {kStartedEventDestinations, tRoute::fromStarted},
                        kReadyForStartExport,
                        {kReadyForStartOrAdvanceDestinations, tRoute::fromReadyForStartOrAdvance},
                        {kReadyForAdvanceDestinations, tRoute::fromReadyForAdvance},
                        {kReadyForReferenceArmDestinations, tRoute::fromReadyForReferenceArm},
                        kReadyForReferenceExport,
                        {kOscillatorDestinations, tRoute::fromOscillator},
                        kFrequencyOutExport});
    addSyncEdgeBuilders(wiring);
    wiring.add<tGavrikEventPulseWidthBuilder>();
}

void addReferenceClockCoercionBuilder(tWiring& wiring) { wiring.add<tGavrikReferenceClockCoercionBuilder>(); }

}
