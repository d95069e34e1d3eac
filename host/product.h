#pragma once
// The product that a user names by its number.

#include "host/numbers.h"
#include "plugin/boards/device_descriptor.h"

// The listings read the number as a hexadecimal one also without "0x".
inline const tDeviceDescriptor& toProduct(const std::string& word, bool isOfListing = false) {
    const auto number = findInteger<u32>(isOfListing && !word.starts_with("0x") ? "0x" + word : word);
    i32 unknown = 0;
    if (const auto* product = number ? findDeviceDescriptor(*number, unknown) : nullptr) return *product;
    throw tUsageError("'" + word + "' is no product; expected: a number that ./run boards lists, such as 0x70AF");
}

[[noreturn]] inline void refuseWithoutDigitizer(const tDeviceDescriptor& product) {
    throw tUsageError("A " + product.getDisplayName() + " has no digitizer; product 0x73E7 has one");
}
