#pragma once
// The base of channel experts through which values pass between the board's unit and the user's.

#include "framework/attributes/attribute.h"
#include "plugin/experts/channel_expert.h"
#include "plugin/support/f64k.h"
#include "plugin/support/limits.h"

namespace nZVQLX100 {

using nZVMEL200::iChannelExpertScaler;
using nZVMEL200::tScaling;

// Converts limits to the user's unit. A scale with a negative slope puts the low end above the high one, and says so in
// the indicator. What cannot be scaled is left as it is.
tLimits scaleLimits(iChannelExpertScaler& scaler, const tLimits& board, u32& isReversed);

// Raises kNullPointer when the task has no such channel.
iChannelExpert* findChannelExpert(nZVMEL200::iTaskFacade* task, std::u16string_view channelName, tStatus2& status);

// The user's value may lie within the limits in the user's own unit, and still be refused: then the scale of the
// channel is to blame, or the range that was chosen. Raises nothing when the value itself is at fault.
void _reportScaledRangeError(tAttribute<double>& attribute, iChannelExpert& channel, const tLimits& board,
                             const tLimits& users, bool isReversed, bool isInput, tStatus2& status);

class tChannelExpertScaler : public nZVORB100::tRegistered<tChannelExpertScaler, iChannelExpertScaler> {
  public:
    double scale(double value, u32 selector, tScaling scaling, u32 parameter, u32* indicator,
                 tStatus2& status) override;

  protected:
    // These scale by one step, between this expert and the next one that scales.
    virtual double _scaleTowardsChild(double value, u32 selector, u32 parameter, u32* indicator, tStatus2& status) = 0;
    virtual double _scaleTowardsParent(double value, u32 selector, u32 parameter, u32* indicator, tStatus2& status) = 0;

    // Finds the nearest scaler among the parents.
    void findParentScaler(iChannelExpert* parentExpert, tStatus2& status);
    // The nearest scaler among the children. It is looked for once, when it is first needed: the chain is complete
    // then.
    iChannelExpertScaler* getChildScaler(tStatus2& status);
    virtual iChannelExpertScaler* findChildScaler(tStatus2& status) = 0;

  private:
    iChannelExpertScaler* parentScaler = nullptr;
    iChannelExpertScaler* childScaler = nullptr;
    bool childLookedUp = false;
};

class tScalingChannelExpert
    : public nZVORB100::tRegistered<tScalingChannelExpert, tChannelExpert, tChannelExpertScaler> {
  public:
    void initialize(std::u16string_view name, nZVMEL200::iTaskFacade& owner, iChannelExpert* parentExpert,
                    tStatus2& status) override;
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;

  protected:
    iChannelExpertScaler* findChildScaler(tStatus2& status) override;

    // Refuses a requested minimum or maximum that lies outside the limits by the tolerance or more. The report shows
    // the attribute as the user set it and the limits in the same unit. The counterpart is the maximum when the minimum
    // is checked, and the other way round: a scale with a negative slope makes one out of the other.
    void _checkValueInRange(const tAttribute<double>& attribute, const f64kRange& limits, double tolerance,
                            u32 counterpart, bool isInput, tStatus2& status);
};

}
