// Analog-input tasks: how long a user waits for the first sample, and what a compile costs with many channels.

#include "benchmarks/board_that_is_up.h"
#include "framework/attributes/catalogue/analog_input.h"

#include <benchmark/benchmark.h>
namespace {

// Times a task with analog inputs at each stage of its life on the simulated board that tInputs
// inherits: adding channels, compiling, restarting, and reading the first and later scans. Where
// the task is made inside the timed loop, its creation and destruction count too; where it is made
// before the loop, only the repeated step does. Calls report into the one status of the fixture,
// which some benchmarks examine only after their loop.
struct tInputs : tBoardThatIsUp {
    using tBoardThatIsUp::tBoardThatIsUp;

    // The same sixteen inputs again and again.
    void addChannels(tMeasurementTask& task, i64 count) {
        for (i64 i = 0; i < count; ++i) {
            const std::u16string input = toUtf16(std::to_string(i % 16));
            // The physical input repeats but the channel name does not: i = 17 adds Dev1/ai1 under
            // the name "17".
            task.addChannel(u"Dev1/ai" + input, toUtf16(std::to_string(i)), status);
        }
    }
};

void firstSample(benchmark::State& state) {
    tInputs on;
    double volts = 0.0;
    for (auto _ : state) {
        tMeasurementTask task;
        on.addChannels(task, 1);
        task.start(on.status);
        if (task.read(1, 1000, {&volts, 1}, nullptr, on.status) != 1) state.SkipWithError("no sample");
    }
}
BENCHMARK(firstSample)->Unit(benchmark::kMicrosecond);

void firstScanOf16(benchmark::State& state) {
    tInputs on(state.range(0) != 0);
    double volts[16];
    for (auto _ : state) {
        tMeasurementTask task;
        on.addChannels(task, 16);
        task.start(on.status);
        // The result counts samples for each channel, so a full scan gives 1 although sixteen
        // values land in volts.
        if (task.read(1, 1000, volts, nullptr, on.status) != 1) state.SkipWithError("no scan");
    }
}
BENCHMARK(firstScanOf16)->ArgName("accessory")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void nextScanOf16(benchmark::State& state) {
    tInputs on(state.range(0) != 0);
    double volts[16];
    tMeasurementTask task;
    on.addChannels(task, 16);
    task.start(on.status);
    for (auto _ : state)
        if (task.read(1, 1000, volts, nullptr, on.status) != 1) state.SkipWithError("no scan");
}
BENCHMARK(nextScanOf16)->ArgName("accessory")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void stopAndStart(benchmark::State& state) {
    tInputs on;
    tMeasurementTask task;
    on.addChannels(task, 1);
    task.start(on.status);
    for (auto _ : state) {
        task.stop(on.status);
        task.start(on.status);
    }
    if (on.status.isFatal()) state.SkipWithError("does not start");
}
BENCHMARK(stopAndStart)->Unit(benchmark::kMicrosecond);

void compileChannels(benchmark::State& state) {
    tInputs on(state.range(1) != 0);
    tMeasurementTask task;
    on.addChannels(task, state.range(0));
    u32 compiles = 0;
    for (auto _ : state) {
        // The first pass stores -5.0, the second -4.0, and so on, so each verification finds a
        // changed minimum. Channel "0" exists whatever the number of channels.
        task.set(kMinimum, u"0", ++compiles % 2 ? -5.0 : -4.0, on.status); // else there would be little to do
        task.verify(on.status);
    }
    if (on.status.isFatal()) state.SkipWithError("does not compile");
    // Channels are the items, so the rates for 1, 16 and 4095 channels can be compared directly.
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(compileChannels)
    ->ArgNames({"", "accessory"})
    ->ArgsProduct({{1, 16, 4095}, {0, 1}})
    ->Unit(benchmark::kMicrosecond);

void addChannels(benchmark::State& state) {
    tInputs on;
    for (auto _ : state) {
        tMeasurementTask task;
        on.addChannels(task, state.range(0));
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(addChannels)->Arg(16)->Arg(4095)->Unit(benchmark::kMicrosecond);

}
