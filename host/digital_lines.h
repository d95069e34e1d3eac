#pragma once
// The digital lines of the host's simulated board: their names, and the signals that the user connects to them.

#include "framework/tasks/measurement_task.h"
#include "simulation/board.h"

// Consecutive lines of one port: "port0", "port0/line3" or "port0/line0:3".
struct tDigitalLines {
    // Whether the name is meant as such lines.
    static bool isDigital(const std::string& name);
    // Lines that the board does not have are a usage error.
    tDigitalLines(const std::string& word, nSimulation::tBoard& simulated);

    // Bit i is the i-th line of the name.
    u32 getValue(nSimulation::tBoardTime time) const;

    nSimulation::tBoard& board;
    std::u16string name;
    u32 port = 0;
    std::vector<u32> lines;
};

class tDigitalSignals {
  public:
    // The source is a level or a number, which applies at once, or "square:HERTZ", which is low until the start.
    void connect(const tDigitalLines& input, const std::string& source);
    // The ports have no clock of their own, so the task gets one from TXF0.
    void connectClock(tMeasurementTask& task, double rate, tStatus2& status);
    // The user can still declare another rate for the task, and the clock that was connected takes it. 0 declares none.
    void setClockRate(double rate);
    // This is called when the task has started. Squares begin with their high half, and the clock rises half a period
    // later.
    void start(nSimulation::tBoard& board) const;

  private:
    std::map<std::u16string, nSimulation::tBoardTime> squares; // the period of each terminal
    std::optional<nSimulation::tBoardTime> clockPeriod;
};
