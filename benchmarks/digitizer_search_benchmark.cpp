// The software triggers over 8-bit samples without an event, against a loop with one comparison a sample; and the
// averaging of an interleaved record, against a loop that takes a remainder and divides for each sample.

#include "plugin/digitizer/runtime/converters.h"
#include "plugin/digitizer/runtime/software_triggers.h"

#include <benchmark/benchmark.h>

namespace {

using namespace nZVHSDR4QLR100;
using tKind = tUserModeSettings::tSoftwareTriggerKind;

constexpr u32 kSamples = 50'176; // a chunk at 100 MS/s

template <class T> std::vector<T> makeNoise() {
    std::vector<T> samples(kSamples);
    for (std::size_t i = 0; i < kSamples; ++i) samples[i] = static_cast<T>((i * 7919 >> 3) % 8);
    return samples;
}

void measure(benchmark::State& state, auto work) {
    for (auto _ : state) {
        benchmark::DoNotOptimize(work());
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * kSamples);
}

// The edge is armed, and the mask begins at the level of the noise, as one for a pulse does.
void searchTrigger(benchmark::State& state, tKind kind) {
    tGroupedUSettings settings;
    settings.timing.softwareTriggerKind = kind;
    settings.triggerLevels.assign(32, 10);
    settings.triggerLowerLimits.assign(32, static_cast<u32>(-10));
    std::fill_n(&settings.triggerLevels[6], 20, 70);
    std::fill_n(&settings.triggerLowerLimits[6], 20, 60);
    tStatus2 status;
    const auto trigger = createSoftTrigger(settings, status);
    const auto samples = makeNoise<i8>();
    measure(state, [&] { return trigger->process(samples.data(), kSamples); });
}
BENCHMARK_CAPTURE(searchTrigger, edge, tKind::edge);
BENCHMARK_CAPTURE(searchTrigger, mask, tKind::mask);

void searchTriggerInAPlainLoop(benchmark::State& state) {
    const auto samples = makeNoise<i8>();
    measure(state, [&] {
        std::size_t i = 0;
        while (i < kSamples && samples[i] <= 10) ++i;
        return i;
    });
}
BENCHMARK(searchTriggerInAPlainLoop);

struct tSums {
    std::vector<i32> sums = makeNoise<i32>();
    std::vector<u32> hits{3, 4, 5, 4};
    std::vector<double> volts = std::vector<double>(kSamples);
    tScaling scaling{0.0086, 0.3};
};

void averageBins(benchmark::State& state) {
    tSums s;
    tStatus2 status;
    measure(state, [&] {
        return divideByArrayCorrectly(
            s.scaling, {{reinterpret_cast<u8*>(s.sums.data()), 4 * kSamples}, tDataType(tDataType::kI32)}, 0, kSamples,
            s.hits, 127, {{reinterpret_cast<u8*>(s.volts.data()), 8 * kSamples}, tDataType(tDataType::kF64)}, status);
    });
}
BENCHMARK(averageBins);

void averageBinsInAPlainLoop(benchmark::State& state) {
    tSums s;
    benchmark::DoNotOptimize(s);
    measure(state, [&] {
        const auto bins = static_cast<u32>(s.hits.size());
        for (u32 i = 0; i < kSamples; ++i)
            s.volts[i] = s.sums[i] * s.scaling.gain / s.hits[i % bins] + s.scaling.offset;
        return s.volts.data();
    });
}
BENCHMARK(averageBinsInAPlainLoop);

}
