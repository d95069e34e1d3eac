#pragma once
// The physical channels of the lab board's scope.

#include "framework/status/status.h"

#include <string_view>

namespace nZVQLX100 {

// Names are compared without regard to case. Raises kUnknownDigitizerChannel and returns 0 for another name than
// "scopeCh0" and "scopeCh1".
u32 getScopeChannelIndex(std::u16string_view channelName, tStatus2& status);

}
