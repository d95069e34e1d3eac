#include "simulation/digitizer/record_reader.h"

#include "framework/platform/memory_block.h"
#include "framework/status/catalogue/digitizer_runtime.h"
#include "framework/status/catalogue/transfer.h"

#include <algorithm>

namespace nSimulation {

using namespace nZVHSDR4QLR100;

u64 tRecordReader::getRingLength() const {
    constexpr u64 page = 64; // samples
    const tGroupedAcquisitionRecord& counts = acquisition->settings.acquisition;
    return (u64{counts.preTriggerSamples} + counts.postTriggerSamples + page - 1) / page * page;
}

u32 tRecordReader::getRegionBytes(u32 stride) const {
    return static_cast<u32>(getRingLength() * stride * acquisition->getSampleBytes());
}

std::vector<u32> tRecordReader::getFrameChannels(const tState& wanted, tStatus2& status) const {
    const auto& settings = acquisition->settings;
    std::vector<u32> channels = wanted.stride == 1 ? std::vector{u32{wanted.channel}} : acquisition->activeChannels;
    if (channels.empty() || channels.size() != wanted.stride || wanted.channel >= settings.channels.size() ||
        wanted.sampleBytes != acquisition->getSampleBytes() || wanted.kind > nRelativeTo::kNewestSample ||
        wanted.record >= settings.acquisition.recordsToAcquire || wanted.recordCount == 0 ||
        wanted.recordCount > wanted.record + 1)
        raise(status, kOutOfRange);
    return channels;
}

// Nothing while it is not known yet. For a sample that is not kept: kReadBeforeStart, and the first one that is.
std::optional<u64> tRecordReader::findFirstPosition(const tRecord* record, const tState& wanted,
                                                    tStatus2& status) const {
    const bool keepsAll = acquisition->options.keepsAllSamples;
    const bool needsTrigger =
        !keepsAll || wanted.kind == nRelativeTo::kTrigger || wanted.kind == nRelativeTo::kFirstPretriggerSample;
    if (!record || (needsTrigger && !record->triggerCount)) return {};
    const u64 oldest = keepsAll ? 0 : record->first, offset = wanted.offset;
    u64 base = 0;
    switch (wanted.kind) {
    case nRelativeTo::kReadPosition: base = std::max(u64{wanted.position}, oldest); break;
    case nRelativeTo::kTrigger: base = record->trigger; break;
    case nRelativeTo::kFirstPretriggerSample: base = record->first; break;
    case nRelativeTo::kNewestSample: base = record->written - (record->written > 0); break;
    default: break;
    }
    const u64 position = wanted.isOffsetNegative ? base - offset : base + std::min(offset, kNever / 2);
    if (position >= oldest && (!wanted.isOffsetNegative || offset <= base)) return position;
    raise(status, kReadBeforeStart);
    return oldest;
}

// The state of the acquisition and of a record, and how many of the wanted samples are there from that position on.
tRecordReader::tState tRecordReader::describe(tState state, std::optional<u64> position) const {
    const tRecord* const record = acquisition->findRecord(state.record);
    state.acquisitionState = acquisition->isComplete()  ? nAcquisitionState::kDone
                             : acquisition->isRunning() ? nAcquisitionState::kRunning
                                                        : nAcquisitionState::kEndedAbnormally;
    state.recordsAcquired = acquisition->getRecordsDone();
    state.firstPosition = position.value_or(u64{state.position});
    state.samplesWritten = position ? record->written : 0;
    state.firstSampleTime = position ? acquisition->getCount(*record, *position) : 0;
    state.triggerTime = record ? record->triggerCount.value_or(0) : 0;
    state.recordInfo = 0;
    if (record && record->triggerCount) {
        const u64 nextSample = acquisition->getCount(*record, acquisition->getPosition(*record, state.triggerTime));
        state.recordInfo = static_cast<u32>(1 + nextSample - state.triggerTime);
    }
    const u64 available = position && *position < record->written ? record->written - *position : 0;
    state.samples = static_cast<u32>(std::min(u64{state.samples}, available));
    state.position = state.firstPosition + state.samples;
    return state;
}

tRecordReader::tState tRecordReader::query(tState question) const {
    tStatus2 dropped;
    tState reply = describe(question, findFirstPosition(acquisition->findRecord(question.record), question, dropped));
    if (question.kind == nQueryKind::kTimeOffset && reply.recordInfo != 0)
        reply.firstSampleTime = reply.triggerTime + reply.recordInfo - 1;
    return reply;
}

// For the last record of the request.
tRecordReader::tState tRecordReader::waitForSamples(const tState& wanted, const tWait& wait, tStatus2& status) const {
    const bool wasRunning = acquisition->isRunning();
    std::optional<u64> position;
    wait([&] {
        const tRecord* const record = acquisition->findRecord(wanted.record);
        if (!position) position = findFirstPosition(record, wanted, status);
        return status.isFatal() || !acquisition->isRunning() || wanted.samples == 0 ||
               (record && record->isComplete()) || (position && *position + wanted.samples <= record->written);
    });
    const tState reply = describe(wanted, position);
    const tRecord* const record = acquisition->findRecord(wanted.record);
    const bool hasEnded = !acquisition->isRunning() && !(record && record->isComplete());
    if (hasEnded && acquisition->hasLostSamples() && reply.samples < wanted.samples) raise(status, kSamplesLost);
    if (hasEnded && reply.samples == 0 && wanted.samples != 0) raise(status, wasRunning ? kAborted : kReadBeyondEnd);
    return reply;
}

void tRecordReader::fillRings(const tState& wanted, std::span<const u32> channels, tState& reply, tStatus2& status) {
    const u64 length = getRingLength();
    buffer.assign(length * frameBytes * wanted.recordCount, 0);
    for (u32 index = 0; index < wanted.recordCount && status.isNotFatal(); ++index) {
        tState one = wanted;
        one.record = wanted.record + 1 - wanted.recordCount + index;
        const tRecord* const record = acquisition->findRecord(one.record);
        one = describe(one, findFirstPosition(record, one, status));
        places.push_back(
            {static_cast<u32>(one.samplesWritten), 0, one.firstPosition, one.firstSampleTime, one.triggerTime});
        const u64 count = std::min<u64>(one.samples, length), start = one.firstPosition % length;
        if (count == 0) continue;
        reply.samples = std::max(u32{reply.samples}, static_cast<u32>(count));
        const u64 beforeEnd = std::min(count, length - start);
        u8* const ring = &buffer[index * length * frameBytes];
        acquisition->copy(*record, channels, one.firstPosition, beforeEnd, ring + start * frameBytes);
        acquisition->copy(*record, channels, one.firstPosition + beforeEnd, count - beforeEnd, ring);
    }
}

tFetchDataReply tRecordReader::fetch(const tState& wanted, const tWait& wait, const tTransferBehaviour& behaviour,
                                     tStatus2& status) {
    const std::vector<u32> channels = getFrameChannels(wanted, status);
    const std::size_t bytes = channels.size() * wanted.sampleBytes;
    const std::span<u8> direct = wanted.isDirect ? tMemBlockReferenceBase::find(wanted.memoryHandle) : std::span<u8>();
    if (wanted.isDirect && behaviour.refusesDirect) raise(status, kDirectTransferRefused);
    if (wanted.isDirect && (direct.size() < wanted.samples * bytes || wanted.recordCount > 1))
        raise(status, kOutOfRange);
    if (status.isFatal()) return {};
    tState reply = waitForSamples(wanted, wait, status);
    if (status.isFatal()) return {};

    frameBytes = bytes;
    places.clear();
    pending.clear();
    const bool isSlow =
        behaviour.isStalled || (behaviour.samplesPerWait != 0 && wanted.waitMode != nFetchWaitMode::kWholeTransfer);
    const tRecord* const record = acquisition->findRecord(wanted.record);
    const u8* address = nullptr;
    if (wanted.recordCount > 1) {
        fillRings(wanted, channels, reply, status);
        address = buffer.data();
    } else if (reply.samples != 0) {
        address = wanted.isDirect || isSlow ? nullptr : acquisition->view(*record, channels, reply.firstPosition);
        if (!address) {
            if (!wanted.isDirect) buffer.assign(reply.samples * frameBytes, 0);
            if (!wanted.isDirect && isSlow) pending.resize(buffer.size());
            u8* const target = wanted.isDirect ? direct.data() : buffer.data();
            acquisition->copy(*record, channels, reply.firstPosition, reply.samples,
                              pending.empty() ? target : pending.data());
            address = target;
        }
    }
    samples = reply.samples;
    transferred = isSlow ? 0 : samples;
    return {reply, reinterpret_cast<std::uintptr_t>(address), {transferred == samples, transferred}};
}

tTransferProgress tRecordReader::continueTransfer(const tTransferBehaviour& behaviour) {
    const u32 missing = behaviour.isStalled ? 0 : samples - transferred;
    const u32 step = behaviour.samplesPerWait == 0 ? missing : std::min(missing, behaviour.samplesPerWait);
    if (!pending.empty())
        std::copy_n(pending.data() + transferred * frameBytes, step * frameBytes,
                    buffer.data() + transferred * frameBytes);
    transferred += step;
    return {transferred == samples, transferred};
}

// The result is the record's information.
tRecordsFetchReply tRecordReader::fetchRecord(const tState& wanted, const std::span<u8>* targets, const tWait& wait,
                                              tStatus2& status) const {
    const std::vector<u32> channels = getFrameChannels(wanted, status);
    if (!targets) raise(status, kNullPointer);
    if (status.isFatal()) return {};
    const tState reply = waitForSamples(wanted, wait, status);
    for (std::size_t c = 0; c < channels.size() && reply.samples != 0 && status.isNotFatal(); ++c) {
        const std::span<u8> target = targets[wanted.record * channels.size() + c];
        if (target.size() < std::size_t{reply.samples} * wanted.sampleBytes) raise(status, kOutOfRange);
        if (status.isNotFatal())
            acquisition->copy(*acquisition->findRecord(wanted.record), std::span(channels).subspan(c, 1),
                              reply.firstPosition, reply.samples, target.data());
    }
    return {reply, reply.samples, reply.recordInfo};
}

}
