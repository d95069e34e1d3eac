#pragma once
// Writes an output of a simulated board.

#include "host/simulated_board.h"

// Gives what the output then puts out, in volts or amperes.
double writeOutput(tSimulatedBoard& board, const std::string& name, double value, tStatus2& status);
