// The conversions of a digitizer's samples: by the converters, by a plain loop with the stride in a variable, and by
// VOLK where it is installed, which goes through float and adds no offset. Then a stream read against its conversion.

#include "tests/plugin/digitizer/runtime/scope_runtime.h"
#include "tests/virtual_clock.h"

#include <benchmark/benchmark.h>

#ifdef HAS_VOLK
#include <volk/volk.h>
#endif

namespace {

// Times the conversion of raw digitizer samples in up to three ways on the same buffers, and then
// a read of a whole record from a running scope. The conversions and the read pass through
// measure, which makes the buffers, runs the given function in the timed loop and counts samples
// as items. Each variant only supplies that function, so the rates can be set side by side.
constexpr u32 kSamples = 16384;
// Gain and offset: a raw 100 becomes 0.86 + 0.3 = 1.16.
constexpr tScaling kScaling{0.0086, 0.3};

template <class Source, class Target> struct tBuffers {
    // Raw is twice as long because a stride of 2 reads up to index 2 * count - 2, and the
    // conversions of pairs read one further.
    explicit tBuffers(std::size_t count) : raw(2 * count), first(count), second(count) {
        // The product is shifted and then cut to the width of Source: i = 1 gives 989, which as an
        // i8 is -35. The data thus takes both signs.
        for (std::size_t i = 0; i < raw.size(); ++i) raw[i] = static_cast<Source>(i * 7919 >> 3);
    }
    std::vector<Source> raw;
    std::vector<Target> first, second;
};

template <class Source, class Target> void measure(benchmark::State& state, auto convert, u32 count = kSamples) {
    tBuffers<Source, Target> buffers(count);
    for (auto _ : state) {
        convert(buffers);
        // Together with the clobber this forces the results into memory; otherwise the compiler
        // could drop conversions that nobody reads.
        benchmark::DoNotOptimize(buffers);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * count);
}

template <class Source, class Target, u32 stride, u32 count = kSamples> void convertSamples(benchmark::State& state) {
    tStatus2 status;
    measure<Source, Target>(
        state,
        [&](auto& b) {
            // The element sizes serve as the data types, and the braces before the target hold the
            // count, a start of 0 and the stride.
            interleaveNormalLeftJustify(kScaling, {bytesOf(b.raw), tDataType(sizeof(Source))}, {count, 0, stride},
                                        {bytesOf(b.first), tDataType(sizeof(Target))}, status);
        },
        count);
}

template <class Source, class Target, u32 wanted> void convertSamplesInAPlainLoop(benchmark::State& state) {
    std::size_t hidden = wanted;
    // The compiler forgets that the stride is known, so it can't build a loop for that one value.
    benchmark::DoNotOptimize(hidden);
    measure<Source, Target>(state, [stride = hidden](auto& b) {
        const Source* const raw = b.raw.data();
        Target* const target = b.first.data();
        for (std::size_t i = 0; i < kSamples; ++i)
            if constexpr (std::is_floating_point_v<Target>)
                target[i] = raw[i * stride] * kScaling.gain + kScaling.offset;
            else
                target[i] = raw[i * stride];
    });
}

// Registers the converter and the plain loop with the same arguments, so that they stand next to
// each other in the results. Arguments must suit both templates.
#define BENCHMARK_CONVERSION(...)                                                                                      \
    BENCHMARK_TEMPLATE(convertSamples, __VA_ARGS__);                                                                   \
    BENCHMARK_TEMPLATE(convertSamplesInAPlainLoop, __VA_ARGS__)
BENCHMARK_CONVERSION(i8, double, 2);
BENCHMARK_CONVERSION(i8, double, 1);
BENCHMARK_CONVERSION(i16, double, 1);
BENCHMARK_CONVERSION(i8, i8, 2);

void convertSamplePairs(benchmark::State& state) {
    tStatus2 status;
    measure<i16, i16>(state, [&](auto& b) {
        deinterleaveTwoWfmSignExt(kScaling, {bytesOf(b.raw), tDataType(tDataType::kComplexI16)}, kSamples,
                                  {bytesOf(b.first), tDataType(tDataType::kI16)}, bytesOf(b.second), status);
    });
}
BENCHMARK(convertSamplePairs);

void convertSamplePairsInAPlainLoop(benchmark::State& state) {
    std::size_t hidden = 2;
    benchmark::DoNotOptimize(hidden);
    measure<i16, i16>(state, [stride = hidden](auto& b) {
        // Even elements go to first and odd ones to second, so 32,768 raw values become 16,384
        // pairs.
        for (std::size_t i = 0; i < kSamples; ++i) b.first[i] = b.raw[i * stride], b.second[i] = b.raw[i * stride + 1];
    });
}
BENCHMARK(convertSamplePairsInAPlainLoop);

#ifdef HAS_VOLK
template <class Source, class Target, u32 stride> void convertSamplesWithVolk(benchmark::State& state) {
    // Room for the detour through float, allocated once and outside the timed loop.
    std::vector<float> floats(kSamples);
    // VOLK divides by its scalar, so it gets the reciprocal of the gain: 100 / 116.28 is again
    // 0.86.
    const auto scale = static_cast<float>(1 / kScaling.gain);
    measure<Source, Target>(state, [&](auto& b) {
        // An integer target needs no scaling, so these two branches only separate the pairs and
        // never touch floats.
        if constexpr (std::is_same_v<Target, i8>) {
            volk_8ic_deinterleave_real_8i(b.first.data(), reinterpret_cast<lv_8sc_t*>(b.raw.data()), kSamples);
        } else if constexpr (std::is_same_v<Target, i16>) {
            volk_16ic_deinterleave_16i_x2(b.first.data(), b.second.data(), reinterpret_cast<lv_16sc_t*>(b.raw.data()),
                                          kSamples);
        } else {
            // With a stride of 2 the bytes are taken as complex numbers and the real parts kept,
            // the same elements that raw[i * 2] picks.
            if constexpr (stride == 2)
                volk_8ic_s32f_deinterleave_real_32f(floats.data(), reinterpret_cast<lv_8sc_t*>(b.raw.data()), scale,
                                                    kSamples);
            else if constexpr (std::is_same_v<Source, i8>)
                volk_8i_s32f_convert_32f(floats.data(), b.raw.data(), scale, kSamples);
            else
                volk_16i_s32f_convert_32f(floats.data(), b.raw.data(), scale, kSamples);
            volk_32f_convert_64f(b.first.data(), floats.data(), kSamples);
        }
    });
}
BENCHMARK_TEMPLATE(convertSamplesWithVolk, i8, double, 2);
BENCHMARK_TEMPLATE(convertSamplesWithVolk, i8, double, 1);
BENCHMARK_TEMPLATE(convertSamplesWithVolk, i16, double, 1);
BENCHMARK_TEMPLATE(convertSamplesWithVolk, i8, i8, 2);
BENCHMARK_TEMPLATE(convertSamplesWithVolk, i16, i16, 2);
#endif

constexpr u32 kRecord = 1'000'000;

void readAcquiredSamples(benchmark::State& state) {
    tVirtualClock clock;
    tScopeRuntime scope;
    scope.setRecord(0, kRecord);
    scope.u.fetch.relativeToCode = nRelativeTo::kFirstPretriggerSample; // so that the record can be read again
    scope.start();
    // One read before the loop, so that the timed reads find a record that has already been
    // acquired.
    scope.read(0, kRecord);
    nZVMSRL100::iInputStream& stream = scope.getStream(0);
    measure<i8, i8>(
        state,
        [&](auto& b) {
            // Only the target buffer is used here; the raw samples come from the scope and not
            // from the buffers that measure filled.
            if (stream.read(kRecord, 1000, bytesOf(b.first), nullptr, scope.status) != kRecord)
                state.SkipWithError("no samples");
            // The simulated board's log would otherwise grow with each read.
            scope.board.log.clear();
        },
        kRecord);
}
BENCHMARK(readAcquiredSamples);
// Converts as many samples as the read above delivers, so the difference is the cost of the stream
// around the conversion.
BENCHMARK_TEMPLATE(convertSamples, i8, i8, 2, kRecord);

}
