#pragma once
// What generator and supplies have in common: an output that is wired to inputs of the board, and a few words that can
// be read and written without a task.

#include "simulation/analog_model.h"

namespace nSimulation {

class tInstrumentOutput {
  public:
    // Puts a wire to one more input.
    void connect(u32 terminal) {
        terminals.push_back(terminal);
        if (analog) analog->drive(terminal, signal);
    }
    // The seconds are a time of the board.
    double getVolts(double seconds) const { return signal(seconds); }

    u8 state = 0;
    u16 lowestCode = 0, highestCode = 0; // as they came with the state
    u32 word = 0;

  protected:
    // The inputs are null on a device without hardware. The board measures the output at the terminal.
    tInstrumentOutput(tAnalogModel* inputs, u32 terminal) : analog(inputs) { connect(terminal); }

    void putOut(tSignal wanted) {
        signal = std::move(wanted);
        if (analog)
            for (const u32 terminal : terminals) analog->drive(terminal, signal);
    }

  private:
    tAnalogModel* const analog;
    std::vector<u32> terminals;
    tSignal signal = constant(0.0);
};

}
