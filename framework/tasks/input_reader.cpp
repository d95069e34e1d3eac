#include "framework/tasks/input_reader.h"

#include <algorithm>
#include <limits>

#include "framework/platform/timer.h"

namespace nZVMEL200 {
namespace {

// For the later blocks of one read: a stream keeps its time only while it has callbacks.
struct tIgnoredTimes final : nZVMSRL100::iReadCallbacks {
    void setTimestamp(const tFixedTime&, tStatus2&) override {}
    void setSampleInterval(const tFixedTime&, tStatus2&) override {}
};

}

void tInputReader::update(u64 firstScan, tStatus2& status) {
    tScalers latest = scalers;
    bool hasChanged = false;
    for (std::size_t i = 0; i < channels.size() && status.isNotFatal(); ++i) {
        bool changed = scalers[i] == nullptr;
        const auto* expression = channels[i]->getInputExpression(changed, status);
        if (status.isFatal() || !changed) continue;
        latest[i] =
            expression ? expression->createScaler({terminal.primitiveID, terminal.rawDataWidth}, status) : nullptr;
        hasChanged = true;
    }
    if (status.isFatal() || !hasChanged) return;
    if (firstScan > (past.empty() ? 0 : past.back().end)) past.push_back({firstScan, scalers});
    scalers = std::move(latest);
}

void tInputReader::restart() {
    stream.restart();
    past.clear();
}

u32 tInputReader::read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks,
                       tStatus2& status) {
    if (status.isNotFatal() && u64(scans) * channels.size() > values.size()) raise(status, kOutOfRange);
    if (status.isFatal()) return 0;
    // Everything is allocated before a scan is taken from the stream, so that none gets lost.
    raw.resize(std::size_t(scans) * terminal.rawDataWidth);
    column.reserve(scans);
    if (past.empty() || terminal.streamFlavor == tStreamFlavor::bufferInput)
        return readBlock(scans, timeout, values.data(), callbacks, status);

    // A stream without a buffer may pass over scans, so each one is located by itself until the old ones are gone.
    constexpr u32 forever = 0xFFFFFFFF;
    tTimer timer;
    timer.setTimeout(timeout, tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    tIgnoredTimes ignored;
    u32 done = 0;
    while (done < scans && status.isNotFatal()) {
        const u32 left = timeout == forever
                             ? forever
                             : static_cast<u32>(timer.getRemainingTime(tTimerTimeUnit::milliseconds, status));
        const u32 count = readBlock(past.empty() ? scans - done : 1, left, &values[done * channels.size()],
                                    done == 0 || !callbacks ? callbacks : &ignored, status);
        if (count == 0) break;
        done += count;
    }
    return done;
}

u32 tInputReader::readBlock(u32 scans, u32 timeout, double* values, nZVMSRL100::iReadCallbacks* callbacks,
                            tStatus2& status) {
    const std::size_t bytes = terminal.rawDataWidth;
    const u32 count = stream.read(scans, timeout, std::span(raw).first(scans * bytes), callbacks, status);
    const u64 first = past.empty() ? 0 : stream.getPosition() - count;
    for (u32 done = 0; done < count;) {
        while (!past.empty() && past.front().end <= first + done) past.erase(past.begin());
        const bool isOld = !past.empty();
        const u32 piece =
            isOld ? static_cast<u32>(std::min<u64>(count - done, past.front().end - first - done)) : count - done;
        scale(isOld ? past.front().scalers : scalers, std::span(raw).subspan(done * bytes, piece * bytes),
              &values[done * channels.size()]);
        done += piece;
    }
    return count;
}

void tInputReader::scale(const tScalers& used, std::span<const u8> records, double* values) {
    column.resize(records.size() / terminal.rawDataWidth);
    for (std::size_t channel = 0; channel < used.size(); ++channel) {
        if (used[channel])
            used[channel]->scale(records, column);
        else
            std::ranges::fill(column, std::numeric_limits<double>::quiet_NaN());
        for (std::size_t scan = 0; scan < column.size(); ++scan) values[scan * used.size() + channel] = column[scan];
    }
}

}
