#pragma once
// Binary search in a constant table that is sorted by one of its columns.

#include <algorithm>
#include <span>

// Null when no record has that key.
template <class Record, class Key> constexpr const Record*
findRecordByKey(std::span<const Record> table, Key Record::*column, std::type_identity_t<Key> key) {
    const auto found = std::ranges::lower_bound(table, key, {}, column);
    return found != table.end() && (*found).*column == key ? &*found : nullptr;
}
