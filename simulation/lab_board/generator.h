#pragma once
// The function generator of a simulated lab board.

#include "plugin/settings/fields/lab_board.h"
#include "simulation/lab_board/instrument_output.h"

namespace nSimulation {

// Of the values that the codes stand for. A new board has none; they count from the next start on.
struct tGeneratorErrors {
    tLinearError amplitude{}, offset{}; // of sine and triangle
    tLinearError squareAmplitude{}, squareOffset{}, dutyCycle{};
};

struct tWaveform {
    u32 functionType;
    double frequency, amplitude, offset, dutyCycle; // Hz, volts from the middle to the peak, volts, share

    // Seconds since the start, at which it rises through its middle.
    double operator()(double seconds) const;
};

class tGenerator : public tInstrumentOutput {
  public:
    explicit tGenerator(tAnalogModel* inputs);

    // -50003 for a code or a type that it does not have.
    void setUp(const nZVQLR100::tFGenFields& sent, tStatus2& status);
    void start(double seconds);
    void stop();

    const nZVQLR100::tFGenFields& getSettings() const { return settings; }
    // None while it is stopped, and puts out 0 V.
    const std::optional<tWaveform>& getWaveform() const { return waveform; }

    tGeneratorErrors errors;

  private:
    nZVQLR100::tFGenFields settings;
    std::optional<tWaveform> waveform;
};

}
