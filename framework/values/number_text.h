#pragma once
// Numbers as people read them; no locale takes part.

#include "framework/types.h"

#include <string>

std::u16string toText(i64 number);
std::u16string toText(u64 number);
// Writes up to 15 digits, so that 0.1 stays "0.1".
std::u16string toText(double number);
