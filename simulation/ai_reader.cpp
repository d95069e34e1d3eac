#include "simulation/ai_reader.h"

#include <algorithm>
#include <cstring>

#include "framework/status/catalogue/transfer.h"

namespace nSimulation {
namespace {

constexpr u32 kForever = 0xFFFFFFFF;

}

u32 tAIReader::read(u32 reads, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
                    tStatus2& status) {
    tConverter& converter = board.analogInput->converter;
    const u32 channels = std::max(1u, converter.getChannelCount()), width = settings.bytesPerScan / channels;
    if (status.isNotFatal() && (width > sizeof(u32) || u64(reads) * settings.bytesPerScan > buffer.size()))
        raise(status, kOutOfRange);
    tTimer timer;
    timer.setTimeout(timeout, tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    if (settings.softwareTimed || nextTimestamp == tFixedTime()) nextTimestamp = getClock().getTime();

    u32 done = 0;
    for (u8* place = buffer.data(); done < reads && status.isNotFatal(); ++done) {
        if (settings.softwareTimed) converter.scan();
        if (!waitForScan(timer, timeout, status)) break;
        for (u32 i = 0; i < channels; ++i, place += width) {
            const u32 sample = converter.takeSample();
            std::memcpy(place, &sample, width);
        }
    }
    if (callbacks && done > 0) {
        const tFixedTime interval = settings.softwareTimed ? tFixedTime() : settings.sampleInterval;
        callbacks->setTimestamp(nextTimestamp, status);
        callbacks->setSampleInterval(interval, status);
        nextTimestamp = nextTimestamp + interval * done;
    }
    return done;
}

bool tAIReader::waitForScan(const tTimer& timer, u32 timeout, tStatus2& status) {
    constexpr u64 glance = 100'000; // nanoseconds
    for (;;) {
        const auto [isEmpty, hasOverflow, hasOverrun] = board.analogInput->converter.getState();
        if (!isEmpty) return true;
        if (hasOverflow) raise(status, kSamplesLost);
        if (hasOverrun) raise(status, kADCOverrun);
        if (status.isNotFatal() && timeout != kForever && timer.isExpired(status)) raise(status, kReadTimedOut);
        if (status.isFatal()) return false;
        getClock().sleep(glance);
    }
}

u32 tAIReader::getBufferedCount(tStatus2& status) {
    raise(status, kNeedsBuffer);
    return 0;
}

}
