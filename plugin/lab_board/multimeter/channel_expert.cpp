#include "plugin/lab_board/multimeter/channel_expert.h"

#include "framework/status/catalogue/channels.h"
#include "plugin/boards/attributes/fixed_lists.h"

#include <utility>

namespace nZVQLX100 {
namespace {

using enum tMultimeterFunction;

constexpr double kExcitationTolerance = 1e-9, kLimitTolerance = 1e-7;

constexpr tAttributeList kDMMChannelAttributes({kChannelType,
                                                kMeasurementType,
                                                kCoupling,
                                                kAITransferMechanism,
                                                kScalingCoefficients,
                                                kExcitationSource,
                                                kExcitationValue,
                                                kExcitationQuantity,
                                                kInputSource,
                                                kMaximum,
                                                kAIMemoryMapped,
                                                kMinimum,
                                                kRawSampleJustification,
                                                kRawSampleSize,
                                                kResolution,
                                                kResolutionUnits,
                                                kRangeHigh,
                                                kRangeLow,
                                                kTerminalConfiguration,
                                                kOption6438,
                                                kSensorRangesClass,
                                                kOption9048,
                                                kTrackHoldSettlingTime,
                                                kIsInScan,
                                                kPhysicalChannel});

double checkInRange(double value, const tLimits& range, bool coerces, tStatus2& status) {
    if (range.contain(value)) return value;
    if (coerces) return value < range.low ? range.low : range.high;
    raise(status, kValueNotAllowed, tReport().refused(value).between(range.low, range.high));
    return value;
}

}

void tDMMChannelExpert::_setUp(tStatus2& status) {
    attributes.initialize(task, kDMMChannelAttributes);
    attributes.addAttributes({&inputSource,       &channelType,      &measurementType,   &terminalConfiguration,
                              &minimum,           &maximum,          &rangeLow,          &rangeHigh,
                              &coefficients,      &coupling,         &resolutionUnits,   &resolution,
                              &rawSampleBits,     &justification,    &transferMechanism, &isMemoryMapped,
                              &trackHoldSettling, &text6438,         &isInScan,          &word9048,
                              &sensorRangesClass, &excitationSource, &excitationValue,   &excitationQuantity,
                              &physicalChannel},
                             status);
    initializeDMMChannelAttributes(attributes, status);
    coefficients.setDefaultValue({}, status);
}

nZVMEL200::iAttribute* tDMMChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    // no polynomial turns codes into ohms
    if (id == kScalingCoefficients && getMultimeterFunction(measurementType.getRequestedValue()) == resistance)
        return parent ? parent->queryChannelAttributePtr(id, status) : nullptr;
    return tInstrumentChannelExpert::queryChannelAttributePtr(id, status);
}

void tDMMChannelExpert::exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) {
    attributes.exportAttributes(writer, status);
    if (parent && status.isNotFatal()) parent->exportChannelAttributes(writer, status);
}

nZVORB100::tObject* tDMMChannelExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isNotFatal() && wanted == &iInputProviderExpert::___classID)
        return static_cast<iInputProviderExpert*>(this);
    return tScalingChannelExpert::queryExpertInterface(wanted, status);
}

const iInputExpression* tDMMChannelExpert::getInputExpression(bool& changed, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    changed |= std::exchange(expressionChanged, false);
    return expression;
}

bool tDMMChannelExpert::_isExcitationInUse() const {
    return excitationSource.getRequestedValue() != tExcitationSource::none && !excitationValue.isDefault() &&
           std::abs(excitationValue.getRequestedValue()) >= kExcitationTolerance;
}

double tDMMChannelExpert::_getScalingFactor(tMultimeterFunction function, tStatus2& status) {
    if (function == resistance) {
        if (excitationValue.getRequestedValue() <= 0.0)
            raise(status, kValueNotAllowed,
                  excitationValue.refused().add(tReportKey::lowerBound, std::numeric_limits<double>::min()));
        return excitationValue.getRequestedValue();
    }
    if (function != dcCurrent && function != acCurrent) return 1.0;
    if (!child) raise(status, kNullPointer);
    if (status.isFatal()) return 0.0;
    auto* shunt =
        castToAttribute<tAttribute<double>>(child->queryChannelAttributePtr(kCurrentShuntResistance, status), status);
    return shunt ? shunt->getActualValue(status) : 0.0;
}

tDMMChannelExpert::tSelection tDMMChannelExpert::_computeRange(tStatus2& status) {
    if (status.isNotFatal() && !device) raise(status, kNullPointer);
    const tMultimeterFunction function = getMultimeterFunction(measurementType.getRequestedValue());
    const double factor = _getScalingFactor(function, status);
    if (status.isFatal()) return {};

    // An end of the range that the user has set takes the place of the limit.
    const tAttribute<double>& low = rangeLow.isDefault() ? minimum : rangeLow;
    const tAttribute<double>& high = rangeHigh.isDefault() ? maximum : rangeHigh;
    const tLimits signal{low.getRequestedValue() / (rangeLow.isDefault() ? factor : 1.0),
                         high.getRequestedValue() / (rangeHigh.isDefault() ? factor : 1.0)};
    if (signal.high <= signal.low)
        raise(status, kNoSuitableRange,
              about(low.getID())
                  .value(low.getRequestedValue())
                  .attributeID(high.getID())
                  .value(high.getRequestedValue()));

    const tMultimeterChoice choice = chooseMultimeterRange(
        *device->board->getMultimeter(), measurementType.getRequestedValue(), _isExcitationInUse(), signal, status);
    if (status.isNotFatal() && !choice.range) _refuseRangeEnds(signal, choice, status);
    const f64kRange accepted{factor * choice.reach.low, factor * choice.reach.high};
    _checkValueInRange(minimum, accepted, kLimitTolerance, kMaximum, true, status);
    _checkValueInRange(maximum, accepted, kLimitTolerance, kMinimum, true, status);
    if (!choice.range) raise(status, kNotKnown);
    if (status.isFatal()) return {};

    const tLimits range = getEnds(*choice.range);
    rangeLow.setActualValue(range.low);
    rangeHigh.setActualValue(range.high);
    minimum.setActualValue(factor * std::max(choice.reach.low, range.low));
    maximum.setActualValue(factor * std::min(choice.reach.high, range.high));
    return {function, choice.range, factor};
}

void tDMMChannelExpert::_refuseRangeEnds(const tLimits& signal, const tMultimeterChoice& choice,
                                         tStatus2& status) const {
    const auto refuse = [&](const tAttribute<double>& attribute, double tLimits::*end) {
        if (attribute.getState() != tAttributeState::byUser) return;
        std::vector<double> allowed;
        for (const tLimits& candidate : choice.candidates) allowed.push_back(candidate.*end);
        raise(status, kValueNotAllowed, attribute.refused().allowed(allowed));
    };
    const tLimits& widest = choice.candidates.front();
    if (signal.high > widest.high) refuse(rangeHigh, &tLimits::high);
    if (signal.low < widest.low) refuse(rangeLow, &tLimits::low);
}

void tDMMChannelExpert::_verifyExcitation(tSelection& chosen, tStatus2& status) {
    if (status.isFatal()) return;
    const double requested = excitationValue.getRequestedValue();
    const auto refuse = [&](double allowed) {
        raise(status, kValueNotAllowed, excitationValue.refused().allowed(std::vector{allowed}));
    };
    excitationValue.setActualValue(requested);
    if (chosen.function != resistance && !(chosen.function == dcVolts && _isExcitationInUse())) {
        if (_isExcitationInUse()) refuse(0.0);
        return;
    }

    const auto* entry = device->board->getMultimeter()->getRangeInfo(chosen.range, true, status);
    if (!entry) return;
    const double current = siValueToDouble(entry->excitation);
    if (!excitationValue.isDefault() && tTolerantValue{requested, kExcitationTolerance}.differs(current))
        return refuse(current);
    if (excitationSource.getRequestedValue() == tExcitationSource::none)
        return raise(status, kValueNotAllowed,
                     excitationSource.refused().add(tReportKey::allowedValues, tExcitationSource::internal));
    excitationValue.setActualValue(current);
    if (chosen.function == resistance) chosen.scalingFactor = current;
}

void tDMMChannelExpert::_verifyCoupling(tMultimeterFunction function, tStatus2& status) {
    if (status.isFatal()) return;
    const tCoupling needed = function == acVolts || function == acCurrent ? tCoupling::ac : tCoupling::dc;
    if (!coupling.isDefault() && coupling.getRequestedValue() != needed)
        return raise(status, kValueNotAllowed, coupling.refused().add(tReportKey::allowedValues, needed));
    coupling.setActualValue(needed);
}

u32 tDMMChannelExpert::compile(tStatus2& status) {
    selection = _computeRange(status);
    _verifyExcitation(selection, status);
    _verifyCoupling(selection.function, status);
    if (status.isFatal()) return 0;
    const auto* entry = device->board->getMultimeter()->getRangeInfo(selection.range, _isExcitationInUse(), status);
    if (!entry) return 0;
    attributes.markUnchanged();
    return entry->code;
}

double tDMMChannelExpert::_getLSB(const tLimits& range) const {
    return std::ldexp(range.high - range.low, -static_cast<int>(device->board->getMultimeter()->bits));
}

double tDMMChannelExpert::scaleFromCodes(double code, bool coerces, tStatus2& status) {
    if (status.isFatal()) return code;
    const tSIRange* range = _computeRange(status).range;
    return range ? checkInRange(_getLSB(getEnds(*range)) * code, getEnds(*range), coerces, status) : 0.0;
}

double tDMMChannelExpert::scaleToCodes(double value, bool coerces, tStatus2& status) {
    const tSIRange* range = _computeRange(status).range;
    return range ? checkInRange(value, getEnds(*range), coerces, status) / _getLSB(getEnds(*range)) : value;
}

}

REGISTER_CLASS(nZVQLX100, tDMMChannelExpert);
