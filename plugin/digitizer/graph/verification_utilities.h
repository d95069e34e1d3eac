#pragma once
// The arithmetic that builders share: DAC codes, clock dividers, and searches in the lists of the capabilities.

#include "framework/status/status.h"
#include "plugin/digitizer/graph/approx_value.h"

#include <optional>
#include <span>

namespace nZVHSDE4QLR100 {

// A DAC whose output is `referenceLevel` at `referenceCode`, and moves by `levelSpan` in `codeSpan` codes.
struct tDacTransfer {
    double referenceLevel, levelSpan;
    u32 referenceCode;
    double codeSpan;
    i32 maxCode;
    bool invertedSlope; // the output falls as the code rises
    double zeroGuard;   // 0 stands for constants that are missing
};
struct tDacSetting {
    u32 code;
    double actualLevel;
};
double computeDacLevel(u32 code, const tDacTransfer& dac);
// The code is a multiple of 4, or the largest one. Nothing when the guard is 0.
std::optional<tDacSetting> computeDacCodeForLevel(double level, const tDacTransfer& dac);

// The status code to raise in each case; 0 for none.
struct tDividerErrors {
    i32 tooHigh, notPositive, dutyAbove100, dutyBelow0;
};
struct tDividedClock {
    double frequency, dutyCyclePercent;
    u32 divisorMinusOne, highCount;
};
// Coerces the clock to one that an even divisor from 2 to 65536 makes of the base frequency. The result is consistent
// after an error, too.
tDividedClock coerceFrequencyAndDutyCycle(double frequency, double dutyCyclePercent, double baseFrequency,
                                          const tDividerErrors& errors, tStatus2& status);

// Rounds halves up; a value that is too large becomes the largest number. Raises kDigitizerInternal and returns 0 when
// the value is below zero or not a number.
u64 nearestUnsigned64(double value, tStatus2& status, std::source_location where = std::source_location::current());

// The index of the first entry within an absolute tolerance; a tolerance that is not above 0 asks for equality.
std::optional<u32> findValueInList(double value, std::span<const double> list, double tolerance);
std::optional<u32> findValueInList(double value, std::span<const u32> list, double tolerance);

// The index of the first entry of an ascending list that is not below the value by more than an absolute tolerance.
std::optional<u32> findFirstNotBelow(double value, std::span<const double> list, double tolerance);
// This overload is for a value that is a capability, and so may be absent.
std::optional<u32> findFirstNotBelow(const std::optional<double>& value, std::span<const double> list, double tolerance,
                                     tStatus2& status);

}
