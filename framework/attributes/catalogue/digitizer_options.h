// The attributes of a digitizer whose meaning is not documented.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kOption4903,  4903,  u32,                    "digitizer option");
// The number in each name repeats the ID beside it. Since the description is the same text
// throughout, name and ID are what tell two entries apart, and they have to change together.
ATTRIBUTE(kOption4905,  4905,  u32,                    "digitizer option");
ATTRIBUTE(kOption5224,  5224,  double,                 "digitizer option");
// ID 5251, one below, is kReferenceTriggerDelay, also a double. A slip of one digit would
// therefore still fit the type and go unnoticed by the compiler.
ATTRIBUTE(kOption5252,  5252,  double,                 "digitizer option");
ATTRIBUTE(kOption5701,  5701,  tTexts,                 "digitizer option");
// Has the same type as kAcquisitionType (4864) in timing.h but an ID of its own, so the two are
// separate attributes even when they hold equal values.
ATTRIBUTE(kOption6207,  6207,  tAcquisitionType,       "digitizer option");
ATTRIBUTE(kOption6394,  6394,  tTexts,                 "digitizer option");
ATTRIBUTE(kOption6396,  6396,  tTexts,                 "digitizer option");
ATTRIBUTE(kOption6468,  6468,  u32,                    "digitizer option");
// Signed, unlike most of its neighbours; reading it as u32 would turn a negative value into a
// large positive one.
ATTRIBUTE(kOption6495,  6495,  i32,                    "digitizer option");
ATTRIBUTE(kOption6498,  6498,  double,                 "digitizer option");
ATTRIBUTE(kOption6520,  6520,  u32,                    "digitizer option");
ATTRIBUTE(kOption6527,  6527,  u32,                    "digitizer option");
// The IDs around here are shared out over several headers: 6526 is kFetchDataType and 6530 is
// kAlternateTriggerSource. A number that looks free in this list may be taken elsewhere in the
// catalogue, so look through all the headers before adding one.
ATTRIBUTE(kOption6528,  6528,  u32,                    "digitizer option");
// A text between numeric options. The type does not follow from the ID range, so code that walks
// over a span of IDs must look at the type of each one.
ATTRIBUTE(kOption6529,  6529,  tText,                  "digitizer option");
ATTRIBUTE(kOption6531,  6531,  u32,                    "digitizer option");
ATTRIBUTE(kOption6533,  6533,  u32,                    "digitizer option");
ATTRIBUTE(kOption6539,  6539,  u32,                    "digitizer option");
ATTRIBUTE(kOption6541,  6541,  double,                 "digitizer option");
ATTRIBUTE(kOption6578,  6578,  double,                 "digitizer option");
ATTRIBUTE(kOption6583,  6583,  tText,                  "digitizer option");
ATTRIBUTE(kOption6584,  6584,  u32,                    "digitizer option");
// The next ID, 6588, is kTemperatureSensor in temperature_sensor.h.
ATTRIBUTE(kOption6587,  6587,  u32,                    "digitizer option");
ATTRIBUTE(kOption6590,  6590,  u32,                    "digitizer option");
ATTRIBUTE(kOption6596,  6596,  u32,                    "digitizer option");
ATTRIBUTE(kOption6597,  6597,  u32,                    "digitizer option");
ATTRIBUTE(kOption6598,  6598,  u32,                    "digitizer option");
ATTRIBUTE(kOption6599,  6599,  u32,                    "digitizer option");
ATTRIBUTE(kOption6600,  6600,  u32,                    "digitizer option");
ATTRIBUTE(kOption6624,  6624,  u32,                    "digitizer option");
ATTRIBUTE(kOption6625,  6625,  u32,                    "digitizer option");
ATTRIBUTE(kOption6630,  6630,  tText,                  "digitizer option");
ATTRIBUTE(kOption6631,  6631,  tText,                  "digitizer option");
ATTRIBUTE(kOption6632,  6632,  u32,                    "digitizer option");
ATTRIBUTE(kOption6634,  6634,  u32,                    "digitizer option");
// This option and the next are i32, while 6634 and 6638 on either side are u32.
ATTRIBUTE(kOption6635,  6635,  i32,                    "digitizer option");
ATTRIBUTE(kOption6636,  6636,  i32,                    "digitizer option");
ATTRIBUTE(kOption6638,  6638,  u32,                    "digitizer option");
ATTRIBUTE(kOption6646,  6646,  u32,                    "digitizer option");
// A list of texts, whereas 6654 below holds a single text; the two types differ by one letter in
// their names.
ATTRIBUTE(kOption6649,  6649,  tTexts,                 "digitizer option");
ATTRIBUTE(kOption6654,  6654,  tText,                  "digitizer option");
ATTRIBUTE(kOption6660,  6660,  double,                 "digitizer option");
ATTRIBUTE(kOption6661,  6661,  u32,                    "digitizer option");
// From 6663 to 6669 the type changes twice: three lists of numbers, then two single u32 values,
// then two lists again. Handling the whole run as lists would misread 6666 and 6667.
ATTRIBUTE(kOption6663,  6663,  tNumbers,               "digitizer option");
ATTRIBUTE(kOption6664,  6664,  tNumbers,               "digitizer option");
ATTRIBUTE(kOption6665,  6665,  tNumbers,               "digitizer option");
ATTRIBUTE(kOption6666,  6666,  u32,                    "digitizer option");
ATTRIBUTE(kOption6667,  6667,  u32,                    "digitizer option");
ATTRIBUTE(kOption6668,  6668,  tNumbers,               "digitizer option");
ATTRIBUTE(kOption6669,  6669,  tNumbers,               "digitizer option");
// ID 6670, left out between 6669 and this one, is kHasOnboardProcessing in digitizer_processing.h.
ATTRIBUTE(kOption6671,  6671,  double,                 "digitizer option");
ATTRIBUTE(kOption8545,  8545,  tText,                  "digitizer option");
ATTRIBUTE(kOption8546,  8546,  u32,                    "digitizer option");
ATTRIBUTE(kOption8549,  8549,  tTexts,                 "digitizer option");
ATTRIBUTE(kOption8551,  8551,  double,                 "digitizer option");
ATTRIBUTE(kOption8581,  8581,  u32,                    "digitizer option");
ATTRIBUTE(kOption8628,  8628,  tTexts,                 "digitizer option");
ATTRIBUTE(kOption8637,  8637,  u32,                    "digitizer option");
// This option and 8639 are doubles, as is 8640, which is kAutoTriggerExtraTime in
// digitizer_triggers.h.
ATTRIBUTE(kOption8638,  8638,  double,                 "digitizer option");
ATTRIBUTE(kOption8639,  8639,  double,                 "digitizer option");
ATTRIBUTE(kOption8792,  8792,  u32,                    "digitizer option");
ATTRIBUTE(kOption8793,  8793,  tText,                  "digitizer option");
ATTRIBUTE(kOption8796,  8796,  double,                 "digitizer option");
ATTRIBUTE(kOption8848,  8848,  u32,                    "digitizer option");
ATTRIBUTE(kOption8849,  8849,  u32,                    "digitizer option");
ATTRIBUTE(kOption10767, 10767, double,                 "digitizer option");
ATTRIBUTE(kOption10768, 10768, u32,                    "digitizer option");
ATTRIBUTE(kOption10883, 10883, u32,                    "digitizer option");
// clang-format on

}
