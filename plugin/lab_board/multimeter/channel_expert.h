#pragma once
// The one channel of a multimeter: from measurement type, limits and excitation to a range. Its limits and readings are
// in volts for every function; a child expert turns them into amperes or ohms.

#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/expressions/input_scales.h"
#include "plugin/lab_board/instrument/channel_expert.h"
#include "plugin/lab_board/multimeter/range_choice.h"

namespace nZVQLX100 {

class tDMMChannelExpert
    : public tRegisteredDerived<tDMMChannelExpert, tInstrumentChannelExpert, nZVMSEL200::iInputProviderExpert> {
  public:
    static constexpr u32 kSampleSize = 4; // bytes

    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view, tStatus2& status) override {
        return queryChannelAttributePtr(id, status);
    }
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    const iInputExpression* getInputExpression(bool& changed, tStatus2& status) override;

    // Checks limits, excitation and coupling, and gives the code of the range.
    u32 compile(tStatus2& status);
    // This is called after a compile. The offset is moved past the channel's sample.
    virtual void buildScaledInputExpression(u32 primitiveID, u32& byteOffset, tStatus2& status) = 0;

    // These convert between codes and the unit of the range. A value outside the range is moved to its end, or gives
    // kValueNotAllowed.
    double scaleFromCodes(double code, bool coerces, tStatus2& status);
    double scaleToCodes(double value, bool coerces, tStatus2& status);

  protected:
    struct tSelection {
        tMultimeterFunction function = tMultimeterFunction::none;
        const tSIRange* range = nullptr;
        double scalingFactor = 1.0; // volts for each unit of the range
    };

    void _setUp(tStatus2& status) override;
    double _scaleTowardsChild(double value, u32, u32 coerces, u32*, tStatus2& status) override {
        return scaleFromCodes(value, coerces != 0, status);
    }
    double _scaleTowardsParent(double value, u32, u32 coerces, u32*, tStatus2& status) override {
        return scaleToCodes(value, coerces != 0, status);
    }

    tSelection selection; // of the last compile
    const iInputExpression* expression = nullptr;
    bool expressionChanged = true;

    tAttributeEnum<tUsageTypeAI> measurementType{kMeasurementType};
    tAttribute<tNumbers> coefficients{kScalingCoefficients};

  private:
    bool _isExcitationInUse() const;
    double _getScalingFactor(tMultimeterFunction function, tStatus2& status);
    tSelection _computeRange(tStatus2& status);
    void _refuseRangeEnds(const tLimits& signal, const tMultimeterChoice& choice, tStatus2& status) const;
    void _verifyExcitation(tSelection& chosen, tStatus2& status);
    void _verifyCoupling(tMultimeterFunction function, tStatus2& status);
    double _getLSB(const tLimits& range) const;

    tAttributeEnum<tTerminalConfiguration> terminalConfiguration{kTerminalConfiguration};
    tAttributeEnum<tCoupling> coupling{kCoupling};
    tAttribute<double> minimum{kMinimum}, maximum{kMaximum}, rangeLow{kRangeLow}, rangeHigh{kRangeHigh};
    tAttributeEnum<tResolutionType> resolutionUnits{kResolutionUnits};
    tAttribute<double> resolution{kResolution}, trackHoldSettling{kTrackHoldSettlingTime};
    tAttribute<u32> rawSampleBits{kRawSampleSize}, isMemoryMapped{kAIMemoryMapped}, isInScan{kIsInScan},
        word9048{kOption9048};
    tAttributeEnum<tDataJustification> justification{kRawSampleJustification};
    tAttributeEnum<tDataTransferActiveTransferMode> transferMechanism{kAITransferMechanism};
    tAttribute<tText> inputSource{kInputSource}, sensorRangesClass{kSensorRangesClass};
    tAttributeEnum<tExcitationSource> excitationSource{kExcitationSource};
    tAttribute<double> excitationValue{kExcitationValue};
    tAttributeEnum<tExcitationVoltageOrCurrent> excitationQuantity{kExcitationQuantity};
};

}
