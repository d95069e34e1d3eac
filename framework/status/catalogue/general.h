// The status codes that occur everywhere.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kOutOfMemory,     -50352,  "Out of memory");
STATUS_CODE(kUndefined,       -50150,  "Unknown name or identifier");
STATUS_CODE(kOutOfRange,      -50003,  "The request is not supported, or an index is out of range");
STATUS_CODE(kDoesNotFit,      -50175,  "A number is too large for its field");
STATUS_CODE(kNullPointer,     -50004,  "A required object is missing");
STATUS_CODE(kNoDevice,        -50002,  "There is no such device");
STATUS_CODE(kWrongState,      -50006,  "The device is in use by another task, or the operation is not allowed in the current state");
STATUS_CODE(kCannotOpen,      -50204,  "A file or a setting cannot be opened");
STATUS_CODE(kInternal,        -50256,  "Internal error: an operation was called out of order");
STATUS_CODE(kWrongInterface,  -89000,  "An object does not implement the required interface");
STATUS_CODE(kNotInstantiable, -88306,  "Objects of this class cannot be created");
STATUS_CODE(kTimedOut,        -88700,  "The operation timed out");
STATUS_CODE(kAborted,         -88709,  "The operation was aborted");
STATUS_CODE(kUnknownProduct,  -223747, "The product is unknown, or does not have this function");
STATUS_CODE(kValueNotAllowed, -200077, "The value is not allowed");
STATUS_CODE(kNotAnswered,     -200197, "The device or task does not have this attribute");
STATUS_CODE(kLocked,          -200557, "The change is not allowed while the task is running");
STATUS_CODE(kNotKnown,        -213706, "A required value is not known yet");
STATUS_CODE(kDigitizerFault,  -223400, "A value is too long for its field or outside what the digitizer can process, or a buffer cannot be allocated");
STATUS_CODE(kUnknownValue,    -223744, "The device does not support this value");
STATUS_CODE(kNoSuchEntry,     -223749, "The device has no such mode or range");
// clang-format on
