#pragma once
// What an analog-input channel takes besides the defaults of its board: that depends on the kind of its terminals, and
// on what is connected to them.

#include "plugin/boards/attributes/set_defaults.h"
#include "plugin/boards/channels.h"

namespace nZVQLX100 {

// The initializer is run after the list of the board: getSensorChannelInitializer(channel, status)(attributes, status);
// raises kUnknownProduct when there is none for the channel.
tInitializer<tStep> getSensorChannelInitializer(const nBoards::tInputChannel& channel, tStatus2& status);

}
