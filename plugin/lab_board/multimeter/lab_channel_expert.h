#pragma once
// The multimeter channel of a lab board: from codes to volts, with the constants of the range.

#include "plugin/lab_board/multimeter/channel_expert.h"
#include "plugin/lab_board/storage/unusable_constants.h"

namespace nZVQLX100 {

class tHarloDMMChannelExpert final : public tRegisteredDerived<tHarloDMMChannelExpert, tDMMChannelExpert> {
  public:
    // Raises kNullPointer before a compile has chosen a range.
    void buildScaledInputExpression(u32 primitiveID, u32& byteOffset, tStatus2& status) override;

  private:
    tInputDataSpecification samples;
    tInputPolynomialScaleExpression polynomial;
    tInputResistanceScaleExpression withoutInputResistance;
    tInputLinearScaleExpression toVolts;
    tUnusableInput unusable;
};

}
