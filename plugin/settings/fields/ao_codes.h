#pragma once
// The numbers that the settings of analog output hold, and the requests that its primitives answer.

#include "framework/types.h"

#include <optional>
#include <span>

namespace nZVQLR100 {

// When a DAC takes a new code.
struct tDACUpdateMode {
    static constexpr i32 kAtOnce = 0;
    static constexpr i32 kFromFIFO = 1; // on the sample clock
    static constexpr i32 kHeld = 2;     // one value, for the next update
};

// Where a DAC's reference or offset comes from.
struct tDACSource {
    static constexpr i32 k10Volts = 0, k5Volts = 1, k2Volts = 5, k1Volt = 6;
    static constexpr i32 kExternalPin = 2, kFirstTriggerInput = 3, kGround = 7, kFirstOutput = 8;
    static constexpr i32 kTriggerInputs = 2, kOutputs = 4;

    static constexpr bool isExternal(i32 code) {
        return (code >= kExternalPin && code < kFirstTriggerInput + kTriggerInputs) ||
               (code >= kFirstOutput && code < kFirstOutput + kOutputs);
    }
};

// The voltages inside a board that can be a DAC's reference or offset.
struct tDACVoltage {
    i32 code;
    double volts;
};
inline constexpr tDACVoltage kDACReferences[]{
    {tDACSource::k10Volts, 10.0}, {tDACSource::k5Volts, 5.0}, {tDACSource::k2Volts, 2.0}, {tDACSource::k1Volt, 1.0}};
inline constexpr tDACVoltage kDACOffsets[]{{tDACSource::k5Volts, 5.0}, {tDACSource::kGround, 0.0}};

constexpr std::optional<double> findVolts(std::span<const tDACVoltage> voltages, i32 code) {
    for (const tDACVoltage& voltage : voltages)
        if (voltage.code == code) return voltage.volts;
    return {};
}

// What the timing controller of the first generation puts out.
struct tOutputMode {
    static constexpr i32 kFinite = 0, kContinuous = 1, kUnbuffered = 2;
};

// The same number means different things to different primitives.
struct tAORequest {
    // to the ground reference, or the DACs of the second generation
    static constexpr u32 kGroundReference = 257, kReleaseReference = 258;
    // to the DACs of the second generation, which answer a word for each channel
    static constexpr u32 kReadConditionA = 259, kReadConditionB = 260;
    // to the timing controller of the first generation
    static constexpr u32 kSetDivisor = 262, kCountScans = 267;
    // and to that of the second
    static constexpr u32 kRefactorSetDivisor = 257, kRefactorCountScans = 258;
};

}
