// The status codes of files, settings, text, timers, versions and registers.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kUnknownFileFormat,     -24501,  "The file format is unknown");
STATUS_CODE(kAmbiguousFileFormat,   -24502,  "The file matches several formats");
STATUS_CODE(kCannotSeek,            -50206,  "The size of a file cannot be determined");
STATUS_CODE(kCannotReadFile,        -50207,  "A file is empty or cannot be read to its end");
STATUS_CODE(kUnusableFileSize,      -50209,  "The size of a file cannot be determined, or is more than can be loaded");
STATUS_CODE(kSettingsUnreadable,    -50202,  "The settings of the machine cannot be read");
STATUS_CODE(kNoConfiguration,       -2147467259, "The host has no configuration store");
STATUS_CODE(kNoSuchProperty,        -50303,  "The configuration store has no such property of the device");
STATUS_CODE(kUnknownDevice,         -50401,  "The configuration store of the host does not have this device, or this property of it");
STATUS_CODE(kTextTooLong,           -52005,  "A text is too long");
STATUS_CODE(kCannotConvertToNarrow, -200810, "A text cannot be converted to the code page");
STATUS_CODE(kCannotConvertToWide,   -200811, "A text cannot be converted from the code page");
STATUS_CODE(kTimerNotStarted,       -50104,  "The timer to wait for was never started");
STATUS_CODE(kClockWentBack,         50202,   "The clock went backwards");
STATUS_CODE(kInvertedVersionRange,  -50000,  "The oldest version that is accepted is newer than the newest one");
STATUS_CODE(kVersionTooNew,         -50252,  "Only versions newer than the installed one are accepted");
STATUS_CODE(kVersionTooOld,         -50253,  "Only versions are accepted that are too old for the installed one");
STATUS_CODE(kFieldOverflow,         -50005,  "The value does not fit into the field of the register");
STATUS_CODE(kRegisterNotReadable,   -50009,  "The register cannot be read");
STATUS_CODE(kRegisterNotWritable,   -50012,  "The register cannot be written");
// clang-format on
