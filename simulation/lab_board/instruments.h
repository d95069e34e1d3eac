#pragma once
// The instruments of a simulated lab board. They are guarded by the board's lock, and keep their state between tasks.
//
//   board.instruments->generator.connect(16);         // a wire to "scopeCh0"
//   board.instruments->multimeter.resistor = 4700.0;
//   board.instruments->supplies[tSupply::kPositive].error = {.gain = 1.02};

#include "simulation/lab_board/generator.h"
#include "simulation/lab_board/multimeter.h"
#include "simulation/lab_board/supply.h"

namespace nSimulation {

struct tLabInstruments {
    // The inputs are null on a device without hardware.
    explicit tLabInstruments(tAnalogModel* inputs)
        : multimeter(inputs), generator(inputs), supplies{{inputs, tSupply::kNegative}, {inputs, tSupply::kPositive}} {}

    tMultimeter multimeter;
    tGenerator generator;
    tSupply supplies[2]; // by the number of their supervisor
};

}
