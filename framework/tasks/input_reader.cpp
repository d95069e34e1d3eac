#include "framework/tasks/input_reader.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

#include "framework/attributes/catalogue/digitizer_fetch.h"
#include "framework/expressions/input_scales.h"
#include "framework/platform/timer.h"
#include "framework/status/report.h"
#include "framework/streaming/buffer_input_stream.h"

namespace nZVMEL200 {
namespace {

// For the later blocks of one read: a stream keeps its time only while it has callbacks.
struct tIgnoredTimes final : nZVMSRL100::iReadCallbacks {
    void setTimestamp(const tFixedTime&, tStatus2&) override {}
    void setSampleInterval(const tFixedTime&, tStatus2&) override {}
};

// One timeout for several reads, in milliseconds.
class tSharedTimeout {
  public:
    tSharedTimeout(u32 timeout, tStatus2& status) : total(timeout) {
        timer.setTimeout(timeout, tTimerTimeUnit::milliseconds, status);
        timer.start(status);
    }
    u32 getRemaining(tStatus2& status) const {
        constexpr u32 forever = 0xFFFFFFFF;
        return total == forever ? forever
                                : static_cast<u32>(timer.getRemainingTime(tTimerTimeUnit::milliseconds, status));
    }

  private:
    const u32 total;
    tTimer timer;
};

}

// Samples that name no stream of the task are looked for in the first one.
std::size_t tInputReader::useSource(const tInputDataSpecification* samples) {
    auto input = std::ranges::find_if(
        inputs, [&](const tInput& offered) { return samples && offered.terminal.primitiveID == samples->primitive; });
    if (input == inputs.end()) input = inputs.begin();
    const nZVMSEL200::tTerminal& terminal = input->terminal;
    for (std::size_t index = 0; index < sources.size(); ++index)
        if (sources[index].layout.primitive == terminal.primitiveID) return index;
    const bool isOwn = samples && samples->hasOwnStream;
    sources.push_back({.stream = input->stream,
                       .layout = {terminal.primitiveID, isOwn ? samples->getSize() : terminal.rawDataWidth},
                       .isBuffered = terminal.streamFlavor == tStreamFlavor::bufferInput,
                       .isOfOneChannel = isOwn});
    return sources.size() - 1;
}

void tInputReader::update(u64 firstScan, tStatus2& status) {
    tScalers latest = scalers;
    bool hasChanged = false;
    hasOtherFormat = false;
    for (std::size_t i = 0; i < channels.size() && status.isNotFatal(); ++i) {
        bool changed = scalers[i] == nullptr;
        const auto* expression = channels[i]->getInputExpression(changed, status);
        const auto* samples = expression ? expression->getDataSpecification() : nullptr;
        hasOtherFormat |= samples && samples->isReadInOtherFormat;
        if (status.isFatal() || !changed) continue;
        if (samples && form == tSampleForm::codes) expression = samples;
        if (expression) sourceIndexes[i] = useSource(samples);
        latest[i] = expression ? expression->createScaler(sources[sourceIndexes[i]].layout, status) : nullptr;
        hasChanged = true;
    }
    if (sources.empty()) useSource(nullptr);
    if (status.isFatal() || !hasChanged) return;
    if (firstScan > (past.empty() ? 0 : past.back().end)) past.push_back({firstScan, scalers});
    scalers = std::move(latest);
}

std::optional<std::size_t> tInputReader::findConflictingChannel() const {
    if (std::ranges::all_of(sources, &tSource::isOfOneChannel)) return {};
    for (std::size_t channel = 1; channel < channels.size(); ++channel)
        if (sourceIndexes[channel] != sourceIndexes.front()) return channel;
    return {};
}

void tInputReader::restart() {
    for (const tInput& input : inputs) input.stream->restart();
    for (tSource& source : sources) source.taken = 0;
    past.clear();
}

u32 tInputReader::read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks,
                       tStatus2& status) {
    if (status.isNotFatal() && u64(scans) * channels.size() > values.size()) raise(status, kOutOfRange);
    if (hasOtherFormat) raise(status, kOutOfRange, about(kFetchDataType));
    if (status.isFatal()) return 0;
    // Everything is allocated before a scan is taken from a stream, so that none gets lost.
    for (tSource& source : sources)
        if (const std::size_t bytes = std::size_t(scans) * source.layout.bytes; source.raw.size() < bytes)
            source.raw.resize(bytes);
    if (past.empty() || sources.front().isBuffered) return readBlock(scans, timeout, values.data(), callbacks, status);

    // A stream without a buffer may pass over scans, so each one is located by itself until the old ones are gone.
    const tSharedTimeout time(timeout, status);
    tIgnoredTimes ignored;
    u32 done = 0;
    while (done < scans && status.isNotFatal()) {
        const u32 count =
            readBlock(past.empty() ? scans - done : 1, time.getRemaining(status), &values[done * channels.size()],
                      done == 0 || !callbacks ? callbacks : &ignored, status);
        if (count == 0) break;
        done += count;
    }
    return done;
}

void tInputReader::take(tSource& source, u32 scans, u32 timeout, nZVMSRL100::iReadCallbacks* callbacks,
                        tStatus2& status) {
    const std::size_t bytes = source.layout.bytes;
    const u32 missing = scans - source.taken;
    const auto target = std::span(source.raw).subspan(source.taken * bytes, missing * bytes);
    auto* const buffered = source.isBuffered ? castTo<nZVMSRL100::iBufferInputStream>(source.stream) : nullptr;
    source.taken += buffered ? buffered->read(missing, nZVMSRL100::tReadOrigin::currentReadPosition, 0, timeout, target,
                                              callbacks, status)
                             : source.stream->read(missing, timeout, target, callbacks, status);
}

// Gives the number of scans that all sources have. Each is asked for as many as those before it have delivered.
u32 tInputReader::takeFromAll(u32 scans, u32 timeout, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) {
    if (sources.size() == 1) {
        take(sources.front(), scans, timeout, callbacks, status);
        return sources.front().taken;
    }
    const tSharedTimeout time(timeout, status);
    for (tSource& source : sources) {
        if (source.taken >= scans) continue;
        // A stream that has kept nothing back knows the time of the first scan; there always is one.
        auto* const timeSink = source.taken == 0 ? std::exchange(callbacks, nullptr) : nullptr;
        tStatus2 own;
        // With no time left the read would be a poll, which ends short without an error.
        take(source, scans, std::max(time.getRemaining(own), u32{timeout != 0}), timeSink, own);
        status.merge(own);
        scans = source.taken;
    }
    return scans;
}

u32 tInputReader::readBlock(u32 scans, u32 timeout, double* values, nZVMSRL100::iReadCallbacks* callbacks,
                            tStatus2& status) {
    const u32 count = takeFromAll(scans, timeout, callbacks, status);
    const u64 first = past.empty() ? 0 : sources.front().stream->getPosition() - sources.front().taken;
    for (u32 done = 0; done < count;) {
        while (!past.empty() && past.front().end <= first + done) past.erase(past.begin());
        const bool isOld = !past.empty();
        const u32 end = isOld ? static_cast<u32>(std::min<u64>(count, past.front().end - first)) : count;
        scale(isOld ? past.front().scalers : scalers, done, end, values);
        done = end;
    }
    for (tSource& source : sources) {
        source.taken -= count;
        if (source.taken == 0) continue;
        const std::size_t bytes = source.layout.bytes;
        std::shift_left(source.raw.data(), source.raw.data() + (count + source.taken) * bytes,
                        static_cast<std::ptrdiff_t>(count * bytes));
    }
    return count;
}

// In blocks, so that the scans stay in the cache until all their channels are filled in.
void tInputReader::scale(const tScalers& used, u32 first, u32 end, double* values) const {
    std::array<double, tInputScaler::kBlock> block;
    const std::size_t width = used.size();
    for (std::size_t start = first; start < end; start += block.size()) {
        const std::span column(width == 1 ? values + start : block.data(), std::min(block.size(), end - start));
        for (std::size_t channel = 0; channel < width; ++channel) {
            const tSource& source = sources[sourceIndexes[channel]];
            if (used[channel])
                used[channel]->scaleBlock(&source.raw[start * source.layout.bytes], column);
            else
                std::ranges::fill(column, std::numeric_limits<double>::quiet_NaN());
            if (width == 1) continue; // it is in its place
            double* value = values + start * width + channel;
            for (std::size_t scan = 0; scan < column.size(); ++scan) value[scan * width] = column[scan];
        }
    }
}

}
