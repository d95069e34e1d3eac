#pragma once
// One digital-to-analog converter of a simulated board: how it is set up, its code, and what comes out.

#include "plugin/boards/analog_output.h"
#include "plugin/settings/fields/ao_codes.h"

#include <functional>
#include <optional>

namespace nSimulation {

struct tDACSetting {
    bool isBipolar = true, isOffsetBinary = false;
    i32 referenceCode = nZVQLR100::tDACSource::k10Volts, offsetCode = nZVQLR100::tDACSource::kGround;
};

// Whether the board has the internal voltages or the terminals that the codes select.
bool isSupported(const nBoards::tAnalogOutput& board, const tDACSetting& setting);

class tDAC {
  public:
    // Gives volts or amperes, and 0 before the first code. The function gives the volts of an external source by its
    // code.
    double getOutput(const nBoards::tAnalogOutput& board, const std::function<double(i32)>& getExternal) const;

    std::optional<u16> code;
    std::optional<tDACSetting> setting; // without one it has the board's largest range
    bool isGrounded = false;            // its reference
};

}
