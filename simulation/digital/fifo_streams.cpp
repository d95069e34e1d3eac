#include "simulation/digital/fifo_streams.h"

#include "framework/attributes/catalogue/transfer.h"
#include "framework/platform/timeout.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"

#include <cstring>

namespace nSimulation {
namespace {

// Lets the boards catch up and calls the step, until that says that it is done, fails, or the time is over.
template <class Step> void poll(const tFIFOWait& wait, u32 timeout, i32 timeoutCode, tStatus2& status, Step step) {
    constexpr u64 interval = 100'000; // nanoseconds
    const tTimeout limit(timeout, tTimerTimeUnit::milliseconds, status);
    while (status.isNotFatal()) {
        wait.computer.catchUp();
        if (step() || status.isFatal()) return;
        if (wait.isAborted) return raise(status, kAborted);
        if (limit.isExpired(status)) return raise(status, timeoutCode);
        getClock().sleep(interval);
    }
}

void refuseAfterEnd(const tScanBuffer::tEnd& end, tStatus2& status) {
    if (end.isFinished) raise(status, end.failure == 0 ? kReadBeyondEnd : end.failure);
}

}

u32 tFIFOReader::read(u32 reads, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
                      tStatus2& status) {
    if (u64(reads) * fifo->getBytesPerScan() > buffer.size()) raise(status, kOutOfRange);
    u64 done = 0;
    poll(wait, timeout, kReadTimedOut, status, [&] {
        const tScanBuffer::tEnd end = fifo->getEnd(); // before the last samples are taken, which come before it
        done += fifo->read(reads - done, [&](std::span<const u8> found) {
            std::memcpy(buffer.data(), found.data(), found.size());
            buffer = buffer.subspan(found.size());
        });
        if (done < reads) refuseAfterEnd(end, status);
        return done == reads;
    });
    if (callbacks && done > 0)
        always(status, [&](tStatus2& own) {
            callbacks->setTimestamp(fifo->getStartTime() + interval * (fifo->getPosition() - done), own);
            callbacks->setSampleInterval(interval, own);
        });
    return static_cast<u32>(done);
}

u32 tFIFOReader::getBufferedCount(tStatus2& status) {
    raise(status, kNeedsBuffer);
    return 0;
}

u32 tFIFOWriter::write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) {
    if (u64(writes) * fifo->getBytesPerScan() > values.size()) raise(status, kOutOfRange);
    if (const u64 total = fifo->getUnread() + writes; !isRunning && total > capacity)
        raise(status, kValueNotAllowed, about(kOutputFIFOSize).value(capacity).add(tReportKey::totalSamples, total));
    u64 done = 0;
    const bool beganInRun = isRunning;
    poll(wait, timeout, kReadTimedOut, status, [&] {
        refuseAfterEnd(fifo->getEnd(), status);
        done += fifo->write(writes - done, [&](std::span<u8> place) {
            std::memcpy(place.data(), values.data(), place.size());
            values = values.subspan(place.size());
        });
        if (beganInRun && !isRunning) { // the FIFO is for the next run now
            fifo->clear();
            raise(status, kAborted);
        }
        return done == writes;
    });
    return static_cast<u32>(done);
}

u32 tFIFOWriter::getBufferedCount(tStatus2&) {
    wait.computer.catchUp();
    return static_cast<u32>(fifo->getUnread());
}

void tFIFOWriter::waitUntilDone(u32 timeout, tStatus2& status) {
    poll(wait, timeout, kTimedOut, status, [&] {
        const tScanBuffer::tEnd end = fifo->getEnd();
        if (end.failure != 0) raise(status, end.failure);
        return end.isFinished || !isRunning;
    });
}

}
