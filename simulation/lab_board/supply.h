#pragma once
// One output of a simulated lab board's power supply. It has 0 V until it is written, and then keeps its value.

#include "plugin/boards/lab_instruments.h"
#include "simulation/lab_board/instrument_output.h"
#include "simulation/lab_board/nominal.h"

namespace nSimulation {

class tSupply : public tInstrumentOutput {
  public:
    static constexpr u32 kNegative = nBoards::kNegativeSupervisor, kPositive = nBoards::kPositiveSupervisor;

    tSupply(tAnalogModel* inputs, u32 number)
        : tInstrumentOutput(inputs, number == kPositive ? kPositiveTerminal : kNegativeTerminal),
          nominal(kSupplyVolts[number]), code(number == kPositive ? 0 : kHighestInstrumentCode) {}

    void write(u16 wanted) {
        putOut(constant(error(nominal.offset + nominal.gain * wanted)));
        code = wanted;
    }
    u16 getCode() const { return code; }

    tLinearError error; // in volts; counts from the next write on

  private:
    static constexpr u32 kPositiveTerminal = 21, kNegativeTerminal = 29; // "_vpsPos_vs_gnd", "_vpsNeg_vs_gnd"

    const tNominalLine nominal;
    u16 code;
};

}
