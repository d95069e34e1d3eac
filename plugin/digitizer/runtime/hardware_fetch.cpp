// How the hardware kernel fetches: in chunks, each converted where the device has put it while it is still arriving.

#include "framework/platform/memory_block.h"
#include "framework/platform/timer.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_runtime.h"
#include "plugin/digitizer/runtime/hardware_kernel.h"

#include <algorithm>
#include <utility>

namespace nZVHSDR4QLR100 {
namespace {

namespace nRequest = nDigitizerRequest;

constexpr u64 kTransferTimeout = 10'000; // ms from the start of a chunk's wait

// The part of the state block that is the same in all fetches of a request.
tFetchStateBlock makeState(const tFetchRequest& request, const tGroupedFetchRecord& fetch, tStatus2& status) {
    return {.channel = fetch.word168 ? 0 : request.firstChannel,
            .sampleBytes = fetch.rawDataType.getSampleSize(status),
            .stride = getStride(fetch),
            .addressesChannelZero = fetch.word168,
            .record = request.lastRecord,
            .recordCount = request.recordCount,
            .kind = fetch.relativeToCode,
            .isOffsetNegative = fetch.fetchOffset.negative,
            .offset = fetch.fetchOffset.magnitude,
            .transferMode = fetch.genericTransferModeFlag};
}

// Only the first chunk describes a waveform.
void fillInfos(tFetchRequest& request, const tGroupedUSettings& settings, u64 firstSampleTime, u64 triggerTime) {
    if (std::exchange(request.infosFilled, true)) return;
    const double period = settings.timing.boardClockPeriod, absolute = static_cast<double>(firstSampleTime) * period;
    for (const tFetchEntry& entry : request.entries)
        describeWaveform(*entry.waveformInfo, settings, entry.channel, absolute,
                         absolute - static_cast<double>(triggerTime) * period);
}

tFetchRequest takeRecord(const tFetchRequest& request, u32 index) {
    const std::size_t count = request.entries.size() / request.recordCount;
    const auto entries = std::span(request.entries).subspan(index * count, count);
    return {{entries.begin(), entries.end()},
            request.lastRecord + 1 - request.recordCount + index,
            1,
            request.firstChannel,
            request.channelCount,
            request.infosFilled};
}

}

// The chunks of one request.
class tHardware::tFetch {
  public:
    tFetch(tHardware& owner, tFetchRequest& wanted, const tGroupedUSettings& all, iConverter& receiver,
           tStatus2& status)
        : kernel(owner), request(wanted), settings(all), fetch(all.fetch), converter(receiver),
          state(makeState(wanted, fetch, status)), frameBytes(std::size_t{state.sampleBytes} * state.stride) {
        state.waitDelayNanoseconds = fetch.waitDelayNanoseconds;
    }

    // Gives the number of samples delivered. The next chunk goes on behind them.
    u32 fetchChunk(u32 samples, u32 timeout, tStatus2& status) {
        state.samples = samples;
        state.position = kernel.getFetchPosition(request.firstChannel, request.lastRecord, true, status);
        tMemBlockReferenceBase block;
        const tFinally unlock(status, [&](tStatus2& own) { block.unlockBlock(own); });
        const tFetchDataReply reply = startTransfer(block, timeout, status);
        if (status.isFatal()) return 0;
        state.samples = std::min(samples, u32{reply.state.samples});
        state.acquisitionState = reply.state.acquisitionState;
        state.triggerTime = reply.state.triggerTime;
        state.firstPosition = reply.state.firstPosition;
        state.firstSampleTime = reply.state.firstSampleTime;
        state.word132 = reply.state.word132;

        const auto* const data = reinterpret_cast<const u8*>(reply.address);
        const u32 delivered = request.recordCount > 1 ? deliverRecords(data, reply.progress, status)
                                                      : deliverSamples(data, reply.progress, status);
        kernel.checkSecondary(status);
        kernel.storePosition(request, state.firstPosition + roundDown(delivered));
        state.kind = nRelativeTo::kReadPosition;
        state.isOffsetNegative = 0;
        state.offset = 0;
        return delivered;
    }

  private:
    u32 roundDown(u32 samples) const { return samples - samples % getGranularity(fetch); }

    // Whether the device's samples are what the caller wants, and both ends of the transfer are aligned.
    bool canFetchDirect() const {
        const std::span<u8> target = request.entries[0].target;
        const u32 alignment = getAlignment(fetch);
        if (!fetch.fetchTuningWordA || !state.transferMode || state.samples == 0 || request.entries.size() != 1 ||
            fetch.rawDataType != fetch.readDataType || state.stride != 1 ||
            target.size() < state.samples * frameBytes ||
            reinterpret_cast<std::uintptr_t>(target.data()) % alignment != 0)
            return false;
        if (alignment == 1 || alignment == state.sampleBytes) return true;
        u64 start = state.offset;
        if (const u64 position = state.position; state.kind == nRelativeTo::kReadPosition)
            start = state.isOffsetNegative ? std::max(position, start) - std::min(position, start) : position + start;
        else if (state.kind != nRelativeTo::kStart)
            return false;
        return start * state.sampleBytes % alignment == 0;
    }

    // A direct transfer that cannot be set up, or that the device refuses, is replaced by one through its buffer.
    tFetchDataReply startTransfer(tMemBlockReferenceBase& block, u32 timeout, tStatus2& status) {
        const auto send = [&](tStatus2& own) {
            state.memoryHandle = block.getHandle();
            state.isDirect = state.memoryHandle != 0;
            state.waitMode =
                state.isDirect || request.recordCount > 1 ? nFetchWaitMode::kWholeTransfer : fetch.waitModeCode;
            return kernel.fetchExchange.ask(kernel.primary, nRequest::kFetchData,
                                            tFetchDataRequest{timeout, state, fetch.genericTransferValue}, own);
        };
        if (status.isFatal() || !canFetchDirect()) return send(status);
        tStatus2 locking, direct, dropped;
        block.assignExternalPointer(request.entries[0].target.first(state.samples * frameBytes));
        block.lockBlock(locking);
        if (locking.isFatal()) return send(status);
        status.merge(locking);
        const tFetchDataReply reply = send(direct);
        if (direct.getCode() != kDirectTransferRefused) {
            status.merge(direct);
            return reply;
        }
        block.unlockBlock(dropped);
        return send(status);
    }

    // Reports the progress of the transfer until it is done, has failed or is aborted.
    void followTransfer(tTransferProgress progress, tStatus2& status, auto onProgress) {
        if (state.samples == 0) return;
        tTimer timer;
        timer.setTimeout(kTransferTimeout, tTimerTimeUnit::milliseconds, status);
        timer.start(status);
        while (status.isNotFatal() && !kernel.isAborted()) {
            if (!progress.isDone)
                progress = kernel.waitExchange.ask(kernel.primary, nRequest::kWaitForData,
                                                   fetch.genericTransferValue + progress.samplesAvailable, status);
            if (status.isNotFatal()) onProgress(progress);
            if (progress.isDone) return;
            if (timer.isExpired(status)) raise(status, kTransferStalled);
        }
    }

    u32 deliverSamples(const u8* data, tTransferProgress first, tStatus2& status) {
        fillInfos(request, settings, state.firstSampleTime, state.triggerTime);
        u32 delivered = 0;
        followTransfer(first, status, [&](tTransferProgress progress) {
            const u32 available = std::max(u32{progress.samplesAvailable}, delivered);
            if (!progress.isDone && available - delivered <= fetch.genericTransferValue) return;
            const u32 count = available > state.samples ? state.samples - delivered : roundDown(available - delivered);
            if (state.isDirect)
                request.entries[0].noteWritten(count, count * frameBytes);
            else
                convert(request, data, delivered, count, status);
            delivered += count;
        });
        return delivered;
    }

    // Each record lies in a ring of its own, which may end in the middle of it.
    u32 deliverRecords(const u8* data, tTransferProgress first, tStatus2& status) {
        tBlock in(sizeof state), out(sizeof(u32) + sizeof(tRecordPlace) * request.recordCount);
        writePacked(in, state, status);
        send(kernel.primary, nRequest::kGetRecordBuffer, &in, &out, status);
        const u32 regionBytes = out.readU32(status);
        const auto ringLength = static_cast<u32>(regionBytes / frameBytes);
        if (ringLength == 0) raise(status, kDigitizerFault);
        bool isDone = false;
        followTransfer(first, status, [&](tTransferProgress progress) { isDone = progress.isDone; });

        for (u32 index = 0; index < request.recordCount && status.isNotFatal(); ++index) {
            const auto place = readPacked<tRecordPlace>(out, status);
            tFetchRequest record = takeRecord(request, index);
            fillInfos(record, settings, place.firstSampleTime, place.triggerTime);
            // The device counts the samples written in 32 bits.
            const auto unread = static_cast<i32>(place.samplesWritten - static_cast<u32>(place.readPosition));
            if (!isDone || unread <= 0) continue;
            const u32 count = std::min({u32{state.samples}, static_cast<u32>(unread), ringLength});
            const auto start = static_cast<u32>(place.readPosition % ringLength);
            const u32 beforeEnd = std::min(count, ringLength - start);
            const u8* const ring = data ? data + std::size_t{regionBytes} * index : nullptr;
            convert(record, ring, start, beforeEnd, status);
            convert(record, ring, 0, count - beforeEnd, status);
        }
        request.infosFilled = true;
        return isDone ? state.samples : 0;
    }

    void convert(tFetchRequest& record, const u8* frames, u32 first, u32 count, tStatus2& status) {
        if (!frames) raise(status, kDigitizerFault);
        if (count != 0 && status.isNotFatal())
            converter.convert(record, settings, count, {frames + first * frameBytes, count * frameBytes}, status);
    }

    tHardware& kernel;
    tFetchRequest& request;
    const tGroupedUSettings& settings;
    const tGroupedFetchRecord& fetch;
    iConverter& converter;
    tFetchStateBlock state;
    const std::size_t frameBytes;
};

void tHardware::fetch(tFetchRequest& request, const tGroupedUSettings& settings, u32 timeout, iConverter& converter,
                      tStatus2& status) {
    checkRequest(request, settings, status);
    tFetch chunks(*this, request, settings, converter, status);
    if (status.isFatal()) return;
    getEntry(static_cast<u32>(settings.channels.size() - 1)); // so that rewinding needs no memory
    const u64 startPosition = getFetchPosition(request.firstChannel, request.lastRecord, true, status);
    guarded(status, [&] {
        const u32 budget = getBudget(settings.fetch);
        for (u32 missing = settings.fetch.fetchSampleCountB; status.isNotFatal() && !isAborted();) {
            const u32 delivered = chunks.fetchChunk(std::min(missing, budget), timeout, status);
            missing -= delivered;
            if (delivered < budget || missing == 0) break;
        }
    });
    if (status.isNotFatal()) return;
    storePosition(request, startPosition);
    for (const tFetchEntry& entry : request.entries) entry.waveformInfo->actualSamples = 0;
}

void tHardware::fetchRecords(tFetchRequest& request, const tGroupedUSettings& settings, u32 timeout, u32 parameter,
                             std::span<const std::span<u8>> targets, u32& result, tStatus2& status) {
    checkRequest(request, settings, status);
    tFetchStateBlock state = makeState(request, settings.fetch, status);
    if (status.isFatal()) return;
    if (state.kind != nRelativeTo::kReadPosition) storePosition(request, 0);
    state.samples = settings.fetch.fetchSampleCountB;
    state.recordCount = 1;
    state.position = getFetchPosition(request.firstChannel, request.lastRecord, true, status);

    checkSecondary(status);
    const auto reply = ask<tRecordsFetchReply>(
        primary, nRequest::kFetchRecords,
        tRecordsFetchRequest{timeout, state, parameter, reinterpret_cast<std::uintptr_t>(targets.data())}, status);
    checkSecondary(status);
    if (!request.infosFilled) {
        for (const tFetchEntry& entry : std::span(request.entries).first(request.channelCount))
            entry.waveformInfo->actualSamples = status.isFatal() ? 0 : reply.samplesPerChannel;
        result = reply.result;
        fillInfos(request, settings, reply.state.firstSampleTime, reply.state.triggerTime);
    }
    if (status.isNotFatal() && reply.samplesPerChannel > 0) storePosition(request, reply.state.position);
}

}
