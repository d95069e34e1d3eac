#pragma once
// From the value of an attribute to the code that the hardware has for it.

#include "framework/status/catalogue/digitizer_graph.h"
#include "framework/status/status.h"

#include <optional>
#include <span>

namespace nZVHSDE4QLR100 {

template <class T> struct tCodeRow {
    T value;
    u32 code;
};
template <class T> using tCodeTable = std::span<const tCodeRow<T>>;

template <class T> std::optional<u32> findCode(T value, std::type_identity_t<tCodeTable<T>> table) {
    for (const auto& row : table)
        if (row.value == value) return row.code;
    return std::nullopt;
}

// Stores the code of a value that has been checked already. A value without a code raises kDigitizerInternal and leaves
// the field as it is.
template <class T> void storeCode(u32& field, T value, std::type_identity_t<tCodeTable<T>> table, tStatus2& status,
                                  std::source_location where = std::source_location::current()) {
    if (const auto code = findCode(value, table))
        field = *code;
    else
        raise(status, kDigitizerInternal, where);
}

}
