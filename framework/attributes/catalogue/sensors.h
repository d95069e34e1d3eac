// The attributes of sensors at analog inputs: excitation, bridges, shunts and cold junctions.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tExcitationSource, none = 10230, internal = 10200, external = 10167);
// Decides the unit of kExcitationValue: 2.5 with voltage means 2.5 V, while 0.002 with current
// means 2 mA.
ENUMERATION(tExcitationVoltageOrCurrent, voltage = 10322, current = 10134);
ENUMERATION(tExcitationDCorAC, dc = 10050);
// The value for none is 10228 here, 10230 in tExcitationSource and 10442 in tBuiltInSensor. The
// numbers cannot be exchanged between the types, although the enumerators share a name.
ENUMERATION(tBridgeConfiguration, quarter = 10270, none = 10228);
ENUMERATION(tStrainGageBridgeType, );
ENUMERATION(tShuntCalSelect, );
ENUMERATION(tResistanceConfiguration, );
// Both values differ from zero, so this cannot be tested like a flag: withoutJunction would count
// as true.
ENUMERATION(tCJCCapability, withoutJunction = 11456, withJunction = 11458);
ENUMERATION(tBuiltInSensor, none = 10442, thermistor = 10444, temperatureChip = 10445);

ATTRIBUTE(kBuiltInSensor,                 6385,  tBuiltInSensor,          "sensor built into the board or accessory");
ATTRIBUTE(kSensorRangesClass,             6436,  tText,                   "class that gives the ranges of the sensor");
ATTRIBUTE(kOption10675,                   10675, double,                  "of one accessory's thermistor; always 1");

// excitation
ATTRIBUTE(kExcitationSource,              6132,  tExcitationSource,       "excitation: source");
ATTRIBUTE(kExcitationValue,               6133,  double,                  "excitation: value, in volts or amperes");
ATTRIBUTE(kExcitationQuantity,            6134,  tExcitationVoltageOrCurrent, "excitation: voltage or current");
ATTRIBUTE(kExcitationDCorAC,              6139,  tExcitationDCorAC,       "excitation: DC or AC");
ATTRIBUTE(kExcitationUsedInScaling,       6140,  u32,                     "excitation: whether it is used in scaling");
// A value of its own beside kExcitationValue, so the number used in scaling can differ from the
// one set for the excitation. kExcitationUsedInScaling tells whether scaling uses the excitation.
ATTRIBUTE(kExcitationScalingValue,        6275,  double,                  "excitation: value to scale with");

// bridges and resistances
ATTRIBUTE(kBridgeConfiguration,           135,   tBridgeConfiguration,    "bridge: configuration");
ATTRIBUTE(kBridgeResistance,              6124,  double,                  "bridge: nominal resistance, in ohms");
ATTRIBUTE(kShuntCalibration,              148,   u32,                     "bridge: shunt calibration");
ATTRIBUTE(kShuntCalibrationSelect,        8661,  tShuntCalSelect,         "bridge: shunt to calibrate with");
ATTRIBUTE(kStrainGageType,                2434,  tStrainGageBridgeType,   "strain gage: bridge type");
ATTRIBUTE(kResistanceConfiguration,       6273,  tResistanceConfiguration, "resistance: configuration");

// shunts
ATTRIBUTE(kInputShunt,                    6168,  double,                  "resistor across the input, in ohms");
// The current follows from Ohm's law: 1 V across 250 ohms is 4 mA. Zero ohms would lead to a
// division by zero. kInputShunt is a separate attribute, for the resistor across the input.
ATTRIBUTE(kCurrentShuntResistance,        6131,  double,                  "current shunt: resistance, in ohms");
ATTRIBUTE(kOption6130,                    6130,  tSourceSelection,        "of a channel with a current shunt");

// temperature
ATTRIBUTE(kColdJunctionCapability,        7506,  tCJCCapability,          "whether a cold-junction channel goes with the channel");
ATTRIBUTE(kColdJunctionChannel,           6432,  tText,                   "cold junction: channel that measures it");
// Whole numbers, unlike the thermistor coefficients below, which are doubles.
ATTRIBUTE(kColdJunctionCoefficients,      10760, tIntegers,               "cold junction: stored coefficients");
ATTRIBUTE(kOption6383,                    6383,  double,                  "of a temperature chip");
ATTRIBUTE(kOption6384,                    6384,  double,                  "of a temperature chip");
// The Steinhart-Hart equation is 1/T = A + B ln R + C (ln R)^3, with T in kelvin and R in ohms.
// With A = 1.1292e-3, B = 2.341e-4 and C = 8.775e-8, a resistance of 10000 ohms gives 1/T =
// 3.354e-3, thus about 298.2 K or 25 degrees Celsius.
ATTRIBUTE(kThermistorA,                   6345,  double,                  "thermistor: Steinhart-Hart A");
// The IDs of B and C do not follow the alphabet: B is 6347 and C is 6346. Deriving them by
// counting up from A would swap two coefficients that differ by orders of magnitude.
ATTRIBUTE(kThermistorB,                   6347,  double,                  "thermistor: Steinhart-Hart B");
ATTRIBUTE(kThermistorC,                   6346,  double,                  "thermistor: Steinhart-Hart C");
ATTRIBUTE(kOption4193,                    4193,  double,                  "of a thermistor");
// clang-format on

}
