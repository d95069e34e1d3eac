// The status codes of resources, of general primitives and of their settings.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kUnknownDataType,      -1,      "The data type of the samples is unknown");
STATUS_CODE(kResourceReserved,     -200022, "The resource is reserved by another task");
STATUS_CODE(kNoResourceIdentifier, -223430, "The object does not identify a resource");
STATUS_CODE(kFieldNeedsSize,       -228910, "An EEPROM field of this type needs a size");
STATUS_CODE(kUnknownFieldType,     -228914, "The type of the EEPROM field is unknown; it must be 1 to 7");
STATUS_CODE(kFieldSizeNotOfType,   -228915, "The size of the EEPROM field is not that of its type");
STATUS_CODE(kNoSuchFieldElement,   -228918, "The EEPROM field has no element with this index");
STATUS_CODE(kFieldStrideTooSmall,  -228919, "The stride of the EEPROM field is smaller than its elements");
STATUS_CODE(kFieldOutsideImage,    -228930, "The EEPROM field does not lie within the image");
STATUS_CODE(kNoMemoryForImage,     -228932, "There is not enough memory for the image of the EEPROM");
STATUS_CODE(kUnknownFieldKey,      -228934, "The EEPROM map has no field with this key");
STATUS_CODE(kFieldKeyTaken,        -228935, "The EEPROM map already has a field with this key");
// clang-format on
