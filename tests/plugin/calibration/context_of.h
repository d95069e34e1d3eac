/*
 * Builds a calibration context in one expression from pairs of an attribute number and a double or
 * text, which are set in the order of the list.
 */
#pragma once
// A calibration context from a list of numbers and texts.

#include "framework/calibration/calibration_context.h"

#include <variant>

struct tGivenValue {
    tGivenValue(u32 attribute, double number) : id(attribute), value(number) {}
    tGivenValue(u32 attribute, tText text) : id(attribute), value(std::move(text)) {}

    u32 id;
    std::variant<double, tText> value;
};
using tContextEntries = std::initializer_list<tGivenValue>;

inline tCalibrationContext contextOf(tContextEntries entries) {
    tStatus2 status;
    tCalibrationContext context;
    for (const auto& [id, value] : entries)
        std::visit([&, number = id](const auto& content) { context.setValue(number, content, status); }, value);
    return context;
}
