// A digitizer's graph: what its attribute set costs to create, and what an update saves when little has changed.

#include "framework/runtime/task.h"
#include "plugin/digitizer/graph/dep_attribute.h"
#include "tests/plugin/digitizer/graph/test_builder.h"

#include <benchmark/benchmark.h>
#include <deque>
#include <malloc.h>

namespace {

// Measures a digitizer's dependency graph: the time and heap that one initialized attribute set
// takes, and the time of an update after some attributes have changed. For the update, chains of
// small builders hang from attributes, and each pass stores values, invalidates what changed and
// updates from the root. Device and graph are set up before the timed loops.
void createAttributeSet(benchmark::State& state) {
    tConfiguredDigitizer device;
    tTask task;
    tStatus2 status;
    const auto create = [&] {
        auto attributes = std::make_unique<tAttributes>();
        device.initialize(*attributes, task, status);
        return attributes;
    };
    const std::size_t before = mallinfo2().uordblks;
    // Kept in a variable so that the set is still alive when the heap is measured again; a
    // temporary would already have been freed.
    const auto measured = create();
    state.counters["heapKB"] = static_cast<double>(mallinfo2().uordblks - before) / 1024;
    for (auto _ : state) benchmark::DoNotOptimize(create());
    if (status.isFatal()) state.SkipWithError("is not initialized");
}
BENCHMARK(createAttributeSet)->Unit(benchmark::kMicrosecond);

// Does as little as a builder can, adding one to its input, so the time of updateGraph is mostly
// that of the graph itself.
class tIncrementBuilder final : public tGavrikSettingsBuilder {
  public:
    tIncrementBuilder(const tBuilderContext& context, iAccessible<u32>& from, tStatus2& status)
        : tGavrikSettingsBuilder(context), in(*this, from), out(*this, result, status) {}

    // Must stay declared before out, whose constructor receives it.
    tDepInode<u32> result;

  private:
    void compute(tStatus2& status) override { out.setValue(in.getValue(status) + 1, status); }

    tReads<u32> in;
    tWrites<u32> out;
};

// 100 chains of 10 builders, each starting at an attribute; the argument is the number of attributes stored.
void updateGraph(benchmark::State& state) {
    tConfiguredDigitizer device;
    tDigitizerCapabilities capabilities;
    tDependency root;
    const tBuilderContext context{device.guid, *device.terminals, capabilities, root};
    tStatus2 status;
    // Deques keep their elements in place while they grow. Later builders refer to earlier results
    // by address, which a growing vector would break.
    std::deque<tDepAttribute<u32>> attributes;
    std::deque<tIncrementBuilder> builders;
    tAttributeMap map;
    for (u32 chain = 0; chain < 100; ++chain) {
        iAccessible<u32>* end = &attributes.emplace_back(tAttributeID<u32>{chain}, 0, status);
        map.insert(chain, *end);
        // Each builder reads the end of the chain, and its own result becomes the new end.
        for (int i = 0; i < 10; ++i) end = &builders.emplace_back(context, *end, status).result;
    }
    // The first update computes all 1000 builders, so that the loop times only what a change
    // causes.
    root.update(status);

    u32 value = 0;
    for (auto _ : state) {
        ++value;
        for (i64 i = 0; i < state.range(0); ++i)
            attributes[i].getAttribute()->setValue(tAttributeState::byUser, value, status);
        // Has to come between the stores and the update: it marks what depends on the changed
        // attributes, and the update then recomputes it.
        map.invalidateChanged(status);
        root.update(status);
    }
    // builders[9] ends the first chain, whose attribute is stored for either argument. Ten
    // builders add one each, so a stored 5 must arrive as 15.
    if (builders[9].result.getValue(status) != value + 10) state.SkipWithError("wrong result");
}
BENCHMARK(updateGraph)->Arg(1)->Arg(100)->Unit(benchmark::kMicrosecond);

}
