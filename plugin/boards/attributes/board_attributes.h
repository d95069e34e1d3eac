#pragma once
// The defaults and ranges of every board's attributes: one constant for each kind of board that has its own. The end of
// board_attributes.cpp lists how the kinds differ, and changes.h says what each difference changes.

#include "plugin/boards/attributes/step.h"

#include <array>
#include <span>

namespace nZVQLX100 {

// The experts that configure a board, by the lists that they run.
enum class tExpertKind : u8 {
    aiDevice,
    aiTiming,
    aiChannel,
    aoDevice,
    aoTiming,
    aoChannel,
    cdioDevice,
    cdioTiming,
    cdioChannel,
};
constexpr std::size_t kExpertKinds = 9;

// One list for each kind of expert.
struct tAttributeLists {
    static constexpr std::size_t kMostSteps = 257;

    std::array<const tStep*, kMostSteps> steps{};
    std::array<std::size_t, kExpertKinds> ends{};

    std::span<const tStep* const> of(tExpertKind kind) const {
        const auto at = static_cast<std::size_t>(kind);
        const std::size_t begin = at == 0 ? 0 : ends[at - 1];
        return std::span(steps).subspan(begin, ends[at] - begin);
    }
};

// The lists differ between boards that sit in the computer and those on USB. A board that has no analog output, say,
// has no use for its lists.
struct tBoardAttributes {
    tAttributeLists plugIn, usb;
};

extern const tBoardAttributes kBasicAttributes, kGoodAttributes, kFasterAttributes, kCurrentInputAttributes,
    kCurrentLoopAttributes, kBetterAttributes, kBetterManyInputsAttributes, kLabAttributes, kBestAttributes;

}
