#include "plugin/calibration/limit_checks.h"

#include "framework/status/catalogue/devices.h"
#include "framework/values/si_text.h"
#include "plugin/settings/fields/ao_codes.h"

#include <algorithm>

namespace nZVQLR100 {
namespace {

template <class Limits> bool accept(const Limits& limits, tRangeConstant which, double value) {
    return (which == tRangeConstant::gain ? limits.gain : limits.offset).accept(value);
}

}

bool checkAIGainOffset(double value, const tSIRange& range, tRangeConstant which, const tDeviceDescriptor& board,
                       tStatus2& status) {
    const auto* limits = nBoards::tCalRanges::findRange(board.calibration, range, status);
    return limits && accept(*limits, which, value);
}

bool checkAOGainOffset(double value, u32 calibrationRange, tRangeConstant which, const tDeviceDescriptor& board,
                       tStatus2& status) {
    if (!board.calibration) raise(status, kNullPointer);
    if (status.isFatal()) return false;
    const auto& all = board.calibration->outputLimits;
    const auto reference = findVolts(kDACReferences, static_cast<i32>(calibrationRange));
    const auto limits = std::ranges::find_if(all, [&](const auto& row) { return row.reference == reference; });
    return limits != all.end() && accept(*limits, which, value);
}

double getOutputFullScale(u32 calibrationRange, const tDeviceDescriptor& board, tStatus2& status) {
    if (!board.analogOutput) raise(status, kNullPointer);
    if (status.isFatal()) return 0.0;
    if (board.analogOutput->isCurrent) return board.analogOutput->highest;
    const auto reference = findVolts(kDACReferences, static_cast<i32>(calibrationRange));
    if (!reference) raise(status, kUnexpectedCalibrationData);
    return reference.value_or(0.0);
}

bool checkAOClipping(double gain, double offset, u32 calibrationRange, u32 polarity, const tDeviceDescriptor& board,
                     tStatus2& status) {
    const double highest = getOutputFullScale(calibrationRange, board, status);
    if (polarity != kUnipolarOutput && polarity != kBipolarOutput) raise(status, kUnexpectedCalibrationData);
    if (status.isFatal()) return false;

    const nBoards::tAnalogOutput& outputs = *board.analogOutput;
    const bool isBipolar = polarity == kBipolarOutput;
    constexpr double codes = 1 << nBoards::kOutputBits;
    const double lowestCode = isBipolar && outputs.dacKind == nBoards::tDACKind::twosComplement ? -codes / 2 : 0.0;
    if (gain * highest + offset >= lowestCode + codes - 0.5) return false;
    return !outputs.isBipolar || gain * (isBipolar ? -highest : 0.0) + offset > lowestCode - 0.5;
}

std::string rangeLabel(const tSIRange& range) {
    tStatus2 dropped;
    return "k" + (siValueIsNegative(range.minimum, dropped) ? siValueToString(range.minimum) : "0") + "_" +
           siValueToString(range.maximum);
}

}
