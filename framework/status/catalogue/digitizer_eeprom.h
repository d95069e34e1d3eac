// The status codes of the digitizers' EEPROM maps.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kInvalidEepromEntry,       -223405, "The EEPROM map has no such entry, or cannot be defined this way");
STATUS_CODE(kFieldOutsideEeprom,       -223426, "The field does not lie inside the EEPROM");
STATUS_CODE(kEepromEntryNotFound,      -223427, "The EEPROM map has no entry of this name");
STATUS_CODE(kWrongEepromEntryType,     -223428, "The EEPROM entry holds another type of value");
STATUS_CODE(kInvalidEepromFieldWidth,  -223432, "A checksum or a reserved field must be 1, 2 or 4 bytes wide");
STATUS_CODE(kUnknownChecksum,          -223433, "The EEPROM map has no checksum of this name");
STATUS_CODE(kEepromEntryIsNoText,      -223443, "The EEPROM entry holds no text");
STATUS_CODE(kEepromMapNotReady,        -233403, "The EEPROM map has not been defined or read yet");
STATUS_CODE(kInvalidMemorySize,        -233408, "The EEPROM gives no valid size of the onboard memory");
STATUS_CODE(kExtCalChecksumInvalid,    -200437, "The constants of the external calibration are damaged; calibrate the device externally");
STATUS_CODE(kSelfCalChecksumInvalid,   -200549, "The constants of the self-calibration are damaged; self-calibrate the device");
// clang-format on
