#pragma once
// The requests that the supervisor of a calibration EEPROM takes. Values that a request stages wait for the commit of
// their session and are dropped when it ends; all other writes act at once.

#include "framework/types.h"

namespace nEEPROMRequest {

constexpr u32 kOpenSession = 1, kCloseSession = 4;
constexpr u32 kSetArea = 255, kGetArea = 256; // of the constants and items that later requests name

constexpr u32 kBeginRead = 261, kBeginWrite = 262, kEndAccess = 263;
constexpr u32 kCommit = 269, kDropStaged = 270;
constexpr u32 kCopyExternalToSelf = 271;
constexpr u32 kReadLayoutAnew = 285; // after the header was written
constexpr u32 kGetSize = 286;        // in bytes

// A write sends {address, size, value}; a read sends {address, size} and is answered with the value. A value of four
// bytes is stored with its most significant byte first, and a raw read shows it so.
constexpr u32 kWrite = 264, kStage = 265, kRead = 266, kReadStaged = 267;
constexpr u32 kReadRaw = 268; // {address, 1, count}

constexpr u32 kStageCoefficient = 274, kReadCoefficient = 276;         // {tCoefficient, size, value}
constexpr u32 kWriteItem = 277, kStageItem = 278, kReadItem = 280;     // {item, size, value}
constexpr u32 kWriteText = 281, kReadText = 283, kReadTextAgain = 284; // {item, size, UTF-16 units}
constexpr u32 kWriteInformationText = 282;                             // {size, UTF-16 units}

}
