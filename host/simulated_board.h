#pragma once
// The machine of a verb with one simulated board in it, as the words of the verb describe it. The board is up.

#include "host/digital_lines.h"
#include "host/machine.h"
#include "host/words.h"
#include "simulation/computer.h"

class tSimulatedBoard {
  public:
    // Takes the options of the board: `--input ai0=2.5`, a voltage at an input, `ai0=sine:5,50`, an amplitude in volts
    // and a frequency in hertz, or `ai0=ao1`, a wire from an output; `--accessory 0x44A@1`, an accessory on a
    // connector. ATXF0 and ATXF1 are inputs, too. `amps:0.25` and `ohms:4700` are for inputs that measure them, and
    // `port0=0xA5` or `port0/line3=square:250` for digital lines. After the options it takes the product number.
    tSimulatedBoard(tWords& words, tStatus2& status);
    ~tSimulatedBoard();
    tSimulatedBoard(const tSimulatedBoard&) = delete;
    tSimulatedBoard& operator=(const tSimulatedBoard&) = delete;

    // A name that the board does not have is a usage error.
    const nBoards::tInputChannel& getInput(const std::string& name) const;
    const nBoards::tChannel& getOutput(const std::string& name) const;

    // What is connected to the inputs, as the user has written it.
    const std::vector<std::string>& getConnections() const { return connections; }
    const tModule& getPlugin() const { return machine.getPlugin(); }
    nSimulation::tBoard& getBoard() { return board; }
    const tDeviceDescriptor& getProduct() const { return product; }

    tDigitalSignals digitalSignals;

  private:
    void _connect(const std::string& input, const std::string& source);
    const nBoards::tChannel* _findOutput(const std::string& name) const;

    const std::vector<std::string> connections, accessories;
    // When a signal was first sampled; all signals begin there, so each run gives the same numbers.
    std::optional<double> firstLook;
    const tDeviceDescriptor& product;
    const tMachine machine;
    nSimulation::tComputer computer;
    nSimulation::tBoard& board;
};
