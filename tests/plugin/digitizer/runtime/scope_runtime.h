/*
 * Runs a runtime on a simulated board, so that a test can edit settings, acquire and look at the
 * samples. ship() turns k and u into a change list for a mega primitive, its board and one stream
 * per channel; commit() and start() go through it. fetch() instead hands the current u straight to
 * the mega primitive, so edits to the fetch settings count without a new start, but the runtime
 * must have been shipped before. Shipping, control, reads and fetches report into the one status,
 * which takeCode() reads and clears.
 */
#pragma once
// A runtime with the primitives of a scope, made by class name, on a simulated digitizer. Tests fill K and U by hand;
// at first they hold the scope's usual settings: two channels in the 2 V range, 1 MS/s, 100 + 900 samples, no trigger.

#include "framework/runtime/control_operation.h"
#include "framework/runtime/identifiers.h"
#include "framework/runtime/runtime.h"
#include "framework/streaming/stream.h"
#include "plugin/digitizer/runtime/mega_primitive_interface.h"
#include "simulation/computer.h"
#include "simulation/digitizer/digitizer.h"

#include <cmath>
#include <numbers>
#include <utility>

using namespace nZVHSDR4QLR100;

// The 256 codes of 8 bits span 2.2 V, a tenth more than the 2 V range needs. So 0.55 V gives code
// 64.
constexpr double kVoltsPerCode = 2.2 / 256;

inline nSimulation::tSignal sine(double volts, double hertz) {
    return [=](double time) { return volts * std::sin(2 * std::numbers::pi * hertz * time); };
}

template <class T> std::span<u8> bytesOf(std::vector<T>& values) {
    return {reinterpret_cast<u8*>(values.data()), values.size() * sizeof(T)};
}

// What a fetch has brought, for each waveform.
template <class T> struct tFetched {
    tFetched(std::size_t waveforms, std::size_t length) : samples(waveforms, std::vector<T>(length)), infos(waveforms) {
        // The targets point into the heap buffers of the inner vectors. A move of the whole struct
        // keeps them valid, but those of a copy would still point into the original.
        for (auto& waveform : samples) targets.push_back(bytesOf(waveform));
    }
    void cutToActualSamples() {
        for (std::size_t i = 0; i < samples.size(); ++i) samples[i].resize(infos[i].actualSamples);
    }

    std::vector<std::vector<T>> samples;
    std::vector<tWaveformInfo> infos;
    std::vector<std::span<u8>> targets;
};

struct tScopeRuntime {
    static constexpr u32 kMega = 1, kBoard = 2, kFirstStream = 3;

    tScopeRuntime() {
        k.setResourceIdentifier(tGeneralIdentifier(board.getGUID(), "nZVHSDR4QLR100::tLanvexMacroPrimitive", 0),
                                status);
        k.trigger.triggerTypeCode = nTriggerType::kImmediate;
        setChannelCount(2);
        setDivisor(100);
        setRecord(100, 900);
        u.configurationPrimitiveId = kBoard;
        u.timing.boardClockPeriod = 1e-8;
        u.fetch.relativeToCode = nRelativeTo::kReadPosition;
        u.fetch.fetchStrategy = 1;
        u.fetch.genericJustificationFlag = 1;
        u.fetch.genericTransferValue = 5000;
        u.fetch.genericTransferModeFlag = 1;
        u.fetch.rawResolutionBits = u.fetch.readResolutionBits = 8;
    }

    // Replaces all channel settings, so changes to a single channel must come after this call.
    void setChannelCount(u32 count) {
        k.channels.assign(count, {.inputRangeCode = 8, .channelActive = 1});
        u.channels.assign(count, {.scaleGain = kVoltsPerCode, .readScaleGain = kVoltsPerCode, .channelEnabled = 1});
        u.fetch.interleavedChannelCount = count;
    }
    // Keeps three fields in step with the 100 MHz board clock: a divisor of 100 gives 1e8 / 100 =
    // 1e6 samples per second and a period of 1e-6 s.
    void setDivisor(u32 divisor) {
        k.acquisition.timebaseDivisor = divisor;
        u.timing.sampleRate = 1e8 / divisor;
        u.fetch.samplePeriod = divisor * 1e-8;
    }
    void setRecord(u32 pretrigger, u32 posttrigger) {
        k.acquisition.preTriggerSamples = pretrigger;
        k.acquisition.postTriggerSamples = posttrigger;
        u.fetch.recordLength = pretrigger + posttrigger;
    }
    // Negative levels are stored as their two's complement, so -10 becomes 0xFFFFFFF6. The whole
    // trigger is replaced, not only its levels.
    void setAnalogTrigger(u32 mode, u32 slope, i32 low, i32 high) {
        k.trigger = {static_cast<u32>(low), static_cast<u32>(high), mode, slope, 2};
    }
    // Call this after setChannelCount, which sets the interleaved count back to the number of
    // channels.
    void deinterleave() { u.fetch.fetchStrategy = 0, u.fetch.interleavedChannelCount = 1; }
    void drive(u32 channel, nSimulation::tSignal signal) {
        digitizer.getInputs().drive(nSimulation::kFirstScopeTerminal + channel, std::move(signal));
    }

    // The first call makes the runtime, with the mega supervisor before its board; later ones update the settings.
    void ship() {
        // The K side decides: whatever a test wrote into u.acquisition is lost here.
        u.acquisition = k.acquisition;
        // Must be read before the runtime is created, because it chooses between reserving and
        // updating below.
        const bool isNew = !runtime;
        if (isNew) runtime = tRuntime::create("", status);
        tRuntimeSpecificationChangeList changes;
        const auto add = [&](iPrimitiveSettings& settings, u32 id, std::string_view supervisor, u32 side) {
            tEnvironmentID environment;
            environment.kind = side;
            settings.setRuntimePrimitiveID(id, status);
            isNew ? changes.reserve(settings, supervisor, environment, status)
                  : changes.update(settings, environment, status);
        };
        add(u, kMega, "nZVHSDR4QLR100::tMegaSupervisor", tEnvironmentID::kProcess);
        if (!u.timing.simulated) add(k, kBoard, "nZVQLR100::tHarlo2LanvexMacroSupervisor", tEnvironmentID::kKernel);
        // The first call decides which streams are reserved; later calls only update, with ids
        // counted from kFirstStream, so channel 1 has id 4.
        for (u32 channel = 0; channel < u.channels.size(); ++channel) {
            tStreamSettings stream;
            stream.fields() = {kMega, channel, u};
            add(stream, kFirstStream + channel, "nZVHSDR4QLR100::tStreamSupervisor", tEnvironmentID::kProcess);
        }
        if (!runtime) return;
        runtime->apply(changes, status);
        // Later changes end with apply; their commit is the separate control request that commit()
        // sends.
        if (!isNew) return;
        runtime->reserve(status);
        runtime->commit(status);
    }

    void control(u32 request, tFixedSizeControlParameterBlock* out = nullptr) {
        runtime->control(kMega, request, nullptr, out, status);
    }
    void commit() { ship(), control(tControlOperation::kCommit); }
    void start() { commit(), control(tControlOperation::kStart); }
    void stop() { control(tControlOperation::kStop); }

    // The lookup has a status of its own and the result is dereferenced unchecked, so the channel
    // must have been shipped.
    nZVMSRL100::iInputStream& getStream(u32 channel) {
        tStatus2 found;
        return *castTo<nZVMSRL100::iInputStream>(runtime->getStream(kFirstStream + channel, found));
    }
    template <class T = i8> std::vector<T> read(u32 channel, u32 count, u32 timeout = 10'000) {
        std::vector<T> samples(count);
        samples.resize(getStream(channel).read(count, timeout, bytesOf(samples), nullptr, status));
        return samples;
    }

    // The primitive answers with its own address as 8 bytes, which works because it lives in the
    // process of the test.
    iMegaPrimitive& getPrimitive() {
        tFixedSizeControlParameterBlock address(8);
        tStatus2 found;
        runtime->control(kMega, nMegaRequest::kGetPrimitive, nullptr, &address, found);
        return *reinterpret_cast<iMegaPrimitive*>(address.readU64(found));
    }
    // Fetches with the U settings as they are now.
    template <class T = i8> tFetched<T> fetch(const std::vector<u32>& channels, u32 count, double timeout = 10) {
        u.fetch.fetchSampleCountA = u.fetch.fetchSampleCountB = count;
        // One buffer for each channel, record and component: 2 channels with 3 records of 1
        // component make 6 waveforms.
        tFetched<T> fetched(channels.size() * u.fetch.recordCount * u.fetch.fetchComponentCountB, count);
        getPrimitive().setSettings(u);
        getPrimitive().fetch(channels, timeout, fetched.targets, fetched.infos, status);
        fetched.cutToActualSamples();
        return fetched;
    }

    // The code that the status holds, which is then cleared.
    i32 takeCode() { return std::exchange(status, {}).getCode(); }
    std::size_t countRequests(u32 request) {
        // The thread of an acquisition may be adding requests to the log meanwhile.
        const std::lock_guard guard(board.lock);
        const nSimulation::tRequest wanted{nSimulation::tRequest::tReceiver::digitizer, request};
        return static_cast<std::size_t>(std::ranges::count(board.log.getRequests(), wanted));
    }

    // The order of these members matters: the board comes from the computer and the digitizer from
    // the board, and the runtime is destroyed before the hardware it uses.
    nSimulation::tComputer computer;
    nSimulation::tBoard& board = computer.plug({.productID = nSimulation::kProductWithDigitizer});
    nSimulation::tDigitizer& digitizer = *board.digitizer;
    tGroupedKSettings k;
    tGroupedUSettings u;
    std::unique_ptr<tRuntime> runtime;
    tStatus2 status;
};
