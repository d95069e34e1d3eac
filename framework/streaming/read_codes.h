#pragma once
// What reads of samples report when they do not get them, whoever reads them from where.

#include "framework/types.h"

constexpr i32 kReadTimedOut = -200474;
constexpr i32 kReadBeyondEnd = -200278;  // a finite acquisition has no more
constexpr i32 kSamplesLost = -200010;    // nobody took them in time
constexpr i32 kADCOverrun = -200019;     // a conversion was to start before the last one was done
constexpr i32 kSamplesSkipped = -200714; // too many for a reader to tell which one is the newest
constexpr i32 kLateRead = 209800;        // the next scan had come already; as an error it is negative
