// What the scope's verification costs the first time, after one change, and after none.

#include "tests/plugin/digitizer/builders/test_digitizer.h"

#include <benchmark/benchmark.h>

namespace {

tStores triggerAt(double level) {
    return {{kReferenceTriggerType, tTriggerType::analogEdge},
            {kReferenceTriggerAnalogSource, u"scopeCh0"},
            {kReferenceTriggerAnalogLevel, level}};
}

// Without hardware, so that the time is the builders' and not that of claiming routes.
void verifyScopeFirst(benchmark::State& state) {
    const tTestBoard board;
    std::optional<tTestDigitizer> scope;
    for (auto _ : state) {
        state.PauseTiming();
        scope.emplace(board, true).store(triggerAt(1));
        state.ResumeTiming();
        if (scope->verify().isFatal()) state.SkipWithError("is refused");
    }
}
BENCHMARK(verifyScopeFirst)->Unit(benchmark::kMicrosecond)->Iterations(2000);

// The argument tells whether the trigger level changes.
void verifyScopeAgain(benchmark::State& state) {
    const tTestBoard board;
    tTestDigitizer scope(board, true);
    scope.verify(triggerAt(1));
    auto& level = scope.attributes.get(kReferenceTriggerAnalogLevel);
    for (auto _ : state) {
        if (state.range(0)) level.setValue(tAttributeState::byUser, -level.getRequestedValue(), scope.status);
        if (scope.verify().isFatal()) state.SkipWithError("is refused");
    }
}
BENCHMARK(verifyScopeAgain)->Arg(1)->Arg(0)->Unit(benchmark::kMicrosecond);

}
