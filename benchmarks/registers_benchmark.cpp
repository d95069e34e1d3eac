// What a field write costs beside the store itself, on registers that are plain memory.

#include "plugin/hardware/registers/tarsk.h"
#include "tests/plugin/hardware/fake_board.h"

#include <benchmark/benchmark.h>

using namespace nZVQLRLP100::nTarsk;

template <class Act> static void onMemory(benchmark::State& state, Act act) {
    tFakeBoard board;
    board.mapsMemory = true;
    tStatus2 status;
    tTarsk chip(tFakeBoard::kNumber, status);
    chip.flush<tAI_Timing_Control>();
    u32 value = 0;
    for (auto _ : state) {
        act(chip, value);
        benchmark::ClobberMemory();
    }
}

static void writeCleanField(benchmark::State& state) {
    onMemory(state, [](tTarsk& chip, u32&) { chip.write<tAI_Timing_Control::tHold>(0); });
}
BENCHMARK(writeCleanField);

static void writeChangedField(benchmark::State& state) {
    onMemory(state, [](tTarsk& chip, u32& value) { chip.write<tAI_Timing_Control::tHold>(++value); });
}
BENCHMARK(writeChangedField);

static void writeForcedField(benchmark::State& state) {
    onMemory(state, [](tTarsk& chip, u32&) { chip.write<tAI_Timing_Control::tHold>(0, true); });
}
BENCHMARK(writeForcedField);

static void storeAlone(benchmark::State& state) {
    u16 memory = 0;
    for (auto _ : state) *static_cast<volatile u16*>(&memory) = 0x4000;
}
BENCHMARK(storeAlone);
