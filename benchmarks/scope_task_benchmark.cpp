// Tasks of a digitizer: how long a user waits for the first sample, what a compile costs, and reading volts against
// fetching the raw samples and scaling them in a plain loop.

#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"
#include "tests/plugin/digitizer/experts/test_devices.h"

#include <benchmark/benchmark.h>

namespace {

// Times the way to a first sample, a first verify, a verify after a changed limit, and two ways to
// get a two-channel record in volts. The struct plugs in the test device and gives a task its two
// channels; its status is shared by all calls of a benchmark. Each benchmark declares it ahead of
// its tasks, so that these are destroyed while the simulated computer still exists. The two record
// benchmarks begin with startRecord, which leaves a finished record behind.
struct tScope {
    tScope() { plugTestDevice(computer, {}, status); }
    void addChannels(tMeasurementTask& task) {
        task.addChannel(u"Dev1/scopeCh0", u"a", status);
        task.addChannel(u"Dev1/scopeCh1", u"b", status);
    }

    tStatus2 status;
    tDigitizerSettings settings;
    nSimulation::tComputer computer;
};

// The stop is left out, for which the simulated board takes a millisecond.
void scopeFirstSample(benchmark::State& state) {
    tScope scope;
    // Room for one sample of each of the two channels; read counts samples per channel and so
    // returns 1, not 2.
    double volts[2];
    for (auto _ : state) {
        tMeasurementTask task;
        scope.addChannels(task);
        task.start(scope.status);
        if (task.read(1, 1000, volts, nullptr, scope.status) != 1) state.SkipWithError("no sample");
        state.PauseTiming();
        task.stop(scope.status);
        // The task is destroyed at the end of the loop body, after timing has resumed, so its
        // destructor is counted.
        state.ResumeTiming();
    }
}
// The count is fixed because the library would choose it by timed work alone; 300 stops of a
// millisecond add about 0.3 s that it does not see.
BENCHMARK(scopeFirstSample)->Unit(benchmark::kMicrosecond)->Iterations(300);

void scopeFirstCompile(benchmark::State& state) {
    tScope scope;
    std::optional<tMeasurementTask> task;
    for (auto _ : state) {
        state.PauseTiming();
        // emplace destroys the task of the round before and makes a new one, both untimed, so
        // verify always meets a task that was never compiled.
        scope.addChannels(task.emplace());
        state.ResumeTiming();
        task->verify(scope.status);
    }
    // Checked once after the loop, which keeps the check out of the measured time.
    if (scope.status.isFatal()) state.SkipWithError("no compile");
}
BENCHMARK(scopeFirstCompile)->Unit(benchmark::kMicrosecond)->Iterations(1000);

void scopeCompileAfterAChange(benchmark::State& state) {
    tScope scope;
    tMeasurementTask task;
    scope.addChannels(task);
    double limit = 1.0;
    for (auto _ : state) {
        // The limit alternates between 2.0 and 1.0 (3 - 1, then 3 - 2), because setting the same
        // value again would change nothing.
        task.set(kMaximum, u"a", limit = 3.0 - limit, scope.status);
        task.verify(scope.status);
    }
    if (scope.status.isFatal()) state.SkipWithError("no compile");
}
BENCHMARK(scopeCompileAfterAChange)->Unit(benchmark::kMicrosecond);

constexpr u32 kSamples = 1'000'000;

// Each read begins at the first sample of one complete record.
void startRecord(tScope& scope, tMeasurementTask& task, std::span<double> volts) {
    scope.addChannels(task);
    task.set(kSamplesPerChannel, u64{kSamples}, scope.status);
    task.set(kFetchRelativeTo, tReadRelativeTo::firstPretriggerSample, scope.status);
    task.start(scope.status);
    // This first read has a minute to wait for the record, so the timed reads after it need not
    // wait for the acquisition.
    task.read(kSamples, 60'000, volts, nullptr, scope.status);
}

void scopeReadVolts(benchmark::State& state) {
    tScope scope;
    tMeasurementTask task;
    std::vector<double> volts(2 * kSamples);
    startRecord(scope, task, volts);
    for (auto _ : state)
        if (task.read(kSamples, 1000, volts, nullptr, scope.status) != kSamples) state.SkipWithError("no record");
}
BENCHMARK(scopeReadVolts)->Unit(benchmark::kMicrosecond);

void scopeFetchAndScaleInAPlainLoop(benchmark::State& state) {
    tScope scope;
    tMeasurementTask task;
    std::vector<double> volts(2 * kSamples);
    startRecord(scope, task, volts);
    nZVMEL200::tItemList<nZVMSEL200::tTerminal> terminals;
    task.queryExpert<iTerminalProviderExpert>(scope.status)->addTerminals(terminals, scope.status);
    // One byte for each raw sample, in a separate buffer for each channel.
    std::vector<u8> raw[]{std::vector<u8>(kSamples), std::vector<u8>(kSamples)};
    double gain = 0.04, offset = 0.01;
    // Makes the compiler treat both factors as unknown, so it cannot build the constants into the
    // loop.
    benchmark::DoNotOptimize(gain), benchmark::DoNotOptimize(offset);
    for (auto _ : state) {
        for (std::size_t channel = 0; channel < 2; ++channel)
            if (task.getInputStream(terminals.list[channel], scope.status)
                    ->read(kSamples, 1000, raw[channel], nullptr, scope.status) != kSamples)
                state.SkipWithError("no record");
        for (std::size_t i = 0; i < kSamples; ++i) {
            // The bytes are signed codes: 0xFF is -1 and gives -1 * 0.04 + 0.01 = -0.03. The
            // channels alternate in volts: a0, b0, a1, b1.
            volts[2 * i] = static_cast<i8>(raw[0][i]) * gain + offset;
            volts[2 * i + 1] = static_cast<i8>(raw[1][i]) * gain + offset;
        }
        benchmark::ClobberMemory();
    }
}
BENCHMARK(scopeFetchAndScaleInAPlainLoop)->Unit(benchmark::kMicrosecond);

}
