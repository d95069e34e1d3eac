// The clocks of a scan, as numbers: what the converter, accessories and the user leave to choose.

#include "plugin/analog_input/timing/scan_clocks.h"

#include "framework/attributes/catalogue/common_values.h"
#include "framework/status/catalogue/timing.h"
#include "plugin/boards/device_descriptor.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// At 20 MHz their converters need different times for a channel: 80 ticks on kPlain (250 kHz), 100
// on kEntry (200 kHz) and 16 on kFast (1.25 MHz). With a second channel kEntry needs 600.
constexpr u32 kPlain = 0x70AF, kEntry = 0x7171, kFast = 0x70B8, kBest = 0x70BC;

// The wishes of a user for the convert clock; whatever is empty or unknown is left to the
// computation. A delay counts in ticks unless the units say seconds, so 1e-6 with seconds is 20
// ticks of the 20 MHz timebase.
struct tRequested {
    bool isSinglePoint = false;
    std::optional<u32> divisor = {};
    f64k convertRate = {}, delay = {};
    tDigitalWidthUnits delayUnits = tDigitalWidthUnits::ticks;
};

// All steps for a sample clock of that rate, as the timing expert takes them; none stands for software timing.
tScanClocks compute(u32 product, const tScan& scan, const f64k& sampleRate, const tRequested& requested = {}) {
    tStatus2 status;
    tScanClocks clocks{*findDeviceDescriptor(product, status)->analogInput,
                       2e7,
                       scan,
                       requested.isSinglePoint,
                       false,
                       requested.divisor,
                       requested.convertRate,
                       requested.delay,
                       requested.delayUnits};
    limitRates(clocks);
    // The limits need a number even under software timing, so the fastest possible rate takes the
    // place of an unknown one for the next step.
    clocks.sampleRate = sampleRate.getValueOr(getFastestSampleRate(clocks));
    // The timebases come as divisors of 20 MHz with the preferred one first: 1 leaves 20 MHz, 200
    // makes it 100 kHz.
    limitSampleRate(clocks, 2e7 / findConvertTimebases(clocks, nBoards::kTimebaseDivisors).front());
    // Puts back the rate that was asked for, which may be unknown, so that the choices below can
    // tell software timing from a real sample clock.
    clocks.sampleRate = sampleRate;
    clocks.sampleTimebaseRate = 2e7;
    // The delay has to be known before the divisor, as it takes time from the channels. At 50 kHz
    // a scan has 400 ticks; a delay of 300 leaves 100, and the divisor for two channels becomes
    // 99.
    chooseDelay(clocks);
    chooseConvertDivisor(clocks);
    return clocks;
}

// Comes to one code for the whole scan, as a user would see it. The convert rate is judged first,
// and the verdicts on scan rate and sample rate are merged into it. getExceededScanRate gives a
// known value just when there is something to complain about.
i32 judge(const tScanClocks& clocks) {
    i32 code = judgeConvertRate(clocks);
    if (getExceededScanRate(clocks).isKnown()) mergeCode(code, kScanRateTooHigh);
    mergeCode(code, judgeSampleRate(clocks));
    return code;
}

// Times are in seconds. A scanning period of 1e-5 is 200 ticks at 20 MHz, and a first of 2e-6 for
// track and hold becomes a delay of 40 ticks.
constexpr tAccessoryTiming accessory(tAccessoryTiming::tKind kind, double period, double extra = 0.0,
                                     double first = 0.0) {
    return {kind, period, extra, first};
}

TEST(ScanClocks, LeaveTheConverterTimeToSettle) {
    constexpr auto scanning = tAccessoryTiming::scanning, trackAndHold = tAccessoryTiming::trackAndHold;
    // With time to spare, kPlain gets 200 ticks on top of its 80, hence 280. At 31,250 Hz eight
    // channels have 640 ticks, exactly 80 each. At 31,300 Hz there are about 639, so the divisor
    // drops to 79 and warning 200012 follows. Positive codes are warnings, negative ones errors. A
    // convert rate of 500 Hz means 40,000 ticks between two channels, more than the 20,000 of a
    // scan at 1 kHz, and so fails.
    const struct {
        const char* what;
        u32 product;
        tScan scan;
        f64k sampleRate;
        tRequested requested;
        u32 divisor, delay;
        i32 code;
    } cases[]{
        {"some time to spare", kPlain, {2}, 1e3, {}, 280, 3, 0},
        {"as fast as it goes", kPlain, {8}, 31250.0, {}, 80, 3, 0},
        {"a little faster", kPlain, {8}, 31300.0, {}, 79, 3, 200012},
        {"one channel", kPlain, {1}, 2.5e5, {}, 80, 3, 0},
        {"by software", kPlain, {2}, {}, {}, 280, 3, 0},
        {"by software, one channel", kFast, {1}, {}, {}, 216, 3, 0},
        {"slow multiplexer, one channel", kEntry, {1}, 1e3, {}, 300, 3, 200012},
        {"slow multiplexer", kEntry, {2}, 1e3, {}, 800, 3, 0},
        {"time to read a single point", kPlain, {2}, 25e3, {.isSinglePoint = true}, 200, 3, 0},
        {"no time to read it", kPlain, {2}, 125e3, {.isSinglePoint = true}, 80, 3, 0},
        {"filter", kBest, {2, 1, true}, 1e3, {}, 1000, 3, 0},
        {"filter, by software", kBest, {2, 1, true}, {}, {}, 1000, 3, 0},
        {"too fast for the filter", kBest, {2, 1, true}, 15e3, {}, 666, 3, 200038},
        {"scanning accessory", kPlain, {4, 1, false, accessory(scanning, 1e-5)}, 1e3, {}, 600, 3, 0},
        {"scanning accessory, too fast", kPlain, {4, 1, false, accessory(scanning, 1e-5)}, 3e4, {}, 200, 3, -200332},
        {"track and hold", kPlain, {4, 1, false, accessory(trackAndHold, 0.0, 0.0, 2e-6)}, 1e3, {}, 80, 40, 0},
        {"the user's divisor", kPlain, {2}, 1e3, {.divisor = 100}, 100, 3, 0},
        {"the user's rate", kPlain, {2}, 1e3, {.convertRate = 1e5}, 200, 3, 0},
        {"the user's rate, too fast to settle", kPlain, {2}, 1e3, {.convertRate = 1e6}, 20, 3, 200012},
        {"the user's rate, too slow for the scan", kPlain, {2}, 1e3, {.convertRate = 500.0}, 40000, 3, -200081},
        {"the user's delay", kPlain, {2}, 1e3, {.delay = 1e-6, .delayUnits = tDigitalWidthUnits::seconds}, 280, 20, 0},
        {"a delay between two ticks",
         kPlain,
         {2},
         1e3,
         {.delay = 1.1e-7, .delayUnits = tDigitalWidthUnits::seconds},
         280,
         3,
         0},
        {"a delay that takes the time of the channels", kPlain, {2}, 5e4, {.delay = 300.0}, 99, 300, 0},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        const tScanClocks clocks = compute(expected.product, expected.scan, expected.sampleRate, expected.requested);
        EXPECT_EQ(clocks.convertDivisor, expected.divisor);
        EXPECT_EQ(clocks.delayTicks, expected.delay);
        EXPECT_EQ(judge(clocks), expected.code);
    }
}

TEST(ScanClocks, SayHowFastAScanCanGo) {
    constexpr auto scanning = tAccessoryTiming::scanning, trackAndHold = tAccessoryTiming::trackAndHold;
    // Most limits are whole ticks: three channels of 80 make 240, and two of 600 on kEntry make
    // 1200. The last row adds up times instead: 2 us before the first channel, two steps of 4 us
    // and 10 us extra are 20 us, or 50 kHz.
    const struct {
        u32 product;
        tScan scan;
        double convertRate, sampleRate;
    } cases[]{
        {kPlain, {8}, 250e3, 31250.0},
        {kPlain, {3}, 250e3, 2e7 / 240},
        {kEntry, {1}, 200e3, 200e3},
        {kEntry, {2}, 2e7 / 600, 2e7 / 1200},
        {kFast, {1}, 1.25e6, 1.25e6},
        {kPlain, {8, 1, false, accessory(scanning, 0.0)}, 250e3, 31250.0},
        {kBest, {2, 1, false, accessory(scanning, 1e-5)}, 1e5, 1.0 / 6e-5},
        {kPlain, {1, 1, false, accessory(scanning, 1e-5)}, 250e3, 250e3},
        {kPlain, {1, 1, false, accessory(trackAndHold, 0.0, 1e-5, 1e-5)}, 250e3, 5e4},
        {kPlain, {3, 1, false, accessory(trackAndHold, 0.0, 1e-5, 2e-6)}, 250e3, 5e4},
    };
    for (const auto& expected : cases) {
        // The index is right because expected refers into the array; a copy of the row would have
        // an address elsewhere.
        SCOPED_TRACE(&expected - cases);
        // 100 Hz lies far below each expected limit, so it is the converter and the scan that set
        // the rates.
        const tScanClocks clocks = compute(expected.product, expected.scan, 100.0);
        EXPECT_DOUBLE_EQ(clocks.highestConvertRate, expected.convertRate);
        EXPECT_DOUBLE_EQ(getHighestSettableRate(clocks), expected.sampleRate);
    }
}

// The fits tell which side of the range a wish misses. A convert rate of 20 MHz would need a
// divisor of 1, which is too small; 1e-3 Hz would need 2e10, more than 32 bits hold. A delay of
// 1000 s comes to the same 2e10 ticks.
TEST(ScanClocks, KeepToWhatTheTimebaseCanBeDividedTo) {
    const struct {
        tRequested requested;
        tDivisor::tFit delay, divisor;
    } cases[]{
        {{.convertRate = 2e7}, tDivisor::tFit::inside, tDivisor::tFit::belowSmallest},
        {{.convertRate = 1e-3}, tDivisor::tFit::inside, tDivisor::tFit::aboveLargest},
        {{.delay = 1.0}, tDivisor::tFit::belowSmallest, tDivisor::tFit::inside},
        {{.delay = 1e10}, tDivisor::tFit::aboveLargest, tDivisor::tFit::inside},
        {{.delay = 1000.0, .delayUnits = tDigitalWidthUnits::seconds},
         tDivisor::tFit::aboveLargest,
         tDivisor::tFit::inside},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        tScanClocks clocks = compute(kPlain, {2}, 1.0, expected.requested);
        // compute has made both choices already but drops what they return, so they are made again
        // here, in the same order.
        EXPECT_EQ(chooseDelay(clocks), expected.delay);
        EXPECT_EQ(chooseConvertDivisor(clocks), expected.divisor);
    }
}

// At 20 MHz a delay of 1000 s would be 2e10 ticks. Divided by 200 the timebase runs at 100 kHz,
// and 1e8 ticks are enough.
TEST(ScanClocks, TakeASlowTimebaseForALongDelay) {
    tStatus2 status;
    tScanClocks clocks{*findDeviceDescriptor(kPlain, status)->analogInput, 2e7, {2}};
    limitRates(clocks);
    // Without a wish for a delay the undivided timebase comes first, which shows that the change
    // below is due to the wishes.
    EXPECT_EQ(findConvertTimebases(clocks, nBoards::kTimebaseDivisors).front(), 1u);
    clocks.delayUnits = tDigitalWidthUnits::seconds;
    clocks.wantedDelay = 1000.0;
    clocks.wantedDivisor = 1000;
    EXPECT_EQ(findConvertTimebases(clocks, nBoards::kTimebaseDivisors).front(), 200u);
}

}
}
