#pragma once
// Writes an analog output of a simulated board through a task, as a program would.

#include "framework/tasks/measurement_task.h"
#include "host/simulated_board.h"

// The channel has the name of the output. Without limits it may put out all that the board can.
void addOutput(tMeasurementTask& task, const tSimulatedBoard& board, const nBoards::tChannel& output,
               std::optional<std::pair<double, double>> limits, tStatus2& status);

// One value, which stays at the output.
void writeOutput(tSimulatedBoard& board, const std::string& name, double value, tStatus2& status);
