#pragma once
// The product that a user names by its number.

#include "host/numbers.h"
#include "plugin/boards/device_descriptor.h"

#include <sstream>

inline const tDeviceDescriptor& takeProduct(tWords& words) {
    const std::string word = words.take("The product");
    const auto number = findInteger<u32>(word);
    i32 unknown = 0;
    if (const auto* product = number ? findDeviceDescriptor(*number, unknown) : nullptr) return *product;
    throw tUsageError("'" + word + "' is no product; expected: a number that ./run boards lists, such as 0x70AF");
}

// The plug-in's listings take a product as a hexadecimal number.
inline std::string toListingWord(const tDeviceDescriptor& product) {
    return (std::ostringstream() << std::hex << product.productID).str();
}

[[noreturn]] inline void refuseWithoutDigitizer(const tDeviceDescriptor& product) {
    throw tUsageError("A " + product.getDisplayName() + " has no digitizer; product 0x73E7 has one");
}
