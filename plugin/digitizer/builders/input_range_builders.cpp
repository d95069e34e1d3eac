// A channel's input range, offset and trim capacitors, from its limits and the calibration constants.

#include "framework/status/catalogue/channels.h"
#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/input_range.h"
#include "plugin/digitizer/eeprom/map_interface.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

// The constants of a range are kept for each bandwidth, channel and impedance.
struct tFrontEndBuilder : tChannelBuilder {
    using tChannelBuilder::tChannelBuilder;
    tReads<double> probe = reads(kAttenuation);
    tLinks name = waitsFor(kChannelName);
    tReads<double> impedance = reads(channel.effectiveImpedance), bandwidth = reads(channel.effectiveBandwidth);

    std::string getKeyParts(tStatus2& status) const {
        return bandwidthKeyPart(bandwidth.getValue(status), status) + channelKeyPart(channelIndex, status) +
               impedanceKeyPart(impedance.getValue(status), status);
    }

    tOffsetConstants readConstants(u32 rangeIndex, tStatus2& status) const {
        const std::string frontEnd = getKeyParts(status);
        const std::string own = frontEnd + rangeKeyPart(entryOf(capabilities.inputRanges, rangeIndex, status), status);
        const std::string reference =
            frontEnd + rangeKeyPart(entryOf(capabilities.offsetReferenceRanges, rangeIndex, status), status);
        return {.actualOffset = eeprom.getF32Value("ActualOffset;" + own, status),
                .offsetDacRange = eeprom.getF32Value("OffsetDacRange;" + own, status),
                .actualRange = eeprom.getF32Value("ActualRange;" + own, status),
                .referenceRange = eeprom.getF32Value("ActualRange;" + reference, status),
                .referenceCode = eeprom.getU32Value("OffsetDac;" + own, status)};
    }

    // Its levels are in volts at the input.
    tDacTransfer describeDac(const tOffsetConstants& constants, tStatus2& status) const {
        const float ratio = constants.referenceRange / constants.actualRange,
                    codeSpan = constants.offsetDacRange / ratio;
        return {.referenceLevel = constants.actualOffset,
                .levelSpan = constants.actualRange,
                .referenceCode = constants.referenceCode,
                .codeSpan = codeSpan,
                .maxCode = static_cast<i32>(readCapability(capabilities.offsetDacCodeCount, status) - 1),
                .invertedSlope = readCapability(capabilities.offsetDacInverted, status),
                .zeroGuard = codeSpan * 0.5 + constants.referenceCode};
    }

    // The DAC comes as near to the offset as it can. Both levels are in front of the attenuation.
    tDacSetting computeOffsetDac(double offset, const tOffsetConstants& constants, tStatus2& status) const {
        const double attenuation = probe.getValue(status);
        const auto setting = computeDacCodeForLevel(offset / attenuation, describeDac(constants, status));
        if (setting && std::isfinite(setting->actualLevel)) // else the constants make no sense
            return {setting->code, setting->actualLevel * attenuation};
        raise(status, kNoOffsetDacCode, report());
        return {};
    }

    // A calibration chooses codes without regard to constants that make no sense.
    double computeOffsetOfCode(u32 chosen, const tOffsetConstants& constants, tStatus2& status) const {
        const double offset = computeDacLevel(chosen, describeDac(constants, status)) * probe.getValue(status);
        return std::isfinite(offset) ? offset : 0.0;
    }
};

struct tUSB4471AiRangeSettingsBuilder final : tFrontEndBuilder {
    using tFrontEndBuilder::tFrontEndBuilder;
    tCoerces<double> minimum = coerces(kMinimum), maximum = coerces(kMaximum);
    tWrites<double> calibratedRange = writes(channel.calibratedRange), selectedRange = writes(channel.selectedRange);
    tDesires<u32> offsetCode = desires(kOffsetDacCode);

    void checkLimits(tInputRange range, tStatus2& status) const {
        const auto& highestLevel =
            impedance.getValue(status) == 50.0 ? capabilities.maxInputLevel50Ohm : capabilities.maxInputLevel;
        const double attenuation = probe.getValue(status), center = range.limits.getCenter();
        const double level = attenuation * readCapability(highestLevel, status);
        const double offset = attenuation * entryOf(capabilities.offsetLimits, range.index, status);
        if (center > offset || range.limits.upper > level) raise(status, kInputLimitsTooHigh, report());
        if (center < -offset || range.limits.lower < -level) raise(status, kInputLimitsTooLow, report());
    }

    // The offset DAC ends well inside the allowed offsets. The window is then not centered on the limits, and it may
    // take a larger range to hold them.
    tInputRange findReachableRange(tInputLimits requested, u32 firstIndex, tStatus2& status) const {
        const auto& ranges = readCapability(capabilities.inputRanges, status);
        const double attenuation = probe.getValue(status);
        tInputLimits window{};
        for (u32 index = firstIndex; index < ranges.size() && status.isNotFatal(); ++index) {
            const tOffsetConstants constants = readConstants(index, status);
            const tDacSetting dac = computeOffsetDac(requested.getCenter(), constants, status);
            window = computeWindow(constants.actualRange * attenuation, dac.actualLevel,
                                   readCapability(capabilities.maxSampleCode, status));
            const bool isClamped =
                dac.code == 0 || dac.code == readCapability(capabilities.offsetDacCodeCount, status) - 1;
            if (!isClamped || window.holds(requested))
                return {index, requested.withSpan(ranges[index] * attenuation).cutTo(window)};
        }
        if (requested.upper > window.upper)
            raise(status, kInputLimitsTooHigh, refusal(maximum, requested.upper).atMost(window.upper));
        else
            raise(status, kInputLimitsTooLow, refusal(minimum, requested.lower).atLeast(window.lower));
        return {};
    }

    // A code that the user has chosen decides where the range lies; the limits give only its span.
    tInputLimits computeLimitsOfCode(u32 rangeIndex, tStatus2& status) const {
        const double offset =
            computeOffsetOfCode(offsetCode.getDesiredValue(status), readConstants(rangeIndex, status), status);
        return tInputLimits{offset, offset}
            .withSpan(uChannel.inputRange * probe.getValue(status))
            .cutTo(
                computeWindow(uChannel.actualInputRange, offset, readCapability(capabilities.maxSampleCode, status)));
    }

    void compute(tStatus2& status) override {
        const tInputLimits requested{minimum.getDesiredValue(status), maximum.getDesiredValue(status)};
        const double attenuation = probe.getValue(status);
        if (!(attenuation > 0.0) || std::isinf(attenuation))
            return raise(status, kValueNotAllowed, refusal(probe, attenuation));
        const auto describeLimits = [&]() -> tReport {
            return report().naming(kMinimum).value(requested.lower).attributeID(kMaximum).value(requested.upper);
        };
        if (!(requested.upper - requested.lower >= 0.0)) return raise(status, kNoSuitableRange, describeLimits());
        const auto& ranges = readCapability(capabilities.inputRanges, status);
        auto chosen = chooseInputRange(requested, attenuation, ranges);
        if (!chosen)
            return raise(status, kInputSpanTooLarge,
                         describeLimits().add(tReportKey::upperBound, std::ranges::max(ranges) * attenuation));
        if (!offsetCode.isUserSet()) {
            checkLimits(*chosen, status);
            if (hasHardware()) chosen = findReachableRange(requested, chosen->index, status);
        }
        if (status.isFatal()) return;

        selectedRange.setValue(uChannel.inputRange = ranges[chosen->index], status);
        kChannel.inputRangeCode = entryOf(capabilities.inputRangeCodes, chosen->index, status);
        const std::string key = "ActualRange;" + getKeyParts(status) + rangeKeyPart(uChannel.inputRange, status);
        calibratedRange.setValue(uChannel.actualInputRange = eeprom.getF32Value(key, status) * attenuation, status);
        const tInputLimits actual =
            offsetCode.isUserSet() ? computeLimitsOfCode(chosen->index, status) : chosen->limits;
        maximum.setValue(actual.upper, status);
        minimum.setValue(actual.lower, status);
    }
};

// Moves the middle of the range to the middle of the requested limits, as far as the DAC reaches.
struct tUSB4471AiOffsetSettingsBuilder final : tFrontEndBuilder {
    using tFrontEndBuilder::tFrontEndBuilder;
    tCoerces<u32> code = coerces(kOffsetDacCode);
    tCoerces<double> requestedOffset = coerces(channel.requestedOffset),
                     calibratedOffset = coerces(channel.calibratedOffset);
    tReads<double> minimum = reads(kMinimum), maximum = reads(kMaximum), selectedRange = reads(channel.selectedRange);

    tDacSetting describeChosenCode(const tOffsetConstants& constants, tStatus2& status) const {
        const u32 chosen = code.getDesiredValue(status),
                  highest = readCapability(capabilities.offsetDacCodeCount, status) - 1;
        if (chosen > highest) raise(status, kValueNotAllowed, refusal(code, chosen).atMost(highest));
        return {chosen, computeOffsetOfCode(chosen, constants, status)};
    }

    void compute(tStatus2& status) override {
        const double center =
            tInputLimits{minimum.getDesiredValue(status), maximum.getDesiredValue(status)}.getCenter();
        const auto& ranges = readCapability(capabilities.inputRanges, status);
        const u32 rangeIndex = findValueInList(selectedRange.getValue(status), ranges, 0.0).value_or(0);
        const tOffsetConstants constants = readConstants(rangeIndex, status);
        const tDacSetting dac =
            code.isUserSet() ? describeChosenCode(constants, status) : computeOffsetDac(center, constants, status);
        requestedOffset.setValue(code.isUserSet() ? dac.actualLevel : center, status);
        if (status.isFatal()) return;
        code.setValue(kChannel.offsetDacCode = dac.code, status);
        calibratedOffset.setValue(uChannel.inputOffset = dac.actualLevel, status);
    }
};

// The capacitors are trimmed in the 2 V range for all ranges up to 4 V, and in the 10 V range for the others.
struct tUSB4471TrimCapSettingsBuilder final : tChannelBuilder {
    using tChannelBuilder::tChannelBuilder;
    tCoerces<u32> first = coerces(kTrimCap1Code), second = coerces(kTrimCap2Code);
    tReads<double> range = reads(channel.selectedRange);

    void compute(tStatus2& status) override {
        const std::string parts =
            channelKeyPart(channelIndex, status) + rangeKeyPart(range.getValue(status) <= 4.0 ? 2.0 : 10.0, status);
        const auto trim = [&](const tCoerces<u32>& code, const char* name, u32& field) {
            field = code.isUserSet() ? code.getDesiredValue(status) : eeprom.getU32Value(name + parts, status);
            code.setValue(field, status);
        };
        trim(first, "TrimCap1;", kChannel.trimCap1Code);
        trim(second, "TrimCap2;", kChannel.trimCap2Code);
    }
};

}

void addRangeAndOffsetBuilders(tWiring& wiring, u32 channel) {
    wiring.add<tUSB4471AiRangeSettingsBuilder>(channel);
    wiring.add<tUSB4471AiOffsetSettingsBuilder>(channel);
}

void addTrimCapBuilder(tWiring& wiring, u32 channel) { wiring.add<tUSB4471TrimCapSettingsBuilder>(channel); }

}
