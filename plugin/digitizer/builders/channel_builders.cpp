// The front end of a channel: whether it runs, and its coupling, impedance, bandwidth and terminal configuration.

#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/trigger_sources.h"
#include "plugin/support/rounding.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

// A differential channel claims its partner's input as its negative one. A channel that is its own partner has none.
struct tPairedChannelBuilder : tChannelBuilder {
    tPairedChannelBuilder(const tWiring& wiring, u32 index, u32 partner)
        : tChannelBuilder(wiring, index), partnerIndex(partner) {}

    template <class T> std::optional<tReads<T>> readsOfPartner(tAttributeID<T> id) {
        // Without a partner there is no accessor; subclasses may dereference theirs only after
        // isClaimed has returned true, since that implies a partner.
        if (partnerIndex == channelIndex) return std::nullopt;
        return reads(attributes.channel(partnerIndex)[id]);
    }
    // A missing partner accessor means false; only the partner's configuration counts, not the
    // channel's own.
    bool isClaimed(tStatus2& status) const {
        return partnerConfiguration && partnerConfiguration->getValue(status) == tTerminalConfiguration::differential;
    }

    // Declared before partnerConfiguration, whose initializer calls readsOfPartner and so already
    // needs the index.
    const u32 partnerIndex;
    tLinks name = waitsFor(kChannelName);
    std::optional<tReads<tTerminalConfiguration>> partnerConfiguration = readsOfPartner(kTerminalConfiguration);
};

// A channel runs when it is enabled, when the trigger watches it, or when its partner claims it.
struct tGavrikChannelEnableSettingsBuilder final : tPairedChannelBuilder {
    using tPairedChannelBuilder::tPairedChannelBuilder;
    tReads<u32> enable = reads(kChannelEnabled);
    tReads<tText> channelName = reads(kChannelName);
    tAnalogTriggerSources trigger{*this, attributes};

    void compute(tStatus2& status) override {
        const u32 enabled = uChannel.channelEnabled = enable.getDesiredValue(status);
        const bool claimed = isClaimed(status);
        // The input already serves as the partner's negative one, so the user can't enable the
        // channel too; 0 is the one choice offered. The method goes on after the raise and still
        // fills in the record.
        if (enabled && claimed)
            raise(status, kValueNotAllowed, refusal(enable, tEnumValue(enabled)).choices().choice(tEnumValue(0)));
        if (channelIndex >= readCapability(capabilities.channelCount, status))
            raise(status, kChannelBeyondDevice, report());
        // With a null source the channel isn't watched; otherwise the names are compared.
        const auto* source = trigger.getSource(status);
        const bool isWatched = source && source->getValue(status) == channelName.getValue(status);
        // A disabled channel that the trigger watches gets channelActive 1, while channelEnabled
        // in its u record stays 0.
        kChannel.channelActive = isWatched || claimed ? 1 : enabled;
    }
};

struct tGavrikAiCouplingSettingsBuilder final : tPairedChannelBuilder {
    using tPairedChannelBuilder::tPairedChannelBuilder;
    tReads<tCoupling> own = reads(kCoupling);
    std::optional<tReads<tCoupling>> partners = readsOfPartner(kCoupling);

    void compute(tStatus2& status) override {
        // Ground has the same code as DC; tGavrikUsingCalSignalSettingsBuilder sets the flag that
        // tells them apart.
        constexpr tCodeRow<tCoupling> kCodes[]{{tCoupling::ac, nChannelCoupling::kAC},
                                               {tCoupling::dc, nChannelCoupling::kDC},
                                               {tCoupling::ground, nChannelCoupling::kDC}};
        // A claimed channel takes its partner's coupling, so that both inputs of the pair are set
        // alike.
        const tCoupling coupling = (isClaimed(status) ? *partners : own).getDesiredValue(status);
        if (checkListed(own, coupling, readCapability(capabilities.supportedCouplings, status), status))
            storeCode(kChannel.couplingCode, coupling, kCodes, status);
    }
};

// Looks the impedance up in the board's list and uses the position found for the code as well, so
// impedanceValues and impedanceCodes must stand in the same order.
struct tGavrikImpedanceSettingsBuilder : tPairedChannelBuilder {
    using tPairedChannelBuilder::tPairedChannelBuilder;
    tReads<double> own = reads(kInputImpedance);
    std::optional<tReads<double>> partners = readsOfPartner(kInputImpedance);
    tWrites<double> effective = writes(channel.effectiveImpedance);

    void compute(tStatus2& status) override {
        const double ohms = (isClaimed(status) ? *partners : own).getValue(status);
        const auto& impedances = readCapability(capabilities.impedanceValues, status);
        const auto index = findValueInList(ohms, impedances, 1e-12);
        if (!index)
            return raise(status, kValueNotAllowed,
                         refusal(own, saturateToU32(ohms)).add(tReportKey::allowedTerminals, impedances));
        kChannel.impedanceCode = entryOf(capabilities.impedanceCodes, *index, status);
        // Passes on the board's own figure, not the requested one, which may differ within the
        // tolerance.
        effective.setValue(uChannel.inputImpedance = impedances[*index], status);
    }
};

struct tYurnImpedanceSettingsBuilder final : tGavrikImpedanceSettingsBuilder {
    using tGavrikImpedanceSettingsBuilder::tGavrikImpedanceSettingsBuilder;
    tReads<tCoupling> coupling = reads(kCoupling);

    void compute(tStatus2& status) override {
        // Must come first, since the check below reads the impedanceCode that it stores.
        tGavrikImpedanceSettingsBuilder::compute(status);
        if (kChannel.impedanceCode == 50 && coupling.getValue(status) == tCoupling::ac)
            raise(status, kACCouplingAt50Ohm, report());
    }
};

// The narrowest filter that passes the requested bandwidth; 0 and -1 leave the choice to the device.
struct tGavrikBandwidthSettingsBuilder final : tPairedChannelBuilder {
    using tPairedChannelBuilder::tPairedChannelBuilder;
    tCoerces<double> own = coerces(kFilterCutoff);
    std::optional<tReads<double>> partners = readsOfPartner(kFilterCutoff);
    tWrites<double> effective = writes(channel.effectiveBandwidth);
    tReads<u32> alternate = reads(kBandwidthSwitch);

    // Gives the position of a filter, or none for a request above the widest filter or a negative
    // one other than -1. The filters must ascend: with 20 MHz and 100 MHz, a request of 30 MHz
    // gives position 1 and one of 150 MHz gives none.
    std::optional<u32> chooseFilter(double requested, std::span<const double> filters, tStatus2& status) const {
        if (requested > 0.0) return findFirstNotBelow(requested, filters, 1e-12);
        if (requested == 0.0) return findFirstNotBelow(capabilities.bandwidthForZeroRequest, filters, 1e-12, status);
        if (requested == -1.0)
            return findFirstNotBelow(capabilities.bandwidthForMinusOneRequest, filters, 1e-12, status);
        return std::nullopt;
    }

    void compute(tStatus2& status) override {
        const double requested = isClaimed(status) ? partners->getDesiredValue(status) : own.getDesiredValue(status);
        const auto& filters = readCapability(capabilities.bandwidthValues, status);
        if (filters.empty()) return raise(status, kDigitizerInternal);
        const auto index = chooseFilter(requested, filters, status);
        if (!index) return raise(status, kValueNotAllowed, refusal(own, requested).atLeast(0.0).atMost(filters.back()));
        const u32 useAlternate = alternate.getValue(status);
        const auto& alternates = capabilities.alternateBandwidths;
        // Must precede the use of front() below, which needs an entry.
        if (useAlternate && (!alternates || alternates->empty()))
            return raise(status, kNotAnswered, report().naming(kBandwidthSwitch));

        kChannel.bandwidthCode = entryOf(capabilities.bandwidthCodes, *index, status);
        kChannel.bandwidthSwitch = useAlternate;
        uChannel.bandwidth = filters[*index];
        // Only the effective bandwidth follows the switch. If 30 MHz is requested and the filter
        // chosen has 100 MHz, the attribute and the u record show 100 MHz, while
        // effectiveBandwidth is the first alternate when the switch is on.
        effective.setValue(useAlternate ? alternates->front() : uChannel.bandwidth, status);
        own.setValue(uChannel.bandwidth, status);
    }
};

struct tGavrikUsingCalSignalSettingsBuilder final : tChannelBuilder {
    using tChannelBuilder::tChannelBuilder;
    tReads<tCoupling> coupling = reads(kCoupling);
    tReads<tHsdCalSignalWaveform> waveform = reads(attributes[kCalSignalWaveform]);

    void compute(tStatus2& status) override {
        // The waveform belongs to the device, so one other than none sets the flag in each
        // channel; ground sets it for its own channel only.
        kChannel.usesCalSignal =
            coupling.getValue(status) == tCoupling::ground || waveform.getValue(status) != tHsdCalSignalWaveform::none;
    }
};

// Only the first channel can be differential.
struct tGavrikTerminalConfigurationSettingsBuilder final : tPairedChannelBuilder {
    using tPairedChannelBuilder::tPairedChannelBuilder;
    tReads<tTerminalConfiguration> configuration = reads(kTerminalConfiguration);

    void compute(tStatus2& status) override {
        using enum tTerminalConfiguration;
        constexpr tCodeRow<tTerminalConfiguration> kCodes[]{
            {groundReferenced, 0}, {tTerminalConfiguration{10314}, 1}, {differential, 2}};
        const auto requested = configuration.getDesiredValue(status);
        checkListed(configuration, requested, readCapability(capabilities.supportedTerminalConfigurations, status),
                    status);
        // The other channels look only at channel 0 as their partner, so a differential channel
        // elsewhere would find no negative input.
        if (requested == differential && channelIndex != 0)
            raise(status, kValueNotAllowed,
                  refusal(configuration, requested).item(tReportKey::allowedValues, groundReferenced));
        else
            storeCode(kChannel.terminalConfigurationCode, requested, kCodes, status);
        // Has to stay last, as it replaces the code just stored. When channel 0 is differential it
        // gets 2, and a ground-referenced channel 1 gets 0 first and then 1.
        if (isClaimed(status)) kChannel.terminalConfigurationCode = 1;
    }
};

}

void wireChannels(tWiring& wiring) {
    // Channel 0 is thus its own partner and is never claimed; each other channel is claimed when
    // channel 0 is differential.
    constexpr u32 kPartner = 0;
    const u32 count = wiring.attributes.getChannelCount();
    for (u32 channel = 0; channel < count; ++channel)
        addUnsupportedAttributesBuilder(wiring, wiring.attributes.channel(channel));
    for (u32 channel = 0; channel < count; ++channel) {
        wiring.add<tGavrikChannelEnableSettingsBuilder>(channel, kPartner);
        wiring.add<tGavrikAiCouplingSettingsBuilder>(channel, kPartner);
        wiring.add<tYurnImpedanceSettingsBuilder>(channel, kPartner);
        addRangeAndOffsetBuilders(wiring, channel);
        wiring.add<tGavrikUsingCalSignalSettingsBuilder>(channel);
        wiring.add<tGavrikTerminalConfigurationSettingsBuilder>(channel, kPartner);
        // With the channel as its own partner, isClaimed is false and the bandwidth comes from the
        // channel's own request.
        wiring.add<tGavrikBandwidthSettingsBuilder>(channel, channel);
        addTrimCapBuilder(wiring, channel);
    }
}

}
