// How a digitizer is clocked: the scheme, the sample clock, the reference clock with its phase, and the power clock.

#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/phase_dac.h"
#include "plugin/digitizer/builders/terminal_names.h"
#include "plugin/digitizer/eeprom/map_interface.h"
#include "plugin/digitizer/graph/attribute_parser.h"

#include <charconv>

namespace nZVHSDE4QLR100 {
namespace {

// Sets the clock scheme that the builders of the sample clock, the reference clock and the phase
// wait for or read.
struct tGavrikClockSchemeSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tText> reference = reads(kReferenceClockSource), timebase = reads(kTimebaseSource);
    tWrites<tClockScheme> scheme = writes(attributes.clockScheme);

    void compute(tStatus2& status) override {
        const bool hasReference =
            !isNoTerminal(terminalUtilities.resolve(reference.getValue(status), deviceGuid, status).name);
        const bool isExternal = !isOnboardClock(timebase.getValue(status), deviceGuid, terminalUtilities, status);
        // Both sources together are refused, but the scheme is still stored, and the external
        // timebase wins.
        if (isExternal && hasReference) raise(status, kReferenceWithTimebase);
        k.clocking.clockScheme = isExternal     ? tClockScheme::externalTimebase
                                 : hasReference ? tClockScheme::lockedToReference
                                                : tClockScheme::onboardClock;
        scheme.setValue(k.clocking.clockScheme, status);
    }
};

struct tGavrikSampleClockSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tLinks scheme = waitsFor(attributes.clockScheme);
    tReads<u32> clockDivisor = reads(attributes.sampleClockDivisor);
    tReads<double> sampleRate = reads(attributes.actualSampleRate), referenceRate = reads(kReferenceClockRate);
    tCoerces<u64> toReferenceNumerator = coerces(kSampleToReferenceNumerator);
    tCoerces<u64> toReferenceDenominator = coerces(kSampleToReferenceDenominator);
    tReads<double> boardRate = reads(attributes.boardClockRate), timebaseRate = reads(attributes.timebaseClockRate);
    tReads<double> rateTimebase = reads(attributes.sampleRateTimebase);
    tReads<u32> rateDivisor = reads(attributes.sampleRateDivisor), rateFactor = reads(attributes.sampleRateFactor);
    tCoerces<double> shownSampleRate = coerces(kActualSampleRate), shownBoardRate = coerces(kBoardClockRate);
    tCoerces<u64> toBoardDenominator = coerces(kSampleToBoardClockDenominator);
    tCoerces<u64> toBoardNumerator = coerces(kSampleToBoardClockNumerator);

    void compute(tStatus2& status) override {
        const double board = boardRate.getValue(status), divisor = rateDivisor.getValue(status);
        k.clocking.sampleClockSelect = 2;
        // Adding 0.5 before the truncation rounds the ratio to the nearest whole number, so 3.9999
        // counts as 4. A timebase of 1 GHz with a board clock of 250 MHz and a clockDivisor of 2
        // gives 4 * 2 = 8.
        k.clocking.sampleClockTimebaseDivisor =
            static_cast<u32>(truncateTo<i32>(timebaseRate.getValue(status) / board + 0.5)) *
            clockDivisor.getValue(status);
        shownSampleRate.setValue(sampleRate.getValue(status), status);
        shownBoardRate.setValue(board, status);

        // Rates become whole numbers of quarter hertz, so fractions of 0.25, 0.5 and 0.75 Hz
        // survive in the ratios. The factor 4 is on both sides and cancels.
        const auto inQuarterHertz = [&](double rate) { return nearestUnsigned64(rate * 4.0, status); };
        // Both ratios share this numerator, with the divisor moved to the denominators. With
        // factor 1, divisor 4, a 100 MHz timebase and a 10 MHz reference it is 400,000,000 over
        // 160,000,000, or 2.5, which is 25 MHz to 10 MHz.
        const u64 numerator = inQuarterHertz(rateFactor.getValue(status) * rateTimebase.getValue(status));
        toReferenceNumerator.setValue(numerator, status);
        toReferenceDenominator.setValue(inQuarterHertz(divisor * referenceRate.getValue(status)), status);
        toBoardDenominator.setValue(inQuarterHertz(divisor * board), status);
        toBoardNumerator.setValue(numerator, status);
    }
};

struct tGavrikReferenceClockSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tClockScheme> scheme = reads(attributes.clockScheme);
    tReads<u32> kind = reads(attributes.referenceClockKind);
    tCoerces<double> rate = coerces(kReferenceClockRate), actualRate = coerces(kActualReferenceClockRate);
    tCoerces<double> tableValue = coerces(kReferenceTableValue);
    tReads<double> auxValue = reads(kReferenceAuxValue);

    // The device takes the rates of a range with a step, and those of a list. 0 for any other one.
    u32 chooseRate(tStatus2& status) const {
        const double requested = rate.getDesiredValue(status);
        const u32 lowest = readCapability(capabilities.referenceRangeMinimum, status);
        const u32 highest = readCapability(capabilities.referenceRangeMaximum, status);
        const u32 step = readCapability(capabilities.referenceRangeStep, status);
        const auto& listed = readCapability(capabilities.referenceFrequencies, status);
        // A step of 0 must not reach the division below.
        const bool hasRange = highest != 0 && step != 0;

        u32 chosen = 0;
        if (hasRange) {
            // u64 keeps the product from wrapping before it is compared with highest. The rate has
            // to lie on the grid: from 5 MHz in steps of 1 MHz, 10.4 MHz gives 5 steps and a
            // nearest of 10 MHz, which isn't equal, so chosen stays 0.
            const u64 nearest = lowest + u64{step} * roundToU32((requested - lowest) / step);
            if (nearest <= highest && approxEqualPair({requested}, {static_cast<double>(nearest)})) chosen = nearest;
        }
        // The list is searched even if the range has matched, and its entry wins, since only a
        // listed rate brings a table value. The tolerance of 0.0 asks for an exact match.
        if (const auto index = findValueInList(requested, listed, 0.0)) {
            chosen = listed[*index];
            tableValue.setValue(entryOf(capabilities.referenceTableValues, *index, status), status);
        }
        if (chosen != 0) return chosen;

        tBuilderReport refused = refusal(rate, requested);
        if (hasRange) refused.atMost(highest).atLeast(lowest).item(tReportKey::step, step);
        if (!listed.empty()) refused.listOf(listed);
        raise(status, kReferenceRateNotSupported, refused);
        return 0;
    }

    void lock(tStatus2& status) {
        // A reference, so each case writes straight into the k field; a kind without a case leaves
        // the field as it was.
        u64& frequency = k.clocking.referenceClockFrequency;
        switch (kind.getValue(status)) {
        case nReferenceSource::kClockInput: frequency = chooseRate(status); break;
        case nReferenceSource::kBackplane10MHz: frequency = 10'000'000; break;
        case nReferenceSource::kOscillator:
            frequency = readCapability(capabilities.deviceReferenceFrequency, status);
            break;
        case nReferenceSource::kBackplane100MHz: frequency = 100'000'000; break;
        }
        // For kBackplane10MHz both attributes become 10,000,000 whatever was requested; after a
        // refusal by chooseRate they become 0.
        rate.setValue(static_cast<u32>(frequency), status);
        actualRate.setValue(static_cast<u32>(frequency), status);
    }

    void compute(tStatus2& status) override {
        // Starts from the requested values. This has to precede lock(), which overwrites those
        // that the reference decides.
        for (const auto* value : {&rate, &actualRate, &tableValue})
            value->setValue(value->getDesiredValue(status), status);
        const tClockScheme inForce = scheme.getValue(status);
        if (inForce == tClockScheme::lockedToReference) lock(status);
        if (inForce > tClockScheme::externalTimebase) raise(status, kDigitizerInternal);
        // Read after lock(), which may have taken the value from the table. The way through i64
        // lets a negative value wrap: -1.0 becomes 4294967295.
        k.clocking.referenceTableValue = static_cast<u32>(truncateTo<i64>(tableValue.getValue(status)));
        k.clocking.referenceAuxValue = static_cast<u32>(truncateTo<i64>(auxValue.getValue(status)));
    }
};

struct tGavrikPowerClockSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tCoerces<double> frequency = coerces(kPowerClockFrequency), dutyCycle = coerces(kPowerClockDutyCycle);
    tReads<double> base = reads(kDividerBaseFrequency);

    void compute(tStatus2& status) override {
        const double requested = frequency.getDesiredValue(status);
        k.clocking.powerClockEnabled = requested != 0.0;
        // 0 Hz switches the clock off; the divisor, high count and duty cycle are left as they
        // are.
        if (requested == 0.0) return void(frequency.setValue(0.0, status));
        const tDividedClock clock = coerceFrequencyAndDutyCycle(
            requested, dutyCycle.getDesiredValue(status), base.getValue(status),
            {kPowerClockTooHigh, kPowerClockNotPositive, kPowerClockDutyAbove100, kPowerClockDutyBelow0}, status);
        k.clocking.powerClockDivisorMinusOne = clock.divisorMinusOne;
        k.clocking.powerClockHighCount = clock.highCount;
        frequency.setValue(clock.frequency, status);
        dutyCycle.setValue(clock.dutyCyclePercent, status);
    }
};

// The delay of the first enabled channel, whose filter is part of it.
struct tGavrikIOConnToTimingEngineSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    std::vector<tReads<double>> bandwidths = readsEach(kFilterCutoff);
    std::vector<tReads<u32>> enabled = readsEach(kChannelEnabled);
    tCoerces<double> delay = coerces(kConnectorDelay);
    tReads<double> boardRate = reads(attributes.boardClockRate), processingDelay = reads(attributes.processingDelay);

    void compute(tStatus2& status) override {
        const auto first =
            std::ranges::find_if(enabled, [&](const auto& channel) { return channel.getValue(status) != 0; });
        // With no enabled channel the first one stands in for it; at() throws if there are no
        // channels at all.
        const double bandwidth = bandwidths.at(first == enabled.end() ? 0 : first - enabled.begin()).getValue(status);
        const auto filter = findFirstNotBelow(bandwidth, readCapability(capabilities.bandwidthValues, status), 1e-12);
        if (!filter) return raise(status, kDigitizerInternal);
        // A sum in seconds: 20 cycles at a board clock of 100 MHz add 200 ns to the delays of the
        // filter, the connector and the processing.
        delay.setValue(readCapability(capabilities.ioConnectorDelayCycles, status) / boardRate.getValue(status) +
                           entryOf(capabilities.bandwidthDelays, *filter, status) +
                           readCapability(capabilities.ioConnectorFixedDelay, status) +
                           processingDelay.getValue(status),
                       status);
    }
};

// A delay shifts the phase once, so the two delays are 0 afterwards.
struct tGavrikVCXOPhaseDACSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tCoerces<u32> code = coerces(kVcxoPhaseDacCode);
    tCoerces<double> phaseStep = coerces(kVcxoPhaseStep);
    tReads<double> sampleRate = reads(attributes.actualSampleRate);
    tCoerces<double> delay = coerces(kPhaseDelay), additionalDelay = coerces(kAdditionalPhaseDelay);
    tReads<tClockScheme> scheme = reads(attributes.clockScheme);
    tReads<u32> stepsPerWrap = reads(kClockMultiplier), selfCalibrationRuns = reads(kSelfCalibrationRuns);
    tReads<u32> externalCalibrationRuns = reads(kExternalCalibrationRuns), followsDelay = reads(kPhaseDacFollowsDelay);

    void compute(tStatus2& status) override {
        const double requested = delay.getDesiredValue(status), rate = sampleRate.getValue(status);
        // A delay may be one sample period at most in either direction, 10 ns at 100 MHz. A rate
        // of 0 makes the period 0 and so avoids the division.
        const double period = rate == 0.0 ? 0.0 : 1.0 / rate;
        if (approxGreaterPair({requested}, {period}) || approxLessPair({requested}, {-period}))
            raise(status, kValueNotAllowed, refusal(delay, requested).atLeast(-period).atMost(period));
        k.clocking.phaseDelayRequested = requested != 0.0;
        const double total = requested + additionalDelay.getDesiredValue(status);
        // With the onboard clock there is no other clock to shift against. This return precedes
        // the reset below, so the delays stay as requested.
        if (total != 0.0 && scheme.getValue(status) == tClockScheme::onboardClock)
            return raise(status, kPhaseDelayWithoutReference, refusal(delay, requested));
        // 1 ns becomes 1,000,000,000 attoseconds; i64 holds a little over 9 seconds.
        k.clocking.phaseDelayAttoseconds = roundTo<i64>(total * kAttosecondsPerSecond);

        k.clocking.vcxoPhaseDacZero = eeprom.getU32Value("VCXOPhaseDacZero;", status);
        const float codesPerSecond = eeprom.getF32Value("VCXOPhaseDacSlope;", status);
        if (codesPerSecond == 0.0f) return raise(status, kDigitizerInternal);
        // The inverse of the slope: 1e12 codes per second give a step of 1,000,000 attoseconds per
        // code.
        k.clocking.vcxoPhaseDacStep = static_cast<u32>(truncateTo<i64>(kAttosecondsPerSecond / codesPerSecond + 0.5));
        // Both delays have gone into total, so they may be cleared here. Left in place, they would
        // shift the phase once more the next time the builder runs.
        delay.setValueWithState(tAttributeState::byUser, 0.0, status);
        additionalDelay.setValueWithState(tAttributeState::byUser, 0.0, status);

        k.clocking.vcxoPhaseDacEnabled = code.isUserSet();
        // chooseCode reads vcxoPhaseDacZero and vcxoPhaseDacStep from k, so they must be stored
        // before this. Without a code from the user the DAC is off and the code is 65535.
        k.clocking.vcxoPhaseDacCode = code.isUserSet() ? chooseCode(total, status) : 65535;
        code.setValue(k.clocking.vcxoPhaseDacCode, status);
        if (code.isUserSet())
            phaseStep.setValue(readCapability(capabilities.vcxoPhaseStep, status), status);
        else
            phaseStep.restoreDefault(status);
    }

    // Returns the requested code unchanged unless there are at least 2 steps to a wrap, both
    // calibration attributes are 0 and the DAC follows the delay; only then does the total delay
    // move the code.
    u16 chooseCode(double total, tStatus2& status) const {
        const u32 requested = code.getDesiredValue(status), steps = stepsPerWrap.getValue(status);
        const u32 lowest = readCapability(capabilities.vcxoPhaseDacMinimum, status);
        const u32 highest = readCapability(capabilities.vcxoPhaseDacMaximum, status);
        if (requested > highest || requested < lowest)
            raise(status, kValueNotAllowed, refusal(code, requested).atMost(highest).atLeast(lowest));
        if (steps < 2 || selfCalibrationRuns.getValue(status) || externalCalibrationRuns.getValue(status) ||
            !followsDelay.getValue(status))
            return static_cast<u16>(requested);
        const auto shifted = computePhaseDacCode(total, requested,
                                                 {k.clocking.vcxoPhaseDacZero, k.clocking.vcxoPhaseDacStep,
                                                  readCapability(capabilities.vcxoPhaseStep, status), steps});
        if (!shifted) raise(status, kDigitizerInternal);
        return shifted.value_or(0);
    }
};

// Overrides the delays among the capabilities. These are no nodes, so only builders that run later see the change.
struct tChangeAlignmentConstantsHack final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tText> text = reads(kAlignmentConstants);

    // 0 for a text that does not begin with one.
    static double parseNumber(std::string_view value) {
        // from_chars accepts neither leading blanks nor a plus sign, so both are removed first.
        // For a text of blanks only, find_first_not_of gives npos, and min cuts that to the size,
        // which leaves an empty text.
        value.remove_prefix(std::min(value.find_first_not_of(" \t\n\v\f\r"), value.size()));
        if (value.starts_with('+')) value.remove_prefix(1);
        double number = 0.0;
        // Stops at the first character that isn't part of the number, and leaves 0.0 in place on
        // failure: " +2.5e-9s" gives 2.5e-9.
        std::from_chars(value.begin(), value.end(), number);
        return number;
    }

    void compute(tStatus2& status) override {
        using tParser = tAutomagicAttributeParser;
        const auto pairs = tParser::parse(text.getValue(status));
        // A constant that the text doesn't name keeps the board's value.
        const auto replace = [&](auto& constant, const std::string& name) {
            if (tParser::hasName(pairs, name))
                constant = parseNumber(pairs[tParser::findPair(pairs, name, status)].value);
        };
        replace(capabilities.ioConnectorFixedDelay, "IOConnectorAnalogDelayInSec");
        replace(capabilities.ioConnectorDelayCycles, "numberOfJClkPipelineStages");
        // The number in the name is the position of the filter, so analogDelaysForBandwidths0
        // replaces the delay of the first one. The loop covers the existing entries only; the text
        // can't add any.
        for (std::size_t i = 0; i < readCapability(capabilities.bandwidthDelays, status).size(); ++i)
            replace((*capabilities.bandwidthDelays)[i], "analogDelaysForBandwidths" + std::to_string(i));
    }
};

}

void addClockSchemeBuilder(tWiring& wiring) { wiring.add<tGavrikClockSchemeSettingsBuilder>(); }
void addSampleClockBuilder(tWiring& wiring) { wiring.add<tGavrikSampleClockSettingsBuilder>(); }
void addAlignmentConstantsBuilder(tWiring& wiring) { wiring.add<tChangeAlignmentConstantsHack>(); }

// The alignment constants builder isn't in this group. Where it is wanted, it has to run before
// the connector delay builder, which reads the constants that it replaces.
void wireSynchronizedClocking(tWiring& wiring) {
    addClockSchemeBuilder(wiring);
    addSampleClockBuilder(wiring);
    wiring.add<tGavrikReferenceClockSettingsBuilder>();
    wiring.add<tGavrikPowerClockSettingsBuilder>();
    wiring.add<tGavrikIOConnToTimingEngineSettingsBuilder>();
    wiring.add<tGavrikVCXOPhaseDACSettingsBuilder>();
    addReferenceClockCoercionBuilder(wiring);
}

}
