#pragma once
// Reads the constants of the instruments from the bytes of the EEPROM, wherever those come from.

#include "plugin/hardware/eeprom/lab_content_map.h"

#include <cmath>
#include <functional>

namespace nZVQLP100 {

// The generator's pairs turn a value into a code; those of multimeter and supply turn a code into a value.
struct tCoefficientPair {
    double offset = 0.0, gain = 1.0;

    double operator()(double x) const { return gain * x + offset; }
    // Both need a gain that is not 0.
    double solve(double y) const { return (y - offset) / gain; }
    // Erased bytes give coefficients that are no numbers, and cleared ones a gain of 0.
    bool isUsable() const { return std::isfinite(offset) && std::isfinite(gain) && gain != 0.0; }
    tCoefficientPair inverted() const { return {-offset / gain, 1.0 / gain}; }
};

using tEEPROMBytes = std::function<void(u32 address, std::span<u8> target, tStatus2& status)>;

// Reads from the self-calibration area. Whoever converts a value has to ask whether the pair is usable; a calibration,
// which works in codes, can do without.
double readCoefficient(const tEEPROMBytes& bytes, const tInstrumentConstant& wanted, tStatus2& status);
tCoefficientPair readCoefficientPair(const tEEPROMBytes& bytes, tInstrumentConstant wanted, tStatus2& status);

}

using nZVQLP100::tCoefficientPair;
using nZVQLP100::tInstrumentConstant;
