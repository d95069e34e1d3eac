// The attributes of digital lines.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kDITristate,                  6288,  u32,    "input: whether the lines are released at the commit");
// Reads and writes have separate flags, 10602 and 10603, so one can be memory-mapped without the
// other.
ATTRIBUTE(kDIMemoryMapped,              10602, u32,    "whether reads are memory-mapped");
ATTRIBUTE(kDOMemoryMapped,              10603, u32,    "whether writes are memory-mapped");

// Rising and falling edges have a list each, so a line whose changes in both directions matter has
// to be named in both.
ATTRIBUTE(kChangeDetectionRisingLines,  8597,  tTexts, "change detection: lines that are watched for rising edges");
ATTRIBUTE(kChangeDetectionFallingLines, 8598,  tTexts, "change detection: lines that are watched for falling edges");
ATTRIBUTE(kChangeDetectionDestinations, 8599,  tTexts, "change detection: terminals that get the event");
// A flag and not a count: it tells that changes were lost, not how many.
ATTRIBUTE(kChangeDetectionOverflow,     8596,  u32,    "change detection: whether changes were lost");

// of each line of a channel
ATTRIBUTE(kOption8662,                  8662,  u32,    "of a line; no effect");
ATTRIBUTE(kOption8663,                  8663,  double, "of a line; no effect");
ATTRIBUTE(kOption11988,                 11988, tText,  "of a line; no effect");
ATTRIBUTE(kOption11989,                 11989, double, "of a line; no effect");
ATTRIBUTE(kOption11990,                 11990, u32,    "of a line; no effect");
ATTRIBUTE(kOption12030,                 12030, u32,    "of a line; no effect");

// With void as the value type there is no value to read or set; the declaration gives the number a
// name.
ATTRIBUTE(kOption10728,                 10728, void,   "reserved");
ATTRIBUTE(kOption10729,                 10729, void,   "reserved");
ATTRIBUTE(kOption10884,                 10884, void,   "reserved");
// clang-format on

}
