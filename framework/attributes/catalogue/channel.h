// The attributes that channels of every kind have.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tChannelType, analogInput = 10100, analogOutput = 10102, counterOutput = 10132, digitalInput = 10151,
            digitalOutput = 10153);

ATTRIBUTE(kChannelType,     6271,  tChannelType, "kind of channel");
ATTRIBUTE(kPhysicalChannel, 6389,  tText,        "physical channel, with its device");
ATTRIBUTE(kOption6438,      6438,  tText,        "no effect");
// clang-format on

}
