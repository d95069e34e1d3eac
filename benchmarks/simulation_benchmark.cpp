// What the simulated board costs when digital tasks run at the highest rate, and when an output is wired to an input.

#include "benchmarks/board_that_is_up.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "tests/virtual_clock.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <numbers>

namespace {

constexpr u32 kSamples = 10'000;
constexpr double kDigitalRate = 1e7;

// A task on a board with 32 clocked lines. Every other line is high.
struct tWideBoard {
    explicit tWideBoard(const std::u16string& channel) {
        task.addChannel(u"Dev1/" + channel, u"channel", status);
        for (int line = 1; line < 32; line += 2)
            machine.board->terminals.setLevel(toUtf16("port0/line" + std::to_string(line)), true);
    }
    void setClock(double rate) {
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kAcquisitionType, tAcquisitionType::continuous, status);
        task.set(kSampleClockRate, rate, status);
    }
    void drive(const char16_t* terminal, double hertz) {
        machine.board->terminals.drive(terminal, nSimulation::square(hertz, machine.board->getTime() + 0.5 / hertz));
    }
    void setDigitalClock() {
        setClock(kDigitalRate);
        task.set(kSampleClockSource, u"TXF0", status);
        drive(u"TXF0", kDigitalRate);
    }
    void readBlocks(benchmark::State& state, u32 samples, double rate) {
        std::vector<double> values(samples);
        for (auto _ : state) {
            clock.sleep(static_cast<u64>(samples * 1e9 / rate));
            if (task.read(samples, 1, values, nullptr, status) != samples) state.SkipWithError("samples are missing");
        }
        state.SetItemsProcessed(state.iterations() * samples);
    }

    tVirtualClock clock{1};
    tBoardThatIsUp machine{false, 0x70AB};
    tStatus2& status = machine.status;
    tMeasurementTask task;
};

// One of the lines changes at every tenth sample.
void clockedSamplesOf32Lines(benchmark::State& state) {
    tWideBoard on(u"port0");
    on.setDigitalClock();
    on.drive(u"port0/line0", kDigitalRate / 20);
    on.task.start(on.status);
    on.readBlocks(state, kSamples, kDigitalRate);
}
BENCHMARK(clockedSamplesOf32Lines)->Unit(benchmark::kMicrosecond);

void clockedSamplesOfASine(benchmark::State& state) {
    constexpr double rate = 1e6;
    tWideBoard on(u"ai0");
    on.setClock(rate);
    on.machine.board->getAnalog().drive(0, [](double time) { return std::sin(2 * std::numbers::pi * 1e3 * time); });
    on.task.start(on.status);
    on.readBlocks(state, kSamples, rate);
}
BENCHMARK(clockedSamplesOfASine)->Unit(benchmark::kMicrosecond);

// The task reads and watches so many lines, of which the first changes a million times a second.
void changesAmongLines(benchmark::State& state) {
    constexpr double rate = 1e6;
    const std::u16string lines = state.range(0) == 1 ? u"port0/line0" : u"port0";
    tWideBoard on(lines);
    on.task.set(kTimingType, tSampleTimingType::changeDetection, on.status);
    on.task.set(kChangeDetectionRisingLines, tTexts{u"Dev1/" + lines}, on.status);
    on.task.set(kChangeDetectionFallingLines, tTexts{u"Dev1/" + lines}, on.status);
    on.task.set(kInputBufferSize, u64(10 * kSamples), on.status);
    on.task.start(on.status);
    on.drive(u"port0/line0", rate / 2);
    on.readBlocks(state, kSamples, rate);
}
BENCHMARK(changesAmongLines)->Arg(1)->Arg(32)->Unit(benchmark::kMicrosecond);

// A thousand scans each time, into a buffer of so many, while the output plays and an input is wired to it.
void writeToAWiredOutput(benchmark::State& state) {
    const auto bufferSize = static_cast<u64>(state.range(0));
    tWideBoard on(u"ao0");
    on.machine.board->getAnalog().connect(0, 0);
    on.setClock(1e5);
    on.task.set(kOutputBufferSize, bufferSize, on.status);
    on.task.write(std::vector<double>(bufferSize), 0, on.status);
    on.task.start(on.status);
    const std::vector<double> scans(1000);
    for (auto _ : state) {
        on.clock.sleep(10'000'000);
        if (on.task.write(scans, 1, on.status) != scans.size()) state.SkipWithError("not written");
    }
}
BENCHMARK(writeToAWiredOutput)->Arg(10'000)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

// So many milliseconds of output that nobody samples, and one read-back.
void regeneratedOutput(benchmark::State& state) {
    tWideBoard on(u"port0");
    on.task.set(kChannelType, u"channel", tChannelType::digitalOutput, on.status);
    on.setDigitalClock();
    on.task.write(std::vector<double>{0x55, 0xAA}, 0, on.status);
    on.task.start(on.status);
    for (double value = 0.0; auto _ : state) {
        on.clock.sleep(static_cast<u64>(state.range(0)) * 1'000'000);
        on.task.read(1, 100, {&value, 1}, nullptr, on.status);
        if (on.status.isFatal() || (value != 0x55 && value != 0xAA)) state.SkipWithError("the output has failed");
    }
}
// A board's time ends after 213 days.
BENCHMARK(regeneratedOutput)->Arg(1)->Arg(1000)->Iterations(200'000);

}
