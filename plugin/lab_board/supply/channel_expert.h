#pragma once
// One output of the power supply: its limits, its primitive, and the way from volts to its code in the transfer frame.

#include "framework/experts/settings_manager.h"
#include "framework/expressions/output_scales.h"
#include "plugin/lab_board/instrument/output_channel_expert.h"
#include "plugin/lab_board/storage/unusable_constants.h"
#include "plugin/settings/lab_board.h"

namespace nZVQLX100 {

class tVPSChannelExpert final
    : public tRegisteredDerived<tVPSChannelExpert, tInstrumentOutputChannelExpert, nZVMSEL200::iOutputProviderExpert> {
  public:
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    using tInstrumentChannelExpert::queryChannelAttributePtr;
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    const iOutputExpression* getScaledOutputExpression(u32& count, tStatus2& status) override;

    // Checks the limits and commits the channel's primitive.
    void compileChannel(bool isOneOfSeveral, tStatus2& status);
    // Without usable constants, the channel can only be written in codes.
    void buildOutputChain(u32 transferPrimitive, u32 byteOffset, tStatus2& status);
    u32 getPrimitiveID() const { return supply.getPrimitiveID(); }

    // These scale by the nominal range, without calibration constants; raises kNotKnown for a channel that is no
    // supply.
    double scaleFromCodes(double code, tStatus2& status);
    double scaleToCodes(double volts, tStatus2& status);

  private:
    void _setUp(tStatus2& status) override;
    double _scaleTowardsChild(double code, u32, u32, u32*, tStatus2& status) override {
        return scaleFromCodes(code, status);
    }
    double _scaleTowardsParent(double volts, u32, u32, u32*, tStatus2& status) override {
        return scaleToCodes(volts, status);
    }
    double getLSB(tStatus2& status);

    f64k span; // of the range, in volts
    tAttribute<double> rangeHigh{kOutputRangeHigh}, rangeLow{kOutputRangeLow};
    tAttribute<tNumbers> coefficients{kOutputCoefficients}; // not exported
    tOutputLimitVerifyingExpression verifier;
    tOutputLinearScaleExpression toCodes;
    tOutputDataSpecification samples;
    tUnusableOutput unusable;
    const iOutputExpression* expression = &verifier;
    tSettingsManager<nZVQLR100::tVPSSettings> supply;
};

}
