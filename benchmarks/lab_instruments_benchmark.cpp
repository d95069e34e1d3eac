// The lab board's multimeter and supply, each beside an ordinary channel of the same board.

#include "benchmarks/board_that_is_up.h"
#include "framework/attributes/catalogue/analog_output.h"

#include <benchmark/benchmark.h>

namespace {

constexpr u32 kLabBoard = 0x73A6;

void labFirstReading(benchmark::State& state, const char16_t* channel) {
    tBoardThatIsUp on(false, kLabBoard);
    double volts = 0.0;
    for (auto _ : state) {
        tMeasurementTask task;
        task.addChannel(channel, u"input", on.status);
        task.start(on.status);
        if (task.read(1, 1000, {&volts, 1}, nullptr, on.status) != 1) state.SkipWithError("no reading");
    }
}
BENCHMARK_CAPTURE(labFirstReading, dmm, u"Dev1/dmm")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(labFirstReading, ai0, u"Dev1/ai0")->Unit(benchmark::kMicrosecond);

void labWrite(benchmark::State& state, const char16_t* channel) {
    tBoardThatIsUp on(false, kLabBoard);
    tMeasurementTask task;
    task.addChannel(channel, u"output", on.status);
    task.set(kOutputMinimum, u"output", 0.0, on.status);
    task.set(kOutputMaximum, u"output", 5.0, on.status);
    task.start(on.status);
    const double volts = 2.5;
    for (auto _ : state)
        if (task.write({&volts, 1}, 0, on.status) != 1) state.SkipWithError("not written");
}
BENCHMARK_CAPTURE(labWrite, vpsPos, u"Dev1/vpsPos");
BENCHMARK_CAPTURE(labWrite, ao0, u"Dev1/ao0");

}
