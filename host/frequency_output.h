#pragma once
// Runs the frequency output of a simulated board.

#include "framework/values/utf.h"
#include "host/simulated_board.h"
#include "host/task_options.h"

inline bool isFrequencyOutput(const std::string& name) {
    return compareCaseInsensitive(toUtf16(name), u"freqout") == 0;
}

// Prints the frequency that is then measured at the output terminal.
void writeFrequency(tSimulatedBoard& board, double hertz, const tTaskOptions& options, tStatus2& status);
