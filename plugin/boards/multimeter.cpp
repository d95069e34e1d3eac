#include "plugin/boards/multimeter.h"

#include <algorithm>
#include <array>

namespace nBoards {
namespace {

using namespace nMultimeterFunction;

constexpr tSIRange range(u16 function, i32 low, i32 high, i16 exponent = 0) {
    return {{low, exponent, function}, {high, exponent, function}};
}
constexpr tSIRange ohms(i32 high, i16 exponent) { return {{0, 0, kResistance}, {high, exponent, kResistance}}; }
constexpr tSIValue none{0, 0, kAmperes};
constexpr tSIValue amperes(i32 mantissa, i16 exponent) { return {mantissa, exponent, kAmperes}; }

// clang-format off
constexpr tMultimeterRange kRanges[]{
    {range(kDCVolts, -60, 60),         none,             0xA020},
    {range(kDCVolts, -10, 10),         none,             0xC120},
    {range(kDCVolts, -10, 10),         amperes(100, -6), 0xD520},
    {range(kDCVolts, -1, 1),           none,             0xC140},
    {range(kDCVolts, -1, 1),           amperes(1, -3),   0xD740},
    {range(kDCVolts, -100, 100, -3),   none,             0xC180},
    {range(kACVolts, -20, 20),         none,             0xE041},
    {range(kACVolts, -2, 2),           none,             0xE046},
    {range(kACVolts, -200, 200, -3),   none,             0xE042},
    {range(kDCCurrent, -2, 2),         none,             0x0040},
    {range(kACCurrent, -2, 2),         none,             0xE047},
    {range(kACCurrent, -500, 500, -3), none,             0xE043},
    {ohms(100, 6),                     amperes(500, -9), 0xD920},
    {ohms(1, 6),                       amperes(5, -6),   0xDB20},
    {ohms(100, 3),                     amperes(10, -6),  0xDF40},
    {ohms(10, 3),                      amperes(100, -6), 0xD540},
    {ohms(1, 3),                       amperes(1, -3),   0xD740},
    {ohms(100, 0),                     amperes(1, -3),   0xD780}};
// clang-format on

// Stands for the controller's program, which comes with the board's own software: as long, and easy to recognise.
constexpr auto kProgram = [] {
    std::array<u32, 111> words{};
    for (u32 i = 0; i < words.size(); ++i) words[i] = 0xD0000000 | i;
    return words;
}();

constexpr tDruvenFirmware kFirmware{"DMM", kProgram, 0, 0x3FFFF, 0};

constexpr char toLower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter; }

}

constinit const tDMMCaps kLabMultimeter{.ranges = kRanges};

const tMultimeterRange* tDMMCaps::getRangeInfo(const tSIRange* wanted, bool withExcitation, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    if (!wanted) {
        raise(status, kNoSuchEntry);
        return nullptr;
    }
    for (const tMultimeterRange& entry : ranges)
        if (entry.hasExcitation() == withExcitation && siRangesEqual(entry.range, *wanted, status)) return &entry;
    raise(status, kUndefined);
    return nullptr;
}

const tDruvenFirmware* findDruvenFirmware(std::string_view name, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (std::ranges::equal(name, kFirmware.name, {}, toLower, toLower)) return &kFirmware;
    raise(status, kNoSuchEntry);
    return nullptr;
}

}
