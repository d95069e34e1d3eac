#pragma once
// How the layout of an EEPROM is written down: rows in the order of their addresses, for tEepromMap::declareRows.

#include "plugin/digitizer/eeprom/checksum.h"
#include "plugin/digitizer/eeprom/value.h"

namespace nZVHSDR4QLR100 {

struct tLayoutRow {
    enum class tRole : u8 { field, reserved, checksum };

    tRole role;
    u32 size; // in bytes
    std::string_view name{};
    tEepromMapValue::tContent defaultValue{};
    std::string_view group{}, area{};
    tChecksumKind kind{};
    u32 count = 1;
};

namespace nLayout {

// A number or a short text, which fills its field.
template <class T>
tLayoutRow field(std::string_view name, T defaultValue, std::string_view group, std::string_view area = {}) {
    static_assert(std::is_trivially_copyable_v<T>, "a text or a list needs the size of its field");
    return {tLayoutRow::tRole::field, sizeof(T), name, defaultValue, group, area};
}

// A text or a list, with the size of its field.
inline tLayoutRow sized(std::string_view name, tEepromMapValue::tContent defaultValue, u32 size, std::string_view group,
                        std::string_view area = {}) {
    return {tLayoutRow::tRole::field, size, name, std::move(defaultValue), group, area};
}

// That many reserved fields of that width.
inline tLayoutRow reserved(u32 count, u32 width, std::string_view group = {}) {
    return {.role = tLayoutRow::tRole::reserved, .size = width, .group = group, .count = count};
}

inline tLayoutRow checksum(std::string_view name, tChecksumKind kind, u32 width = 2) {
    return {.role = tLayoutRow::tRole::checksum, .size = width, .name = name, .kind = kind};
}

}

}
