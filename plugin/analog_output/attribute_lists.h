#pragma once
// The attributes of the experts of analog output, in the order in which they are exported.

#include "plugin/experts/attribute_hash.h"

namespace nZVQLX100 {

extern const tAttributeHash kAOChannelAttributes, kAODeviceAttributes, kAOTimingAttributes;
extern const tAttributeHash kAORefactorChannelAttributes, kAORefactorDeviceAttributes, kAORefactorTimingAttributes;

}
