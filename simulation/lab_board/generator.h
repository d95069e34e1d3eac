#pragma once
// The function generator of a simulated lab board.

#include "plugin/settings/fields/lab_board.h"
#include "simulation/lab_board/instrument_output.h"

namespace nSimulation {

// The errors apply to the values that the codes stand for. A new board has none; they count from the next start on.
struct tGeneratorErrors {
    tLinearError amplitude{}, offset{}; // of sine and triangle
    tLinearError squareAmplitude{}, squareOffset{}, dutyCycle{};
};

struct tWaveform {
    u32 functionType;
    double frequency, amplitude, offset, dutyCycle; // Hz, volts from the middle to the peak, volts, share

    // The seconds count from the start, at which the waveform rises through its middle.
    double operator()(double seconds) const;
};

class tGenerator : public tInstrumentOutput {
  public:
    explicit tGenerator(tAnalogModel* inputs);

    // A code or a type that the generator does not have gives kOutOfRange.
    void setUp(const nZVQLR100::tFGenFields& sent, tStatus2& status);
    void start(double seconds);
    void stop();

    const nZVQLR100::tFGenFields& getSettings() const { return settings; }
    // There is none while the generator is stopped and puts out 0 V.
    const std::optional<tWaveform>& getWaveform() const { return waveform; }

    tGeneratorErrors errors;

  private:
    nZVQLR100::tFGenFields settings;
    std::optional<tWaveform> waveform;
};

}
