#pragma once
// The attributes of the experts of analog input, in the order in which they are exported.

#include "plugin/experts/attribute_hash.h"

namespace nZVQLX100 {

extern const tAttributeHash kAIChannelAttributes, kAIWiringAttributes, kAIDeviceAttributes, kAITimingAttributes;

}
