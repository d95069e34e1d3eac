// The builders of what happens to a channel's codes before they reach a down-converter: gain, offset and equalization.

#include "plugin/digitizer/processing/osp_builder.h"

namespace nZVHSDE4QLR100 {
namespace {

// Makes the gain and offset words of one channel from the user's gain, offset and attenuation and
// from the channel's ranges and offsets, each as requested and as calibrated. It also decides
// whether the channel is processed, when the user has not.
struct tGavrikOspChannelCalSettingsBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    static constexpr double kLargestGain = 1.5, kLargestOffset = 0.4; // the offset as a fraction of the range

    tReads<double> actualRange = reads(channel.calibratedRange), nominalRange = reads(channel.selectedRange);
    tReads<double> nominalOffset = reads(channel.requestedOffset), actualOffset = reads(channel.calibratedOffset);
    tReads<u32> feedsDdc = reads(ospChannel.channelFeedsDdc);
    tReads<double> gain = reads(kOnboardGain), offset = reads(kOnboardOffset), attenuation = reads(kAttenuation);
    tReads<u32> pathInUse = reads(osp.ospDataPathInUse);
    // This attribute is both read and written: compute fills it in when the user has left it open.
    tCoerces<u32> processing = coerces(kChannelProcessingEnable);
    tWrites<i32> gainWord = writes(channelWords.gain), offsetWord = writes(channelWords.offset);

    // Without a choice by the user, a channel is processed exactly when it feeds a down-converter.
    // A user's choice is kept, but switching processing off for a channel that feeds one raises
    // kDdcInputNotProcessed.
    void compute(tStatus2& status) override {
        if (!processing.isUserSet())
            processing.setValue(feedsDdc.getValue(status), status);
        else if (feedsDdc.getValue(status) && !processing.getValue(status))
            raise(status, kDdcInputNotProcessed);
        // While the data path is not in use, both words are 0, and the gain and offset are neither
        // read nor checked, so a value outside the limits raises nothing here. This must follow
        // the decision above, because computeWords reads the processing attribute.
        const auto words = pathInUse.getValue(status) ? computeWords(status) : tGainAndOffsetWords{0, 0};
        gainWord.setValue(words.gain, status);
        offsetWord.setValue(words.offset, status);
    }

    tGainAndOffsetWords computeWords(tStatus2& status) const {
        const tChannelScaling scaling{.gain = gain.getValue(status),
                                      .offset = offset.getValue(status),
                                      .attenuation = attenuation.getValue(status),
                                      .nominalRange = nominalRange.getValue(status),
                                      .actualRange = actualRange.getValue(status),
                                      .nominalOffset = nominalOffset.getValue(status),
                                      .actualOffset = actualOffset.getValue(status),
                                      .isCalibratedOnBoard = processing.getValue(status) != 0};
        // The limit grows with the range and the attenuation: a range of 10 with an attenuation of
        // 1 allows offsets from -4 to 4.
        const double offsetLimit = scaling.nominalRange * kLargestOffset * scaling.attenuation;
        checkRange(gain, scaling.gain, -kLargestGain, kLargestGain, tBound::lower, status);
        checkRange(offset, scaling.offset, -offsetLimit, offsetLimit, tBound::lower, status);
        return computeGainAndOffsetWords(scaling);
    }
};

// Converts the user's equalization coefficients to words. Equalization is on only when both the
// selection and the mode are other than 0.
struct tGavrikOspChannelEqualizationSettingsBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    tReads<tNumbers> coefficients = reads(kEqualizationCoefficients);
    tReads<u32> length = reads(kEqualizationLength), mode = reads(osp.ospEqualizationMode);
    tReads<u32> selection = reads(kEqualizationSelection);
    tWrites<tWords> list = writes(channelWords.coefficients);
    tWrites<u32> enable = writes(channelWords.equalizationEnabled);

    void compute(tStatus2& status) override {
        const bool isOn = selection.getValue(status) && mode.getValue(status);
        // The flag is written in either case. When it is 0, compute ends here: the list of words
        // is not written and the coefficients are not checked.
        enable.setValue(isOn, status);
        if (!isOn) return;
        const tNumbers& values = coefficients.getValue(status);
        // There must be at least one coefficient and no more than the length of the filter.
        if (values.empty() || values.size() > length.getValue(status))
            return raise(status, kValueNotAllowed, refusal(coefficients, static_cast<u32>(values.size())));

        // The list has the full length of the filter, and the words behind the given coefficients
        // stay 0: three coefficients for a length of 5 leave two zeros at the end.
        tWords words(length.getValue(status));
        for (u32 i = 0; i < values.size(); ++i) {
            // The comparison is approximate, so a value that misses 1 or -1 by a rounding error is
            // accepted. A refusal returns before the list is stored, so no partly converted list
            // is passed on.
            if (valueApproxGreater(values[i], {1.0}) || valueApproxLess(values[i], {-1.0}))
                return raise(status, kCoefficientOutsideRange,
                             report()
                                 .item(tReportKey::offendingValue, values[i])
                                 .item(tReportKey::listIndex, i)
                                 .atLeast(-1.0)
                                 .atMost(1.0));
            words[i] = toCoefficientWord(values[i]);
        }
        list.setValue(words, status);
    }
};

// Enables the path on the same condition under which the gain builder computes its words, so a
// disabled path goes with words of 0.
struct tGavrikOspChannelCalEnableSettingsBuilder final : tOspChannelBuilder {
    using tOspChannelBuilder::tOspChannelBuilder;
    tReads<u32> pathInUse = reads(osp.ospDataPathInUse);
    tWrites<u32> enable = writes(channelWords.pathEnabled);

    void compute(tStatus2& status) override { enable.setValue(pathInUse.getValue(status), status); }
};

}

// Each channel gets its own set of three builders, while the nodes are shared by all of them.
void wireOspChannels(tWiring& wiring, tOspNodes& nodes) {
    for (u32 index = 0; index < wiring.attributes.getChannelCount(); ++index) {
        wiring.add<tGavrikOspChannelCalSettingsBuilder>(nodes, index);
        wiring.add<tGavrikOspChannelEqualizationSettingsBuilder>(nodes, index);
        wiring.add<tGavrikOspChannelCalEnableSettingsBuilder>(nodes, index);
    }
}

}
