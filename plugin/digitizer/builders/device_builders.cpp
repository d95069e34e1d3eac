// What concerns the digitizer as a whole: attributes that it lacks, the form of its data, and its calibration signals.

#include "plugin/digitizer/builders/general_builders.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/eeprom/map_interface.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

struct tGavrikUnsupportedAttrBuilder final : tBuilder {
    tGavrikUnsupportedAttrBuilder(const tWiring& wiring, const tAttributeMap& map)
        : tBuilder(wiring), unsupported(map) {
        for (const auto& entry : unsupported) dependOn(*entry.node);
    }

    void compute(tStatus2& status) override {
        for (const auto& entry : unsupported)
            if (!entry.node->isDefault(status)) return raise(status, kNotAnswered, report().naming(entry.id));
    }

    const tAttributeMap& unsupported;
};

// A calibration in progress writes its area anew, whatever revision it had.
struct tGavrikEEPROMRevisionBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> selfCalibrationRuns = reads(kSelfCalibrationRuns),
                externalCalibrationRuns = reads(kExternalCalibrationRuns);

    struct tRevisions {
        u32 current, oldestCompatible;
    };

    static void compare(tRevisions driver, tRevisions stored, i32 tooNew, i32 tooOld, tStatus2& status) {
        if (driver.current < driver.oldestCompatible || stored.current < stored.oldestCompatible) return;
        if (driver.current < stored.oldestCompatible) raise(status, tooNew);
        if (driver.oldestCompatible > stored.current) raise(status, tooOld);
    }

    void compute(tStatus2& status) override {
        const tRevisions self{eeprom.getU32Value("CurrentSelfCalEEPROMMapRevision;", status),
                              eeprom.getU32Value("OldestCompatibleSelfCalEEPROMMapRevision;", status)};
        const tRevisions external{eeprom.getU32Value("CurrentExtCalEEPROMMapRevision;", status),
                                  eeprom.getU32Value("OldestCompatibleExtCalEEPROMMapRevision;", status)};
        if (externalCalibrationRuns.getValue(status)) return;
        if (!selfCalibrationRuns.getValue(status))
            compare({readCapability(capabilities.selfCalMapRevision, status),
                     readCapability(capabilities.oldestSelfCalMapRevision, status)},
                    self, kSelfCalMapTooNew, kSelfCalMapTooOld, status);
        compare({readCapability(capabilities.extCalMapRevision, status),
                 readCapability(capabilities.oldestExtCalMapRevision, status)},
                external, kExtCalMapTooNew, kExtCalMapTooOld, status);
    }
};

struct tGavrikDataModeBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> size = reads(kSampleSize);

    void compute(tStatus2& status) override {
        k.acquisition.dataModeCode = size.getDesiredValue(status) < size.getDefaultValue();
        k.acquisition.dataModeSet = 1;
    }
};

// Without onboard processing, its attributes have to keep their defaults.
struct tGavrikOspModeBuilder final : tBuilder {
    struct tChannel {
        std::array<tReads<u32>, 2> switches;
        std::array<tReads<double>, 2> corrections;
    };

    using tBuilder::tBuilder;
    std::vector<tChannel> channels = readChannels();
    tReads<u32> mode = reads(attributes.onboardProcessingMode);

    std::vector<tChannel> readChannels() {
        std::vector<tChannel> list;
        for (u32 i = 0; i < attributes.getChannelCount(); ++i) {
            const tChannelBlock& channel = attributes.channel(i);
            list.push_back({{reads(channel[kDdcEnable]), reads(channel[kChannelProcessingEnable])},
                            {reads(channel[kOnboardGain]), reads(channel[kOnboardOffset])}});
        }
        return list;
    }

    void compute(tStatus2& status) override {
        u.timing.ospMode = mode.getValue(status);
        if (u.timing.ospMode != 0) return;
        for (const tChannel& channel : channels) {
            for (const auto& attribute : channel.switches)
                if (attribute.getValue(status) != 0)
                    raise(status, kProcessingNotSupported, refusal(attribute, attribute.getDesiredValue(status)));
            for (const auto& attribute : channel.corrections)
                if (!approxEqualPair({attribute.getValue(status)}, {attribute.getDefaultValue()}))
                    raise(status, kProcessingNotSupported, refusal(attribute, attribute.getDesiredValue(status)));
        }
    }
};

void addTisPolicy(tWiring& wiring) {
    std::vector<u32> allowed{0};
    if (readCapability(wiring.context.capabilities.tisAllowed, wiring.status)) allowed.push_back(1);
    for (u32 i = 0; i < wiring.attributes.getChannelCount(); ++i)
        wiring.add<tGavrikConstrainedValueBuilder<u32>>(wiring.attributes.channel(i)[kTisEnable], allowed);
}

// A channel that is coupled to ground takes the ground from the calibration source, which all channels share.
struct tGavrikCalSourceBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tHsdCalSignalWaveform> waveform = reads(kCalSignalWaveform);
    tWrites<u32> selection = writes(attributes.calSourceSelection);
    std::vector<tReads<tCoupling>> couplings = readsEach(kCoupling);

    void compute(tStatus2& status) override {
        constexpr auto none = tHsdCalSignalWaveform::none;
        const auto requested = waveform.getDesiredValue(status);
        const auto isGrounded = [&](const auto& coupling) { return coupling.getValue(status) == tCoupling::ground; };
        if (std::ranges::any_of(couplings, isGrounded)) {
            k.device.calSourceCode = nCalSource::kGround;
            if (requested != none) return raise(status, kCalSignalWithGround, refusal(waveform, none));
        } else {
            const auto& waveforms = readCapability(capabilities.calSignalWaveforms, status);
            if (!checkListed(waveform, requested, waveforms, status)) return;
            const auto index = std::ranges::find(waveforms, requested) - waveforms.begin();
            k.device.calSourceCode = entryOf(capabilities.calSourceCodes, index, status);
        }
        if (status.isNotFatal()) selection.setValue(k.device.calSourceCode, status);
    }
};

struct tGavrikCalGainBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<double> gain = reads(kCalSignalGain);
    tReads<u32> source = reads(attributes.calSourceSelection);

    void compute(tStatus2& status) override {
        const u32 selected = source.getValue(status);
        if (selected == nCalSource::kGround)
            k.device.calGainCode = readCapability(capabilities.fixedCalGainCode, status);
        if (selected != nCalSource::kDC) return;
        const double requested = gain.getDesiredValue(status);
        const auto& gains = readCapability(capabilities.calGainValues, status);
        if (checkListed(gain, requested, gains, status))
            k.device.calGainCode = entryOf(capabilities.calGainCodes, *findValueInList(requested, gains, 0.0), status);
    }
};

struct tGavrikTestToneBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> source = reads(attributes.calSourceSelection);
    tReads<double> base = reads(kDividerBaseFrequency);
    tCoerces<double> frequency = coerces(kTestToneFrequency), dutyCycle = coerces(kTestToneDutyCycle);

    void compute(tStatus2& status) override {
        const u32 selected = source.getValue(status);
        if (selected != nCalSource::kTone && selected != nCalSource::kSecondTone) return;
        const tDividedClock tone = coerceFrequencyAndDutyCycle(
            frequency.getDesiredValue(status), dutyCycle.getDesiredValue(status), base.getValue(status),
            {kTestToneTooHigh, kTestToneNotPositive, kTestToneDutyAbove100, kTestToneDutyBelow0}, status);
        k.device.testToneDivisorMinusOne = tone.divisorMinusOne;
        k.device.testToneHighCount = tone.highCount;
        frequency.setValue(tone.frequency, status);
        dutyCycle.setValue(tone.dutyCyclePercent, status);
    }
};

}

void addUnsupportedAttributesBuilder(tWiring& wiring, const tAttributeBlock& block) {
    wiring.add<tGavrikUnsupportedAttrBuilder>(block.getUnsupportedMap());
}

void addEepromRevisionBuilder(tWiring& wiring) { wiring.add<tGavrikEEPROMRevisionBuilder>(); }

void wireDevice(tWiring& wiring) {
    addCopy(wiring, kSampleJustification, wiring.k.device.sampleFormatCode,
            [](tDataJustification justification) -> u32 { return justification == tDataJustification::left; });
    wiring.add<tGavrikDataModeBuilder>();
    addCopy(wiring, kMiscInternalFeatures, wiring.k.trigger.miscInternalFeatures);
    wiring.add<tGavrikOspModeBuilder>();
    addInterleavingBuilder(wiring);
    addFetchStrategyBuilder(wiring);
    addCopy(wiring, kSimulatedNoise, wiring.u.timing.attributeCopy6627);
    addTisPolicy(wiring);
}

void wireCalibration(tWiring& wiring) {
    wiring.add<tGavrikCalSourceBuilder>();
    wiring.add<tGavrikCalGainBuilder>();
    wiring.add<tGavrikTestToneBuilder>();
    addResolutionBuilder(wiring);
}

}
