// The status codes of resources, of general primitives and of their settings.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kUnknownDataType,      -1,      "The data type of the samples is unknown");
STATUS_CODE(kResourceReserved,     -200022, "The resource is reserved by another task");
STATUS_CODE(kNoResourceIdentifier, -223430, "The object does not identify a resource");
// clang-format on
