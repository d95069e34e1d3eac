// Raw samples of eight channels become volts: by the scalers that a task uses, and by a plain loop with the same
// polynomial. The time is that of all channels; items are samples.

#include "framework/expressions/input_scales.h"

#include <benchmark/benchmark.h>

#include <cstring>

namespace {

constexpr std::size_t kChannels = 8;
constexpr double kCoefficients[]{0.0012, 3.0517e-4, -2.5e-14, 1.1e-18};

struct tBlock {
    explicit tBlock(benchmark::State& state)
        : count(static_cast<std::size_t>(state.range(0))), records(2 * kChannels * count), values(count) {
        for (std::size_t i = 0; i < records.size(); ++i) records[i] = static_cast<u8>(i * 7919 >> 3);
    }
    const std::size_t count;
    std::vector<u8> records;
    std::vector<double> values;
};

template <class Scale> void measure(benchmark::State& state, tBlock& block, Scale scale) {
    for (auto _ : state)
        for (std::size_t channel = 0; channel < kChannels; ++channel) {
            scale(channel);
            benchmark::DoNotOptimize(block.values.data());
            benchmark::ClobberMemory();
        }
    state.SetItemsProcessed(static_cast<i64>(state.iterations() * kChannels * block.count));
}

void scaleSamples(benchmark::State& state) {
    tBlock block(state);
    std::vector<std::unique_ptr<tInputScaler>> scalers;
    for (u32 channel = 0; channel < kChannels; ++channel) {
        tInputDataSpecification samples;
        samples.primitive = 1;
        samples.byteOffset = 2 * channel;
        tInputPolynomialScaleExpression polynomial;
        polynomial.setInput(&samples);
        polynomial.setScalingValues({std::begin(kCoefficients), std::end(kCoefficients)});
        tStatus2 status;
        scalers.push_back(polynomial.createScaler({1, 2 * kChannels}, status));
    }
    measure(state, block, [&](std::size_t channel) { scalers[channel]->scale(block.records, block.values); });
}
BENCHMARK(scaleSamples)->Arg(100)->Arg(1000)->Arg(100000);

void scaleSamplesInAPlainLoop(benchmark::State& state) {
    tBlock block(state);
    measure(state, block, [&](std::size_t channel) {
        const auto [c0, c1, c2, c3] = kCoefficients;
        const u8* at = &block.records[2 * channel];
        for (double& value : block.values) {
            i16 sample;
            std::memcpy(&sample, at, sizeof sample);
            const double x = sample;
            value = ((c3 * x + c2) * x + c1) * x + c0;
            at += 2 * kChannels;
        }
    });
}
BENCHMARK(scaleSamplesInAPlainLoop)->Arg(100)->Arg(1000)->Arg(100000);

}
