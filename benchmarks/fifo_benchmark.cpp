// Reading a full FIFO whose registers are plain memory, against the accesses alone.

#include "plugin/hardware/analog_input/device_fifo.h"
#include "tests/plugin/hardware/fake_board.h"

#include <benchmark/benchmark.h>

constexpr u32 kSamples = 4095;

static void readFullFIFO(benchmark::State& state) {
    tFakeBoard board;
    board.mapsMemory = true;
    tStatus2 status;
    nZVQLP100::tTarsk chip(tFakeBoard::kNumber, status);
    nZVQLP100::tAIDeviceFIFOPrimitive fifo({.ranges = {}}, chip);
    std::vector<u8> samples(kSamples * 2);
    for (auto _ : state) benchmark::DoNotOptimize(fifo.take(samples.data(), samples.data() + samples.size()));
    state.SetItemsProcessed(static_cast<i64>(state.iterations() * kSamples));
}
BENCHMARK(readFullFIFO);

static void loadRegistersAlone(benchmark::State& state) {
    alignas(4) u8 memory[620]{};
    const auto* status = reinterpret_cast<volatile u16*>(memory + 0x104);
    const auto* data = reinterpret_cast<volatile u32*>(memory + 0x1C);
    std::vector<u16> samples(kSamples);
    for (auto _ : state) {
        for (u16& sample : samples) {
            if (*status & 0x1000) break;
            sample = static_cast<u16>(*data);
        }
        benchmark::DoNotOptimize(samples.data());
    }
    state.SetItemsProcessed(static_cast<i64>(state.iterations() * kSamples));
}
BENCHMARK(loadRegistersAlone);
