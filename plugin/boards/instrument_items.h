#pragma once
// What is calibrated on a lab board, as values of kCalibrationItem.

#include "framework/types.h"

namespace nInstrumentItem {

// The enumeration is unscoped, since the attribute also takes the set-ups that all procedures share.
enum tInstrumentItem : u32 {
    // The constants that tasks use. Each is a pair of offset and gain, but for the multimeter's input resistance.
    kRange = 14733, // of the multimeter
    kInputResistance = 14814,
    kAmplitude = 14783, // this and the next: of sine and triangle
    kOffset = 14781,
    kSquareAmplitude = 14786,
    kSquareOffset = 14784,
    kDutyCycle = 14787,
    kSupplyVoltage = 14763,
    kScopeAmplifier = 14744,

    // The gains of the generator's offsets are measured as items of their own.
    kOffsetGain = 14782,
    kSquareOffsetGain = 14785,

    // These are the gains of "_dutNeg" across each of its shunts, and of "_base".
    kShunt10Kilohms = 14790,
    kShunt100Ohms = 14791,
    kShunt1Ohm = 14792,
    kBaseVoltage = 14793,

    // This set-up selects the generator in an external calibration.
    kGenerator = 14733,

    // These set-ups select a range of the multimeter or of the oscilloscope, by its upper limit.
    kRange20Millivolts = 14822,
    kRange50Millivolts = 14821,
    kRange100Millivolts = 14765,
    kRange200Millivolts = 14820,
    kRange500Millivolts = 14827,
    kRange1Volt = 14766,
    kRange2Volts = 14819,
    kRange5Volts = 14818,
    kRange10Volts = 14724,
    kRange20Volts = 14817,
    kRange60Volts = 14725,
    kRange200MillivoltsAC = 14768,
    kRange2VoltsAC = 14769,
    kRange20VoltsAC = 14770,
    kRange2Amperes = 14771,
    kRange500MilliamperesAC = 14815,
    kRange2AmperesAC = 14773,
    kRange100Ohms = 14774,
    kRange1Kilohm = 14775,
    kRange10Kilohms = 14776,
    kRange100Kilohms = 14777,
    kRange1Megohm = 14778,
    kRange100Megohms = 14780,
};

}
