#pragma once
// The multimeter of a simulated lab board. Its volts are those at the terminals of "dmm".

#include "simulation/analog_model.h"
#include "simulation/lab_board/nominal.h"

namespace nSimulation {

// The errors apply to the measured share of the range's maximum, so an offset of 0.01 is 1 % of the range. A new board
// has none.
struct tMultimeterErrors {
    tLinearError common{};
    std::map<u32, tLinearError> ranges{}; // behind it, by range code
    double inputOhms = kMultimeterInputOhms;
};

class tMultimeter {
  public:
    // The inputs are null on a device without hardware, which measures the code 0.
    explicit tMultimeter(tAnalogModel* inputs) : analog(inputs) {}

    // A code that is no range gives kOutOfRange.
    void selectRange(u32 code, tStatus2& status);
    // Gives null before the first range is selected.
    const nBoards::tMultimeterRange* getRange() const { return range; }

    // A code has 24 bits, from minus to plus the maximum of the range. It tells what was there in the last tenth of a
    // second; of an output that has a single value, the present one.
    u32 convert(tBoardTime time) const;
    // The moment from which on the waveforms at the terminals have lasted long enough to be measured.
    tBoardTime getReadyTime() const;

    tSignal current = constant(0.0); // amperes through its shunt
    std::optional<double> resistor;  // ohms across its terminals, which an excitation current then flows through
    tMultimeterErrors errors;

  private:
    double measure(tBoardTime time) const;
    tSignal follow(u32 terminal, tBoardTime time) const;

    tAnalogModel* const analog;
    const nBoards::tMultimeterRange* range = nullptr;
};

}
