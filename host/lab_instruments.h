#pragma once
// The generator and the supplies of a simulated lab board, as the host's verbs use them.

#include "host/simulated_board.h"
#include "simulation/lab_board/instruments.h"

// Null for an output that is neither.
nSimulation::tInstrumentOutput* findInstrument(tSimulatedBoard& board, const nBoards::tChannel& output);

// "a sine of 999.868 Hz, amplitude 2 V, offset 0.5 V" or "6 V", as the simulated instrument puts it out now.
std::string describeInstrument(tSimulatedBoard& board, const nBoards::tChannel& output);
