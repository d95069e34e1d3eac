#pragma once
// The ranges in which a board measures, as users see them.

#include "plugin/boards/device_descriptor.h"

namespace nZVQLR100 {

// Pairs of lowest and highest value in that unit, the narrowest range first, cut to what the board takes. Only ranges
// in which some input can do that measurement are listed.
std::vector<double> listInputRanges(const tDeviceDescriptor& board, u16 unit, u32 measurement);

// All ranges of one input, in the order of the board's data.
std::vector<tSIRange> getChannelRanges(const tDeviceDescriptor& board, const nBoards::tInputChannel& channel);

}
