// Gives the program that it is linked into a computer with one board, "Dev1".

#include "simulation/computer.h"

namespace {

nSimulation::tComputer computer;
[[maybe_unused]] const nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});

}
