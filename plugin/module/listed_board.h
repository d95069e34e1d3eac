#pragma once
// The board that a listing is asked for.

#include "plugin/boards/device_descriptor.h"

#include <charconv>

namespace nZVQLX100 {

// The product is a hexadecimal number, with or without "0x". Null on an error.
inline const tDeviceDescriptor* findListedBoard(std::string_view product, tStatus2& status) {
    if (product.starts_with("0x")) product.remove_prefix(2);
    u32 productID = 0;
    const auto [end, error] = std::from_chars(product.begin(), product.end(), productID, 16);
    return findDeviceDescriptor(end == product.end() ? productID : 0, status);
}

}
