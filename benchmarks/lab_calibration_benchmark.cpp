// The self-calibration of the lab board's generator against one buffered task that reads as many samples of it.

#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/calibration_manager.h"
#include "framework/runtime/driver_broker.h"
#include "framework/tasks/measurement_task.h"
#include "simulation/computer.h"
#include "tests/virtual_clock.h"

#include <benchmark/benchmark.h>

namespace {

struct tBoardWithGenerator {
    tBoardWithGenerator() { tDriverBroker::startDevice(tDriverProxy(board.getGUID()), status); }

    tVirtualClock clock{1};
    tStatus2 status;
    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = 0x73A6});
};

void generatorSelfCalibration(benchmark::State& state) {
    tBoardWithGenerator on;
    const auto manager =
        createInstanceOf<nZVCAL110::iCalibrationManager>("nZVCALPR100::tCalibrationManager", on.status);
    if (!manager) return state.SkipWithError("no manager");
    manager->initialize(tDriverProxy(on.board.getGUID()), on.status);
    for (auto _ : state) {
        manager->selfCalibrate(on.status);
        on.board.clearRecords();
    }
    if (on.status.isFatal()) state.SkipWithError("failed");
}
BENCHMARK(generatorSelfCalibration)->Unit(benchmark::kMillisecond);

// 108 measurements of 10,000 samples and three of 99,421; 54 of the first are of a sine.
void generatorSamplesThroughATask(benchmark::State& state) {
    constexpr u32 block = 10'000, blocks = 138, blocksOfSine = 54;
    tBoardWithGenerator on;
    std::vector<double> volts(block);
    for (auto _ : state) {
        tMeasurementTask generator, input;
        generator.addChannel(u"Dev1/fgen", u"output", on.status);
        generator.set(kGeneratorFrequency, u"output", 1000.0, on.status);
        generator.start(on.status);
        input.addChannel(u"Dev1/_ai20", u"input", on.status);
        input.set(kTimingType, tSampleTimingType::sampleClock, on.status);
        input.set(kSampleClockRate, 1e5, on.status);
        input.set(kSamplesPerChannel, block * blocks, on.status);
        input.start(on.status);
        for (u32 done = 0; done < blocks; ++done) {
            input.read(block, 3000, volts, nullptr, on.status);
            if (done + 1 != blocksOfSine) continue;
            generator.stop(on.status);
            generator.set(kGeneratorFunction, u"output", tFunctionType::square, on.status);
            generator.start(on.status);
        }
        on.board.clearRecords();
    }
    if (on.status.isFatal()) state.SkipWithError("failed");
}
BENCHMARK(generatorSamplesThroughATask)->Unit(benchmark::kMillisecond);

}
