// The exported functions: a long read against a short one, and a flash image against what its bytes cost at the least.

#include "plugin/public/zvqlru_service.h"
#include "simulation/computer.h"

#include <benchmark/benchmark.h>
#include <cstring>

namespace {

// Times the exported functions on a simulated board. EEPROM reads of 1 and 1024 bytes show the
// cost of a call against that of its bytes. A download of 16,777,216 bytes is held against a
// memcpy and a digest of an equal image.
constexpr u32 kImageSize = 16 << 20;

void serviceReadEEPROM(benchmark::State& state) {
    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});
    u8 bytes[1024];
    for (auto _ : state) {
        if (readEEPROM_MultiByte("Dev1", 0, bytes, static_cast<u32>(state.range())) != 0) state.SkipWithError("failed");
        // Empties the board's records each round, so they do not pile up over the run.
        board.clearRecords();
    }
}
BENCHMARK(serviceReadEEPROM)->Arg(1)->Arg(1024);

void serviceDownloadFlash(benchmark::State& state) {
    nSimulation::tComputer computer;
    computer.plug({.productID = 0x70AF});
    const std::vector<u8> image(kImageSize, 7);
    i32 status = 0;
    // One status passes through all downloads and is checked after the loop.
    for (auto _ : state) downloadFlash("Dev1", 1, image.data(), kImageSize, &status);
    if (status != 0) state.SkipWithError("failed");
}
BENCHMARK(serviceDownloadFlash)->Unit(benchmark::kMillisecond);

void serviceCopyAndDigest(benchmark::State& state) {
    const std::vector<u8> image(kImageSize, 7);
    std::vector<u8> copy(kImageSize);
    for (auto _ : state) {
        std::memcpy(copy.data(), image.data(), kImageSize);
        benchmark::DoNotOptimize(nSimulation::digestOf(copy));
    }
}
BENCHMARK(serviceCopyAndDigest)->Unit(benchmark::kMillisecond);

}
