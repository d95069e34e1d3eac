// Analog output: from volts to codes, a verification, and writes through a task, each beside what it cannot beat.

#include "benchmarks/board_that_is_up.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "plugin/analog_output/channel/channel_expert.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <cstring>

namespace {

using namespace nZVQLX100;

// Measures analog output layer by layer: the scaler chain alone, the chain with a copy, writes
// through a task, and a write straight to the stream beneath the task. tOutputs gives the task
// benchmarks a board and a task with channels limited to -10 to 10 V, while tScalers builds the
// same kind of chain with neither board nor task. The plain loop, the copy and the stream write
// are the marks that the fuller paths are held against.
struct tOutputs : tBoardThatIsUp {
    explicit tOutputs(int count) {
        for (int i = 0; i < count; ++i) {
            const std::u16string name = u"ao" + toUtf16(std::to_string(i));
            channels.push_back(castTo<tAOChannelExpert>(task.addChannel(u"Dev1/" + name, name, status)));
            task.set(kOutputMinimum, name, -10.0, status);
            task.set(kOutputMaximum, name, 10.0, status);
        }
    }

    tMeasurementTask task;
    std::vector<tAOChannelExpert*> channels;
};

std::vector<double> makeWaveform(std::size_t count) {
    std::vector<double> values(count);
    // The peak of 9.9 stays inside the limits of 10, so the limit check passes for each value and
    // the whole conversion is timed. A period is about 628 values.
    for (std::size_t i = 0; i < count; ++i) values[i] = 9.9 * std::sin(0.01 * double(i));
    return values;
}

// The chain of a channel, for each of so many in a scan.
struct tScalers {
    explicit tScalers(u32 channels) {
        tOutputLimitVerifyingExpression limits;
        tOutputLinearScaleExpression calibration, nominal;
        tOutputDataSpecification samples;
        limits.setScaledLimits({-10.0, 10.0});
        // The chain is linked from front to back: limits, then calibration, then nominal, then the
        // sample's place in the scan. The expressions are locals that end with the constructor;
        // what stays is the list of scalers made from them.
        limits.setOutput(&calibration);
        calibration.setScalingValues(3276.1, 1.5);
        calibration.setOutput(&nominal);
        nominal.setOutput(&samples);
        // A sample takes 2 bytes, so four channels lie at offsets 0, 2, 4 and 6 of an 8-byte scan.
        // The chain holds samples by address, so moving its offset is enough to make the next
        // channel's scaler from the same expressions.
        for (; samples.byteOffset < 2 * channels; samples.byteOffset += 2)
            list.push_back(limits.createScaler({samples.primitive, 2 * channels}, status));
    }
    void scale(const std::vector<double>& values, std::vector<i16>& codes) {
        // Values are interleaved: with 4000 values and four scalers, each takes 1000 at a stride
        // of 4, and scaler 1 begins at values[1] and goes on with values[5]. They all get the same
        // start of codes, because the byte offset is already in the scaler.
        for (std::size_t i = 0; i < list.size(); ++i)
            list[i]->scale({&values[i], values.size() / list.size(), list.size()}, reinterpret_cast<u8*>(codes.data()),
                           status);
    }

    tStatus2 status;
    std::vector<std::unique_ptr<tOutputScaler>> list;
};

void outputScalers(benchmark::State& state) {
    tScalers scalers(4);
    const auto values = makeWaveform(4000);
    std::vector<i16> codes(values.size());
    for (auto _ : state) {
        scalers.scale(values, codes);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(outputScalers);

void outputPlainLoop(benchmark::State& state) {
    const auto values = makeWaveform(4000);
    std::vector<i16> codes(values.size());
    double gain = 3276.1, offset = 1.5, limit = 10.0;
    for (auto _ : state) {
        // The addresses escape here, so the compiler must load the three numbers again in each
        // pass and can't build them into the loop as constants.
        for (double* number : {&gain, &offset, &limit}) benchmark::DoNotOptimize(number);
        for (std::size_t i = 0; i < values.size(); ++i) {
            // Written as a negation so that NaN, for which both comparisons are false, is refused
            // as well.
            if (!(values[i] >= -limit && values[i] <= limit)) return state.SkipWithError("outside the limits");
            const double code = values[i] * gain + offset;
            // The cast truncates toward zero, so half a unit with the sign of the code is added
            // first. 1.25 V gives 4096.625, then 4097.125, and is stored as 4097; -1.25 V gives
            // -4093.625 and is stored as -4094. Even 10 V reaches only 32763, which fits in 16
            // bits.
            codes[i] = static_cast<i16>(code + std::copysign(0.5, code));
        }
        benchmark::DoNotOptimize(codes.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(outputPlainLoop);

void outputVerifyChannel(benchmark::State& state) {
    tOutputs on(1);
    auto& maximum = *castTo<tAttribute<double>>(on.task.getAttribute(kOutputMaximum, u"ao0", on.status));
    double limit = 4.0;
    for (auto _ : state) {
        // The limit alternates between 5 and 4, so with the argument 1 each verification follows a
        // real change; with 0 nothing has changed since the last one.
        if (state.range(0)) maximum._storeValue(tAttributeState::byUser, limit = 9.0 - limit, on.status);
        on.channels[0]->_verifyAttributes(on.status);
    }
    if (on.status.isFatal()) state.SkipWithError("does not verify");
}
BENCHMARK(outputVerifyChannel)->ArgName("changed")->Arg(0)->Arg(1);

// A stop in between empties the buffer, and is not timed.
void outputBufferedWrite(benchmark::State& state) {
    tOutputs on(2);
    on.task.set(kTimingType, tSampleTimingType::sampleClock, on.status);
    on.task.set(kOutputBufferSize, u64(10'000), on.status);
    const auto values = makeWaveform(20'000);
    for (auto _ : state) {
        // The 20,000 values belong to two channels, so a complete write reports 10,000 samples for
        // each, which is exactly the size of the buffer.
        if (on.task.write(values, 0, on.status) != 10'000) state.SkipWithError("not written");
        state.PauseTiming();
        on.task.start(on.status);
        on.task.stop(on.status);
        state.ResumeTiming();
    }
}
BENCHMARK(outputBufferedWrite)->Unit(benchmark::kMicrosecond);

void outputScalersAndCopy(benchmark::State& state) {
    // Two channels and 20,000 values, as in outputBufferedWrite, so the difference between the two
    // times is what the task adds to converting and copying.
    tScalers scalers(2);
    const auto values = makeWaveform(20'000);
    std::vector<i16> codes(values.size()), buffer(values.size());
    for (auto _ : state) {
        scalers.scale(values, codes);
        benchmark::DoNotOptimize(std::memcpy(buffer.data(), codes.data(), codes.size() * sizeof(i16)));
    }
}
BENCHMARK(outputScalersAndCopy)->Unit(benchmark::kMicrosecond);

void outputOnDemandWrite(benchmark::State& state) {
    tOutputs on(1);
    const double volts = 1.25;
    for (auto _ : state) on.task.write({&volts, 1}, 0, on.status);
    if (on.status.isFatal()) state.SkipWithError("not written");
}
BENCHMARK(outputOnDemandWrite);

void outputSupervisorWrite(benchmark::State& state) {
    tOutputs on(1);
    on.task.verify(on.status);
    const auto runtime = tRuntime::create({}, on.status);
    // The order matters: the verified task is applied to a runtime that this function owns, then
    // lets go of it, and the stream is fetched after the reservation. The loop then writes without
    // the task.
    on.task.apply(*runtime, on.status);
    on.task.leaveRuntime();
    runtime->reserve(on.status);
    auto* stream =
        castTo<nZVMSRL100::iOutputStream>(runtime->getStream(on.channels[0]->getTerminal().primitiveID, on.status));
    if (!stream) return state.SkipWithError("no stream");
    // One sample already in its 2-byte form, so no scaling is part of this time.
    const u8 code[]{0, 16};
    for (auto _ : state) stream->write(1, 0, code, on.status);
}
BENCHMARK(outputSupervisorWrite);

// Beside firstSample.
void outputFirstValue(benchmark::State& state) {
    tBoardThatIsUp on;
    const double volts = 1.25;
    for (auto _ : state) {
        // Made anew in each pass, as in firstSample, so adding the channel, compiling and tearing
        // down are all in the time.
        tMeasurementTask task;
        task.addChannel(u"Dev1/ao0", u"out", on.status);
        task.set(kOutputMaximum, u"out", 10.0, on.status);
        if (task.write({&volts, 1}, 0, on.status) != 1) state.SkipWithError("not written");
    }
}
BENCHMARK(outputFirstValue)->Unit(benchmark::kMicrosecond);

}
