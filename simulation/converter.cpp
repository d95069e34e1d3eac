/*
 * Converts the channels of a scan list into codes and queues them in a FIFO of limited size for
 * takeSample. A scan converts first, then stores the codes, then tells the listener. The lock
 * guards the list, the samples and the flags, and is free whenever the listener or catchUp runs,
 * since both may come back to the converter.
 */
#include "simulation/converter.h"

#include <algorithm>
#include <utility>

namespace nSimulation {

// The board has to have an analog input. A FIFO of 4096 bytes with samples of 2 bytes holds 2048.
tConverter::tConverter(const tDeviceDescriptor& board, tBoardClock& boardClock)
    : analog(board), capacity(board.analogInput->fifoBytes / board.analogInput->sampleBytes), clock(boardClock) {}

void tConverter::setScanList(std::vector<nZVQLR100::tAIScanListEntry> entries, u32 channelsPerEntry) {
    const std::lock_guard guard(lock);
    scanList = std::move(entries);
    groupSize = channelsPerEntry;
}

u32 tConverter::getChannelCount() {
    const std::lock_guard guard(lock);
    return static_cast<u32>(scanList.size()) * groupSize;
}

void tConverter::scan() { scan(std::vector(getChannelCount(), clock.getNow())); }

void tConverter::scan(std::span<const tBoardTime> moments) {
    std::vector<i32> codes;
    convert(moments, codes);
    std::function<void()> toTell;
    {
        const std::lock_guard guard(lock);
        for (const i32 code : codes) {
            // When full, the older samples stay and the new one is dropped. The flag stays set
            // until clear().
            if (samples.size() == capacity)
                hasOverflow = true;
            else
                samples.push_back(static_cast<u32>(code));
        }
        // Copied under the lock and called after it, so that the listener can take samples or
        // replace itself.
        toTell = listener;
    }
    if (toTell) toTell();
}

void tConverter::convert(std::span<const tBoardTime> moments, std::vector<i32>& codes) {
    const std::lock_guard guard(lock);
    // Surplus moments are ignored, and too few convert just the start of the list. An empty list
    // converts nothing.
    const std::size_t count = std::min(moments.size(), scanList.size() * groupSize);
    for (std::size_t i = 0; i < count; ++i) {
        // With two channels per entry, moments 0 and 1 use the first entry, 2 and 3 the second.
        const auto& channel = scanList[i / groupSize];
        codes.push_back(analog.convert(static_cast<u32>(channel.firstTerminal),
                                       static_cast<u32>(channel.secondTerminal), channel.range, moments[i]));
    }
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
}

void tConverter::clearOverrun() {
    const std::lock_guard guard(lock);
    hasOverrun = false;
}

tConverter::tState tConverter::getState() {
    // Has to run before the lock is taken, as a scan that is due takes it too.
    catchUp();
    const std::lock_guard guard(lock);
    return {samples.empty(), hasOverflow, hasOverrun};
}

void tConverter::onScan(std::function<void()> wanted) {
    const std::lock_guard guard(lock);
    listener = std::move(wanted);
}

}
