#include "framework/streaming/scan_buffer.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace nZVLMSL100 {
namespace {

struct tKnownBuffers {
    std::mutex lock;
    std::map<u32, std::shared_ptr<tScanBuffer>> byPrimitive;
};

tKnownBuffers& known() {
    static tKnownBuffers& buffers = *new tKnownBuffers; // never destroyed: a task may be a global object
    return buffers;
}

}

// As far as the memory goes on without a break.
tScanBuffer::tPiece tScanBuffer::getPiece(u64 start, u64 scans) const {
    const u64 place = start % capacity;
    const u64 count = std::min(scans, capacity - place);
    return {{&memory[place * bytesPerScan], count * bytesPerScan}, static_cast<u32>(count)};
}

tScanBuffer::tPiece tScanBuffer::beginWrite(u64 wanted) {
    std::unique_lock guard(lock);
    if (end.isFinished) return {}; // else there would be a gap
    // A reader that regenerates has to find a scan to repeat while the others are being replaced.
    wanted = std::min<u64>(wanted, regenerates && written != 0 && capacity > 1 ? capacity - 1 : capacity);
    if (overwrites() && wanted > capacity - (written - taken)) {
        readEnded.wait(guard, [&] { return !isReading; }); // the reader copies, which ends at once
        const u64 oldest = written + wanted - capacity;
        if (taken < oldest) {
            taken = oldest;
            hasLoss |= !isAwaitingTrigger;
        }
    }
    const u64 space = capacity - (written - taken);
    if (space == 0) return {};
    const tPiece piece = getPiece(written, std::min(space, wanted));
    beingWritten = piece.scans;
    return piece;
}

void tScanBuffer::endWrite(u32 scans) {
    const std::lock_guard guard(lock);
    written += scans;
    beingWritten = 0;
}

tScanBuffer::tPiece tScanBuffer::beginRead(u64 wanted) {
    const std::lock_guard guard(lock);
    if (isAwaitingTrigger || hasLoss) return {};
    if (written == taken && regenerates) taken -= std::min<u64>(written, capacity - beingWritten);
    if (written == taken) return {};
    isReading = true;
    return getPiece(taken, std::min(written - taken, wanted));
}

void tScanBuffer::endRead(u32 scans) {
    {
        const std::lock_guard guard(lock);
        taken += scans;
        isReading = false;
    }
    readEnded.notify_one();
}

bool tScanBuffer::takeLoss() {
    const std::lock_guard guard(lock);
    return std::exchange(hasLoss, false);
}

bool tScanBuffer::hasLostScans() const {
    const std::lock_guard guard(lock);
    return hasLoss;
}

u64 tScanBuffer::skipOverwritten(u64 scans) {
    if (scans <= capacity) return 0;
    std::unique_lock guard(lock);
    if (end.isFinished || !overwrites()) return 0;
    readEnded.wait(guard, [&] { return !isReading; });
    taken = written += scans - capacity;
    hasLoss |= !isAwaitingTrigger;
    return scans - capacity;
}

u64 tScanBuffer::getUnread() const {
    const std::lock_guard guard(lock);
    return isAwaitingTrigger ? 0 : written - taken;
}

u64 tScanBuffer::getPosition() const {
    const std::lock_guard guard(lock);
    return taken;
}

u64 tScanBuffer::getWritten() const {
    const std::lock_guard guard(lock);
    return written;
}

void tScanBuffer::view(const std::function<void(std::span<const u8>)>& look) const {
    const std::lock_guard guard(lock);
    for (u64 next = written - std::min<u64>(written, capacity - beingWritten); next < written;) {
        const tPiece piece = getPiece(next, written - next);
        look(piece.place);
        next += piece.scans;
    }
}

void tScanBuffer::awaitTrigger(u64 pretriggerScans) {
    const std::lock_guard guard(lock);
    isAwaitingTrigger = true;
    pretrigger = pretriggerScans;
}

void tScanBuffer::onTrigger() {
    const std::lock_guard guard(lock);
    isAwaitingTrigger = false;
    taken = std::max(taken, written - std::min(pretrigger, written));
}

void tScanBuffer::finish(i32 failure) {
    const std::lock_guard guard(lock);
    end = {true, failure};
}

tScanBuffer::tEnd tScanBuffer::getEnd() const {
    const std::lock_guard guard(lock);
    return end;
}

void tScanBuffer::setStartTime(const tFixedTime& time) {
    const std::lock_guard guard(lock);
    startTime = time;
}

tFixedTime tScanBuffer::getStartTime() const {
    const std::lock_guard guard(lock);
    return startTime;
}

void tScanBuffer::clear() {
    const std::lock_guard guard(lock);
    written = taken = 0;
    isAwaitingTrigger = hasLoss = false;
    end = {};
    startTime = {};
}

void tScanBuffer::rewind() {
    const std::lock_guard guard(lock);
    if (regenerates) taken = written - std::min<u64>(written, capacity);
    end = {};
}

tSharedScanBuffer::tSharedScanBuffer(u32 kernelPrimitiveID, std::shared_ptr<tScanBuffer> shared)
    : primitiveID(kernelPrimitiveID), buffer(std::move(shared)) {
    const std::lock_guard guard(known().lock);
    known().byPrimitive[primitiveID] = buffer;
}

tSharedScanBuffer::~tSharedScanBuffer() {
    const std::lock_guard guard(known().lock);
    known().byPrimitive.erase(primitiveID);
}

void tSharedScanBuffer::replace(std::shared_ptr<tScanBuffer> other) {
    const std::lock_guard guard(known().lock);
    known().byPrimitive[primitiveID] = other;
    buffer = std::move(other);
}

std::shared_ptr<tScanBuffer> tSharedScanBuffer::find(u32 kernelPrimitiveID) {
    const std::lock_guard guard(known().lock);
    const auto found = known().byPrimitive.find(kernelPrimitiveID);
    return found == known().byPrimitive.end() ? nullptr : found->second;
}

u64 getDefaultContinuousBufferSize(double scansPerSecond) {
    constexpr double least = 1000.0, most = 0xFFFFFFFF;
    return static_cast<u64>(std::ceil(std::clamp(std::isnan(scansPerSecond) ? least : scansPerSecond, least, most)));
}

}
