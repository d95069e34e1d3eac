#include "framework/streaming/buffer_stream.h"

#include "framework/platform/timer.h"
#include "framework/runtime/control_operation.h"
#include "framework/status/report.h"

#include <cstring>
#include <thread>

namespace nZVLMSRL100 {
namespace {

constexpr u32 kInputBufferSize = 6252, kForever = 0xFFFFFFFF;

void waitForNews(const tStreamWait& how) {
    constexpr u64 glance = 1'000, millisecond = 1'000'000; // nanoseconds
    iClock& clock = getClock();
    if (how.behavior == nZVLMSL100::tBehavior::kSleep && how.sleepTime > 0 && clock.maySleep())
        return clock.sleep(how.sleepTime * millisecond);
    if (how.behavior != nZVLMSL100::tBehavior::kPoll) std::this_thread::yield();
    clock.spin(glance);
}

}

void tBufferStream::reserve(nZVORB100::tObject& owner, u32 kernelPrimitive, std::shared_ptr<tScanBuffer> made,
                            tStatus2& status) {
    if (status.isFatal()) return;
    runtime = castTo<nZVMRL110::tRuntime>(&owner, status);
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

u32 tBufferStream::transfer(u32 scans, u32 timeout, const tStreamWait& wait, const tStep& step,
                            tStatus2& status) const {
    tTimer timer;
    timer.setTimeout(timeout, tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    u64 done = 0;
    for (;;) {
        catchUp(status);
        if (status.isFatal()) break;
        done += step(scans - done, status);
        if (done == scans || status.isFatal() || isAborted) break;
        if (timeout != kForever && timer.isExpired(status)) {
            raise(status, kTimedOut);
            break;
        }
        waitForNews(wait);
    }
    return static_cast<u32>(done);
}

void tBufferInputStreamUserModeSupervisor::initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& streamOwner,
                                                      tStatus2& status) {
    owner = &streamOwner;
    setSettings(wanted, status);
}

void tBufferInputStreamUserModeSupervisor::setSettings(const iPrimitiveSettings& wanted, tStatus2& status) {
    if (const auto* own = castTo<tBufferInputStreamUserModeSettings>(&wanted, status)) settings = own->fields();
}

void tBufferInputStreamUserModeSupervisor::reserve(tStatus2& status) {
    guarded(status, [&] {
        const u64 scans = std::max<u64>(settings.bufferScans, settings.pretriggerScans);
        if (scans == 0 || scans > 0xFFFFFFFF || settings.bytesPerScan == 0) return raise(status, kOutOfRange);
        using enum tScanBuffer::tWhenFull;
        stream.reserve(*owner, settings.kernelPrimitiveID,
                       std::make_shared<tScanBuffer>(static_cast<u32>(scans), settings.bytesPerScan,
                                                     settings.mayOverwrite ? overwrite : wait),
                       status);
    });
}

void tBufferInputStreamUserModeSupervisor::control(u32 request, tFixedSizeControlParameterBlock*,
                                                   tFixedSizeControlParameterBlock*, tStatus2& status) {
    tScanBuffer* const buffer = stream.getBuffer(status);
    if (!buffer || request != tControlOperation::kStart) return;
    stream.start();
    buffer->clear();
    if (settings.awaitsTrigger) buffer->awaitTrigger(settings.pretriggerScans);
}

u32 tBufferInputStreamUserModeSupervisor::read(u32 reads, u32 timeout, std::span<u8> target,
                                               nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) {
    const tScanBuffer* const buffer = stream.getBuffer(status);
    if (!buffer) return 0;
    if (u64(reads) * settings.bytesPerScan > target.size()) {
        raise(status, kOutOfRange);
        return 0;
    }
    u8* place = target.data();
    const u32 done = stream.transfer(
        reads, timeout, settings.wait, [&](u64 scans, tStatus2& own) { return take(scans, place, own); }, status);
    if (callbacks && done > 0) {
        tStatus2 own;
        callbacks->setTimestamp(buffer->getStartTime() + settings.scanInterval * (buffer->getReadCount() - done), own);
        callbacks->setSampleInterval(settings.scanInterval, own);
        status.merge(own);
    }
    return done;
}

u64 tBufferInputStreamUserModeSupervisor::take(u64 scans, u8*& place, tStatus2& status) {
    tScanBuffer& buffer = *stream.getBuffer(status);
    const tScanBuffer::tEnd end = buffer.getEnd(); // before the last scans are taken, which come before it
    const u64 taken = buffer.read(scans, [&](std::span<const u8> found) {
        std::memcpy(place, found.data(), found.size());
        place += found.size();
    });
    if (buffer.takeLoss())
        raise(status, tBufferStream::kTooSlow, about(kInputBufferSize).value(settings.bufferScans));
    else if (taken < scans && end.failure == tBufferStream::kTooSlow)
        raise(status, end.failure, about(kInputBufferSize).value(settings.bufferScans));
    else if (taken < scans && end.isFinished)
        raise(status, end.failure == 0 ? tBufferStream::kBeyondEnd : end.failure);
    return taken;
}

u32 tBufferInputStreamUserModeSupervisor::getBufferedCount(tStatus2& status) {
    const tScanBuffer* const buffer = stream.getBuffer(status);
    stream.catchUp(status);
    return status.isFatal() ? 0 : static_cast<u32>(buffer->getUnread());
}

u64 tBufferInputStreamUserModeSupervisor::getCountBeforeChange() {
    tStatus2 notReserved;
    const tScanBuffer* const buffer = stream.getBuffer(notReserved);
    return buffer ? buffer->getCountBeforeMark() : 0;
}

void tBufferOutputStreamUserModeSupervisor::initialize(const iPrimitiveSettings& wanted,
                                                       nZVORB100::tObject& streamOwner, tStatus2& status) {
    owner = &streamOwner;
    setSettings(wanted, status);
}

void tBufferOutputStreamUserModeSupervisor::setSettings(const iPrimitiveSettings& wanted, tStatus2& status) {
    if (const auto* own = castTo<tBufferOutputStreamUserModeSettings>(&wanted, status)) settings = own->fields();
}

void tBufferOutputStreamUserModeSupervisor::reserve(tStatus2& status) {
    guarded(status, [&] {
        if (settings.bufferScans == 0 || settings.bytesPerScan == 0) return raise(status, kOutOfRange);
        stream.reserve(*owner, settings.kernelPrimitiveID,
                       std::make_shared<tScanBuffer>(settings.bufferScans, settings.bytesPerScan,
                                                     tScanBuffer::tWhenFull::wait,
                                                     settings.mayRegenerate || settings.onlyOnboardMemory),
                       status);
    });
}

void tBufferOutputStreamUserModeSupervisor::control(u32 request, tFixedSizeControlParameterBlock*,
                                                    tFixedSizeControlParameterBlock*, tStatus2& status) {
    tScanBuffer* const buffer = stream.getBuffer(status);
    if (!buffer || request != tControlOperation::kStart) return;
    stream.start();
    buffer->rewind();
}

u32 tBufferOutputStreamUserModeSupervisor::write(u32 writes, u32 timeout, std::span<const u8> values,
                                                 tStatus2& status) {
    tScanBuffer* const buffer = stream.getBuffer(status);
    if (!buffer) return 0;
    if (u64(writes) * settings.bytesPerScan > values.size()) {
        raise(status, kOutOfRange);
        return 0;
    }
    return stream.transfer(
        writes, timeout, settings.wait,
        [&](u64 scans, tStatus2& own) {
            const tScanBuffer::tEnd end = buffer->getEnd();
            if (end.failure != 0) raise(own, end.failure);
            if (own.isFatal()) return u64(0);
            return buffer->write(scans, [&](std::span<u8> place) {
                std::memcpy(place.data(), values.data(), place.size());
                values = values.subspan(place.size());
            });
        },
        status);
}

u32 tBufferOutputStreamUserModeSupervisor::getBufferedCount(tStatus2& status) {
    const tScanBuffer* const buffer = stream.getBuffer(status);
    stream.catchUp(status);
    return status.isFatal() ? 0 : static_cast<u32>(buffer->getUnread());
}

REGISTER_CLASS(nZVLMSRL100, tBufferInputStreamUserModeSupervisor);
REGISTER_CLASS(nZVLMSRL100, tBufferOutputStreamUserModeSupervisor);

}
