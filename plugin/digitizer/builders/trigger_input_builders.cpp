// Where a digitizer's triggers come from.

#include "plugin/digitizer/builders/routing_builder.h"
#include "plugin/digitizer/builders/trigger_sources.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;
using namespace nInputCondition;

constexpr u32 conditionOf(tEdge edge) { return edge == tEdge::rising ? kRisingEdge : kFallingEdge; }
constexpr u32 conditionOf(tSlope slope) { return slope == tSlope::rising ? kRisingEdge : kFallingEdge; }
constexpr u32 conditionOf(tLevel level) { return level == tLevel::high ? kHighLevel : kLowLevel; }

// The start trigger.
struct tGavrikRoutingCommonTriggerInput : tRoutingBuilder {
    using tRoutingBuilder::tRoutingBuilder;
    tReads<tTriggerType> type = reads(kStartTriggerType);
    tReads<tEdge> edge = reads(kStartTriggerDigitalEdge);
    tReads<tText> edgeSource = reads(kStartTriggerDigitalSource);
    tReads<tLevel> level = reads(kStartTriggerDigitalLevel);
    tReads<tText> levelSource = reads(kStartTriggerLevelSource);

    void use(u32 kind, std::u16string_view source, tStatus2& status) {
        k.routing.triggerInputKind = kind;
        connect(source, tRoute::toStartTrigger, status);
    }

    // The arguments tell how the device starts without waiting.
    void build(u32 kindWithoutTrigger, std::u16string_view immediateSource, tStatus2& status) {
        switch (type.getValue(status)) {
        case tTriggerType::none: return use(kindWithoutTrigger, immediateSource, status);
        case tTriggerType::immediate: return use(nTriggerInput::kRouted, immediateSource, status);
        case tTriggerType::software: return use(nTriggerInput::kSoftware, u"SoftwareStart", status);
        case tTriggerType::digitalEdge:
            k.routing.triggerInputCondition = conditionOf(edge.getValue(status));
            return use(nTriggerInput::kRouted, edgeSource.getValue(status), status);
        case tTriggerType::digitalLevel:
            k.routing.triggerInputCondition = conditionOf(level.getValue(status));
            return use(nTriggerInput::kRouted, levelSource.getValue(status), status);
        default:
            k.routing.triggerInputKind = nTriggerInput::kRouted;
            return raise(status, kTriggerTypeNotSupported, report());
        }
    }
};

struct tUSB4471RoutingCommonTriggerInput final : tGavrikRoutingCommonTriggerInput {
    using tGavrikRoutingCommonTriggerInput::tGavrikRoutingCommonTriggerInput;

    void compute(tStatus2& status) override { build(nTriggerInput::kImmediate, u"ImmediateStart", status); }
};

// Starts as soon as the device is ready.
struct tGavrikRoutingJClkyTriggerInputBuilder final : tGavrikRoutingCommonTriggerInput {
    using tGavrikRoutingCommonTriggerInput::tGavrikRoutingCommonTriggerInput;
    tReads<u32> noBypass = reads(attributes.memoryGroupNode);

    void compute(tStatus2& status) override {
        build(nTriggerInput::kRouted,
              noBypass.getValue(status) ? u"RawReadyForStartEventNoBypass" : u"RawReadyForStartEvent", status);
    }
};

struct tUSB4471ReferenceTriggerInputSettingsBuilder final : tRoutingBuilder {
    using tRoutingBuilder::tRoutingBuilder;
    tReads<tTriggerType> type = reads(kReferenceTriggerType);
    tReads<tSlope> slope = reads(kReferenceTriggerAnalogSlope);
    tReads<tEdge> edge = reads(kReferenceTriggerDigitalEdge);
    tReads<tText> digitalSource = reads(kReferenceTriggerDigitalSource);
    tReads<tText> edgeSource = reads(kReferenceTriggerAnalogSource),
                  windowSource = reads(kReferenceTriggerWindowSource);
    std::vector<tReads<tText>> names = readsEach(kChannelName);

    void use(u32 kind, std::u16string_view source, tStatus2& status) {
        k.routing.referenceTriggerInputKind = kind;
        connect(source, tRoute::toReferenceTrigger, status);
    }

    std::size_t findChannel(const tText& name, tStatus2& status) const {
        return std::ranges::find_if(names, [&](const auto& channel) { return channel.getValue(status) == name; }) -
               names.begin();
    }

    // A source that is no channel has no route.
    void useComparator(const tText& source, tStatus2& status) {
        constexpr std::u16string_view kComparators[]{u"AnalogCh0", u"AnalogCh1"};
        const std::size_t channel = findChannel(source, status);
        k.routing.referenceTriggerInputCondition = conditionOf(slope.getValue(status));
        use(nTriggerInput::kRouted,
            channel < std::min(names.size(), std::size(kComparators)) ? kComparators[channel] : u"", status);
    }

    void useTerminal(const tText& source, tStatus2& status) {
        if (findChannel(source, status) < names.size() || source == kExternalTriggerName)
            return raise(status, kDigitalTriggerOnAnalogInput,
                         refusal(digitalSource, digitalSource.getDesiredValue(status)));
        k.routing.referenceTriggerInputCondition = conditionOf(edge.getValue(status));
        use(nTriggerInput::kRouted, source, status);
    }

    void compute(tStatus2& status) override {
        const tTriggerType requested = type.getDesiredValue(status);
        checkListed(type, requested, readCapability(capabilities.supportedTriggerTypes, status), status);
        switch (requested) {
        case tTriggerType::none:
        case tTriggerType::immediate: return use(nTriggerInput::kImmediate, u"ImmediateReference", status);
        case tTriggerType::software: return use(nTriggerInput::kSoftware, u"SoftwareReference", status);
        case tTriggerType::analogEdge: return useComparator(edgeSource.getValue(status), status);
        case tTriggerType::analogWindow: return useComparator(windowSource.getValue(status), status);
        case tTriggerType::digitalEdge: return useTerminal(digitalSource.getValue(status), status);
        default: return raise(status, kDigitizerInternal);
        }
    }
};

// What the carrier lacks, whichever groups of attributes its variant supports.
struct tUSB4471ConfigExemptionsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    std::array<tReads<tText>, 4> sources{reads(kArmTriggerLevelSource), reads(kArmTriggerDigitalSource),
                                         reads(kAdvanceTriggerDigitalSource), reads(kAdvanceTriggerLevelSource)};
    std::array<tReads<u32>, 2> switches{reads(kRecordBoundSwitch), reads(kUseTdc)};
    tLinks option = waitsFor(kOption4903);

    void compute(tStatus2& status) override {
        for (const auto& attribute : switches)
            if (attribute.getDesiredValue(status) != 0)
                raise(status, kValueNotAllowed, report().naming(attribute.getAttributeID()));
        for (const auto& attribute : sources)
            if (!attribute.getDesiredValue(status).empty())
                raise(status, kValueNotAllowed, report().naming(attribute.getAttributeID()));
    }
};

struct tGavrikRoutingJClkSyncEdge final : tBuilder {
    tGavrikRoutingJClkSyncEdge(const tWiring& wiring, tAttributeID<u32> id, iAccessible<u32>& node, u32& enabledField,
                               u32& sameEdgeField)
        : tBuilder(wiring), enable(reads(node)), edge(reads(id)), reference(reads(kSyncEdgeReference)),
          enabled(enabledField), sameEdge(sameEdgeField) {}

    void compute(tStatus2& status) override {
        enabled = enable.getValue(status) != 0;
        sameEdge = enabled && edge.getValue(status) == reference.getValue(status);
    }

    tReads<u32> enable, edge, reference;
    u32 &enabled, &sameEdge;
};

}

void wireScopeTriggerInputs(tWiring& wiring) {
    wiring.add<tUSB4471ConfigExemptionsBuilder>();
    wiring.add<tUSB4471RoutingCommonTriggerInput>();
    wiring.add<tUSB4471ReferenceTriggerInputSettingsBuilder>();
}

void wireSynchronizedTriggerInputs(tWiring& wiring) {
    wiring.add<tGavrikRoutingJClkyTriggerInputBuilder>();
    wiring.add<tUSB4471ReferenceTriggerInputSettingsBuilder>();
}

void addSyncEdgeBuilders(tWiring& wiring) {
    auto& routing = wiring.k.routing;
    wiring.add<tGavrikRoutingJClkSyncEdge>(kSyncEdgeA, wiring.attributes.syncEdgeEnableNode, routing.jclkSyncEnabledA,
                                           routing.jclkSyncSameEdgeA);
    wiring.add<tGavrikRoutingJClkSyncEdge>(kSyncEdgeB, wiring.attributes.memoryGroupNode, routing.jclkSyncEnabledB,
                                           routing.jclkSyncSameEdgeB);
}

}
