#pragma once
// What the reflector's parts say to a question: an answer, or that it is for another part.

#include "framework/attributes/catalogue/common_values.h"
#include "framework/values/case_insensitive_string.h"
#include "plugin/boards/device_descriptor.h"

#include <algorithm>
#include <variant>

namespace nZVQLR100 {

struct tNotAnswered {};

using tAnswer = std::variant<tNotAnswered, u32, i32, double, std::vector<i32>, std::vector<double>, tTexts>;

// Values of an enumerated attribute, as users know them.
template <class... Values> std::vector<i32> listOf(Values... values) { return {static_cast<i32>(values)...}; }

// The acquisition types that a board supports.
inline std::vector<i32> getAcquisitionTypes(const tDeviceDescriptor& board) {
    using enum tAcquisitionType;
    return board.isPlugIn() ? listOf(finite, continuous, singlePoint) : listOf(finite, continuous);
}

template <class Channel> bool anySupports(std::span<const Channel> channels, u32 measurement) {
    return std::ranges::any_of(channels,
                               [=](const Channel& channel) { return supports(channel.measurements, measurement); });
}

tAnswer answerAnalogInput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                          tStatus2& status);
tAnswer answerAnalogOutput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                           tStatus2& status);

}
