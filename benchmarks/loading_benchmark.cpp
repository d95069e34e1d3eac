// Loading and unloading the plug-in, as a framework does it.

#include "framework/platform/module_loader.h"

#include <benchmark/benchmark.h>

namespace {

void loadAndUnload(benchmark::State& state) {
    tStatus2 status;
    for (auto _ : state) const tModule plugin(PLUGIN_FILE, status);
    if (status.isFatal()) state.SkipWithError("does not load");
}
BENCHMARK(loadAndUnload)->Unit(benchmark::kMicrosecond);

}
