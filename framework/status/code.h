// How a line of the catalogue of status codes is written: name, number, and a sentence without a full stop.
//
//   STATUS_CODE(kReadTimedOut, -200474, "The samples did not arrive before the timeout");
//
// 0 is success, a negative code an error, a positive one a warning. The catalogue is the folder catalogue/, one file
// for each subject.
#pragma once

#include "framework/types.h"

// code_text.cpp defines it to index the line as well.
#ifndef STATUS_CODE
#define STATUS_CODE(name, number, sentence) inline constexpr i32 name = number
#endif
