/*
 * Builds the way from volts to DAC codes for one supply channel and commits the channel's
 * primitive. Volts pass the limit verifier, then the linear scale, then reach the sample
 * description; setup links these three in that order. The expression handed out is the head of
 * that chain, or a refusing one if the stored constants are unusable. The device expert calls
 * compileChannel first and then buildOutputChain, which needs the transfer primitive and the
 * channel's place in the frame.
 */
#include "plugin/lab_board/supply/channel_expert.h"

#include "plugin/boards/attributes/fixed_lists.h"
#include "plugin/boards/lab_instruments.h"
#include "plugin/lab_board/instrument/device_expert.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLX100 {
namespace {

constexpr double kTolerance = 1e-7;
// A double, so that volts divided by it keep their fraction. The highest code is one less.
constexpr double kCodeCount = 1 << nBoards::kLabSupply.bits;

constexpr tAttributeList kSupplyAttributes({kOutputRangeHigh, kOutputRangeLow, kOutputTerminalConfiguration,
                                            kChannelType, kOutputType, kOutputVoltageUnits, kOutputMaximum,
                                            kOutputMinimum, kOption6438, kOutputResolutionUnits, kOutputResolution});

}

void tVPSChannelExpert::_setUp(tStatus2& status) {
    _addOutputAttributes(kSupplyAttributes, status);
    attributes.addAttributes({&rangeHigh, &rangeLow}, status);
    coefficients.setOwner(task);

    // Only a record with the name of this channel sets the span and the number. If none matches,
    // the number stays 0 and the span stays unset, which getLSB meets in span.getValue.
    i32 number = 0;
    for (const nBoards::tSupplyChannel& record : device->board->channels.powerSupplies) {
        if (physicalName != std::u16string_view(record.name)) continue;
        span = record.highest - record.lowest;
        number = static_cast<i32>(record.supervisorNumber);
        if (record.polarity == nBoards::kPositivePolarity)
            initializePositiveSupplyChannelAttributes(attributes, status);
        if (record.polarity == nBoards::kNegativePolarity)
            initializeNegativeSupplyChannelAttributes(attributes, status);
    }
    initializePrimitive(supply, *device, nZVQLR100::kSupplySupervisorClass, nPrimitives::kLabPowerSupply, number,
                        status);
    verifier.setChannelName(channelName);
    verifier.setOutput(&toCodes);
    toCodes.setOutput(&samples);
}

nZVMEL200::iAttribute* tVPSChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    // The coefficients are not added to the attributes in _setUp, so they are answered here before
    // the base class is asked.
    if (status.isNotFatal() && id == kOutputCoefficients) return &coefficients;
    return tInstrumentChannelExpert::queryChannelAttributePtr(id, status);
}

nZVORB100::tObject* tVPSChannelExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isNotFatal() && wanted == &iOutputProviderExpert::___classID)
        return static_cast<iOutputProviderExpert*>(this);
    return tScalingChannelExpert::queryExpertInterface(wanted, status);
}

const iOutputExpression* tVPSChannelExpert::getScaledOutputExpression(u32& count, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    count = 1;
    return expression;
}

void tVPSChannelExpert::compileChannel(bool isOneOfSeveral, tStatus2& status) {
    const f64kRange range{rangeLow.getActualValue(status), rangeHigh.getActualValue(status)};
    _checkValueInRange(maximum, range, kTolerance, kOutputMinimum, false, status);
    _checkValueInRange(minimum, range, kTolerance, kOutputMaximum, false, status);
    if (status.isFatal()) return;
    supply.settings.multiChannel = isOneOfSeveral;
    supply.settings.p6 = 255;
    supply.commit(status);
    _addChannelNameToStatus(status);
}

void tVPSChannelExpert::buildOutputChain(u32 transferPrimitive, u32 byteOffset, tStatus2& status) {
    if (status.isFatal()) return;
    samples.primitive = transferPrimitive;
    samples.byteOffset = byteOffset;
    samples.format = tOutputDataSpecification::tFormat::i16;

    const tNumbers stored = device->retriever->retrieveCoefficients(*this, status);
    const tCoefficientPair toVolts = toPair(stored, status);
    const tOutputLimits limits{minimum.getActualValue(status), maximum.getActualValue(status)};
    if (status.isFatal()) return;
    verifier.setScaledLimits(limits);
    // Set before the check for usable constants, so the attribute shows what is stored even if the
    // channel can only take codes.
    coefficients.setActualValue(stored);
    expression = &verifier;
    if (!toVolts.isUsable()) {
        unusable.refuse(samples, becauseUnusable().onChannel(channelName));
        expression = &unusable;
        return;
    }

    // The stored pair leads from codes to volts, and a write needs the reverse. With a gain of
    // 0.001 and an offset of 0.5, the inverse is 1000 and -500, so 2.5 V becomes code 2000.
    const tCoefficientPair inverse = toVolts.inverted();
    toCodes.setScalingValues(inverse.gain, inverse.offset);
    // Limits beyond what the DAC reaches must not carry the code past its ends.
    const auto [lowest, highest] = std::minmax({toVolts(0.0), toVolts(kCodeCount - 1)});
    // If codes reach 0.02 V to 5.98 V, limits of 0 V and 6 V are clamped to those ends and then
    // moved inwards by the tolerance. The ends are sorted above because a negative gain puts the
    // highest voltage at code 0.
    verifier.setCoercedScaledLimits({std::clamp(limits.minimum, lowest, highest) + kTolerance,
                                     std::clamp(limits.maximum, lowest, highest) - kTolerance});
}

double tVPSChannelExpert::getLSB(tStatus2& status) {
    analyzeChannel(status);
    const double volts = span.getValue(status);
    _addChannelNameToStatus(status);
    // A span of 6 V over 4096 codes, for example, gives about 1.46 mV for each code.
    return volts / kCodeCount;
}

double tVPSChannelExpert::scaleFromCodes(double code, tStatus2& status) { return code * getLSB(status); }

double tVPSChannelExpert::scaleToCodes(double volts, tStatus2& status) {
    const double lsb = getLSB(status);
    // After a failure the step may be meaningless, so it is not used as a divisor.
    return status.isFatal() ? 0.0 : volts / lsb;
}

}

REGISTER_CLASS(nZVQLX100, tVPSChannelExpert);
