#include "simulation/analog_input/converter.h"

#include <algorithm>
#include <utility>

namespace nSimulation {

namespace {
bool isSkipped(const nZVQLR100::tAIScanListEntry& entry) { return entry.firstTerminal == nBoards::nTerminal::ghost; }
}

tConverter::tConverter(const tDeviceDescriptor& board, const tBoardClock& boardClock)
    : analog(board), capacity(board.analogInput->fifoBytes / board.analogInput->sampleBytes), clock(boardClock) {}

void tConverter::setScanList(std::vector<nZVQLR100::tAIScanListEntry> entries, u32 channelsPerEntry) {
    const std::lock_guard guard(lock);
    scanList = std::make_shared<tScanList>(std::move(entries), channelsPerEntry);
}

u32 tConverter::getConversionCount() {
    const std::lock_guard guard(lock);
    return static_cast<u32>(scanList->size());
}

u32 tConverter::getSampleCount() {
    const std::lock_guard guard(lock);
    return static_cast<u32>(std::ranges::count(scanList->entries, false, isSkipped)) * scanList->groupSize;
}

void tConverter::scan() {
    analog.catchUp(); // an output may be running
    convert(getConversionCount(), clock.getNow(), nullptr);
}

void tConverter::convert(std::size_t conversions, tBoardTime moment, std::vector<i32>* codes) {
    std::function<void()> toTell;
    {
        const std::lock_guard guard(lock);
        if (!begun) begun = scanList;
        // A scan on demand is converted at one moment here, but a real reader empties the FIFO meanwhile.
        const std::size_t most = samples.empty() ? std::max<std::size_t>(capacity, conversions) : capacity;
        for (const std::size_t end = std::min(converted + conversions, begun->size()); converted < end; ++converted) {
            const auto& channel = begun->entries[converted / begun->groupSize];
            if (isSkipped(channel)) continue;
            const i32 code =
                analog.convert(static_cast<u32>(channel.firstTerminal), static_cast<u32>(channel.secondTerminal),
                               channel.range, moment, channel.filterIndex != 0, isACCoupled(channel));
            if (codes)
                codes->push_back(code);
            else if (hasOverflow || samples.size() >= most)
                hasOverflow = true;
            else
                samples.push_back(static_cast<u32>(code));
        }
        if (converted < begun->size()) return;
        begun.reset();
        converted = 0;
        if (!codes) toTell = listener;
    }
    if (toTell) toTell();
}

bool tConverter::isInsideScan() {
    const std::lock_guard guard(lock);
    return begun != nullptr;
}

void tConverter::reportOverflow() {
    const std::lock_guard guard(lock);
    hasOverflow = true;
}

void tConverter::reportOverrun() {
    const std::lock_guard guard(lock);
    hasOverrun = true;
}

u32 tConverter::takeSample() {
    const std::lock_guard guard(lock);
    if (samples.empty()) return 0;
    const u32 sample = samples.front();
    samples.pop_front();
    return sample;
}

void tConverter::clear() {
    const std::lock_guard guard(lock);
    samples.clear();
    hasOverflow = false;
    begun.reset();
    converted = 0;
}

void tConverter::clearOverrun() {
    const std::lock_guard guard(lock);
    hasOverrun = false;
}

tConverter::tState tConverter::getState() {
    catchUp();
    const std::lock_guard guard(lock);
    return {samples.empty(), hasOverflow, hasOverrun};
}

void tConverter::onScan(std::function<void()> wanted) {
    const std::lock_guard guard(lock);
    listener = std::move(wanted);
}

}
