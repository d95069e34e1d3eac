#pragma once
// Names of devices, channels, terminals and attributes are compared without regard to case. No locale takes part,
// nothing is allocated, and only Latin letters and their look-alikes fold (case_folding_table.h).

#include "framework/types.h"

#include <string_view>

// The order of the two foldings, unit by unit: -1, 0 or 1. "STRASSE" equals "straße".
i32 compareCaseInsensitive(std::u16string_view first, std::u16string_view second);

// Where the pattern stands in the text, at or after the start; -1 when it does not. A match may end inside the folding
// of a unit of the text, but never begins there: "as" is found in "aß", "s" is not. An empty pattern is never found.
i64 findCaseInsensitive(std::u16string_view text, std::u16string_view pattern, std::size_t start = 0);
