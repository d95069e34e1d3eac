// The range of an input channel, and the expression that turns its codes into the user's unit.

#include "plugin/analog_input/channel/channel_expert.h"
#include "plugin/analog_input/single_ended_codes.h"

namespace nZVQLX100 {
// Brings the range into line with the current attributes. Both scaling directions call it before
// they use the gain or the limits, so it returns early when the conditions are the same as before.
void tAIChannelExpert::_resolveScaling(tStatus2& status) {
    if (status.isFatal()) return;
    const auto& input = *device->board.analogInput;
    const auto& measured = terminal.getChannel();
    const tSignalKind kind = terminal.getSignalKind();
    const u32 measurement = terminal.getMeasurement(status);
    // Must run before the conditions are gathered below, because they include the excitation's
    // factors.
    excitation.compile(kind, measured, measurement, status);

    const tTerminalConfiguration configuration = terminal.configuration.getActualValue(status);
    const auto wires = nBoards::findWiring(i32(configuration));
    // An unknown configuration leaves no wiring to dereference, so the return below has to stay
    // ahead of its use.
    if (!wires) raise(status, kUnknownValue, about(terminal.configuration.getID()).value(configuration));
    if (status.isFatal()) return;
    const nBoards::tAIFrontEndIntervalConstraintAlgorithm frontEnd{
        .firstTerminal = measured.getFirstTerminal(),
        .secondTerminal = measured.secondTerminal,
        .wiring = *wires,
        .measurement = measurement,
        .bridge = static_cast<u32>(tAIBridgeSubExpert::codeOf(bridge.getConfiguration()))};
    const tRangeConditions conditions{.ranges = frontEnd.compute(input.ranges.size(), input.constraints),
                                      .unit = getRangeUnit(input, kind, bridge.getConfiguration()),
                                      .limits = getInputLimits(input, kind, bridge.getConfiguration()),
                                      .excitation = excitation.getFactors()};

    // Filter, auto zero and offset affect the expression but not the choice of range. They are
    // therefore checked before the early return, which would otherwise hide their changes.
    isOutdated |= filter.hasChanged() || autoZero.hasChanged(status) || offset.hasChanged();
    if (interval.isUpToDate(conditions)) return;
    isOutdated = true;
    interval.resolve(conditions, status);
}

void tAIChannelExpert::checkExpectedValue(const tAttribute<double>& attribute, const tInterval& limits,
                                          double tolerance, u32 counterpart, tStatus2& status) {
    _checkValueInRange(attribute, {limits.low, limits.high}, tolerance, counterpart, true, status);
}

void tAIChannelExpert::setSampleSize(u32 bytes) {
    // The size decides the integer format of the samples, so the expression is stale only if it
    // really differs.
    isOutdated |= sampleSize != bytes;
    sampleSize = bytes;
}

void tAIChannelExpert::buildInputScaling(u32 primitive, u32& byteOffset, tStatus2& status) {
    // A skipped channel has no bytes in the record, so the offset stays where it is for the next
    // channel.
    if (status.isFatal() || skipped) return;
    // The place in the record depends on the channels before this one. If the first channel grows
    // from 2 to 4 bytes, the second finds offset 4 in place of 2 and is rebuilt, though none of
    // its own settings changed.
    isOutdated |= samples.primitive != primitive || samples.byteOffset != byteOffset || autoZero.hasChanged(status);
    if (isOutdated) {
        samples.primitive = primitive;
        samples.byteOffset = byteOffset;
        if (scanning) scanning->setByteOffset(byteOffset);
        // The range is taken as the interval last resolved it; nothing here resolves it again.
        const std::vector<double> coefficients = _getCoefficients(interval.getRange(), status);
        usedCoefficients.setValue(tAttributeState::byExpert, _toUsersUnit(coefficients), status);
        _buildExpression(interval.getRange(), coefficients, status);
    }
    // Advances also when nothing was rebuilt, since the following channels depend on it.
    byteOffset += sampleSize;
    _addChannelNameToStatus(status);
}

std::vector<double> tAIChannelExpert::_getCoefficients(const tSIRange& range, tStatus2& status) {
    tInputCalibrationQuery query{.range = range, .channel = getPhysicalChannel()};
    if (filter.isOn(status)) query.polynomial = 2;
    // 0 leaves the calibrated offset in force, also when the user has set it.
    const double codes = offset.getActualValue(status);
    // The offset is in raw codes, the query wants it in volts. With a gain of 0.005 V per code and
    // a left shift of 16, 32 codes become 0.005 / 16 * 32 = 0.01 V.
    if (codes != 0.0) query.offset = interval.getGain(range) / leftShift * codes;
    std::vector<double> coefficients = device->constants.getCoefficients(query, status);

    // the lab board's oscilloscope has an amplifier of its own in front of the converter
    const tCaseInsensitiveBasicString physical = getPhysicalChannel();
    if (device->scopeConstants && (physical == u"scopeCh0" || physical == u"scopeCh1")) {
        const std::vector<double> scope = device->scopeConstants->retrieveCoefficients(*this, status);
        if (status.isFatal() || scope.empty()) return {};
        // A factor of zero would turn every code into the same voltage.
        if (!std::isfinite(scope.front()) || !std::isfinite(scope.back()) || scope.back() == 0.0)
            raise(status, kUndefined, because(u"The stored calibration constants are not usable"));
        // Applies offset + factor * polynomial, so the multiplication must come before the offset
        // is added. Coefficients {0.1, 0.002} with scope constants {0.5, 2} become {0.7, 0.004}.
        for (double& coefficient : coefficients) coefficient *= scope.back();
        coefficients.at(0) += scope.front();
    }
    return coefficients;
}

std::vector<double> tAIChannelExpert::_toUsersUnit(std::vector<double> coefficients) const {
    // Volts over ohms give amperes: 0.01 V per code across 50 ohms is 0.0002 A per code. Zero ohms
    // means no shunt, and the list passes through unchanged.
    if (const double ohms = device->board.analogInput->shunt; ohms != 0.0)
        for (double& coefficient : coefficients) coefficient /= ohms;
    return coefficients;
}

// Chains the stages from the samples through the polynomial, or its pieces, to the auto zero and
// the excitation factor. The stages are linked by pointers to members, so they must stay in place
// while the expression is in use.
void tAIChannelExpert::_buildExpression(const tSIRange& range, const std::vector<double>& coefficients,
                                        tStatus2& status) {
    if (status.isFatal()) return;
    usedCoefficients.setActualValue(_toUsersUnit(coefficients)); // a running task takes it, too
    using tFormat = tInputDataSpecification::tFormat;
    const auto& input = *device->board.analogInput;
    // The sign follows from the range: -10 to 10 V is read as signed, 0 to 10 V as unsigned.
    const bool isSigned = siValueToDouble(range.minimum) < 0.0;
    if (input.bits <= 16 && sampleSize <= 2)
        samples.format = isSigned ? tFormat::i16 : tFormat::u16;
    else
        samples.format = isSigned ? tFormat::i32 : tFormat::u32;

    const u32 singleEndedBits = input.conditioning.singleEndedBits;
    if (singleEndedBits != 0 && !device->isWithoutHardware &&
        terminal.configuration.getActualValue(status) == tTerminalConfiguration::groundReferenced) {
        pieces.setInput(&samples);
        pieces.setScalingValues(spreadOverUpperHalf(coefficients, singleEndedBits));
        expression = &pieces;
    } else {
        polynomial.setInput(&samples);
        polynomial.setScalingValues(coefficients);
        expression = &polynomial;
    }
    expression = autoZero.wrapExpression(*expression, status);
    // The factor applies to the result of the auto zero, so this stage must stay outermost. A
    // factor of 1 needs no stage.
    if (const double factor = excitation.getFactors().actual; factor != 1.0) {
        excited.setInput(expression);
        excited.setScalingValues(factor, 0.0);
        expression = &excited;
    }
    // After a failure the expression stays marked as outdated, so the next buildInputScaling tries
    // again.
    if (status.isFatal()) return;
    isOutdated = false;
    wasRebuilt = true;
}

const iInputExpression* tAIChannelExpert::getInputExpression(bool& changed, tStatus2& status) {
    if (status.isFatal() || !device) return nullptr;
    autoZero.refreshExpression(changed, status);
    if (skipped) return nullptr;
    // The flag is only ever raised here, so a change reported by the auto zero survives. Fetching
    // clears the mark, which means a rebuild is reported to one caller only.
    changed |= wasRebuilt;
    wasRebuilt = false;
    return expression;
}

// All that can fail comes before the board changes.
void tAIChannelExpert::changeRange(const tSIRange& range, tStatus2& status) {
    const std::vector<double> coefficients = _getCoefficients(range, status);
    if (status.isNotFatal() && device->running && !device->isWithoutHardware)
        device->running->changeChannelRange(channelName, range, status);
    // Without an expression there is nothing to replace yet; buildInputScaling will make the first
    // one.
    if (status.isFatal() || !expression) return;
    _buildExpression(range, coefficients, status);
}

double tAIChannelExpert::_scaleTowardsChild(double value, u32, u32 parameter, u32*, tStatus2& status) {
    if (status.isFatal()) return value;
    _resolveScaling(status);
    // Uses the nominal gain, not the calibrated coefficients. With 0.005 V per code and a left
    // shift of 16, code 3200 gives 0.005 * 3200 / 16 = 1 V.
    const double scaled =
        status.isFatal() ? value : _coerceToRange(interval.getGain() * value / leftShift, parameter != 0, status);
    _addChannelNameToStatus(status);
    return scaled;
}

double tAIChannelExpert::_scaleTowardsParent(double value, u32, u32 parameter, u32*, tStatus2& status) {
    if (status.isFatal()) return value;
    _resolveScaling(status);
    // The limits are in volts, so the value is checked before it is converted. With the same
    // numbers 1 V goes back to 1 / 0.005 * 16 = 3200.
    const double code =
        status.isFatal() ? value : _coerceToRange(value, parameter != 0, status) / interval.getGain() * leftShift;
    _addChannelNameToStatus(status);
    return code;
}

double tAIChannelExpert::_coerceToRange(double value, bool isAllowed, tStatus2& status) {
    const tInterval limits = interval.getLimits(status);
    // Both ends belong to the range. With limits of -10 and 10, a value of 12 becomes 10 if
    // coercion is allowed; otherwise it is returned unchanged along with an error.
    if (status.isFatal() || (value >= limits.low && value <= limits.high)) return value;
    if (isAllowed) return value < limits.low ? limits.low : limits.high;
    raise(status, kValueNotAllowed, tReport().refused(value).between(limits.low, limits.high));
    return value;
}

}
