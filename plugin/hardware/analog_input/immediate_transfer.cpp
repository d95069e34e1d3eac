#include "plugin/hardware/analog_input/immediate_transfer.h"

#include "framework/attributes/catalogue/common_values.h"
#include "framework/platform/process.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"

#include <algorithm>
#include <thread>

namespace nZVQLP100 {

using namespace nZVQLR100;
using nZVQLRLP100::nTarsk::tAI_Status;

namespace {

constexpr u32 kLooksBetweenQuestions = 256; // a look at the FIFO costs much less

}

void tAIImmediateTransferPrimitive::prepare(tStatus2& status) {
    if (status.isFatal()) return;
    const u64 processID = getCurrentProcessId();
    kernel.emplace(kKernelComponent, getListenerName(getLocation(bus, status), kImmediateTransferListener), status);
    tAITransferCountAnswer count;
    kernel->ask(tAITransferRequest::kCountReadSizes, tAITransferCountQuestion{processID}, count, status);
    if (status.isFatal()) return;

    std::vector<u8> answer(sizeof(tAITransferAnswer) + count.readSizes * sizeof(u32));
    const tAITransferQuestion question{processID, count.readSizes};
    kernel->ask(tAITransferRequest::kGetBehaviour, {reinterpret_cast<const u8*>(&question), sizeof question}, answer,
                status);
    if (status.isFatal()) return;
    std::memcpy(&behaviour, answer.data(), sizeof behaviour);
    readSizes.resize(count.readSizes);
    std::memcpy(readSizes.data(), answer.data() + sizeof behaviour, count.readSizes * sizeof(u32));
    u32 longest = 0;
    for (const u32 samples : readSizes) longest = std::max(longest, samples);
    begun.reserve(std::size_t(longest) * fifo.getBytesPerSample());
    if (behaviour.waitMode <= tAIReadWaitMode::kYield) waitMode = behaviour.waitMode;

    if (waitMode != tAIReadWaitMode::kBlock) return;
    tAITransferEventAnswer nothing;
    kernel->ask(tAITransferRequest::kSetEvent, tAITransferEvent{processID, samplesArrived.getHandle()}, nothing,
                status);
}

void tAIImmediateTransferPrimitive::commit() {
    turn = 0;
    samplesLeft = 0;
    begun.clear();
    scansTaken = 0;
    readsDone = lateReads = 0;
    isFinished = false;
    isAborted = false;
}

void tAIImmediateTransferPrimitive::abort() {
    isAborted = true;
    samplesArrived.signal();
}

u32 tAIImmediateTransferPrimitive::read(std::span<u8> buffer, u32 reads, u32& bytesOfLastRead, u32 duration,
                                        tTimerTimeUnit unit, tStatus2& status) {
    bytesOfLastRead = 0;
    if (status.isNotFatal() && readSizes.empty()) raise(status, kInternal);
    if (status.isNotFatal() && isFinished) raise(status, kReadBeyondEnd, aboutDevice(deviceGUID));
    if (status.isFatal()) return 0;

    const tTimeout timeout(duration, unit, status);
    u8* place = buffer.data();
    u32 complete = 0;
    while (complete < reads && !isFinished && status.isNotFatal()) {
        u8* const begin = place;
        const bool isComplete = _readOnce(place, buffer.data() + buffer.size(), timeout, status);
        bytesOfLastRead = static_cast<u32>(place - begin);
        if (!isComplete) break;
        ++complete;
        if (!behaviour.strobes) lastTime = getClock().getTime();
        ++readsDone;
        isFinished = _isLastRead();
        if (isAborted) break; // however fast the samples come
    }
    return complete;
}

// Only a finite acquisition on the hardware's clock has a last one.
bool tAIImmediateTransferPrimitive::_isLastRead() const {
    const tAITimingConfiguration& clocked = timing.getConfiguration();
    return clocked.timingMode == tAITimingMode::kBySampleClock &&
           clocked.acquisitionSize == tAIAcquisitionSize::kFinite && clocked.field3 == 0 &&
           readsDone == clocked.posttriggerSamples;
}

bool tAIImmediateTransferPrimitive::_readOnce(u8*& place, u8* end, const tTimeout& timeout, tStatus2& status) {
    if (behaviour.strobes && samplesLeft == 0) timing.strobe(status);
    if (status.isFatal()) return false;
    // The first reads may be late: the reader needs time to start.
    const bool mayBeLate = behaviour.checksLateReads && lateReads > behaviour.lateReadLimit;
    if (behaviour.checksLateReads && !mayBeLate) ++lateReads;

    u8* const begin = place;
    u64 stored = 0;
    u32 scans = 0;
    bool isComplete = false, hasMore = false;
    do {
        place = begin; // only the newest scan counts
        isComplete = _readScan(place, end, timeout, status);
        stored += static_cast<u64>(place - begin);
        ++scans;
        if (behaviour.readsNewest && behaviour.checksLateReads && stored > fifo.getSize())
            raise(status, kSamplesSkipped);
        hasMore = status.isNotFatal() && (behaviour.readsNewest || mayBeLate) && !fifo.isEmpty();
    } while (behaviour.readsNewest && isComplete && hasMore && !isAborted);

    if (mayBeLate && status.getCode() == 0 && (behaviour.readsNewest ? scans > 1 : hasMore))
        raise(status, behaviour.lateReadIsWarning ? kLateReadWarning : kLateRead);
    return isComplete;
}

bool tAIImmediateTransferPrimitive::_readScan(u8*& place, u8* end, const tTimeout& timeout, tStatus2& status) {
    if (samplesLeft == 0) {
        turn = (turn + 1) % readSizes.size();
        samplesLeft = readSizes[turn];
    }
    const std::size_t bytes = begun.size() + std::size_t(samplesLeft) * fifo.getBytesPerSample();
    if (bytes > static_cast<std::size_t>(end - place)) {
        raise(status, kOutOfRange);
        return false;
    }
    u8* const begin = place;
    end = place + bytes;
    place = std::ranges::copy(begun, place).out;
    bool hasBlocked = false;
    for (u32 looks = 1;; ++looks) {
        // The question comes first, since a run that is over has left its last samples in the FIFO.
        const bool isOver = looks % kLooksBetweenQuestions == 0 && _isRunOver();
        place = fifo.take(place, end);
        samplesLeft = static_cast<u32>(end - place) / fifo.getBytesPerSample();
        _checkErrors(status);
        if (status.isFatal() || isAborted) break;
        if (place == end) break;
        if (isOver) {
            raise(status, kReadBeyondEnd, aboutDevice(deviceGUID));
            break;
        }
        if (timeout.isExpired(status)) {
            raise(status, kReadTimedOut, aboutDevice(deviceGUID));
            break;
        }
        // Once the first sample is there, the others are close behind.
        if (!hasBlocked && !_wait(timeout, status)) break;
        hasBlocked = waitMode == tAIReadWaitMode::kBlock;
    }
    if (samplesLeft != 0) {
        begun.assign(begin, place);
        return false;
    }
    begun.clear();
    ++scansTaken;
    return true;
}

bool tAIImmediateTransferPrimitive::_wait(const tTimeout& timeout, tStatus2& status) {
    switch (waitMode) {
    case tAIReadWaitMode::kGiveUp: return false;
    case tAIReadWaitMode::kPoll: return true;
    case tAIReadWaitMode::kYield: std::this_thread::yield(); return true;
    case tAIReadWaitMode::kBlock:
        samplesArrived.reset(); // what came before is seen below, what comes later signals again
        if (isAborted || !fifo.isEmpty() || _isRunOver()) return true;
        if (!samplesArrived.wait(timeout.getRemaining(status))) raise(status, kReadTimedOut, aboutDevice(deviceGUID));
        return status.isNotFatal();
    }
    return false;
}

bool tAIImmediateTransferPrimitive::_isRunOver() {
    tAITransferEndAnswer answer;
    tStatus2 refusal;
    kernel->ask(tAITransferRequest::kIsOver, tAITransferCountQuestion{getCurrentProcessId()}, answer, refusal);
    return refusal.isNotFatal() && answer.isOver != 0;
}

void tAIImmediateTransferPrimitive::_checkErrors(tStatus2& status) {
    const u16 bits = fifo.getStatus();
    if (bits & tAI_Status::kOverrun) raise(status, kADCOverrun, aboutDevice(deviceGUID));
    if (bits & tAI_Status::kOverflow) raise(status, kSamplesLost, aboutDevice(deviceGUID));
}

}
