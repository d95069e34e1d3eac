#pragma once
// The auto-zero of a channel: what the converter measures at ground is subtracted from its samples. A second channel,
// which the user does not see, measures it.

#include "framework/attributes/attribute_observable.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/experts/channel_expert.h"
#include "framework/expressions/input_scales.h"
#include "plugin/analog_input/channel/terminal.h"

namespace nZVQLX100 {

class tAIAutoZeroSubExpert final : public nZVMEL200::iAttributeObserver {
  public:
    tAIAutoZeroSubExpert() = default;
    ~tAIAutoZeroSubExpert() override;
    tAIAutoZeroSubExpert(const tAIAutoZeroSubExpert&) = delete;
    tAIAutoZeroSubExpert& operator=(const tAIAutoZeroSubExpert&) = delete;

    void initialize(const tInputDevice& inputDevice, std::u16string_view channelName,
                    const tAITerminalSubExpert& channelTerminal, tQIOAttributeMap& attributes, tStatus2& status);
    void attributeChanged(const nZVMEL200::iAttribute& before, nZVMEL200::iAttribute& attribute,
                          tStatus2& status) override;

    // Whether the scaling that was made before may be out of date.
    bool hasChanged(tStatus2& status) {
        return mode.hasChanged() || tAutoZeroMode(mode.getActualValue(status)) == tAutoZeroMode::rescaleOnly;
    }
    // The auto-zero mode as the scan list encodes it. Internal channels have no auto-zero, and raise kValueNotAllowed
    // when the user asks for one.
    u32 getAutoZeroCode(tStatus2& status);
    // All channels with an auto-zero must use the same mode; otherwise this raises kAutoZeroModesDiffer.
    void checkSharedMode(bool isFirst, i32& shared, tStatus2& status);

    // Returns the channel's expression with the auto-zero, if there is one, subtracted.
    const iInputExpression* wrapExpression(const iInputExpression& scaled, tStatus2& status);
    // Fetches the expression of the second channel, which may have changed.
    void refreshExpression(bool& changed, tStatus2& status);

  private:
    bool _isInternal() const;
    bool _subtracts(tStatus2& status);
    void _addGround(tStatus2& status);
    void _removeGround(tStatus2& status);

    const tInputDevice* device = nullptr;
    const tAITerminalSubExpert* terminal = nullptr;
    nZVMEL200::iChannelTaskFacade* channels = nullptr;
    std::u16string owner;
    nZVMEL200::tAttributeObservable<i32> mode{kAutoZeroMode};
    tAttribute<tCaseInsensitiveBasicString> groundName{kAutoZeroChannel}; // empty when there is none
    nZVMEL200::iChannelExpert* ground = nullptr;
    tInputSubtractExpression difference;
};

}
