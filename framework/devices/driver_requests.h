#pragma once
// The requests that the driver of a board takes.

#include "framework/types.h"

namespace nDriverRequest {

constexpr u32 kReset = 1;
constexpr u32 kCompatibilityOpen = 2, kCompatibilityClose = 3; // another program takes the board over
constexpr u32 kBeginHold = 5, kEndHold = 6;                    // no other client may start anything
constexpr u32 kGetDeviceID = 7; // the ID in the device tree; 0xFFFFFFFF for a board in no slot of this computer
constexpr u32 kFinishBringUp = 8;
constexpr u32 kDownloadImage = 10; // {kind of image, size, bytes}, the first one answered with a number
constexpr u32 kGetProductID = 11;
constexpr u32 kBeginEEPROMAccess = 12, kEndEEPROMAccess = 13;
constexpr u32 kCheckIdentity = 16;     // USB boards check their identity themselves
constexpr u32 kIsWithoutHardware = 19; // not 0: there is a device, but no board
constexpr u32 kUpdateFirmware = 23, kUpdateBootstrap = 24;
constexpr u32 kSendMessage = 25; // {u8, three u16, length of the request, length of the reply, request}
constexpr u32 kMessageHeaderSize = 11;
constexpr u32 kGetDeviceState = 34;                    // of a lab board; not 0: it has a fault
constexpr u32 kGetBusSpeed = 28, kHighSpeed = 480000;  // of a USB port, in kbit/s
constexpr u32 kCountChildren = 35, kListChildren = 36; // the GUIDs follow each other at the start of the answer
constexpr u32 kBytesForChild = 80;
constexpr u32 kAnnounceCalibrationManager = 37; // to a lab board, once for each manager
constexpr u32 kNeedsNoSetup = 32;               // not 0: leave the EEPROM and the routes alone

}
