/*
 * Coerces requested levels and clocks to values that a DAC code or a divider can produce, and
 * finds values in lists. The DAC and clock functions return the setting together with the value
 * that it really gives, so a caller can report what was obtained. The searches share findIndex and
 * differ only in their test; they return nothing, and not an error, when no entry fits.
 */
#include "plugin/digitizer/graph/verification_utilities.h"

#include "plugin/digitizer/graph/capabilities.h"
#include "plugin/support/rounding.h"

namespace nZVHSDE4QLR100 {
namespace {

// The first match wins, so of equal entries the lowest index is returned. An empty list gives
// nothing.
template <class T, class Test> std::optional<u32> findIndex(std::span<const T> list, Test test) {
    const auto found = std::ranges::find_if(list, test);
    if (found == list.end()) return std::nullopt;
    return static_cast<u32>(found - list.begin());
}

// What is not a number is near no entry.
template <class T> std::optional<u32> findNear(double value, std::span<const T> list, double tolerance) {
    // Equality is tested separately because infinity minus infinity is not a number, and because a
    // tolerance below 0 would refuse even an equal entry.
    return findIndex(list, [&](double entry) { return entry == value || std::abs(value - entry) <= tolerance; });
}

}

double computeDacLevel(u32 code, const tDacTransfer& dac) {
    // The reference code is held as a double, so that subtracting a larger code gives a negative
    // number and does not wrap around.
    const double sign = dac.invertedSlope ? 1.0 : -1.0, reference = dac.referenceCode;
    return dac.referenceLevel + sign * ((reference - code) * (dac.levelSpan / dac.codeSpan));
}

std::optional<tDacSetting> computeDacCodeForLevel(double level, const tDacTransfer& dac) {
    if (dac.zeroGuard == 0.0) return std::nullopt;
    const double sign = dac.invertedSlope ? 1.0 : -1.0, reference = dac.referenceCode;
    const double ideal = reference + sign * ((dac.referenceLevel - level) * (dac.codeSpan / dac.levelSpan));
    // Rounds to a multiple of 4: an ideal code of 101.5 gives 102 * 0.25 + 0.5 = 26, and so 104.
    // The product has 64 bits because four times a saturated u32 does not fit in 32.
    const i64 quantized = i64{4} * saturateToU32((ideal + 0.5) * 0.25 + 0.5);
    // The largest code is the value being clamped and the quantized one its upper bound, so the
    // smaller of the two results. The bounds stay in order even if maxCode is negative, which then
    // gives 0.
    const auto code = static_cast<u32>(std::clamp<i64>(dac.maxCode, 0, quantized));
    return tDacSetting{code, computeDacLevel(code, dac)};
}

tDividedClock coerceFrequencyAndDutyCycle(double frequency, double dutyCyclePercent, double baseFrequency,
                                          const tDividerErrors& errors, tStatus2& status) {
    const auto report = [&](i32 code) {
        if (code != 0) raise(status, code);
    };
    // These are the values that remain after an error: half the base frequency at 50 percent.
    u32 divisor = 2, highCount = 1;
    // The negated comparison also catches what is not a number. A valid request has its divisor
    // limited and then lowered to an even one: a base of 1e8 and a request of 2e7 give 5, then 4,
    // and so a clock of 2.5e7.
    if (!(frequency > 0.0))
        report(errors.notPositive);
    else if (approxGreaterPair({frequency}, {baseFrequency * 0.5}))
        report(errors.tooHigh);
    else if (status.isNotFatal())
        divisor = std::clamp(saturateToU32(baseFrequency / frequency), 2u, 65536u) / 2 * 2;

    // The clock is high for at least one count and low for at least one, so 0 and 100 percent are
    // accepted but not reached: with a divisor of 4 they become 25 and 75.
    if (approxGreaterPair({dutyCyclePercent}, {100.0}))
        report(errors.dutyAbove100);
    else if (approxLessPair({dutyCyclePercent}, {0.0}))
        report(errors.dutyBelow0);
    else if (status.isNotFatal())
        highCount = std::clamp(roundToU32(divisor * (dutyCyclePercent / 100.0)), 1u, divisor - 1);
    return {baseFrequency / divisor, highCount * 100.0 / divisor, divisor - 1, highCount};
}

u64 nearestUnsigned64(double value, tStatus2& status, std::source_location where) {
    if (!(value >= 0.0)) raise(status, kDigitizerInternal, where);
    return roundToUInt64(value, status);
}

std::optional<u32> findValueInList(double value, std::span<const double> list, double tolerance) {
    return findNear(value, list, tolerance);
}

std::optional<u32> findValueInList(double value, std::span<const u32> list, double tolerance) {
    return findNear(value, list, tolerance);
}

std::optional<u32> findFirstNotBelow(double value, std::span<const double> list, double tolerance) {
    // The comparison before the subtraction lets an infinite value match an infinite entry. In a
    // list of 0.2 and 0.4, a value of 0.3 with a tolerance of 0 gives the index 1.
    return findIndex(list, [&](double entry) { return !(value > entry && value - entry > tolerance); });
}

std::optional<u32> findFirstNotBelow(const std::optional<double>& value, std::span<const double> list, double tolerance,
                                     tStatus2& status) {
    const double present = readCapability(value, status);
    return value ? findFirstNotBelow(present, list, tolerance) : std::nullopt;
}

}
