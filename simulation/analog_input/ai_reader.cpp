#include "simulation/analog_input/ai_reader.h"

#include <algorithm>
#include <cstring>

#include "framework/status/always.h"
#include "framework/status/catalogue/transfer.h"

namespace nSimulation {

u32 tAIReader::read(u32 reads, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
                    tStatus2& status) {
    tConverter& converter = board.analogInput->converter;
    const u32 channels = std::max(1u, converter.getSampleCount()), width = settings.bytesPerScan / channels;
    if (status.isNotFatal() && (width > sizeof(u32) || u64(reads) * settings.bytesPerScan > buffer.size()))
        raise(status, kOutOfRange);
    const tTimeout limit(timeout, tTimerTimeUnit::milliseconds, status);
    scan.reserve(channels);
    // Scans on demand, or on a clock whose rate is not known, have no interval: each read then takes the time anew.
    const tFixedTime interval = settings.softwareTimed ? tFixedTime() : settings.sampleInterval;
    const bool setsTime = !timed || interval == tFixedTime();
    const tFixedTime begin = getClock().getTime();

    tFixedTime end; // of the last scan: the read may go on waiting for the next one
    u32 done = 0;
    for (; done < reads && status.isNotFatal(); ++done) {
        if (settings.softwareTimed && scan.empty()) converter.scan();
        u8* const place = &buffer[std::size_t(done) * settings.bytesPerScan];
        const u64 first = position;
        bool isComplete = takeScan(place, limit, status);
        // With single-point timing only the newest scan counts.
        while (isComplete && settings.waitForNextSampleClock && !converter.getState().isEmpty)
            isComplete = takeScan(place, limit, status);
        if (!isComplete) break;
        end = getClock().getTime();
        // The first reads may be late: the reader needs time to start.
        if (settings.wfnscFlag && readsDone++ > settings.wfnscCount && position - first > 1)
            raise(status, settings.wfnscOption ? kLateReadWarning : kLateRead);
    }
    if (done == 0) return 0;
    const u64 number = position - done; // of the first scan of this read; others may have been passed over
    // A read on a clock may have waited for its scans, and for more. The first is counted back from the last one.
    const bool endTells = !settings.softwareTimed && (done == 1 || interval != tFixedTime());
    if (setsTime) timed = {.number = number, .time = endTells ? end - interval * (u64(done) - 1) : begin};
    if (callbacks)
        always(status, [&](tStatus2& own) {
            callbacks->setTimestamp(timed->time + interval * (number - timed->number), own);
            callbacks->setSampleInterval(interval, own);
        });
    return done;
}

void tAIReader::restart() {
    scan.clear();
    position = readsDone = 0;
    timed.reset();
}

bool tAIReader::takeScan(u8* place, const tTimeout& limit, tStatus2& status) {
    tConverter& converter = board.analogInput->converter;
    const u32 channels = std::max(1u, converter.getSampleCount()), width = settings.bytesPerScan / channels;
    while (scan.size() < channels && waitForSample(limit, status)) scan.push_back(converter.takeSample());
    if (scan.size() < channels) return false;
    for (const u32 sample : scan) place = static_cast<u8*>(std::memcpy(place, &sample, width)) + width;
    scan.clear();
    ++position;
    return true;
}

bool tAIReader::waitForSample(const tTimeout& limit, tStatus2& status) {
    constexpr u64 pollInterval = 100'000; // nanoseconds
    for (;;) {
        const bool isOver = board.analogInput->isOver(); // before the FIFO, which has all samples by then
        const auto [isEmpty, hasOverflow, hasOverrun] = board.analogInput->converter.getState();
        if (!isEmpty) return true;
        if (hasOverflow) raise(status, kSamplesLost);
        if (hasOverrun) raise(status, kADCOverrun);
        if (isOver) raise(status, kReadBeyondEnd);
        if (isAborted) raise(status, kAborted);
        if (status.isNotFatal() && limit.isExpired(status)) raise(status, kReadTimedOut);
        if (status.isFatal()) return false;
        getClock().sleep(pollInterval);
    }
}

u32 tAIReader::getBufferedCount(tStatus2& status) {
    raise(status, kNeedsBuffer);
    return 0;
}

}
