// What the settings of a digitizer cost: the external form of K against its byte items alone, and the assignment of U,
// which every read of a stream makes, against copying its blocks.

#include "framework/broker/byte_stream.h"
#include "plugin/settings/digitizer.h"

#include <benchmark/benchmark.h>
#include <cstring>

using namespace nZVHSDR4QLR100;
using namespace nZVORB100;

static void writeAndReadK(benchmark::State& state) {
    tStatus2 prepared;
    tGroupedKSettings source, target;
    source.setChannelCount(2, prepared);
    for (auto _ : state) {
        i32 status = 0;
        tByteWriter writer;
        source.writeExternal(writer, status);
        tByteReader reader(writer.getBytes());
        target.readExternal(reader, status);
        if (status < 0) state.SkipWithError("the form was refused");
    }
}
BENCHMARK(writeAndReadK);

static void writeAndReadTheBytesOfK(benchmark::State& state) {
    std::array<u8, 968 + 2 * sizeof(tGroupedKChannelRecord)> bytes{};
    for (auto _ : state) {
        i32 status = 0;
        tByteWriter writer;
        for (const u8 byte : bytes) writer.writeU8(byte, status);
        tByteReader reader(writer.getBytes());
        for (u8& byte : bytes) byte = reader.readU8(status);
        benchmark::DoNotOptimize(bytes);
    }
}
BENCHMARK(writeAndReadTheBytesOfK);

static void assignU(benchmark::State& state) {
    tStatus2 prepared;
    tGroupedUSettings source, target;
    source.setIdentityAndChannelCount({}, 2, prepared);
    for (auto _ : state) {
        benchmark::DoNotOptimize(&source);
        target = source;
        benchmark::DoNotOptimize(&target);
    }
}
BENCHMARK(assignU);

static void copyTheBlocksOfU(benchmark::State& state) {
    std::array<u8, 904 + 2 * sizeof(tGroupedUChannelRecord)> source{}, target;
    std::size_t size = source.size();
    for (auto _ : state) {
        benchmark::DoNotOptimize(size);
        std::memcpy(target.data(), source.data(), size);
        benchmark::DoNotOptimize(target);
    }
}
BENCHMARK(copyTheBlocksOfU);
