// A self-calibration against a task that reads as many samples, and the mean through a polynomial against a plain loop.

#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/calibration_manager.h"
#include "framework/runtime/driver_broker.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/calibration/runtime/raw_samples.h"
#include "simulation/computer.h"
#include "tests/virtual_clock.h"

#include <benchmark/benchmark.h>

namespace {

// Compares a whole self-calibration with a task that reads 2,350,000 samples from the same kind of
// board, and the library's mean through a cubic polynomial with a loop written out by hand.
// tBestBoard gives the first pair a virtual clock and a started board whose analog errors are set
// before the start. The second pair needs no board and works on constant codes.
struct tBestBoard {
    tBestBoard() {
        nSimulation::tAnalogErrors errors;
        errors.outputs.fill({1.01, 0.0});
        board.getAnalog().setErrors(errors);
        tDriverBroker::startDevice(tDriverProxy(board.getGUID()), status);
    }

    tVirtualClock clock{1};
    tStatus2 status;
    nSimulation::tComputer computer;
    // Initialized from computer, so it must stay declared after it.
    nSimulation::tBoard& board = computer.plug({.productID = 0x70AC});
};

void calibrationOfABoard(benchmark::State& state) {
    tBestBoard on;
    const auto client = tDriverBroker::createDriverClient(tDriverProxy(on.board.getGUID()), on.status);
    if (!client) return state.SkipWithError("no client");
    // The manager is a plain pointer obtained through the client, so client stays in scope until
    // the last calibration is done.
    auto* manager = castTo<nZVCAL100::iCalibrationManagerBroker>(client.get())->createCalibrationManager(on.status);
    for (auto _ : state) manager->selfCalibrate(on.status);
    if (on.status.isFatal()) state.SkipWithError("failed");
}
BENCHMARK(calibrationOfABoard)->Unit(benchmark::kMillisecond);

void calibrationSamplesThroughATask(benchmark::State& state) {
    constexpr u32 samples = 2'350'000, block = 10'000;
    tBestBoard on;
    std::vector<double> volts(block);
    for (auto _ : state) {
        tMeasurementTask task;
        task.addChannel(u"Dev1/ai0", u"input", on.status);
        task.set(kTimingType, tSampleTimingType::sampleClock, on.status);
        // About 240,964 samples a second, so the record stands for some 9.75 seconds of the
        // board's time.
        task.set(kSampleClockRate, 20e6 / 83, on.status);
        task.set(kSamplesPerChannel, samples, on.status);
        task.start(on.status);
        // 235 reads of 10,000 samples, each of which fills volts from its beginning.
        for (u32 done = 0; done < samples; done += block) task.read(block, 3000, volts, nullptr, on.status);
    }
    if (on.status.isFatal()) state.SkipWithError("failed");
}
BENCHMARK(calibrationSamplesThroughATask)->Unit(benchmark::kMillisecond);

// With each code at 100,000 the mean is the polynomial at that point: 1 + 200,000 + 30 + 40 =
// 200,071.
const std::vector<i32> codes(20000, 100'000);
// Not const, so that DoNotOptimize in the plain loop can make the compiler load the coefficients
// again.
nZVQLR100::tCubic polynomial{1.0, 2.0, 3e-9, 4e-14};

void calibrationMeanThroughPolynomial(benchmark::State& state) {
    const nZVQLR100::tRawSamples samples{{reinterpret_cast<const u8*>(codes.data()), 4 * codes.size()}, 4};
    for (auto _ : state) benchmark::DoNotOptimize(samples.getMean(polynomial));
}
BENCHMARK(calibrationMeanThroughPolynomial);

void calibrationMeanByPlainLoop(benchmark::State& state) {
    for (auto _ : state) {
        benchmark::DoNotOptimize(polynomial);
        double sum = 0.0;
        // x is a double on purpose: 100,000 squared is 10,000,000,000, which would overflow a
        // 32-bit integer.
        for (const double x : codes)
            sum += polynomial[0] + polynomial[1] * x + polynomial[2] * (x * x) + polynomial[3] * (x * x * x);
        benchmark::DoNotOptimize(sum / static_cast<double>(codes.size()));
    }
}
BENCHMARK(calibrationMeanByPlainLoop);

}
