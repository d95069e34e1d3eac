// The reference trigger: its type, and the input that it watches.

#include "plugin/digitizer/builders/approx_search.h"
#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/trigger_sources.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

struct tGavrikTriggerTypeSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tTriggerType> type = reads(kReferenceTriggerType);
    tReads<u32> ospOverride = reads(attributes.ospTriggerOverride);

    void compute(tStatus2& status) override {
        using enum tTriggerType;
        using namespace nTriggerType;
        constexpr tCodeRow<tTriggerType> kCodes[]{{digitalEdge, kDigital},          {analogEdge, kAnalog},
                                                  {analogWindow, kAnalog},          {software, kSoftware},
                                                  {tTriggerType{12345}, kSoftware}, {none, kImmediate},
                                                  {immediate, kImmediate},          {kAlternateTrigger, kAlternate}};
        if (ospOverride.getValue(status)) return storeCode(k.trigger.triggerTypeCode, immediate, kCodes, status);
        checkListed(type, type.getValue(status), readCapability(capabilities.supportedTriggerTypes, status), status);
        storeCode(k.trigger.triggerTypeCode, type.getValue(status), kCodes, status);
    }
};

// The sources are the channels, by their names in the task, and after them the external input.
struct tGavrikAnalogTriggerSourceSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tAnalogTriggerSources trigger{*this, attributes};
    std::vector<tReads<tText>> channelNames = readsEach(kChannelName);
    tWrites<u32> sourceIndex = writes(attributes.analogTriggerSourceIndex),
                 sourceCode = writes(attributes.analogTriggerSourceCode);

    std::optional<u32> findSource(const tReads<tText>& source, tStatus2& status) const {
        std::vector<std::u16string_view> names;
        for (const auto& name : channelNames) names.push_back(name.getValue(status)); // empty when not in the task
        if (readCapability(capabilities.hasExternalTriggerInput, status)) names.push_back(kExternalTriggerName);
        const tText& requested = source.getDesiredValue(status);
        for (u32 index = 0; index < names.size(); ++index)
            if (!names[index].empty() && requested == names[index]) return index;

        tBuilderReport refused = refusal(source, requested).choices();
        for (const auto name : names)
            if (!name.empty()) refused.choice(name);
        raise(status, kValueNotAllowed, refused);
        return std::nullopt;
    }

    void compute(tStatus2& status) override {
        constexpr u32 kExternalInputCode = 8;
        const auto* source = trigger.getSource(status);
        const auto index = source ? findSource(*source, status) : 0;
        if (!index) return;
        k.trigger.triggerSourceCode = *index < channelNames.size() ? *index : kExternalInputCode;
        sourceCode.setValue(k.trigger.triggerSourceCode, status);
        sourceIndex.setValue(*index, status);
    }
};

struct tGavrikTriggerSlopeSettingsBuilder : tBuilder {
    using tBuilder::tBuilder;
    tReads<tTriggerType> type = reads(kReferenceTriggerType);
    tReads<tSlope> slope = reads(kReferenceTriggerAnalogSlope);
    tReads<tEdge> edge = reads(kReferenceTriggerDigitalEdge);
    tWrites<u32> slopeCode = writes(attributes.triggerSlopeCode);

    template <class T> u32 codeOf(const tReads<T>& direction, tStatus2& status) const {
        constexpr tCodeRow<T> kCodes[]{{T::rising, nTriggerSlope::kRising}, {T::falling, nTriggerSlope::kFalling}};
        return lookUp(direction, kCodes, status).value_or(nTriggerSlope::kFalling);
    }

    void compute(tStatus2& status) override {
        const tTriggerType inForce = type.getValue(status);
        k.trigger.triggerSlopeSetting = inForce == tTriggerType::analogEdge    ? codeOf(slope, status)
                                        : inForce == tTriggerType::digitalEdge ? codeOf(edge, status)
                                                                               : nTriggerSlope::kFalling;
        slopeCode.setValue(k.trigger.triggerSlopeSetting, status);
    }
};

struct tYurnTriggerSlopeSettingsBuilder final : tGavrikTriggerSlopeSettingsBuilder {
    using tGavrikTriggerSlopeSettingsBuilder::tGavrikTriggerSlopeSettingsBuilder;
    tLinks link = waitsFor(attributes.slopeLinkNode);
};

struct tGavrikTriggerCouplingSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tCoupling> coupling = reads(kReferenceTriggerWindowCoupling);
    tReads<u32> sourceIndex = reads(attributes.analogTriggerSourceIndex);

    void compute(tStatus2& status) override {
        constexpr tCodeRow<tCoupling> kCodes[]{{tCoupling::ac, 2},
                                               {tCoupling::dc, 1},
                                               {tCoupling{10067}, 4},
                                               {tCoupling{10075}, 3},
                                               {tCoupling{10477}, 6}};
        const tCoupling requested = coupling.getDesiredValue(status);
        const auto& ofExternalInput = readCapability(capabilities.externalTriggerCouplings, status);
        const bool isChannel = sourceIndex.getValue(status) < readCapability(capabilities.channelCount, status);
        const auto& allowed =
            isChannel ? readCapability(capabilities.channelTriggerCouplings, status) : ofExternalInput;
        if (std::ranges::count(allowed, requested) == 0)
            raise(status,
                  std::ranges::count(ofExternalInput, requested) ? kCouplingOfExternalTriggerOnly : kValueNotAllowed,
                  refusal(coupling, requested).listOf(allowed));
        storeCode(k.trigger.triggerCouplingCode, requested, kCodes, status);
    }
};

struct tGavrikExtTrigChannelSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tCoerces<double> impedance = coerces(kExternalTriggerImpedance);
    tReads<tHsdCalSignalWaveform> calSignal = reads(kCalSignalWaveform);
    tReads<u32> sourceIndex = reads(attributes.analogTriggerSourceIndex);

    void chooseImpedance(tStatus2& status) {
        const double requested = impedance.getDesiredValue(status);
        const auto& offered = readCapability(capabilities.externalTriggerImpedances, status);
        const tApproxValue* found = findApproxEqualEntry(offered, {requested});
        if (!found) {
            tBuilderReport refused = refusal(impedance, truncateTo<i32>(requested));
            for (const auto& entry : offered) refused.item(tReportKey::allowedImpedance, saturateToU32(entry.value));
            return raise(status, kTriggerImpedanceNotSupported, refused);
        }
        impedance.setValue(found->value, status);
        const bool isHigh = approxEqualPair({1e6}, *found);
        if (!isHigh && !approxEqualPair({50.0}, *found)) return raise(status, kDigitizerInternal);
        k.trigger.externalTriggerImpedanceCode = isHigh ? 2 : 1;
    }

    void compute(tStatus2& status) override {
        if (!readCapability(capabilities.hasExternalTriggerInput, status)) return;
        chooseImpedance(status);
        k.trigger.externalTriggerInUse =
            calSignal.getDesiredValue(status) == tHsdCalSignalWaveform::none &&
            sourceIndex.getValue(status) == readCapability(capabilities.externalTriggerSourceIndex, status);
    }
};

}

void wireTrigger(tWiring& wiring) {
    wiring.add<tGavrikTriggerTypeSettingsBuilder>();
    wiring.add<tGavrikAnalogTriggerSourceSettingsBuilder>();
    wiring.add<tYurnTriggerSlopeSettingsBuilder>();
    wiring.add<tGavrikTriggerCouplingSettingsBuilder>();
    wiring.add<tGavrikExtTrigChannelSettingsBuilder>();
    addTriggerLevelBuilders(wiring);
}

}
