// The builders of what follows from the IQ rate: the filter chain (a CIC stage, two FIR stages and a fractional
// resampler), its delay, the interval of error reports and the rate of an external timebase.

#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/processing/coefficient_records.h"
#include "plugin/digitizer/processing/osp_builder.h"

namespace nZVHSDE4QLR100 {
namespace {

// Base of the builders that read coefficient files. It keeps only a reference, so the files have
// to outlive the builders.
struct tCoefficientBuilder : tOspBuilder {
    tCoefficientBuilder(const tWiring& wiring, tOspNodes& nodes, tCoefficientFiles& coefficientFiles)
        : tOspBuilder(wiring, nodes), files(coefficientFiles) {}

    tCoefficientFiles& files;
};

// Splits the step from clock rate to IQ rate into whole decimations and a remaining fraction for
// the resampler, then puts back the IQ rate that really results. Filters, error reports and delay
// all build on these numbers.
struct tGavrikOspDecFactorsSettingsBuilder final : tOspBuilder {
    using tOspBuilder::tOspBuilder;
    tCoerces<double> iqRate = coerces(kIQRate);
    tReads<u32> inUse = reads(attributes.ospInUse);
    tReads<double> clock = reads(attributes.boardClockRate);
    // The wish is read, not the final value, because tGavrikOspResampleSettingsBuilder settles
    // that one only from the decimation and the fraction computed here.
    tDesires<u32> resampling = desires(kResamplingEnable);
    tWrites<u32> cic = writes(chain.cicDecimation);
    tWrites<u32> firstStage = writes(osp.ddcFirstStageDecimation), finalStage = writes(osp.ddcFinalStageDecimation);
    tCoerces<u32> rateDecimation = coerces(osp.ddcRateDecimation), total = coerces(osp.ddcTotalDecimation);
    tCoerces<u64> denominator = coerces(osp.resamplerDenominator), numerator = coerces(osp.resamplerNumerator);

    void compute(tStatus2& status) override {
        const double requested = iqRate.getDesiredValue(status);
        // Gives the rate a value for the paths that return early. Without down-converters the
        // requested rate stands unchanged.
        iqRate.setValue(requested, status);
        if (!inUse.getValue(status)) return;
        const double clockRate = getClockRate(clock, status);
        checkRange(iqRate, requested, clockRate / kLargestDecimation, clockRate, tBound::upper, status);
        // The division below needs a requested rate and a clock rate that have passed their
        // checks.
        if (status.isFatal()) return;

        const tDecimation decimation = splitDecimation(clockRate / requested);
        // The decimation may fall short of the full ratio but not exceed it. Otherwise the
        // decimated rate would lie below the requested one, and the resampler only takes ratios
        // from 1 to 2.
        if (valueApproxGreater(decimation.getTotal(), {clockRate / requested}))
            return raise(status, kDigitizerInternal);
        cic.setValue(decimation.cic, status);
        firstStage.setValue(decimation.firstStage, status);
        finalStage.setValue(decimation.finalStage, status);
        total.setValue(decimation.getTotal(), status);
        rateDecimation.setValue(decimation.getTotal(), status);

        const double decimatedRate = clockRate / decimation.getTotal();
        // The resampler covers what whole decimation leaves over. For a 100 MHz clock and 30 MHz
        // requested, a decimation of 3 gives 33.33 MHz and a remaining ratio of 10/9.
        const tFraction ratio =
            resampling.getDesiredValue(status) ? approximateByFraction(decimatedRate / requested) : tFraction();
        numerator.setValue(ratio.numerator, status);
        denominator.setValue(ratio.denominator, status);
        // Calculated from the fraction, not copied from the request, so it shows the rate actually
        // reached. In the example it is 30 MHz with resampling, but 33.33 MHz without.
        iqRate.setValue(decimatedRate / ratio.getValue(), status);
    }
};

// Hands the delay of the filters on as the processing delay, or 0 without down-converters. The
// request to the timing engine is 0 in both cases.
struct tGavrikOspTimingEngineRequestSettingsBuilder final : tOspBuilder {
    using tOspBuilder::tOspBuilder;
    tReads<u32> inUse = reads(attributes.ospInUse);
    // These two values are not read in compute; the link only states that this builder depends on
    // them.
    tLinks links = waitsFor(osp.ospDataPathInUse, osp.timingEngineAux);
    tReads<double> groupDelay = reads(osp.ospGroupDelay);
    tWrites<u32> request = writes(attributes.ospTimingEngineRequest);
    tWrites<double> delay = writes(attributes.processingDelay);

    void compute(tStatus2& status) override {
        request.setValue(0, status);
        delay.setValue(inUse.getValue(status) ? groupDelay.getValue(status) : 0.0, status);
    }
};

// Switches the filter stages on or off and loads their coefficients. A stage that decimates by 1
// is off: decimations of 4, 1 and 2 turn on the CIC and the final stage, but not the first FIR
// stage.
struct tGavrikOspFilterSettingsBuilder final : tCoefficientBuilder {
    using tCoefficientBuilder::tCoefficientBuilder;
    tReads<u32> inUse = reads(attributes.ospInUse), cic = reads(chain.cicDecimation);
    tReads<u32> firstStage = reads(osp.ddcFirstStageDecimation), finalStage = reads(osp.ddcFinalStageDecimation);
    tLinks links = waitsFor(kIQRate);
    tCoerces<u32> cicOn = coerces(chain.cicEnabled);
    tCoerces<u32> firstOn = coerces(chain.firstFirEnabled), finalOn = coerces(chain.finalFirEnabled);
    tWrites<u32> cicShift = writes(chain.cicGainShift);
    tWrites<tFilterCoefficientInfo> finalInfo = writes(chain.finalFirInfo), firstInfo = writes(chain.firstFirInfo);
    tWrites<tWords> finalWords = writes(osp.words.finalStageCoefficients);
    tWrites<tWords> firstWords = writes(osp.words.firstStageCoefficients);

    void compute(tStatus2& status) override {
        if (!inUse.getValue(status)) return;
        cicOn.setValue(cic.getValue(status) > 1, status);
        firstOn.setValue(firstStage.getValue(status) > 1, status);
        finalOn.setValue(finalStage.getValue(status) > 1, status);
        cicShift.setValue(computeCicShift(cic.getValue(status)), status);
        // The switches have to be set before this, as loadStage reads them back to tell whether
        // missing taps are an error.
        loadStage(tFirStage::first, firstOn, firstInfo, firstWords, status);
        loadStage(tFirStage::final, finalOn, finalInfo, finalWords, status);
    }

    void loadStage(tFirStage stage, const tCoerces<u32>& isOn, const tWrites<tFilterCoefficientInfo>& info,
                   const tWrites<tWords>& words, tStatus2& status) const {
        // Records of both stages are looked up by the decimations of the CIC and the first stage;
        // that of the final stage is not part of the key. The lookup is also done for a stage that
        // is off.
        const auto set = files.readFilterRecord(stage, firstStage.getValue(status), cic.getValue(status), status);
        // A stage that is on cannot work without taps, while for one that is off an empty record
        // is acceptable.
        if (isOn.getValue(status) && set.info.tapCount == 0) raise(status, kDigitizerInternal);
        info.setValue(set.info, status);
        words.setValue(set.words, status);
    }
};

// Ties the interval of error reports to the decimation: with a decimation of 8 it is 8 * 50 = 400.
// Without down-converters it is 0, but the mode is written all the same.
struct tGavrikOspErrorReportingBuilder final : tOspBuilder {
    using tOspBuilder::tOspBuilder;
    using tMode = tOspGeneralSettings::tHsdErrorFlowErrorReporting;
    static constexpr u32 kSamplesBetweenReports = 50;

    tReads<tErrorFlowErrorReporting> reporting = reads(kOspErrorReporting);
    tReads<u32> inUse = reads(attributes.ospInUse), decimation = reads(osp.ddcRateDecimation);
    tWrites<tMode> mode = writes(osp.words.errorReporting);
    tWrites<u32> interval = writes(osp.words.errorReportingInterval);

    void compute(tStatus2& status) override {
        // The cast carries the number over, so both enumerations have to use the same values.
        mode.setValue(static_cast<tMode>(reporting.getValue(status)), status);
        interval.setValue(inUse.getValue(status) ? decimation.getValue(status) * kSamplesBetweenReports : 0, status);
    }
};

// Proposes the rate of an external timebase. It takes the requested IQ rate, since the actual one follows from it.
struct tGavrikOspSampleClockTimebaseBuilder final : tCoefficientBuilder {
    using tCoefficientBuilder::tCoefficientBuilder;
    tDesires<double> iqRate = desires(kIQRate);
    tReads<u32> inUse = reads(attributes.ospInUse);
    tWrites<double> timebaseRate = writes(attributes.ospTimebaseRate);
    tReads<double> lowestRate = reads(kMinimumTimebaseRate);
    std::vector<i16> divisors; // read once

    void compute(tStatus2& status) override {
        timebaseRate.setValue(inUse.getValue(status) ? chooseTimebaseRate(status) : 0.0, status);
    }

    // Not const, because the first call fills the table of divisors that later calls reuse.
    double chooseTimebaseRate(tStatus2& status) {
        if (divisors.empty()) divisors = files.readDivisorTable(status);
        if (status.isFatal()) return 0.0;
        const double highestRate = readCapability(capabilities.maxTimebaseRate, status);
        // The permitted rates have to span at least a factor of two. Then doubling a lower rate
        // again and again always lands among them: between 50 and 100 MHz, 30 MHz becomes 60 MHz.
        if (valueApproxLess(highestRate / lowestRate.getValue(status), {2.0})) raise(status, kDigitizerInternal);
        const double requested = iqRate.getDesiredValue(status);
        // Written as a negation so that NaN takes this way out as well.
        if (!(requested > 0.0)) return highestRate; // the decimation builder refuses it, with its limits
        // The result is a whole multiple of the IQ rate, so whole decimation can reach that rate
        // exactly: a divisor of 4 and 25 MHz give 100 MHz.
        return chooseTimebaseDivisor(divisors, highestRate, requested) * requested;
    }
};

// Decides whether the resampler runs and loads its coefficients and ratio. The tests go from the
// request to its conditions, and the fraction is looked at only once down-converters, permission
// and decimation are settled.
struct tGavrikOspResampleSettingsBuilder final : tCoefficientBuilder {
    using tCoefficientBuilder::tCoefficientBuilder;
    tReads<u32> inUse = reads(attributes.ospInUse);
    tReads<double> clock = reads(attributes.boardClockRate), iqRate = reads(kIQRate);
    tReads<u32> isPermitted = reads(kResamplingPermitted), decimation = reads(osp.ddcRateDecimation);
    tReads<u64> denominator = reads(osp.resamplerDenominator), numerator = reads(osp.resamplerNumerator);
    tCoerces<u32> enable = coerces(kResamplingEnable), isOn = coerces(chain.resamplerEnabled);
    tWrites<u32> lowWord = writes(chain.resamplingRatioLow), highWord = writes(chain.resamplingRatioHigh);
    tWrites<tResamplerCoefficientInfo> info = writes(chain.resamplerInfo);
    tWrites<tWords> words = writes(osp.words.resamplerCoefficients);

    void compute(tStatus2& status) override {
        const u32 requested = enable.getDesiredValue(status);
        if (requested == 0) return switchTo(0, status);
        if (!inUse.getValue(status)) return raise(status, kResamplingWithoutDdc, refusal(enable, requested));
        if (!isPermitted.getValue(status)) return raise(status, kProcessingNotSupported, refusal(enable, requested));
        // The resampler needs a decimation of at least 2 before it. With a 100 MHz clock and 60
        // MHz requested, the ratio of 1.67 leaves no room for that.
        if (decimation.getValue(status) < 2)
            return raise(status, kResamplingRateTooHigh,
                         refusal(enable, requested)
                             .item(tReportKey::rate, iqRate.getDesiredValue(status))
                             .item(tReportKey::highestScanRate, clock.getValue(status)));

        const double ratio = tFraction{numerator.getValue(status), denominator.getValue(status)}.getValue();
        // With a ratio of 1 there is nothing to resample, so the request is quietly turned to 0.
        // This comes before the range test, so a value that rounding put just below 1 is not taken
        // for an error.
        if (approxEqualPair({ratio}, {1.0})) return switchTo(0, status);
        if (approxLessPair({ratio}, {1.0}) || approxGreaterPair({ratio}, {2.0}))
            return raise(status, kDigitizerInternal);
        load(ratio, status);
        switchTo(requested, status);
    }

    // Nothing is written if the record cannot be read, so coefficients and ratio do not get out of
    // step.
    void load(double ratio, tStatus2& status) const {
        const auto set = files.readResamplerRecord(ratio, status);
        if (status.isFatal()) return;
        info.setValue(set.info, status);
        words.setValue(set.words, status);
        // Only the part above 1 goes into the two words: a ratio of 10/9 is stored as 0.111.
        const tWord48 word = splitWord48(ratio - 1.0);
        highWord.setValue(word.high, status);
        lowWord.setValue(word.low, status);
    }
    // Keeps the attribute that the user sees and the switch of the filter chain equal.
    void switchTo(u32 value, tStatus2& status) const {
        enable.setValue(value, status);
        isOn.setValue(value, status);
    }
};

// Works out how late the filters deliver a sample and adds the delay the user asks for. The total
// goes to the board in whole samples, while the delay of the filters alone is passed on in seconds
// to tGavrikOspTimingEngineRequestSettingsBuilder.
struct tGavrikOspGroupDelaySettingsBuilder final : tOspBuilder {
    using tOspBuilder::tOspBuilder;
    tReads<u32> inUse = reads(attributes.ospInUse), cic = reads(chain.cicDecimation);
    tReads<u32> firstStage = reads(osp.ddcFirstStageDecimation), finalStage = reads(osp.ddcFinalStageDecimation);
    tReads<double> iqRate = reads(kIQRate);
    tLinks links = waitsFor(chain.resamplerInfo);
    tReads<u64> denominator = reads(osp.resamplerDenominator), numerator = reads(osp.resamplerNumerator);
    tReads<u32> resamplerOn = reads(chain.resamplerEnabled), cicOn = reads(chain.cicEnabled);
    tReads<u32> firstOn = reads(chain.firstFirEnabled), finalOn = reads(chain.finalFirEnabled);
    tReads<tFilterCoefficientInfo> finalInfo = reads(chain.finalFirInfo), firstInfo = reads(chain.firstFirInfo);
    tCoerces<double> extraDelay = coerces(kOspDataDelay);
    tWrites<double> groupDelay = writes(osp.ospGroupDelay);
    tWrites<u32> timingWord = writes(osp.timingEngineAux), totalDelay = writes(chain.totalDelay);

    void compute(tStatus2& status) override {
        // All outputs start at 0, so they are defined when compute returns early.
        groupDelay.setValue(0.0, status);
        timingWord.setValue(0, status);
        totalDelay.setValue(0, status);
        const double requested = extraDelay.getDesiredValue(status);
        extraDelay.setValue(requested, status);
        if (!inUse.getValue(status)) return;

        const double rate = iqRate.getValue(status), seconds = computeGroupDelay(describeChain(status));
        // Both delays are rounded down separately. At 10 MHz, 2.35 us of filter delay gives 23
        // samples and 1.28 us of extra delay gives 12, in total 35.
        const double filterSamples = std::floor(rate * seconds), extraSamples = std::floor(requested * rate);
        // The upper limit is what the filter delay leaves of a 32-bit count, so the sum converted
        // below cannot overflow.
        checkRange(extraDelay, requested, 0.0, (std::numeric_limits<u32>::max() - filterSamples) / rate, tBound::upper,
                   status);
        if (status.isFatal()) return;
        // Reports the delay in whole samples, in the example 1.2 us instead of 1.28 us.
        extraDelay.setValue(extraSamples / rate, status);
        totalDelay.setValue(static_cast<u32>(truncateTo<i64>(extraSamples + filterSamples)), status);
        // Not rounded and without the extra delay, so 2.35 us in the example.
        groupDelay.setValue(seconds, status);
    }

    // Tap counts and ratio are filled in only for stages that are on. The others keep the defaults
    // of tFilterChain, so a record loaded for an unused stage adds no delay.
    tFilterChain describeChain(tStatus2& status) const {
        tFilterChain described{iqRate.getValue(status),
                               {cic.getValue(status), firstStage.getValue(status), finalStage.getValue(status)},
                               cicOn.getValue(status) != 0};
        if (firstOn.getValue(status)) described.firstStageTaps = firstInfo.getValue(status).tapCount;
        if (finalOn.getValue(status)) described.finalStageTaps = finalInfo.getValue(status).tapCount;
        if (resamplerOn.getValue(status))
            described.resamplingRatio = tFraction{numerator.getValue(status), denominator.getValue(status)}.getValue();
        return described;
    }
};

}

// The timing engine builder added here reads the group delay that a builder from wireResampler
// writes, so the two functions belong together.
void wireDecimation(tWiring& wiring, tOspNodes& nodes, tCoefficientFiles& files) {
    wiring.add<tGavrikOspDecFactorsSettingsBuilder>(nodes);
    wiring.add<tGavrikOspTimingEngineRequestSettingsBuilder>(nodes);
    wiring.add<tGavrikOspFilterSettingsBuilder>(nodes, files);
    wiring.add<tGavrikOspErrorReportingBuilder>(nodes);
    wiring.add<tGavrikOspSampleClockTimebaseBuilder>(nodes, files);
}

// The delay builder reads the switch that the resampler builder sets and waits for its coefficient
// record.
void wireResampler(tWiring& wiring, tOspNodes& nodes, tCoefficientFiles& files) {
    wiring.add<tGavrikOspResampleSettingsBuilder>(nodes, files);
    wiring.add<tGavrikOspGroupDelaySettingsBuilder>(nodes);
}

}
