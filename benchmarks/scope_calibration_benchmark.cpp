// The lab board's scope: reading a finished record through a task against fetching it from the mega primitive, and the
// frequency of a tone, and all that a trial of the VCXO works out from it, against a loop that sums its samples.

#include "framework/runtime/driver_broker.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/calibration/tone_analysis.h"
#include "plugin/digitizer/experts/expert_interface.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "plugin/digitizer/runtime/mega_primitive_interface.h"
#include "plugin/settings/fields/digitizer/requests.h"
#include "simulation/computer.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <numbers>

namespace {

using namespace nZVHSDR4QLR100;

// Times two ways to get one finished record from a simulated scope, and two tone calculations
// against a bare sum. tFinishedRecord does the whole setup before the timed loop starts. Both
// record benchmarks hand their read to measure as a callable, and measure rewinds the record
// before each call. The tone benchmarks need no board and share the samples of makeTone.
constexpr u32 kRecordLength = 16384;

// A record that has been read once through its task, and the primitive that holds it.
struct tFinishedRecord {
    tFinishedRecord() {
        computer.plug({.productID = 0x73E7});
        task.addChannel(u"Dev1/scopeCh0", u"a", status);
        task.set(kSamplesPerChannel, u64{kRecordLength}, status);
        task.start(status);
        task.read(kRecordLength, 1000, volts, nullptr, status);

        // Without an expert the constructor ends early and primitive stays null, which measure
        // reports as an error.
        auto* const expert = castTo<nZVHSDE4QLR100::iHSDDeviceExpert>(task.queryExpert<iDeviceExpert>(status), status);
        if (!expert) return;
        task.set(kFetchSampleCount, i32{kRecordLength}, status);
        // Eight bytes apply only while asDoubles is built; the task is then left at one byte for
        // the reads that go through it.
        task.set(kFetchDataType, tHsdReadDataType::eightBytes, status);
        expert->buildFetchSettings(asDoubles, status);
        task.set(kFetchDataType, tHsdReadDataType::oneByte, status);
        rewinding = asDoubles;
        // A copy of asDoubles that differs only in where it starts and in asking for 0 samples, so
        // it moves the position and delivers nothing.
        rewinding.fetch.relativeToCode = nRelativeTo::kFirstPretriggerSample;
        rewinding.fetch.fetchSampleCountA = rewinding.fetch.fetchSampleCountB = 0;
        tFixedSizeControlParameterBlock answer(sizeof(u64));
        task.control({expert->getAcquisitionPrimitiveId(status), nMegaRequest::kGetPrimitive}, nullptr, &answer,
                     status);
        // The answer carries the primitive's address as a 64-bit integer. The struct keeps the
        // bare pointer and never deletes it.
        primitive = reinterpret_cast<iMegaPrimitive*>(answer.readU64(status));
    }

    // Fetches channel 0 straight into volts, seen as 16384 * 8 = 131072 bytes, and returns the
    // number of samples the primitive reports.
    u32 fetch(const tGroupedUSettings& wanted) {
        const u32 channel = 0;
        const std::span target(reinterpret_cast<u8*>(volts.data()), kRecordLength * sizeof(double));
        tWaveformInfo info;
        primitive->setSettings(wanted);
        primitive->fetch({&channel, 1}, 1.0, {&target, 1}, {&info, 1}, status);
        return info.actualSamples;
    }

    // A task reads only from the read position, so a fetch of no samples first puts that back to the record's start.
    void measure(benchmark::State& state, auto read) {
        if (!primitive) return state.SkipWithError("no scope");
        for (auto _ : state) {
            // The rewind is inside the timed loop, so both record benchmarks carry the same extra
            // cost.
            fetch(rewinding);
            if (read() != kRecordLength) state.SkipWithError("no record");
        }
    }

    // Members are destroyed in reverse order, so the task goes before the computer whose board it
    // uses.
    tStatus2 status;
    tDigitizerSettings settings;
    nSimulation::tComputer computer;
    tMeasurementTask task;
    iMegaPrimitive* primitive = nullptr;
    tGroupedUSettings asDoubles, rewinding;
    std::vector<double> volts = std::vector<double>(kRecordLength);
};

void labScopeReadThroughTheTask(benchmark::State& state) {
    tFinishedRecord record;
    record.measure(state, [&] { return record.task.read(kRecordLength, 1000, record.volts, nullptr, record.status); });
}
BENCHMARK(labScopeReadThroughTheTask)->Unit(benchmark::kMicrosecond);

void labScopeFetchAsDoubles(benchmark::State& state) {
    tFinishedRecord record;
    record.measure(state, [&] { return record.fetch(record.asDoubles); });
}
BENCHMARK(labScopeFetchAsDoubles)->Unit(benchmark::kMicrosecond);

// A tone of 0.100001 cycles per sample, thus 100,001 cycles in all. The amplitude of 100 fits an
// i8, and the cast cuts off the fraction: sample 1 is 58.78 and becomes 58.
std::vector<i8> makeTone() {
    std::vector<i8> samples(1'000'000);
    for (u32 i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<i8>(100 * std::sin(2 * std::numbers::pi * 0.100001 * i));
    return samples;
}

void toneFrequency(benchmark::State& state) {
    const std::vector<i8> tone = makeTone();
    for (auto _ : state) benchmark::DoNotOptimize(nZVHSDC4QLR100::estimateToneFrequency(std::span(tone), 1e-8, 1e7));
}
BENCHMARK(toneFrequency)->Unit(benchmark::kMicrosecond);

void toneAnalysisOfVcxoTrial(benchmark::State& state) {
    const std::vector<i8> tone = makeTone();
    for (auto _ : state) benchmark::DoNotOptimize(nZVHSDC4QLR100::analyzeTone(std::span(tone), 1e-8, 1e7));
}
BENCHMARK(toneAnalysisOfVcxoTrial)->Unit(benchmark::kMicrosecond);

void toneSumInAPlainLoop(benchmark::State& state) {
    const std::vector<i8> tone = makeTone();
    for (auto _ : state) {
        // The sum stays below 1e8 in magnitude, so a double holds it exactly.
        double sum = 0;
        for (const i8 sample : tone) sum += sample;
        benchmark::DoNotOptimize(sum + 0.0);
    }
}
BENCHMARK(toneSumInAPlainLoop)->Unit(benchmark::kMicrosecond);

}
