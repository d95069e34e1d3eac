#include "plugin/analog_input/dcal_calibration_data_retriever.h"

#include "framework/devices/eeprom_layout.h"
#include "framework/status/catalogue/devices.h"
#include "framework/values/byte_order.h"
#include "plugin/experts/calibrated_device.h"

#include <bit>
#include <cmath>

namespace nZVQLX100 {
namespace {

// By its place in the stored constants.
std::optional<u32> findCalibratedRange(const tSIRange& range, tStatus2& status) {
    static_assert(std::size(kCalibratedRanges) == tInputConstants::kRanges);
    for (u32 i = 0; i < tInputConstants::kRanges; ++i)
        if (siRangesEqual(kCalibratedRanges[i], range, status)) return tInputConstants::kRanges - 1 - i;
    return {};
}

}

tInputConstants unpackInputConstants(std::span<const u8> words, u32 neededPolynomials, tStatus2& status) {
    const auto take = [&] {
        const u32 word = readLittleEndian<u32>(words);
        words = words.subspan(sizeof word);
        return word;
    };
    const auto takeFloat = [&] { return double(std::bit_cast<float>(take())); };

    tInputConstants constants;
    for (u32 i = 0; i < tInputConstants::kPolynomials; ++i) {
        auto& polynomial = constants.polynomials[i];
        polynomial.degree = take();
        if (polynomial.degree != nBoards::kPolynomialDegree) {
            polynomial.degree = i < neededPolynomials ? nBoards::kPolynomialDegree : 0;
            if (i < neededPolynomials) raise(status, kUnexpectedPolynomialDegree);
        }
        for (double& coefficient : polynomial.coefficients) coefficient = takeFloat();
    }
    for (auto& line : constants.lines) {
        line.gain = takeFloat();
        line.offset = takeFloat();
    }
    return constants;
}

void tDCalAICalibrationDataRetriever::initialize(const IwqsObjectEZPtr& source, const tDeviceDescriptor& product,
                                                 tStatus2& status) {
    if (status.isFatal()) return;
    if (board) return raise(status, kInternal);
    board = &product;
    device = source;
    isWithoutHardware = checkCalibratedDevice(device, status);
}

void tDCalAICalibrationDataRetriever::loadCalibration(tStatus2& status) {
    if (status.isFatal() || isWithoutHardware) return;
    if (!board) return raise(status, kNullPointer);
    const std::vector<u8> block = device.getProperty(kCalibrationCapability, kCalibrationConstants, status);
    if (status.isFatal()) return;
    constexpr u32 groupSize = nBoards::kInputBlobWords * 4;
    const u32 count = board->analogInput->conditioning.calibrationGroups;
    if (block.size() < count * groupSize) return raise(status, kUnexpectedCalibrationData);
    std::vector<tInputConstants> loaded;
    for (u32 i = 0; i < count; ++i)
        loaded.push_back(unpackInputConstants(std::span(block).subspan(i * groupSize, groupSize),
                                              board->calibration->cubicPolynomials, status));
    groups = std::move(loaded);
}

std::vector<double> tDCalAICalibrationDataRetriever::getCoefficients(const tInputCalibrationQuery& query,
                                                                     tStatus2& status) const {
    if (status.isFatal()) return {};
    if (!board) {
        raise(status, kNullPointer);
        return {};
    }
    std::vector<double> coefficients;
    if (!isWithoutHardware) coefficients = _getStoredCoefficients(query, status);
    const auto* limits = nBoards::tCalRanges::findRange(board->calibration, query.range, status);
    if (status.isNotFatal() && !limits) raise(status, kUndefined);
    if (status.isFatal()) return {};
    if (isWithoutHardware) {
        if (!findCalibratedRange(query.range, status)) raise(status, kRangeNotCalibrated);
        const double span = siValueToDouble(query.range.maximum) - siValueToDouble(query.range.minimum);
        return {0.0, span / (std::ldexp(1.0, static_cast<int>(board->analogInput->bits)) - 2)};
    }

    const auto replace = [&](std::size_t order, i32 warning) {
        if (order < 2) coefficients[order] = (order == 0 ? limits->offset : limits->gain).middle;
        for (std::size_t i = 2; i < coefficients.size(); ++i) coefficients[i] = 0.0;
        raise(status, warning);
    };
    for (std::size_t order = 0; order < coefficients.size(); ++order)
        if (!std::isfinite(coefficients[order])) replace(order, kConstantReplaced);
    if (!query.offset && !limits->offset.accept(coefficients[0])) replace(0, kInputConstantReplaced);
    if (coefficients.size() > 1 && !limits->gain.accept(coefficients[1])) replace(1, kInputConstantReplaced);
    return coefficients;
}

std::vector<double> tDCalAICalibrationDataRetriever::_getStoredCoefficients(const tInputCalibrationQuery& query,
                                                                            tStatus2& status) const {
    const tInputConstants* constants = _findConstants(query.channel, status);
    const auto range = findCalibratedRange(query.range, status);
    if (status.isNotFatal() && (!range || query.polynomial - 1 >= tInputConstants::kPolynomials))
        raise(status, kUnexpectedCalibrationData);
    if (status.isFatal()) return {};

    const auto& line = constants->lines[*range];
    const auto& polynomial = constants->polynomials[query.polynomial - 1];
    std::vector<double> scaled;
    for (u32 i = 0; i <= polynomial.degree; ++i) scaled.push_back(line.gain * polynomial.coefficients[i]);
    scaled[0] = query.offset.value_or(scaled[0] + line.offset);
    return scaled;
}

const tInputConstants* tDCalAICalibrationDataRetriever::_findConstants(std::u16string_view channel,
                                                                       tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    u32 group = 0;
    if (groups.size() > 1) {
        const auto number = parseChannelNumber(channel, status);
        group = number ? number->number : 0;
    }
    if (groups.empty())
        raise(status, kNullPointer);
    else if (group >= groups.size())
        raise(status, kOutOfRange);
    return status.isFatal() ? nullptr : &groups[group];
}

}

REGISTER_CLASS(nZVQLX100, tDCalAICalibrationDataRetriever);
