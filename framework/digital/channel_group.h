#pragma once
// The channels of a digital task, taken together.

#include "framework/digital/channel_expert.h"

namespace nZVCDX100 {

class tChannelGroup {
  public:
    virtual ~tChannelGroup() = default;

    // Capabilities, experts and line tree must outlive the group.
    virtual void initialize(const tDigDeviceCapabilities& device, const tDigChannelExperts& experts, tLineTree& lines,
                            tStatus2& status);
    // Compiles each channel. Channels of both directions give kChannelsDiffer; a group without channels is an input.
    virtual void compile(tStatus2& status);
    void setCoercedAndMarkVerified(tStatus2& status);

    bool isOutput() const { return direction == tDigDirection::output; }
    void setInputStreamID(u32 primitive, tStatus2& status);
    void setOutputStreamID(u32 primitive, tStatus2& status);

  protected:
    const tDigDeviceCapabilities* capabilities = nullptr;
    const tDigChannelExperts* channels = nullptr;
    tLineTree* tree = nullptr;

  private:
    tDigDirection direction = tDigDirection::input;
};

}
