// Analog-input tasks: how long a user waits for the first sample, and what a compile costs with many channels.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/platform/settings_store.h"
#include "framework/runtime/driver_broker.h"
#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "simulation/computer.h"

#include <benchmark/benchmark.h>
#include <sstream>

namespace {

struct tBoardThatIsUp {
    explicit tBoardThatIsUp(bool hasAccessory = false) {
        std::stringstream file("[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\n"
                               "CalibrationPassword = \"QZ\"\nMakerTag = \"TEST\"\nShortMakerTag = \"TT\"\n");
        const tSettingsStore settings(file, status);
        const nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});
        if (hasAccessory) computer.cable(board, 0x44A); // a connection and a cold-junction sensor
        tDriverBroker::startDevice(tDriverProxy(board.getGUID()), status);
    }

    // The same sixteen inputs again and again.
    void addChannels(tMeasurementTask& task, i64 count) {
        for (i64 i = 0; i < count; ++i) {
            const std::u16string input = toUtf16(std::to_string(i % 16));
            task.addChannel(u"Dev1/ai" + input, toUtf16(std::to_string(i)), status);
        }
    }

    tStatus2 status;
    nSimulation::tComputer computer;
};

void firstSample(benchmark::State& state) {
    tBoardThatIsUp on;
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
    tBoardThatIsUp on(state.range(0) != 0);
    double volts[16];
    for (auto _ : state) {
        tMeasurementTask task;
        on.addChannels(task, 16);
        task.start(on.status);
        if (task.read(1, 1000, volts, nullptr, on.status) != 1) state.SkipWithError("no scan");
    }
}
BENCHMARK(firstScanOf16)->ArgName("accessory")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void nextScanOf16(benchmark::State& state) {
    tBoardThatIsUp on(state.range(0) != 0);
    double volts[16];
    tMeasurementTask task;
    on.addChannels(task, 16);
    task.start(on.status);
    for (auto _ : state)
        if (task.read(1, 1000, volts, nullptr, on.status) != 1) state.SkipWithError("no scan");
}
BENCHMARK(nextScanOf16)->ArgName("accessory")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void stopAndStart(benchmark::State& state) {
    tBoardThatIsUp on;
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
    tBoardThatIsUp on(state.range(1) != 0);
    tMeasurementTask task;
    on.addChannels(task, state.range(0));
    u32 compiles = 0;
    for (auto _ : state) {
        task.set(kMinimum, u"0", ++compiles % 2 ? -5.0 : -4.0, on.status); // else there would be little to do
        task.verify(on.status);
    }
    if (on.status.isFatal()) state.SkipWithError("does not compile");
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(compileChannels)
    ->ArgNames({"", "accessory"})
    ->ArgsProduct({{1, 16, 4095}, {0, 1}})
    ->Unit(benchmark::kMicrosecond);

void addChannels(benchmark::State& state) {
    tBoardThatIsUp on;
    for (auto _ : state) {
        tMeasurementTask task;
        on.addChannels(task, state.range(0));
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(addChannels)->Arg(16)->Arg(4095)->Unit(benchmark::kMicrosecond);

}
