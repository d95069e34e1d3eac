// The attributes of the lab board's instruments.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tFunctionType, sine = 14751, triangle = 14752, square = 14753);
// The same number, 10230, also stands for none in tExcitationSource of sensors.h, so a bare number
// does not tell which type it belongs to.
ENUMERATION(tModulationType, none = 10230);

// function generator
ATTRIBUTE(kGeneratorFunction,      10776, tFunctionType,   "waveform");
ATTRIBUTE(kGeneratorFrequency,     10777, double,          "frequency, in Hz");
ATTRIBUTE(kGeneratorAmplitude,     10778, double,          "amplitude, in volts");
ATTRIBUTE(kGeneratorOffset,        10779, double,          "offset, in volts");
ATTRIBUTE(kGeneratorDutyCycle,     10780, double,          "duty cycle");
ATTRIBUTE(kGeneratorModulation,    10786, tModulationType, "modulation");
// The three codes are listed in the order of the physical values above, not by ID: 10859 is the
// offset and 10858 the duty cycle. Sorting or filling them by number would swap these two.
ATTRIBUTE(kGeneratorAmplitudeCode, 10857, u32,             "amplitude, as the board's code");
ATTRIBUTE(kGeneratorOffsetCode,    10859, u32,             "offset, as the board's code");
ATTRIBUTE(kGeneratorDutyCycleCode, 10858, u32,             "duty cycle, as the board's code");

// of a channel of the generator or the supply, without a task
ATTRIBUTE(kInstrumentState,        10782, u32,             "state byte of the instrument");
// The meaning depends on the instrument behind the channel, so a caller must know whether it has a
// supply or the generator before it interprets the voltage.
ATTRIBUTE(kInstrumentLevel,        10783, double,          "present voltage of a supply, or amplitude of the generator");
ATTRIBUTE(kInstrumentFrequency,    10784, double,          "present frequency of the generator, in Hz");
ATTRIBUTE(kOption11971,            11971, u32,             "word read from the instrument");

// oscilloscope
ATTRIBUTE(kProbeAttenuation,       10888, double,          "attenuation of the probe");
ATTRIBUTE(kAutoTriggerEnable,      11969, u32,             "whether the trigger comes by itself when the signal gives none");
// Describes a record already taken, whereas kAutoTriggerEnable is the setting that allows it.
ATTRIBUTE(kWasAutoTriggered,       11970, u32,             "whether the trigger of this record came by itself");
// clang-format on

}
