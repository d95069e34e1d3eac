#pragma once
// The constants of the instruments in the EEPROM of a new lab board.

#include "framework/types.h"

#include <span>

namespace nSimulation {

// Those of a perfect board, in both areas.
void writeInstrumentConstants(std::span<u8> image);

}
