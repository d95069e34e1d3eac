#pragma once
// A calibration context from a list of numbers and texts.

#include "framework/calibration/calibration_context.h"

#include <variant>

using tContextEntries = std::initializer_list<std::pair<u32, std::variant<double, tText>>>;

inline tCalibrationContext contextOf(tContextEntries entries) {
    tStatus2 status;
    tCalibrationContext context;
    for (const auto& [id, value] : entries)
        std::visit([&, number = id](const auto& content) { context.setValue(number, content, status); }, value);
    return context;
}
