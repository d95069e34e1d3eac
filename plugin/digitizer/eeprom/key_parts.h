#pragma once
// The qualifiers that follow the base name of an EEPROM entry: "TrimCap1;" + "Channel=0;" + "Range=2.000000e+000;".
// On a status that holds an error the number in a qualifier is empty.

#include "framework/status/status.h"

#include <string>

namespace nZVHSDR4QLR100 {

enum class tCalType : u32 { self, external, factory };

// The number is written as a signed one: 0xFFFFFFFF gives "-1".
std::string intToKeyText(u32 number, tStatus2& status);
// Writes "4.000000e-002" in every locale. A negative number keeps an exponent of two digits.
std::string doubleToKeyText(double number, tStatus2& status);

std::string channelKeyPart(u32 channel, tStatus2& status, bool isTrigger = false);
std::string rangeKeyPart(double range, tStatus2& status);
std::string impedanceKeyPart(double impedance, tStatus2& status);
std::string bandwidthKeyPart(double bandwidth, tStatus2& status);
// These two take an enumerated value as attributes keep it. Every slope but the rising one is falling, and every level
// but the high one is low.
std::string edgeKeyPart(i32 slope, tStatus2& status);
std::string thresholdKeyPart(i32 level, tStatus2& status);
// 0 is the DAC for the middle of the range.
std::string dacKeyPart(u32 selector, tStatus2& status);
// Raises kUndefined for a type that does not exist.
std::string calTypeKeyPart(tCalType type, tStatus2& status);

}
