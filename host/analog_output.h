#pragma once
// Writes an analog output of a simulated board through a task, as a program would.

#include "framework/tasks/measurement_task.h"
#include "host/simulated_board.h"
#include "host/task_options.h"

// The channel has the name of the output. Without limits it may put out all that the board can.
void addOutput(tMeasurementTask& task, const tSimulatedBoard& board, const nBoards::tChannel& output,
               std::optional<std::pair<double, double>> limits, tStatus2& status);

// Starts a task that has this one channel, with one value: volts or amperes, for the generator its frequency in hertz.
void startOutput(tMeasurementTask& task, const nBoards::tChannel& output, double value, const tTaskOptions& options,
                 std::ostream& shown, tStatus2& status);
