#include "plugin/lab_board/generator/channel_expert.h"

#include "plugin/boards/attributes/fixed_lists.h"
#include "plugin/lab_board/generator/calibrated_code.h"
#include "plugin/lab_board/storage/unusable_constants.h"
#include "plugin/support/rounding.h"

namespace nZVQLX100 {
namespace {

using nBoards::kLabGenerator;

constexpr tAttributeList kGeneratorAttributes({kOutputTerminalConfiguration, kChannelType, kOutputType,
                                               kOutputVoltageUnits, kOption6438, kOutputResolutionUnits,
                                               kOutputResolution, kOutputMaximum, kOutputMinimum, kGeneratorAmplitude,
                                               kGeneratorOffset, kGeneratorDutyCycle, kGeneratorAmplitudeCode,
                                               kGeneratorOffsetCode, kGeneratorDutyCycleCode, kGeneratorFrequency,
                                               kGeneratorFunction, kGeneratorModulation, kPhysicalChannel});

// In the order of the generator's own numbers.
constexpr tFunctionType kFunctions[]{tFunctionType::sine, tFunctionType::triangle, tFunctionType::square};
constexpr tModulationType kModulations[]{tModulationType::none, tModulationType{14756}, tModulationType{14757}};
static_assert(kFunctions[nZVQLR100::tFGenFields::kTriangle] == tFunctionType::triangle &&
              kFunctions[nZVQLR100::tFGenFields::kSquare] == tFunctionType::square &&
              std::size(kModulations) == nZVQLR100::tFGenFields::kModulationTypes);

template <class T> u32 getPlace(std::span<const T> list, const tAttributeEnum<T>& attribute, tStatus2& status) {
    const auto found = std::ranges::find(list, attribute.getRequestedValue());
    if (found == list.end()) raise(status, kOutOfRange, attribute.refused());
    return static_cast<u32>(found - list.begin());
}

// Always low and always high need no constants.
std::optional<u32> findFixedDutyCode(const tTolerantValue& dutyCycle) {
    if (dutyCycle.equals(0.0)) return (1u << kLabGenerator.dutyCycle.bits) - 1;
    if (dutyCycle.equals(1.0)) return 0;
    return {};
}

}

void tFGENChannelExpert::_setUp(tStatus2& status) {
    _addOutputAttributes(kGeneratorAttributes, status);
    attributes.addAttributes({&amplitude.value, &offset.value, &dutyCycle.value, &amplitude.code, &offset.code,
                              &dutyCycle.code, &frequency, &function, &modulation, &physicalChannel},
                             status);
    initializeFunctionGeneratorChannelAttributes(attributes, status);
}

double tFGENChannelExpert::refuseScaling(tStatus2& status) {
    raise(status, kUndefined);
    return 0.0;
}

void tFGENChannelExpert::analyzeChannel(tStatus2& status) {
    switch (function.getRequestedValue()) {
    case tFunctionType::sine: highestFrequency = kLabGenerator.fastestSine; break;
    case tFunctionType::triangle: highestFrequency = kLabGenerator.fastestTriangle; break;
    case tFunctionType::square: highestFrequency = kLabGenerator.fastestSquareWave; break;
    }
    tInstrumentChannelExpert::analyzeChannel(status);
}

void tFGENChannelExpert::computeGeneratorCodes(nZVQLR100::tFGenFields& codes, tStatus2& status) {
    auto* const retriever = castTo<tHarloFGENCalibrationDataRetriever>(device->retriever.get(), status);
    if (!retriever) return;
    codes.amplitude =
        computeCode(amplitude, kLabGenerator.amplitude, retriever->retrieveCoefficients(*this, status), {}, status);
    codes.offset =
        computeCode(offset, kLabGenerator.offset, retriever->retrieveOffsetCoefficients(*this, status), {}, status);
    const tNumbers toDutyCode = retriever->retrieveDutyCycleCoefficients(*this, status);
    const bool isSquare = function.getRequestedValue() == tFunctionType::square;
    if (isSquare || toPair(toDutyCode, status).isUsable()) {
        const u16 code = computeCode(dutyCycle, kLabGenerator.dutyCycle, toDutyCode,
                                     findFixedDutyCode({dutyCycle.value.getRequestedValue()}), status);
        if (isSquare) codes.dutyCycle = code;
    }
    checkLimits(status);
    codes.frequency = computeTuningWord(status);
    codes.modulationType = getPlace<tModulationType>(kModulations, modulation, status);
    codes.functionType = getPlace<tFunctionType>(kFunctions, function, status);
    _addChannelNameToStatus(status);
}

u16 tFGENChannelExpert::computeCode(tQuantity& quantity, const nBoards::tGeneratorDAC& dac,
                                    std::span<const double> coefficients, std::optional<u32> fixedCode,
                                    tStatus2& status) {
    const tCoefficientPair toCode = toPair(coefficients, status);
    if (status.isFatal()) return 0;
    auto& [value, code] = quantity;
    double shown = value.getRequestedValue(); // not what the last compile has made of a raw code
    coerce(*value.getRange(), shown);
    if (code.getState() != tAttributeState::byUser && !fixedCode && !toCode.isUsable())
        raise(status, kUndefined, becauseUnusable().attributeID(value.getID()));
    if (code.getState() != tAttributeState::byUser)
        code.setActualValue(fixedCode ? *fixedCode : calibratedCode(value.getRequestedValue(), dac, toCode, status));
    else if (toCode.isUsable())
        shown = toCode.solve(code.getRequestedValue());
    value.setActualValue(shown);
    return static_cast<u16>(code.getActualValue(status));
}

void tFGENChannelExpert::checkLimits(tStatus2& status) {
    // A value as it was asked for, which may lie between two codes; or what follows from a raw code.
    const auto get = [&](tQuantity& quantity) {
        return quantity.code.getState() == tAttributeState::byUser ? quantity.value.getActualValue(status)
                                                                   : quantity.value.getRequestedValue();
    };
    const double middle = get(offset), peak = std::abs(get(amplitude));
    double lowest = middle - peak, highest = middle + peak;
    if (function.getRequestedValue() == tFunctionType::square) {
        const tTolerantValue share{get(dutyCycle)};
        if (share.equals(0.0)) highest = lowest;
        if (share.equals(1.0)) lowest = highest;
    }
    const auto refuse = [&](const tAttribute<double>& limit, tReportKey bound, double reached) {
        if (limit.getState() == tAttributeState::byUser)
            raise(status, kValueNotAllowed,
                  limit.refused().add(bound, reached).with(kGeneratorAmplitude, peak).with(kGeneratorOffset, middle));
    };
    constexpr double tolerance = 1e-7;
    if (highest > maximum.getRequestedValue() + tolerance) refuse(maximum, tReportKey::lowerBound, highest);
    if (lowest < minimum.getRequestedValue() - tolerance) refuse(minimum, tReportKey::upperBound, lowest);
}

u32 tFGENChannelExpert::computeTuningWord(tStatus2& status) {
    constexpr double codesPerHertz = kLabGenerator.getCodesPerHertz();
    const tLimits limits{1.0 / codesPerHertz, highestFrequency.getValue(status)};
    const double wanted = frequency.getRequestedValue();
    if (status.isNotFatal() && !limits.contain(wanted, 1e-7))
        raise(status, kValueNotAllowed, frequency.refused().between(limits.low, limits.high));
    if (status.isFatal()) return 0;
    const u32 word = saturateToU32(codesPerHertz * wanted);
    frequency.setActualValue(word / codesPerHertz);
    return word;
}

}

REGISTER_CLASS(nZVQLX100, tFGENChannelExpert);
