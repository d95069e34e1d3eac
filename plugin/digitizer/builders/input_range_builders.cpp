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

    std::string getKeyParts(const tReads<double>& bandwidth, const tReads<double>& impedance, tStatus2& status) const {
        return bandwidthKeyPart(bandwidth.getValue(status), status) + channelKeyPart(channelIndex, status) +
               impedanceKeyPart(impedance.getValue(status), status);
    }
};

struct tUSB4471AiRangeSettingsBuilder final : tFrontEndBuilder {
    using tFrontEndBuilder::tFrontEndBuilder;
    tCoerces<double> minimum = coerces(kMinimum), maximum = coerces(kMaximum);
    tReads<double> probe = reads(kAttenuation);
    tLinks name = waitsFor(kChannelName);
    tWrites<double> calibratedRange = writes(channel.calibratedRange), selectedRange = writes(channel.selectedRange);
    tReads<double> impedance = reads(channel.effectiveImpedance), bandwidth = reads(channel.effectiveBandwidth);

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
        const auto chosen = chooseInputRange(requested, attenuation, ranges);
        if (!chosen)
            return raise(status, kInputSpanTooLarge,
                         describeLimits().add(tReportKey::upperBound, std::ranges::max(ranges) * attenuation));

        selectedRange.setValue(uChannel.inputRange = ranges[chosen->index], status);
        kChannel.inputRangeCode = entryOf(capabilities.inputRangeCodes, chosen->index, status);
        const std::string key =
            "ActualRange;" + getKeyParts(bandwidth, impedance, status) + rangeKeyPart(uChannel.inputRange, status);
        calibratedRange.setValue(uChannel.actualInputRange = eeprom.getF32Value(key, status) * attenuation, status);
        maximum.setValue(chosen->limits.upper, status);
        minimum.setValue(chosen->limits.lower, status);
    }
};

// Moves the middle of the range to the middle of the limits, as far as the DAC reaches.
struct tUSB4471AiOffsetSettingsBuilder final : tFrontEndBuilder {
    using tFrontEndBuilder::tFrontEndBuilder;
    tCoerces<u32> code = coerces(kOffsetDacCode);
    tCoerces<double> requestedOffset = coerces(channel.requestedOffset),
                     calibratedOffset = coerces(channel.calibratedOffset);
    tReads<double> minimum = reads(kMinimum), maximum = reads(kMaximum), probe = reads(kAttenuation);
    tLinks name = waitsFor(kChannelName);
    tReads<double> impedance = reads(channel.effectiveImpedance), bandwidth = reads(channel.effectiveBandwidth);
    tReads<double> selectedRange = reads(channel.selectedRange), calibratedRange = reads(channel.calibratedRange);

    void checkLimits(tInputLimits limits, u32 rangeIndex, double attenuation, tStatus2& status) const {
        const auto& highestLevel =
            impedance.getValue(status) == 50.0 ? capabilities.maxInputLevel50Ohm : capabilities.maxInputLevel;
        const double level = attenuation * readCapability(highestLevel, status);
        const double offset = attenuation * entryOf(capabilities.offsetLimits, rangeIndex, status);
        if (limits.getCenter() > offset || limits.upper > level) raise(status, kInputLimitsTooHigh, report());
        if (limits.getCenter() < -offset || limits.lower < -level) raise(status, kInputLimitsTooLow, report());
    }

    tOffsetConstants readConstants(u32 rangeIndex, tStatus2& status) const {
        const std::string frontEnd = getKeyParts(bandwidth, impedance, status);
        const std::string own = frontEnd + rangeKeyPart(selectedRange.getValue(status), status);
        const std::string reference =
            frontEnd + rangeKeyPart(entryOf(capabilities.offsetReferenceRanges, rangeIndex, status), status);
        return {.actualOffset = eeprom.getF32Value("ActualOffset;" + own, status),
                .offsetDacRange = eeprom.getF32Value("OffsetDacRange;" + own, status),
                .actualRange = eeprom.getF32Value("ActualRange;" + own, status),
                .referenceRange = eeprom.getF32Value("ActualRange;" + reference, status),
                .referenceCode = eeprom.getU32Value("OffsetDac;" + own, status)};
    }

    void use(u32 dacCode, double offset, tStatus2& status) {
        code.setValue(kChannel.offsetDacCode = dacCode, status);
        calibratedOffset.setValue(uChannel.inputOffset = offset, status);
    }

    void compute(tStatus2& status) override {
        const tInputLimits limits{minimum.getValue(status), maximum.getValue(status)};
        requestedOffset.setValue(code.isUserSet() ? 0.0 : limits.getCenter(), status);
        if (code.isUserSet()) return use(code.getDesiredValue(status), 0.0, status);

        const double attenuation = probe.getValue(status);
        const auto range = chooseInputRange(limits, attenuation, readCapability(capabilities.inputRanges, status));
        const u32 rangeIndex = range ? range->index : 0;
        checkLimits(limits, rangeIndex, attenuation, status);
        if (status.isFatal()) return;
        const auto setting = computeOffsetDacCode(
            limits.getCenter() / attenuation, calibratedRange.getValue(status) / attenuation,
            readConstants(rangeIndex, status), readCapability(capabilities.offsetDacCodeCount, status),
            readCapability(capabilities.offsetDacInverted, status));
        if (!setting || status.isFatal()) return raise(status, kNoOffsetDacCode, report());
        use(setting->code, setting->actualLevel * attenuation, status);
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
            field = code.isUserSet() ? code.getValue(status) : eeprom.getU32Value(name + parts, status);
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
