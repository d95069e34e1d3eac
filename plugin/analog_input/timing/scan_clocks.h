#pragma once
// The clocks of a scan, as numbers. A scan starts with the sample clock; after a delay, the convert clock takes the
// converter from channel to channel. Both divide a timebase.
//
// Each of them narrows the choice for the others, so they are worked out in steps over one context, in the order in
// which the functions stand here. Between the steps the timing expert chooses the timebase of the sample clock.

#include "framework/attributes/catalogue/common_values.h"
#include "plugin/analog_input/timing/scan.h"
#include "plugin/boards/analog_input.h"
#include "plugin/experts/timing/clock_divisors.h"

namespace nZVQLX100 {

// The limits of both divisors and of the delay, in ticks.
constexpr u32 kFewestInputTicks = 2, kMostInputTicks = nBoards::kLargestInputDivisor;
inline u32 roundDown(double ticks) { return floorWithToleranceToU32({ticks}); }
inline u32 roundUp(double ticks) { return ceilToU32(ticks - 1e-7); }
constexpr tDivisorLimits kInputDivisors{kFewestInputTicks, kMostInputTicks, roundDown};

struct tScanClocks {
    // What the board has, what there is to scan, and what the user has set. The rest is left to the board.
    const nBoards::tAnalogInput& input;
    double masterRate; // Hz, of the board's fastest timebase
    tScan scan;
    bool isSinglePoint = false;
    bool hasExternalConvertClock = false;
    std::optional<u32> wantedDivisor = {}; // of the convert clock; overrides its rate
    f64k wantedConvertRate = {};
    f64k wantedDelay = {}; // in these units
    tDigitalWidthUnits delayUnits = tDigitalWidthUnits::ticks;
    double usualDelay = 3.0; // ticks

    // What the steps work out.
    double highestConvertRate = 0.0, highestSampleRate = 0.0;         // as the converter and accessories allow
    double sampleRateLimit = std::numeric_limits<double>::infinity(); // as the convert clock allows
    f64k sampleRate = {}; // not known when that of an external clock is not declared, and without a clock
    f64k sampleTimebaseRate = {}, convertTimebaseRate = masterRate;
    u32 delayTicks = 0, convertDivisor = 0;
    f64k convertRate = {}, convertDelay = {}; // seconds
    u32 pulseWidth = 0;                       // microseconds, of a pulse that goes with each conversion
};

void limitRates(tScanClocks& clocks);

// The highest scan rate without a sample clock, or with one whose rate is not known.
double getFastestSampleRate(const tScanClocks& clocks);

// The timebases from which the convert clock can be made.
tTimebaseDivisors findConvertTimebases(const tScanClocks& clocks, tTimebaseDivisors all);

// Works out the limit that the convert clock puts on the sample rate. A default sample rate stays within it.
void limitSampleRate(tScanClocks& clocks, double convertTimebaseRate);

// These work out the delay and the divisor of the convert clock, in ticks of its timebase. A value that does not fit is
// coerced to the limit; the caller refuses it if the user has set it. Some values can't be chosen while the timebase's
// rate is not known.
bool isTimebaseNeededForDelay(const tScanClocks& clocks);
tDivisor::tFit chooseDelay(tScanClocks& clocks);
inline bool isTimebaseNeededForDivisor(const tScanClocks& clocks) { return !clocks.wantedDivisor; }
tDivisor::tFit chooseConvertDivisor(tScanClocks& clocks);
// Sets the rate of an external convert clock, which the user may have declared.
void setConvertRate(tScanClocks& clocks, const f64k& rate);

// Returns 0, or a warning if the converter gets too little time to settle.
i32 judgeConvertRate(const tScanClocks& clocks);

// The highest scan rate that the convert clock allows, if the sample clock exceeds it; otherwise not known.
f64k getExceededScanRate(const tScanClocks& clocks);
// Returns 0, or a warning or an error if the sample clock is too fast for the converter or for accessories.
i32 judgeSampleRate(const tScanClocks& clocks);

// The highest sample rate that the user could have set.
double getHighestSettableRate(const tScanClocks& clocks);

}
