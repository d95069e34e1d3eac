// Text compared without regard to case, against comparing its bytes.

#include "framework/values/case_folding.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstring>
#include <string>

// Times compareCaseInsensitive on equal texts and on texts that differ in case, with memcmp on
// equal texts as the lower mark. The text repeats a path of 20 units and is cut to the benchmark's
// argument: 8 leaves "/Dev1/ai", 20 the whole path, and 200 ten of them.
static std::u16string nameOf(const benchmark::State& state) {
    std::u16string name;
    while (name.size() < static_cast<std::size_t>(state.range())) name += u"/Dev1/ai/SampleClock";
    name.resize(static_cast<std::size_t>(state.range()));
    return name;
}

static void compareEqualText(benchmark::State& state) {
    const std::u16string first = nameOf(state), second = first;
    for (auto _ : state) {
        // Keeps the compiler from taking the text as unchanged and moving the comparison out of
        // the loop.
        benchmark::DoNotOptimize(first.data());
        benchmark::DoNotOptimize(compareCaseInsensitive(first, second));
    }
}
BENCHMARK(compareEqualText)->Arg(8)->Arg(20)->Arg(200);

static void memcmpEqualText(benchmark::State& state) {
    const std::u16string first = nameOf(state), second = first;
    for (auto _ : state) {
        benchmark::DoNotOptimize(first.data());
        // memcmp counts bytes, so 20 units are 40 bytes.
        benchmark::DoNotOptimize(std::memcmp(first.data(), second.data(), first.size() * sizeof(char16_t)));
    }
}
BENCHMARK(memcmpEqualText)->Arg(8)->Arg(20)->Arg(200);

static void compareOtherCase(benchmark::State& state) {
    const std::u16string first = nameOf(state);
    std::u16string second = first;
    for (char16_t& unit : second)
        if (unit >= u'a' && unit <= u'z') unit = static_cast<char16_t>(unit - 32);
    for (auto _ : state) {
        benchmark::DoNotOptimize(first.data());
        benchmark::DoNotOptimize(compareCaseInsensitive(first, second));
    }
}
BENCHMARK(compareOtherCase)->Arg(8)->Arg(20)->Arg(200);
