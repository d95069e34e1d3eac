// The status codes of the lab board's instruments.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kLabBoardFault,       -201269, "The lab board reports a fault");
STATUS_CODE(kOutsideEEPROMImage,  -50010,  "A constant lies outside the stored image of the EEPROM");
STATUS_CODE(kNoInstrumentAnswer,  -50103,  "The instrument did not answer the request");
// clang-format on
