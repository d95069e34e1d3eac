// Digital channels between records and values, against plain loops; and the cost of channels in a compile.

#include "benchmarks/board_that_is_up.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/digital/line_expression.h"

#include <benchmark/benchmark.h>

namespace {

constexpr std::size_t kSamples = 10'000;
constexpr nZVCDX100::tLinePlace kWholePort{.portBytes = 4, .lineCount = 32};

struct tSamples {
    tSamples() {
        for (std::size_t i = 0; i < kSamples; ++i) values[i] = records[i] = static_cast<u32>(i) * 0x9E3779B1;
        benchmark::DoNotOptimize(mask), benchmark::DoNotOptimize(shift);
    }
    u8* getBytes() { return reinterpret_cast<u8*>(records.data()); }

    std::vector<u32> records = std::vector<u32>(kSamples);
    std::vector<double> values = std::vector<double>(kSamples);
    u32 mask = ~0u, shift = 0;
    tStatus2 status;
};

void digitalInputScaler(benchmark::State& state) {
    tSamples samples;
    nZVCDX100::tLineInputExpression expression;
    expression.place = kWholePort;
    const auto scaler = expression.createScaler({expression.primitive, 4}, samples.status);
    for (auto _ : state) {
        scaler->scale({samples.getBytes(), 4 * kSamples}, samples.values);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(digitalInputScaler);

void digitalInputPlainLoop(benchmark::State& state) {
    tSamples samples;
    for (auto _ : state) {
        const u32 mask = samples.mask, shift = samples.shift;
        for (std::size_t i = 0; i < samples.values.size(); ++i) samples.values[i] = samples.records[i] >> shift & mask;
        benchmark::ClobberMemory();
    }
}
BENCHMARK(digitalInputPlainLoop);

void digitalOutputScaler(benchmark::State& state) {
    tSamples samples;
    nZVCDX100::tLineOutputExpression expression;
    expression.place = kWholePort;
    const auto scaler = expression.createScaler({expression.primitive, 4}, samples.status);
    for (auto _ : state) {
        scaler->scale({samples.values.data(), kSamples}, samples.getBytes(), samples.status);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(digitalOutputScaler);

void digitalOutputPlainLoop(benchmark::State& state) {
    tSamples samples;
    for (auto _ : state) {
        const u32 mask = samples.mask, shift = samples.shift;
        for (std::size_t i = 0; i < samples.values.size(); ++i)
            samples.records[i] |= (static_cast<u32>(samples.values[i]) & mask) << shift;
        benchmark::ClobberMemory();
    }
}
BENCHMARK(digitalOutputPlainLoop);

// The 32 lines of a port in that many channels.
void digitalCompile(benchmark::State& state) {
    tBoardThatIsUp machine(false, 0x70AA);
    tStatus2& status = machine.status;
    tMeasurementTask task;
    if (state.range(0) == 1) task.addChannel(u"Dev1/port0", u"port", status);
    for (int line = 0; state.range(0) != 1 && line < 32; ++line) {
        const std::u16string number = toUtf16(std::to_string(line));
        task.addChannel(u"Dev1/port0/line" + number, number, status);
    }
    task.set(kTimingType, tSampleTimingType::sampleClock, status);
    task.set(kSampleClockSource, u"TXF0", status);
    for (u64 samples = 1; auto _ : state) {
        task.set(kSamplesPerChannel, ++samples, status);
        task.verify(status);
    }
    if (status.isFatal()) state.SkipWithError("the task failed");
}
BENCHMARK(digitalCompile)->Arg(1)->Arg(32);

}
