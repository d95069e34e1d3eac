// Digital channels between records and values, in a compile, and on a simulated board.

#include "benchmarks/board_that_is_up.h"
#include "framework/attributes/catalogue/counter_output.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/digital/line_expression.h"
#include "tests/virtual_clock.h"

#include <benchmark/benchmark.h>

namespace {

// Covers digital channels on three levels: scalers between port records and doubles, each beside a
// plain loop; the compile of a port as one channel or as 32; and runs on a simulated board, for
// change detection and the frequency output. The scaler pairs share tSamples, and the runs move a
// virtual clock forward instead of waiting.
constexpr std::size_t kSamples = 10'000;
// All 32 lines in 4 bytes, which matches the full mask and the zero shift of the plain loops, so
// both sides do the same conversion.
constexpr nZVCDX100::tLinePlace kWholePort{.portBytes = 4, .lineCount = 32};

struct tSamples {
    tSamples() {
        // The product wraps modulo 2^32 and so spreads over all the bits of a record. A double
        // holds any 32-bit integer exactly, so values and records agree at the start.
        for (std::size_t i = 0; i < kSamples; ++i) values[i] = records[i] = static_cast<u32>(i) * 0x9E3779B1;
        // The compiler may no longer assume a full mask and a zero shift; otherwise it could drop
        // both operations from the plain loops.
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
    // The place has to be set before createScaler, which builds the scaler from the expression.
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
        // The shift binds tighter than the mask, so the record is shifted first and then masked.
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
        // A new count in each pass, beginning with 2, so that the verification has a change to
        // work on.
        task.set(kSamplesPerChannel, ++samples, status);
        task.verify(status);
    }
    if (status.isFatal()) state.SkipWithError("the task failed");
}
BENCHMARK(digitalCompile)->Arg(1)->Arg(32);

// A thousand changes of a line with that frequency.
void changeDetection(benchmark::State& state) {
    const auto hertz = static_cast<double>(state.range(0));
    tVirtualClock clock(1);
    tBoardThatIsUp machine;
    tStatus2& status = machine.status;
    tMeasurementTask task;
    task.addChannel(u"Dev1/port0", u"port", status);
    task.set(kTimingType, tSampleTimingType::changeDetection, status);
    task.set(kChangeDetectionRisingLines, tTexts{u"Dev1/port0/line0"}, status);
    task.start(status);
    nSimulation::tBoard& board = *machine.board;
    // The signal starts after the task and half a period from now, at 10 Hz 0.05 seconds later.
    board.terminals.drive(u"port0/line0", nSimulation::square(hertz, board.getTime() + 0.5 / hertz));
    double values[1000];
    for (auto _ : state) {
        // Only rising edges are detected, one in each period, so a thousand changes take a
        // thousand periods: 100 seconds of virtual time at 10 Hz, 10 milliseconds at 100 kHz.
        clock.sleep(static_cast<u64>(1000 * 1e9 / hertz));
        // The timeout is 0, so all the changes must have been recorded during the sleep.
        if (task.read(1000, 0, values, nullptr, status) != 1000) state.SkipWithError("changes are missing");
    }
}
BENCHMARK(changeDetection)->ArgName("hertz")->Arg(10)->Arg(100'000)->Unit(benchmark::kMicrosecond);

// One run of 10 MHz that lasts so many microseconds.
void frequencyOutputRun(benchmark::State& state) {
    tVirtualClock clock(1);
    tBoardThatIsUp machine;
    tMeasurementTask task;
    task.addChannel(u"Dev1/freqout", u"output", machine.status);
    task.set(kPulseFrequency, u"output", 10e6, machine.status);
    for (auto _ : state) {
        task.start(machine.status);
        // The clock counts nanoseconds. The two arguments stand for 10 and 10,000,000 periods of
        // the output, which shows whether the cost grows with the length of a run.
        clock.sleep(static_cast<u64>(state.range(0)) * 1000);
        task.stop(machine.status);
    }
    if (machine.status.isFatal()) state.SkipWithError("the task failed");
}
BENCHMARK(frequencyOutputRun)->Arg(1)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

}
