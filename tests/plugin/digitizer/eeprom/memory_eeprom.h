#pragma once
// An EEPROM in memory for tests of maps, and what these tests share.

#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "plugin/digitizer/eeprom/map_interface.h"

#include <algorithm>

struct tMemoryEeprom final : nZVGPL4QLR100::iEEPROM {
    void read(u32 offset, std::span<u8> target, tStatus2&) override {
        std::copy_n(&bytes[offset], target.size(), target.begin());
    }
    void write(u32 offset, std::span<const u8> source, tStatus2&) override {
        std::ranges::copy(source, &bytes[offset]);
        writes.emplace_back(offset, source.size());
    }
    std::vector<u8> slice(u32 offset, u32 count) const { return {&bytes[offset], &bytes[offset] + count}; }

    using tWrites = std::vector<std::pair<u32, std::size_t>>; // offset and count
    std::array<u8, 768> bytes{};
    tWrites writes;
};

inline void open(nZVHSDR4QLR100::iEepromMap& map, nZVGPL4QLR100::iEEPROM& eeprom, tStatus2& status) {
    map.attachEeprom(&eeprom, status);
    map.finishDefinition(status);
    map.read(status);
}

// The code that a call leaves in a new status, which it knows as `own`.
#define CODE_OF(...)                                                                                                   \
    [&] {                                                                                                              \
        tStatus2 own;                                                                                                  \
        __VA_ARGS__;                                                                                                   \
        return own.getCode();                                                                                          \
    }()

inline bool mentions(const tStatus2& status, std::string_view text) {
    return toUtf8(describe(status)).find(text) != std::string::npos;
}
