#pragma once
// The analog side of a simulated digitizer during one acquisition: from the signals at its inputs to codes.

#include "plugin/settings/fields/digitizer/k_settings.h"
#include "simulation/analog_model.h"
#include "simulation/digitizer/count_clock.h"

#include <deque>

namespace nSimulation {

constexpr u32 kFirstScopeTerminal = 16; // of the analog model; the other channels follow

// How a front end deviates from the default constants in its EEPROM. A new board has none of these errors.
struct tFrontEndErrors {
    struct tOfRange {
        double spanFactor = 1; // of the volts between the lowest and the highest code
        double centre = 0;     // volts added to the middle of the range
    };
    std::function<tOfRange(u32 channel, u32 inputRangeCode, u32 bandwidthCode)> ofRange = {};
    double offsetDacSlope = 1; // a factor
    double noise = 0;          // uniform, in codes from peak to peak, added before rounding
    u64 seed = 1;
    // The code at which the attenuator is compensated, for each channel: on the ranges up to 4 V, and on those above.
    std::array<std::array<u32, 2>, 2> rightTrimCodes{{{495, 495}, {495, 495}}};
};

// A code depends only on its channel and its count, so it can be worked out whenever it is needed.
class tFrontEnd {
  public:
    static bool hasRange(u32 inputRangeCode);
    // The volts by which 3412 codes of the offset DAC move a known range.
    static double getOffsetRange(u32 inputRangeCode);

    // All channels of the settings have known ranges.
    tFrontEnd(const nZVHSDR4QLR100::tGroupedKFields& settings, u32 sampleBytes, tCountClock countClock,
              const tFrontEndErrors& errors, tAnalogModel& analog);

    // Signals that have changed since the last call apply from that count on.
    void followInputs(u64 count);
    i32 getCode(u32 channel, u64 count) const;
    // Whether that count can still be looked at, later than the other one by no more than a catch-up leaves open.
    bool remembers(u32 channel, u64 count, u64 lookedAtFrom) const;

  private:
    struct tChannel {
        double span, centre; // V
        bool subtractsMean;
        tSignal internalSource; // empty when the channel measures its input
    };
    struct tSource {
        std::optional<u32> output; // of the board, which is wired to the input
        tSignal signal;            // otherwise
        double mean;               // of that signal, if it is taken off
    };
    struct tPeriod {
        u64 firstCount;
        std::vector<tSource> channels;
    };

    const tSource& findSource(u32 channel, u64 count) const;

    tAnalogModel& inputs;
    const tCountClock clock;
    const double codeCount, noise;
    const u64 seed;
    std::vector<tChannel> channels;
    std::deque<tPeriod> periods; // between changes of what is connected to the inputs
    u64 seenRevision = 0;
};

}
