#include "framework/streaming/buffer_stream.h"

#include "framework/attributes/catalogue/transfer.h"
#include "framework/platform/timeout.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"

#include <cstring>
#include <thread>
#include <tuple>

namespace nZVLMSRL100 {
namespace {

// The wait takes no longer than the limit, in nanoseconds. A long sleep is taken in parts, so that an abort ends it.
void waitForData(const tStreamWait& how, u64 limit, const std::atomic<bool>& isAborted) {
    constexpr u64 pollInterval = 1'000, millisecond = 1'000'000, longestPart = 100 * millisecond; // nanoseconds
    iClock& clock = getClock();
    if (how.behavior == nZVLMSL100::tBehavior::kSleep && how.sleepTime > 0 && clock.maySleep()) {
        for (u64 left = std::min(how.sleepTime * millisecond, limit); left > 0 && !isAborted;) {
            const u64 part = std::min(left, longestPart);
            clock.sleep(part);
            left -= part;
        }
        return;
    }
    if (how.behavior != nZVLMSL100::tBehavior::kPoll) std::this_thread::yield();
    clock.spin(pollInterval);
}

}

void tBufferStream::reserve(nZVORB100::tObject& owner, u32 kernelPrimitive, std::shared_ptr<tScanBuffer> made,
                            tStatus2& status) {
    auto* const found = castTo<nZVMRL110::tRuntime>(&owner, status);
    if (!found) return;
    runtime = found;
    kernelPrimitiveID = kernelPrimitive;
    buffer.emplace(kernelPrimitiveID, std::move(made));
}

tScanBuffer* tBufferStream::getBuffer(tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    if (buffer) return &**buffer;
    raise(status, kInternal);
    return nullptr;
}

void tBufferStream::catchUp(tStatus2& status) const {
    if (status.isNotFatal()) runtime->control(kernelPrimitiveID, kCatchUp, nullptr, nullptr, status);
}

u32 tBufferStream::getUnread(tStatus2& status) const {
    const tScanBuffer* const scans = getBuffer(status);
    catchUp(status);
    return status.isFatal() ? 0 : static_cast<u32>(scans->getUnread());
}

u32 tBufferStream::transfer(u32 scans, u32 timeout, const tStreamWait& wait, const tStep& step,
                            tStatus2& status) const {
    const tTimeout limit(timeout, tTimerTimeUnit::milliseconds, status);
    u64 done = 0;
    for (;;) {
        catchUp(status);
        if (status.isFatal()) break;
        done += step(scans - done, status);
        if (done == scans || status.isFatal() || isAborted) break;
        if (limit.isExpired(status)) {
            raise(status, kReadTimedOut);
            break;
        }
        waitForData(wait, limit.getRemaining(status), isAborted);
    }
    return static_cast<u32>(done);
}

std::shared_ptr<tScanBuffer> tBufferInputStreamUserModeSupervisor::_makeBuffer(tStatus2& status) const {
    const u64 scans = std::max<u64>(settings.bufferScans, settings.pretriggerScans);
    if (scans == 0 || scans > 0xFFFFFFFF || settings.bytesPerScan == 0) {
        raise(status, kOutOfRange);
        return nullptr;
    }
    using enum tScanBuffer::tWhenFull;
    return std::make_shared<tScanBuffer>(static_cast<u32>(scans), settings.bytesPerScan,
                                         settings.mayOverwrite ? overwrite : wait);
}

void tBufferInputStreamUserModeSupervisor::setSettings(const iPrimitiveSettings& wanted, tStatus2& status) {
    const auto before = settings;
    tBufferStreamSupervisor::setSettings(wanted, status);
    const auto getShape = [](const auto& of) {
        return std::tuple(of.bufferScans, of.bytesPerScan, of.pretriggerScans, of.mayOverwrite);
    };
    if (!stream.isReserved() || getShape(settings) == getShape(before)) return;
    if (isRunning) raise(status, kWrongState);
    guarded(status, [&] {
        if (auto other = _makeBuffer(status)) stream.replace(std::move(other));
    });
    if (status.isFatal()) settings = before;
}

void tBufferInputStreamUserModeSupervisor::_start(tScanBuffer& buffer) {
    isRunning = true;
    position = 0;
    buffer.clear();
    if (settings.awaitsTrigger) buffer.awaitTrigger(settings.pretriggerScans);
}

u32 tBufferInputStreamUserModeSupervisor::read(u32 reads, u32 timeout, std::span<u8> target,
                                               nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) {
    tScanBuffer* const buffer = stream.getBuffer(status);
    if (buffer && u64(reads) * buffer->getBytesPerScan() > target.size()) raise(status, kOutOfRange);
    if (status.isFatal()) return 0;
    u8* place = target.data();
    const u32 done = stream.transfer(
        reads, timeout, settings.wait, [&](u64 scans, tStatus2& own) { return take(*buffer, scans, place, own); },
        status);
    if (callbacks && done > 0) {
        const u64 first = position - done;
        tStatus2 own; // they hear of what was read before an error, too
        callbacks->setTimestamp(buffer->getStartTime() + settings.scanInterval * first, own);
        callbacks->setSampleInterval(settings.scanInterval, own);
        status.merge(own);
    }
    return done;
}

u64 tBufferInputStreamUserModeSupervisor::take(tScanBuffer& buffer, u64 scans, u8*& place, tStatus2& status) {
    const tScanBuffer::tEnd end = buffer.getEnd(); // before the last scans are taken, which come before it
    const u64 taken = buffer.read(scans, [&](std::span<const u8> found) {
        // The buffer's own position moves on when scans are overwritten, but not during a read.
        position = buffer.getPosition() + found.size() / buffer.getBytesPerScan();
        std::memcpy(place, found.data(), found.size());
        place += found.size();
    });
    if (buffer.takeLoss() || (taken < scans && end.failure == kSamplesLost))
        raise(status, kSamplesLost, about(kInputBufferSize).value(settings.bufferScans));
    else if (taken < scans && end.isFinished)
        raise(status, end.failure == 0 ? kReadBeyondEnd : end.failure);
    return taken;
}

std::shared_ptr<tScanBuffer> tBufferOutputStreamUserModeSupervisor::_makeBuffer(tStatus2& status) const {
    if (settings.bufferScans == 0 || settings.bytesPerScan == 0) {
        raise(status, kOutOfRange);
        return nullptr;
    }
    return std::make_shared<tScanBuffer>(settings.bufferScans, settings.bytesPerScan, tScanBuffer::tWhenFull::wait,
                                         repeats());
}

tWrittenBuffer tBufferOutputStreamUserModeSupervisor::shareBuffer() const {
    auto scans = tSharedScanBuffer::find(settings.kernelPrimitiveID);
    const bool isPartlyFilled = scans && state == tState::filling && scans->getUnread() < settings.bufferScans;
    return {std::move(scans), isPartlyFilled};
}

bool tBufferOutputStreamUserModeSupervisor::adoptBuffer(tWrittenBuffer earlier) {
    if (!earlier.scans->hasShape(settings.bufferScans, settings.bytesPerScan, repeats())) return false;
    stream.replace(std::move(earlier.scans));
    state = earlier.isPartlyFilled ? tState::filling : tState::stopped;
    return true;
}

u32 tBufferOutputStreamUserModeSupervisor::write(u32 writes, u32 timeout, std::span<const u8> values,
                                                 tStatus2& status) {
    tScanBuffer* const buffer = stream.getBuffer(status);
    if (buffer && u64(writes) * buffer->getBytesPerScan() > values.size()) raise(status, kOutOfRange);
    if (status.isNotFatal()) prepareWrite(*buffer, writes, status);
    if (status.isFatal()) return 0;
    const auto put = [&](u64 scans, tStatus2& own) {
        const tScanBuffer::tEnd end = buffer->getEnd();
        if (end.isFinished) reportFailure(end.failure == 0 ? kReadBeyondEnd : end.failure, own);
        return own.isFatal() ? 0 : buffer->write(scans, [&](std::span<u8> place) {
            std::memcpy(place.data(), values.data(), place.size());
            values = values.subspan(place.size());
        });
    };
    return stream.transfer(writes, timeout, settings.wait, put, status);
}

void tBufferOutputStreamUserModeSupervisor::prepareWrite(tScanBuffer& buffer, u32 scans, tStatus2& status) {
    if (state == tState::running) {
        if (settings.onlyOnboardMemory) raise(status, kLocked); // the board has all that it will ever get
        return;
    }
    // No scans are taken before the start, so waiting would not help.
    const u64 total = scans + (state == tState::filling ? buffer.getUnread() : 0);
    if (total > settings.bufferScans)
        return raise(status, kValueNotAllowed,
                     about(kOutputBufferSize).value(settings.bufferScans).add(tReportKey::totalSamples, total));
    if (state.exchange(tState::filling) == tState::stopped) buffer.clear();
}

void tBufferOutputStreamUserModeSupervisor::_start(tScanBuffer& buffer) {
    buffer.rewind();
    state = tState::running;
}

void tBufferOutputStreamUserModeSupervisor::waitUntilDone(u32 timeout, tStatus2& status) {
    const tScanBuffer* const buffer = stream.getBuffer(status);
    if (!buffer) return;
    tStatus2 waited;
    const auto hasEnded = [&](u64, tStatus2&) { return buffer->getEnd().isFinished; };
    if (stream.transfer(1, timeout, settings.wait, hasEnded, waited) == 1)
        return reportFailure(buffer->getEnd().failure, status);
    if (waited.getCode() == kReadTimedOut) return raise(status, kTimedOut);
    status.merge(waited);
    raise(status, kAborted);
}

void tBufferOutputStreamUserModeSupervisor::reportFailure(i32 failure, tStatus2& status) const {
    if (failure == kSamplesLost)
        raise(status, kSamplesLost, about(kOutputBufferSize).value(settings.bufferScans));
    else if (failure != 0)
        raise(status, failure);
}

REGISTER_CLASS(nZVLMSRL100, tBufferInputStreamUserModeSupervisor);
REGISTER_CLASS(nZVLMSRL100, tBufferOutputStreamUserModeSupervisor);

}
