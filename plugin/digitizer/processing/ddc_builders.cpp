// The builders that decide which down-converters (DDC) are in use, and set their inputs and oscillators.

#include "plugin/digitizer/processing/osp_builder.h"

#include <cmath>
#include <numbers>

namespace nZVHSDE4QLR100 {
namespace {

// Judges all channels together, because whether the down-converters, the mixer and the data path
// are in use cannot be told from one channel alone. compute starts with checkDdcCount, since its
// result decides inUse, the number of components and, with the equalization, the data path. The
// settings of single channels are left to the per-channel builders below.
struct tGavrikOspDdcPoolStateSettingsBuilder final : tOspBuilder {
    using tOspBuilder::tOspBuilder;

    // The accessors of one channel. attachChannels fills them by position, so a field that is
    // added or moved here has to be added or moved there in the same place.
    struct tChannel {
        tReads<u32> ddcEnable, iInput, qInput, translation, enable;
        tReads<double> gain, offset;
        tDesires<u32> processing;
        tReads<u32> equalization;
        // Belongs to the channel that supplies the samples, which need not be the one whose
        // down-converter is enabled.
        tCoerces<u32> feedsDdc;
    };
    const std::vector<tChannel> channels = attachChannels();
    tReads<u32> features = reads(kOspFeatureFlags);
    tReads<tDataProcessingMode> mode = reads(kDataProcessingMode);
    tReads<u32> ddcCount = reads(kDdcCount);
    tWrites<u32> inUse = writes(attributes.ospInUse), components = writes(attributes.dataComponents);
    tWrites<u32> pathInUse = writes(osp.ospDataPathInUse), mixerInUse = writes(osp.ospMixerInUse);
    tWrites<u32> equalizationMode = writes(osp.ospEqualizationMode);

    // The position in the list is the channel index. markDdcInputChannels relies on this when it
    // looks up an input by its number, so no channel may be left out or reordered.
    std::vector<tChannel> attachChannels() {
        std::vector<tChannel> list;
        for (u32 index = 0; index < attributes.getChannelCount(); ++index) {
            const tChannelBlock& channel = attributes.channel(index);
            tOspChannelNodes& nodes = osp.channels.at(index);
            list.push_back({reads(channel[kDdcEnable]), reads(nodes.ddcInputChannel), reads(nodes.ddcQInputChannel),
                            reads(channel[kFrequencyTranslation]), reads(channel[kChannelEnabled]),
                            reads(channel[kOnboardGain]), reads(channel[kOnboardOffset]),
                            desires(channel[kChannelProcessingEnable]), reads(channel[kEqualizationSelection]),
                            coerces(nodes.channelFeedsDdc)});
        }
        return list;
    }

    void compute(tStatus2& status) override {
        // Translation counts only on a channel whose down-converter is enabled; left on elsewhere,
        // it does not switch on the mixer.
        const auto mixes = [&](const tChannel& c) {
            return c.ddcEnable.getValue(status) && c.translation.getValue(status);
        };
        // Gain and offset count as soon as they have been set, whatever their value, but only on
        // an enabled channel.
        const auto needsScaling = [&](const tChannel& c) {
            return c.enable.getValue(status) &&
                   (c.gain.isUserSet() || c.offset.isUserSet() || c.processing.getDesiredValue(status));
        };
        const bool hasDdc = checkDdcCount(status);
        inUse.setValue(hasDdc, status);
        components.setValue(hasDdc && mode.getValue(status) != tDataProcessingMode::real ? 2 : 1, status);
        mixerInUse.setValue(std::ranges::any_of(channels, mixes), status);
        const u32 equalization = checkEqualization(status);
        equalizationMode.setValue(equalization, status);
        // The data path can be in use without a down-converter: with none enabled, an onboard gain
        // set on one enabled channel is enough, while inUse stays 0.
        pathInUse.setValue(hasDdc || equalization != 0 || std::ranges::any_of(channels, needsScaling), status);
        markDdcInputChannels(status);
    }

    // Gives whether any is enabled.
    bool checkDdcCount(tStatus2& status) const {
        const auto isEnabled = [&](const tChannel& c) { return c.ddcEnable.getValue(status) != 0; };
        const auto enabled = static_cast<u32>(std::ranges::count_if(channels, isEnabled));
        const u32 count = ddcCount.getValue(status);
        // The configured count is held against the capability, and the enabled channels against
        // the configured count. With a capability of 4, a count of 8 fails the first test; with a
        // count of 2, three enabled channels fail the second.
        if (count > readCapability(capabilities.ospCapabilityWord, status) || enabled > count)
            raise(status, kTooManyDdcs, report());
        // A single down-converter has to be on the first channel unless a feature flag is set. The
        // test for one enabled channel comes before front(), so the list cannot be empty there.
        if (count == 1 && enabled == 1 && !isEnabled(channels.front()) && features.getValue(status) == 0)
            raise(status, kProcessingOnFirstChannel, report());
        return enabled != 0;
    }

    // Gives the selection on which the enabled channels have to agree.
    u32 checkEqualization(tStatus2& status) const {
        // Stays empty until the first enabled channel, so that a selection of 0 on that channel
        // still counts as a value to agree on.
        std::optional<u32> common;
        for (const tChannel& channel : channels) {
            // A disabled channel has no say: selections 2, 0 and 2 conflict if all three channels
            // are enabled, but give 2 if the middle one is disabled.
            if (!channel.enable.getValue(status)) continue;
            const u32 selection = channel.equalization.getValue(status);
            if (!common) common = selection;
            if (selection != *common)
                raise(status, kProcessingConflict,
                      refusal(channel.equalization, *common).offending(kEqualizationSelection, selection));
        }
        // Without feature flags, equalization is possible on the first channel only. Together with
        // the agreement above, this means that a nonzero selection there works only while the
        // other channels are disabled.
        for (const tChannel& channel : std::span(channels).subspan(1)) {
            const u32 selection = channel.equalization.getValue(status);
            if (channel.enable.getValue(status) && selection != 0 && features.getValue(status) == 0)
                raise(status, kProcessingOnFirstChannel, refusal(channel.equalization, selection));
        }
        // Equalization needs a configured count of exactly 1. The count is what matters here, not
        // how many down-converters are enabled.
        if (common.value_or(0) != 0 && ddcCount.getValue(status) != 1) raise(status, kProcessingNotSupported, report());
        return common.value_or(0);
    }

    // Turns the view round: the inputs are chosen per down-converter, and this marks per channel
    // whether some down-converter takes its samples.
    void markDdcInputChannels(tStatus2& status) const {
        // All marks are cleared before any is set. Clearing them inside the next loop would wipe
        // out the mark of a channel that an earlier down-converter uses.
        for (const tChannel& channel : channels) channel.feedsDdc.setValue(0, status);
        for (const tChannel& ddc : channels) {
            if (!ddc.ddcEnable.getValue(status)) continue;
            for (const u32 index : {ddc.iInput.getValue(status), ddc.qInput.getValue(status)}) {
                const tChannel& input = channels.at(index);
                // An input has to be enabled as a channel in its own right; enabling the
                // down-converter does not do that.
                if (!input.enable.getValue(status))
                    raise(status, kDdcInputDisabled,
                          refusal(input.enable, input.enable.getDesiredValue(status))
                              .item(tReportKey::allowedValues, u32{1}));
                input.feedsDdc.setValue(1, status);
            }
        }
    }
};

// Passes the enable value of one channel on unchanged, also when it is 0, so the word is written
// in either case.
struct tGavrikOspDdcEnableBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    tReads<u32> enable = reads(kDdcEnable);
    tWrites<u32> word = writes(ddcWords.enabled);

    void compute(tStatus2& status) override { word.setValue(enable.getValue(status), status); }
};

// Turns the oscillator frequency and the two phases of a channel into the words for the board.
// Frequency and clock are checked before the conversion, and each phase before its own.
struct tGavrikOspCenterFrequencySettingsBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    tReads<u32> enable = reads(kDdcEnable), translation = reads(kFrequencyTranslation);
    tReads<double> frequency = reads(kNcoFrequency), phaseI = reads(kNcoPhaseI), phaseQ = reads(kNcoPhaseQ);
    tReads<double> clock = reads(attributes.boardClockRate);
    tWrites<i32> wordI = writes(ddcWords.iPhase), wordQ = writes(ddcWords.qPhase);
    tWrites<u32> highWord = writes(ddcWords.frequencyHigh), lowWord = writes(ddcWords.frequencyLow);

    void compute(tStatus2& status) override {
        // An idle oscillator still gets all four words, so nothing of an earlier setting stays
        // behind. Its frequency word is 1 in the low part, not 0. Frequency and phases are not
        // checked on this path.
        if (!enable.getValue(status) || !translation.getValue(status)) {
            writeFrequency({0, 1}, status);
            wordI.setValue(0, status);
            wordQ.setValue(0, status);
            return;
        }
        const double clockRate = getClockRate(clock, status), hertz = frequency.getValue(status);
        // The limit comes from the highest timebase rate, not from the present clock: with a
        // capability of 100 MHz, up to 400 MHz is accepted. A frequency above the clock rate is
        // therefore possible, and tProcessedOffsetBuilder has to reckon with its alias.
        checkRange(frequency, hertz, 0.0, 4.0 * readCapability(capabilities.maxTimebaseRate, status), tBound::upper,
                   status);
        // After a fatal error the frequency words are not written, as the clock or the frequency
        // may be the very value that was refused.
        if (status.isNotFatal()) writeFrequency(computeFrequencyWord(hertz, clockRate), status);
        writePhase(phaseI, wordI, status);
        writePhase(phaseQ, wordQ, status);
    }

    void writeFrequency(tWord48 word, tStatus2& status) const {
        highWord.setValue(word.high, status);
        lowWord.setValue(word.low, status);
    }
    // Takes degrees, with both -360 and 360 allowed. Any fatal error so far, also one from the
    // clock, the frequency or the other phase, gives the word 0.
    void writePhase(const tReads<double>& phase, const tWrites<i32>& word, tStatus2& status) const {
        const double degrees = phase.getValue(status);
        checkRange(phase, degrees, -360.0, 360.0, tBound::upper, status);
        word.setValue(status.isFatal() ? 0 : computePhaseWord(degrees), status);
    }
};

// Chooses the input channels and the mixer mode of one down-converter. The channel numbers come
// from nodes; the one for Q is set by tGavrikOspQSourceBuilder from a channel name. The mixer mode
// written here decides in tProcessedOffsetBuilder what becomes of an offset.
struct tGavrikOspCenterFrequencyMuxAndInterleavingBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    using tMixerMode = tDdcSettings::tMixerMode;
    // Compared with the processing mode of the down-converter, not with that of the device.
    static constexpr tDataProcessingMode kModeForMixerMode1{1000};

    tReads<u32> translation = reads(kFrequencyTranslation);
    tReads<tDataProcessingMode> deviceMode = reads(attributes[kDataProcessingMode]);
    tReads<u32> enable = reads(kDdcEnable);
    tReads<u32> iInput = reads(ospChannel.ddcInputChannel), qInput = reads(ospChannel.ddcQInputChannel);
    tReads<tDataProcessingMode> ddcMode = reads(kDdcProcessingMode);
    tReads<u32> features = reads(attributes[kOspFeatureFlags]);
    tReads<tText> qSource = reads(kDdcQSource);
    tWrites<tMixerMode> mixerMode = writes(ddcWords.mixerMode);
    tWrites<u32> iChannel = writes(ddcWords.iChannel), qChannel = writes(ddcWords.qChannel);

    void compute(tStatus2& status) override {
        // The words of a disabled down-converter are left as they are.
        if (!enable.getValue(status)) return;
        const bool translates = translation.getValue(status);
        // Without the mixer, I and Q of one input would be the same.
        if (!translates && deviceMode.getValue(status) == tDataProcessingMode::complex &&
            iInput.getValue(status) == qInput.getValue(status) && features.getValue(status) == 0)
            raise(status, kProcessingConflict,
                  refusal(translation, translation.getDesiredValue(status))
                      .conflicting(kDataProcessingMode, deviceMode.getDesiredValue(status))
                      .offending(kDdcQSource, qSource.getDesiredValue(status)));
        iChannel.setValue(iInput.getValue(status), status);
        qChannel.setValue(qInput.getValue(status), status);
        const tMixerMode usual = translates ? tMixerMode::translation : tMixerMode::off;
        // The processing mode of the down-converter has priority: with kModeForMixerMode1 the
        // result is mode1, whether translation is on or off. In any other mode translation alone
        // decides.
        mixerMode.setValue(ddcMode.getValue(status) == kModeForMixerMode1 ? tMixerMode::mode1 : usual, status);
    }
};

// Works out the offset that the reader of a channel adds. It has one gain and one offset for I and Q, so the two have
// to agree. The oscillator moves the offset of an input to its own frequency, which the filters take away only when it
// lies outside the band of the IQ samples.
struct tProcessedOffsetBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    static constexpr double kLeastPart = 1e-9; // of the range

    struct tInput {
        tReads<double> range, attenuation, offset, gain;

        double getSpan(tStatus2& status) const { return range.getValue(status) * attenuation.getValue(status); }
        // A rounding error in the middle of the limits is no offset.
        double getOffset(tStatus2& status) const {
            const double middle = offset.getValue(status);
            return std::abs(middle) > kLeastPart * getSpan(status) ? middle * gain.getValue(status) : 0.0;
        }
    };
    const std::vector<tInput> inputs = attachInputs();
    tReads<u32> iInput = reads(ospChannel.ddcInputChannel), qInput = reads(ospChannel.ddcQInputChannel);
    tReads<u32> enable = reads(kDdcEnable);
    tReads<tDdcSettings::tMixerMode> mixerMode = reads(ddcWords.mixerMode);
    tReads<tDataProcessingMode> dataMode = reads(attributes[kDataProcessingMode]);
    tReads<double> frequency = reads(kNcoFrequency), phaseI = reads(kNcoPhaseI), phaseQ = reads(kNcoPhaseQ);
    tReads<double> clock = reads(attributes.boardClockRate), iqRate = reads(attributes[kIQRate]);
    tReads<tText> qSource = reads(kDdcQSource);
    tWrites<double> result = writes(channel.processedOffset);

    std::vector<tInput> attachInputs() {
        std::vector<tInput> list;
        for (u32 index = 0; index < attributes.getChannelCount(); ++index) {
            tChannelBlock& input = attributes.channel(index);
            list.push_back({reads(input.selectedRange), reads(input[kAttenuation]), reads(input.requestedOffset),
                            reads(input[kOnboardGain])});
        }
        return list;
    }

    // What the down-converter leaves of an input's offset.
    double convert(double offset, const tReads<double>& phase, tStatus2& status) const {
        // Only the translating mixer moves an offset. In the other modes it passes unchanged, and
        // an offset of 0 needs no check of the frequency.
        if (offset == 0.0 || mixerMode.getValue(status) != tDdcSettings::tMixerMode::translation) return offset;
        const double hertz = frequency.getValue(status), lowest = iqRate.getValue(status) / 2;
        // The distance from the oscillator frequency to the nearest multiple of the clock rate, at
        // most half the clock rate. With a 100 MHz clock, 130 MHz gives 30 MHz, 195 MHz gives 5
        // MHz and 200 MHz gives 0.
        const double alias = std::abs(std::remainder(hertz, getClockRate(clock, status)));
        // At a multiple of the clock rate every sample meets the oscillator at the same phase, so
        // the offset stays constant and is only scaled: a phase of 60 degrees leaves half of it.
        if (alias == 0.0) return offset * std::cos(phase.getValue(status) * std::numbers::pi / 180);
        // The band reaches to half the IQ rate. At 20 MHz an alias of 5 MHz lies inside and is
        // refused, while 10 MHz or more passes and leaves no offset.
        if (alias < lowest)
            raise(status, kProcessingConflict,
                  refusal(frequency, hertz)
                      .atLeast(lowest)
                      .conflicting(kMinimum, channel[kMinimum].getValue(status))
                      .conflicting(kMaximum, channel[kMaximum].getValue(status))
                      .add(tReportKey::sentence, u"The middle of the limits would be a tone in the band of the IQ "
                                                 u"samples, where the board cannot see it"));
        return 0.0;
    }

    void compute(tStatus2& status) override {
        // Both lookups come before the test of enable, so the input numbers have to be valid even
        // when the down-converter is off.
        const tInput &i = inputs.at(iInput.getValue(status)), &q = inputs.at(qInput.getValue(status));
        // Without the down-converter the offset of the input reaches the reader as it is.
        if (!enable.getValue(status)) return void(result.setValue(i.getOffset(status), status));
        const double offset = convert(i.getOffset(status), phaseI, status);
        result.setValue(offset, status);
        // Real data has no Q to compare. After a fatal error the comparison is left out too, so
        // that it adds no second complaint.
        if (dataMode.getValue(status) == tDataProcessingMode::real || status.isFatal()) return;
        const double span = i.getSpan(status), tolerance = span * kLeastPart;
        if (std::abs(q.getSpan(status) - span) > tolerance ||
            std::abs(convert(q.getOffset(status), phaseQ, status) - offset) > tolerance)
            raise(status, kProcessingConflict,
                  refusal(qSource, qSource.getDesiredValue(status))
                      .add(tReportKey::sentence, u"I and Q have one scale, so their inputs need the same range, and "
                                                 u"without the mixer the same limits and gain"));
    }
};

// Translates the name given as the Q source into a channel number, which the builders of the mixer
// mode, the processed offset and the pool state read.
struct tGavrikOspQSourceBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    const std::vector<tReads<tText>> names = readsEach(kChannelName);
    tReads<u32> enable = reads(kDdcEnable);
    tReads<tText> source = reads(kDdcQSource);
    tCoerces<u32> qInput = coerces(ospChannel.ddcQInputChannel);

    void compute(tStatus2& status) override {
        if (!enable.getValue(status)) return;
        // The first match wins, so of two channels with the same name the one with the lower index
        // is taken. Channels without a name are passed over.
        for (u32 index = 0; index < names.size(); ++index)
            if (const tText& name = names[index].getValue(status); !name.empty() && name == source.getValue(status)) {
                qInput.setValue(index, status);
                return;
            }
        // Reached only if no name matched. The input number stays unset, and the report lists the
        // names that would have been accepted.
        tBuilderReport unknown = refusal(source, source.getDesiredValue(status)).choices();
        for (const auto& name : names)
            if (!name.getValue(status).empty()) unknown.choice(name.getValue(status));
        raise(status, kValueNotAllowed, unknown);
    }
};

}

// The pool builder is added once for the device, the others once per channel. The order of adding
// is not the order in which data flows: the Q source builder comes after the multiplexer builder,
// which reads its result.
void wireDownConverters(tWiring& wiring, tOspNodes& nodes) {
    wiring.add<tGavrikOspDdcPoolStateSettingsBuilder>(nodes);
    for (u32 index = 0; index < wiring.attributes.getChannelCount(); ++index) {
        wiring.add<tGavrikOspDdcEnableBuilder>(nodes, index);
        wiring.add<tGavrikOspCenterFrequencySettingsBuilder>(nodes, index);
        wiring.add<tGavrikOspCenterFrequencyMuxAndInterleavingBuilder>(nodes, index);
        wiring.add<tGavrikOspQSourceBuilder>(nodes, index);
        wiring.add<tProcessedOffsetBuilder>(nodes, index);
    }
}

}
