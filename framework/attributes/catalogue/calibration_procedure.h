// The attributes with which contexts describe a calibration procedure, and those that only its tasks are given.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tCalibrationDataForm, scaled = 14741, unscaled = 14742);
// unsigned32 and otherUnsigned32 are two distinct values for the same width, so code that chooses
// by storage type has to cover both 14700 and 14701. A constant takes one byte as unsigned8, two
// as a 16-bit type and four as one of the others.
ENUMERATION(tStorageDataType, unsigned8 = 14697, unsigned16 = 14698, signed16 = 14699, unsigned32 = 14700,
            otherUnsigned32 = 14701, signed32 = 14702, float32 = 14703);
// The values of kScopeStep; the numbers are consecutive, from 14823 to 14826.
ENUMERATION(tScopeStep, selfCalibration = 14823, range = 14824, offsetRange = 14825, attenuator = 14826);

// of the device
ATTRIBUTE(kSupportsSelfCalibration,     6240,  u32,                  "whether the device can calibrate itself");
// Separate from kSupportsSelfCalibration, as a device may offer one kind of calibration without
// the other.
ATTRIBUTE(kSupportsExternalCalibration, 10720, u32,                  "whether the device can be calibrated externally");
ATTRIBUTE(kCalibrationRecordValue,      6248,  u32,                  "value of the device's calibration record");
// A limit and not the length of the present text: with 4, a text of six characters keeps four.
ATTRIBUTE(kLongestInformationText,      6428,  u32,                  "characters of the information text that are kept");
// Classes are named by text here and below, so the compiler cannot catch a misspelt name or one
// that a renaming has left behind.
ATTRIBUTE(kDataCollectorClassName,      10750, tText,                "class of the data collector");

// of a measurement
ATTRIBUTE(kDataSupplierClassName,       10749, tText,                "class that takes the measurement");
ATTRIBUTE(kTaskFacadeClassName,         10764, tText,                "class that makes the task of the measurement");
// The order is part of the value, because reductions do not commute in general: for samples 1 and
// 3, squaring before averaging gives 5, averaging before squaring gives 4.
ATTRIBUTE(kDataProcessorClassNames,     10763, tTexts,               "classes that reduce the samples, in their order");
// Values and codes are both carried as doubles, so a number alone does not tell which it is; this
// form does for what is measured.
ATTRIBUTE(kCalibrationDataForm,         10747, tCalibrationDataForm, "whether values or codes are measured");
// A double can hold a code without loss, since it represents all 32-bit integers exactly.
ATTRIBUTE(kCalibrationOutput,           10758, double,               "value or code to put out");
ATTRIBUTE(kSuggestedValues,             10759, tNumbers,             "values or codes at which to measure");
ATTRIBUTE(kFilingChannel,               10861, tText,                "channel under which the measurement is filed");
ATTRIBUTE(kScopeStep,                   10880, tScopeStep,           "step of the oscilloscope's calibration");

// of a constant
ATTRIBUTE(kStorageStrategyClassName,    10751, tText,                "class that stores the constant");
ATTRIBUTE(kFormattingStrategyClassName, 10752, tText,                "class that computes the constant");
// The coefficients start with the constant term: {1, 2} turns a constant of 3 into 1 + 2 * 3 = 7,
// and 7 is what gets stored. Whoever reads it back needs the inverse, (7 - 1) / 2 = 3.
ATTRIBUTE(kStoragePolynomial,           10754, tNumbers,             "applied before storing, constant term first");
// The range of this type applies to the result of kStoragePolynomial and not to the constant
// itself: as signed16 the result has to lie between -32768 and 32767.
ATTRIBUTE(kStorageDataType,             10755, tStorageDataType,     "type as which the constant is stored");

// of channels; none of the plug-in's has them
ATTRIBUTE(kOption4144,                  4144,  double,               "setting of an input");
ATTRIBUTE(kOption10765,                 10765, u32,                  "setting of an input");
ATTRIBUTE(kOption10766,                 10766, u32,                  "setting of an input");
ATTRIBUTE(kOption12217,                 12217, u32,                  "setting of an input");
ATTRIBUTE(kOption12221,                 12221, u32,                  "setting of an input");
ATTRIBUTE(kOption12659,                 12659, u32,                  "setting of an input");
ATTRIBUTE(kOption12660,                 12660, double,               "setting of an input");
ATTRIBUTE(kOption12661,                 12661, i32,                  "setting of an input");
ATTRIBUTE(kOption12662,                 12662, u32,                  "setting of an input");
ATTRIBUTE(kOption10862,                 10862, u32,                  "setting of an output");
ATTRIBUTE(kOption12758,                 12758, u32,                  "setting of a power supply");
ATTRIBUTE(kOption12760,                 12760, i32,                  "setting of a power supply");
ATTRIBUTE(kOption12763,                 12763, i32,                  "setting of a power supply");
ATTRIBUTE(kOption12771,                 12771, u32,                  "setting of a power supply");
// clang-format on

}
