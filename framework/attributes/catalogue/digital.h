// The attributes of digital lines.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kChangeDetectionFirstLines,   8597,  tTexts, "change detection: first list of lines to watch");
ATTRIBUTE(kChangeDetectionSecondLines,  8598,  tTexts, "change detection: second list of lines to watch");
ATTRIBUTE(kChangeDetectionDestinations, 8599,  tTexts, "change detection: terminals that get the event");
ATTRIBUTE(kChangeDetectionOverflow,     8596,  u32,    "change detection: whether changes were lost");
// clang-format on

}
