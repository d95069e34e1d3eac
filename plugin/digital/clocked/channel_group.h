#pragma once
// The channels of a task on a board with clocked lines, which have to agree on how their samples travel.

#include "framework/digital/channel_group.h"

namespace nZVQLX100 {

class tCDIOChannelGroup final : public nZVCDX100::tChannelGroup {
  public:
    // Raises kUndefined for a board on USB whose description has no request counts.
    void initialize(const nZVCDX100::tDigDeviceCapabilities& device, const nZVCDX100::tDigChannelExperts& experts,
                    nZVCDX100::tLineTree& lines, tStatus2& status) override;
    // Puts the transfer of the task's direction into the plan; raises kChannelsDiffer when the channels differ.
    void compile(tStatus2& status) override;

  private:
    u32 usualUSBRequests = 0;
};

}
