#pragma once
// Engineering values as text. The sign is asked for separately.

#include "framework/values/si_value.h"

#include <string>

// The magnitude with prefix and unit, cut off at 15 characters: "500mV".
std::string siValueToString(const tSIValue& value);

// Raises kUndefined for a power of ten that is no whole prefix; the answer is given all the same.
bool siValueIsNegative(tSIValue value, tStatus2& status);
