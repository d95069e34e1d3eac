#pragma once
// The values of attributes that mean the same in every calibration procedure.

#include "framework/types.h"

// The values of kCoefficientKind.
constexpr u32 kGainCoefficient = 14684, kOffsetCoefficient = 14685;

// The values of kCalibrationItem in a set-up. The last two are used when a set-up names none: an output is set, or the
// user enters what was measured at it.
constexpr u32 kSelfCalibrationSetUp = 14734, kOutputSetUp = 14731, kReadingSetUp = 14732;

// How one context is related to another one.
namespace nRelatedContext {
constexpr u32 kMeasurement = 14747; // how, and at which values, it is measured
constexpr u32 kInputResistance = 14812, kOffset = 14735, kGain = 14736;
}
