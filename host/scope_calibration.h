#pragma once
// What `calibrate` does with the oscilloscope of the lab board.

#include "host/simulated_board.h"

// Divides the span of every range by the gain, lowers its centre by the offset (in volts, as on the 2 V range), and
// adds noise.
void setScopeErrors(tSimulatedBoard& simulated, double gain, double offset);

// The mean that a new task reads with this voltage at the channel's input.
double readScope(tSimulatedBoard& simulated, u32 channel, double volts, tStatus2& status);

// A self-calibration; or with the stimulus for the 10 V range a whole external session.
void calibrateScope(tSimulatedBoard& simulated, std::optional<double> stimulus, tStatus2& status);
