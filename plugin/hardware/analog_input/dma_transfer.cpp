#include "plugin/hardware/analog_input/dma_transfer.h"

#include "framework/platform/process.h"
#include "framework/runtime/kernel_socket.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"

#include <algorithm>
#include <cstring>
#include <thread>

namespace nZVQLP100 {

using namespace nZVQLR100;

namespace {

tKernelSocket connect(const nZVORB100::tGUID& device, tStatus2& status) {
    return {kKernelComponent, getListenerName(device, kDMATransferListener), status};
}

}

tAIImmediateDMATransferPrimitive::~tAIImmediateDMATransferPrimitive() {
    tStatus2 dropped;
    stop(dropped);
}

void tAIImmediateDMATransferPrimitive::start(tStatus2& status) {
    tKernelSocket kernel = connect(deviceGUID, status);
    kernel.ask(tAIRingRequest::kAttach, tAIRingQuestion{getCurrentProcessId()}, attached, status);
    if (status.isFatal()) return;
    ring = reinterpret_cast<tAIRing*>(attached.address);
    commit();
    if (!ring || ring->records == 0 || ring->wordsPerRecord == 0) {
        raise(status, kOutOfRange);
    } else if (ring->usesEvent) {
        tAIRingAcknowledge nothing;
        kernel.ask(tAIRingRequest::kSetEvent, tAIRingEvent{getCurrentProcessId(), scansArrived.getHandle()}, nothing,
                   status);
    }
    if (status.isFatal()) {
        tStatus2 dropped;
        stop(dropped);
    }
}

void tAIImmediateDMATransferPrimitive::stop(tStatus2& status) {
    if (attached.address)
        always(status, [&](tStatus2& own) {
            tAIRingAcknowledge nothing;
            connect(deviceGUID, own)
                .ask(tAIRingRequest::kDetach, tAIRingReturn{getCurrentProcessId(), attached.address, attached.token},
                     nothing, own);
        });
    attached = {};
    ring = nullptr;
}

void tAIImmediateDMATransferPrimitive::abort() {
    isAborted = true;
    scansArrived.signal();
}

u32 tAIImmediateDMATransferPrimitive::read(std::span<u8> buffer, u32 reads, u32& bytesOfLastRead, u32 duration,
                                           tTimerTimeUnit unit, tStatus2& status) {
    bytesOfLastRead = 0;
    if (status.isNotFatal() && !ring) raise(status, kInternal);
    if (status.isFatal()) return 0;
    const tTimeout timeout(duration, unit, status);
    if (ring->usesEvent) { // a kernel side that delivers only to a waiting reader brings the ring up to date
        scansArrived.reset();
        scansArrived.wait(0);
    }
    u32 complete = 0;
    for (; complete < reads && status.isNotFatal(); ++complete) {
        const std::size_t before = buffer.size();
        if (!_readRecord(buffer, timeout, status)) break;
        bytesOfLastRead = static_cast<u32>(before - buffer.size());
        lastTime = getClock().getTime();
    }
    return complete;
}

bool tAIImmediateDMATransferPrimitive::_readRecord(std::span<u8>& buffer, const tTimeout& timeout, tStatus2& status) {
    const u32 bytes = std::min(bytesPerScan, ring->wordsPerRecord * u32(sizeof(u32)));
    if (bytes > buffer.size()) {
        raise(status, kOutOfRange);
        return false;
    }
    const u32 record = ring->readsNewest ? _findNewest(status) : next;
    _waitFor(record, timeout, status);
    if (status.isFatal() || !_isFull(record)) return false;
    std::memcpy(buffer.data(), _getWords(record), bytes);
    buffer = buffer.subspan(bytes);
    const bool hasSkipped = record != next;
    do {
        _empty(next); // older ones, too
        next = _after(next);
        ++scansTaken;
    } while (next != _after(record));

    // The first reads may be late: the reader needs time to start.
    if (!ring->checksLateReads) return true;
    if (ring->lateReads < ring->lateReadLimit)
        ++ring->lateReads;
    else if (status.getCode() == 0 && (hasSkipped || _isFull(next)))
        raise(status, ring->lateReadIsWarning ? kLateReadWarning : kLateRead);
    return true;
}

u32 tAIImmediateDMATransferPrimitive::_findNewest(tStatus2& status) const {
    u32 newest = next;
    while (_isFull(newest) && _isFull(_after(newest)) && _after(newest) != next) newest = _after(newest);
    // In a full ring the newest record cannot be told from the oldest.
    if (newest != next && _after(newest) == next) raise(status, kSamplesSkipped);
    return newest;
}

void tAIImmediateDMATransferPrimitive::_waitFor(u32 record, const tTimeout& timeout, tStatus2& status) {
    while (status.isNotFatal() && !_isFull(record)) {
        scansArrived.reset(); // what came before is seen below, what comes later signals again
        if (std::atomic_ref(ring->hasFailed).load(std::memory_order_acquire)) {
            if (!_isFull(record)) raise(status, ring->failure); // a last scan may have come just before it
            return;
        }
        if (isAborted) return;
        if (timeout.isExpired(status)) return raise(status, kReadTimedOut, aboutDevice(deviceGUID));
        if (ring->usesEvent) {
            if (!_isFull(record) && !scansArrived.wait(timeout.getRemaining(status)))
                raise(status, kReadTimedOut, aboutDevice(deviceGUID));
        } else if (ring->yields) {
            std::this_thread::yield();
        }
    }
}

// The kernel side writes the last word last.
bool tAIImmediateDMATransferPrimitive::_isFull(u32 record) const {
    u32& last = _getWords(record)[ring->wordsPerRecord - 1];
    return std::atomic_ref(last).load(std::memory_order_acquire) != tAIRing::kEmpty;
}

void tAIImmediateDMATransferPrimitive::_empty(u32 record) {
    u32* const words = _getWords(record);
    std::atomic_ref(words[0]).store(tAIRing::kEmpty, std::memory_order_relaxed);
    std::atomic_ref(words[ring->wordsPerRecord - 1]).store(tAIRing::kEmpty, std::memory_order_release);
}

}
