#pragma once
// The constants of the instruments in the EEPROM of a new lab board.

#include "framework/types.h"

#include <span>

namespace nSimulation {

// Writes the constants of a perfect board into both areas.
void writeInstrumentConstants(std::span<u8> image);

}
