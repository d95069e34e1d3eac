#pragma once
// What is calibrated on a lab board, as values of kCalibrationItem.

#include "framework/types.h"

namespace nInstrumentItem {

// The constants that tasks use. Each is a pair of offset and gain, but for the input resistance.
constexpr u32 kRange = 14733, kInputResistance = 14814; // of the multimeter
constexpr u32 kAmplitude = 14783, kOffset = 14781;      // of sine and triangle
constexpr u32 kSquareAmplitude = 14786, kSquareOffset = 14784, kDutyCycle = 14787;
constexpr u32 kSupplyVoltage = 14763, kScopeAmplifier = 14744;

// The gains of the generator's offsets are measured as items of their own.
constexpr u32 kOffsetGain = 14782, kSquareOffsetGain = 14785;
// Gains of "_dutNeg" across each of its shunts, and of "_base".
constexpr u32 kShunt10Kilohms = 14790, kShunt100Ohms = 14791, kShunt1Ohm = 14792, kBaseVoltage = 14793;

// Set-ups: the generator in an external calibration, and two of the multimeter's ranges.
constexpr u32 kGenerator = 14733, kRange10Volts = 14724, kRange1Kilohm = 14775;

}
