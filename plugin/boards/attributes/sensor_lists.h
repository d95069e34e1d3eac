#pragma once
// What an analog-input channel takes besides the defaults of its board: that depends on the kind of its terminals, and
// on what is connected to them.

#include "framework/status/status.h"
#include "plugin/boards/attributes/step.h"
#include "plugin/boards/channels.h"

namespace nZVQLX100 {

// To be run (set_defaults.h) after the list of the board. -223747 when there is none for the channel.
std::span<const tStep> getSensorChannelInitializer(const nBoards::tInputChannel& channel, tStatus2& status);

}
