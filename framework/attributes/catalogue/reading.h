// The attributes that say how a task is read channel by channel.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kChannelsToRead, 6179, tTexts, "names of the channels to read; none means all");
ATTRIBUTE(kReadTimeout,    4644, double, "timeout of a read, in seconds; negative means none");
// clang-format on

}
