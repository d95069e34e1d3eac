// Samples a second from the board's side of a buffer to the reader's own memory, held against copying the same bytes.

#include "framework/streaming/scan_buffer.h"

#include <benchmark/benchmark.h>
#include <cstring>
#include <vector>

namespace {

constexpr u32 kScans = 10'000, kBytesPerScan = 16; // eight channels

void countSamples(benchmark::State& state) { state.SetItemsProcessed(state.iterations() * kScans * kBytesPerScan / 2); }

// The board writes straight into the buffer, so all that is left to do is reading.
void bufferedSamples(benchmark::State& state) {
    tScanBuffer buffer(kScans * 2, kBytesPerScan);
    std::vector<u8> target(kScans * kBytesPerScan);
    for (auto _ : state) {
        buffer.write(kScans, [](std::span<u8> place) { benchmark::DoNotOptimize(place.data()); });
        u8* place = target.data();
        buffer.read(kScans, [&](std::span<const u8> scans) {
            std::memcpy(place, scans.data(), scans.size());
            place += scans.size();
        });
        benchmark::ClobberMemory();
    }
    countSamples(state);
}
BENCHMARK(bufferedSamples);

void copiedSamples(benchmark::State& state) {
    std::vector<u8> source(kScans * 2 * kBytesPerScan), target(kScans * kBytesPerScan);
    std::size_t half = 0;
    for (auto _ : state) {
        std::memcpy(target.data(), &source[half], target.size());
        half ^= target.size();
        benchmark::ClobberMemory();
    }
    countSamples(state);
}
BENCHMARK(copiedSamples);

}
