#include "plugin/lab_board/multimeter/lab_channel_expert.h"

namespace nZVQLX100 {

void tHarloDMMChannelExpert::buildScaledInputExpression(u32 primitiveID, u32& byteOffset, tStatus2& status) {
    if (status.isFatal()) return;
    expressionChanged = true;
    if (!selection.range) return raise(status, kNullPointer);
    const auto* retriever = castTo<tHarloDMMCalibrationDataRetriever>(device->retriever.get(), status);
    if (!retriever) return;

    // The converter counts from the low end, on bipolar ranges too.
    const bool isSigned = device->isWithoutHardware && getEnds(*selection.range).low < 0.0;
    samples.primitive = primitiveID;
    samples.byteOffset = byteOffset;
    samples.format = isSigned ? tInputDataSpecification::tFormat::i32 : tInputDataSpecification::tFormat::u32;

    const tNumbers pair =
        retriever->retrieveRangeCoefficients(*this, *selection.range, i32(measurementType.getRequestedValue()), status);
    if (status.isFatal()) return;
    coefficients.setActualValue(pair);
    polynomial.setScalingValues(pair);
    polynomial.setInput(&samples);
    expression = &polynomial;
    bool isUsable = toPair(pair, status).isUsable();

    if (selection.function == tMultimeterFunction::resistance) {
        const double ohms = retriever->retrieveSingleGain(*this, status);
        isUsable &= device->isWithoutHardware || (std::isfinite(ohms) && ohms > 0.0);
        withoutInputResistance.setInputResistance(ohms);
        withoutInputResistance.setInput(expression);
        expression = &withoutInputResistance;
    }
    if (selection.scalingFactor != 1.0) {
        toVolts.setScalingValues(selection.scalingFactor, 0.0);
        toVolts.setInput(expression);
        expression = &toVolts;
    }
    if (!isUsable) {
        const tLimits range = getEnds(*selection.range);
        unusable.refuse(samples, becauseUnusable().onChannel(channelName).between(range.low, range.high));
        expression = &unusable;
    }
    byteOffset += kSampleSize;
}

}

REGISTER_CLASS(nZVQLX100, tHarloDMMChannelExpert);
