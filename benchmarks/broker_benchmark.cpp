// What it costs to make an object by its name, against making it alone.

#include "framework/broker/instance.h"
#include "framework/status/description.h"

#include <benchmark/benchmark.h>

static void createByName(benchmark::State& state) {
    for (auto _ : state) {
        tStatus2 status;
        benchmark::DoNotOptimize(createInstanceOf<tStatus2Description>("nZVMDBG100::tStatus2Description", status));
    }
}
BENCHMARK(createByName);

static void allocateAlone(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(std::make_unique<tStatus2Description>());
}
BENCHMARK(allocateAlone);
