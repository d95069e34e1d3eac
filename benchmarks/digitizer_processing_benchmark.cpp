// Onboard processing: changes of the centre frequency and of the IQ rate, against the first verification.

#include "tests/plugin/digitizer/processing/osp_device.h"
#include "tests/virtual_clock.h"

#include <benchmark/benchmark.h>

namespace {

// Measures how a task with onboard processing reacts to change: its first verification, a new
// centre frequency while it runs, and a new IQ rate followed by another verification. Each
// benchmark opens a task on tOspBench, which holds the virtual clock, the driver folder and the
// simulated board, and ends with finish, which reports a bad status and the file reads per
// iteration.
struct tOspBench {
    void open() {
        task.emplace();
        addOspChannels(*task, status);
        enableDownConversion(*task, status);
    }
    void finish(benchmark::State& state) const {
        if (status.getCode() != 0) state.SkipWithError(toUtf8(describe(status)).c_str());
        // The library divides the total by the iterations. Accesses made before the loop would
        // count as well, so two of the benchmarks clear the list first.
        state.counters["fileReads"] = {static_cast<double>(folder.accesses.size()), benchmark::Counter::kAvgIterations};
    }

    tVirtualClock clock;
    tDriverFolder folder;
    nSimulation::tComputer computer;
    tStatus2 status;
    // Made from computer and status, which must therefore be declared above it.
    nSimulation::tBoard& board = plugOspDevice(computer, status);
    std::optional<tMeasurementTask> task;
};

void processingFirstVerification(benchmark::State& state) {
    tOspBench bench;
    for (auto _ : state) {
        state.PauseTiming();
        bench.open();
        state.ResumeTiming();
        bench.task->verify(bench.status);
    }
    bench.finish(state);
}
// A fixed count, because the untimed opening would otherwise not limit how many passes the library
// chooses.
BENCHMARK(processingFirstVerification)->Iterations(500);

// The board has taken its record by then, so that the time is not that of the simulation.
void processingFrequencyWhileRunning(benchmark::State& state) {
    tOspBench bench;
    bench.open();
    bench.task->start(bench.status);
    bench.clock.sleep(1'000'000);
    // Called for its effect on the simulation; the answer is not needed.
    bench.board.digitizer->isAcquiring();
    bench.folder.accesses.clear();
    double hertz = 1e6;
    for (auto _ : state) {
        bench.task->set(kNcoFrequency, u"0", ++hertz, bench.status);
        // Keeps the log from growing with the number of iterations.
        bench.board.log.clear();
    }
    bench.finish(state);
}
BENCHMARK(processingFrequencyWhileRunning);

void processingVerificationAfterNewRate(benchmark::State& state) {
    tOspBench bench;
    bench.open();
    bench.task->verify(bench.status);
    bench.folder.accesses.clear();
    u32 step = 0;
    for (auto _ : state) {
        // The remainder is taken before the sum, so the rate alternates between 7,000,001 and
        // 7,000,000.
        bench.task->set(kIQRate, 7e6 + ++step % 2, bench.status);
        bench.task->verify(bench.status);
    }
    bench.finish(state);
}
BENCHMARK(processingVerificationAfterNewRate);

}
