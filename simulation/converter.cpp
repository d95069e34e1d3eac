#include "simulation/converter.h"

#include <utility>

namespace nSimulation {

tConverter::tConverter(const tDeviceDescriptor& board)
    : analog(board), capacity(board.analogInput->fifoBytes / board.analogInput->sampleBytes) {}

void tConverter::setScanList(std::vector<nZVQLR100::tAIScanListEntry> entries) {
    const std::lock_guard guard(lock);
    scanList = std::move(entries);
}

void tConverter::scan() {
    std::function<void()> toTell;
    {
        const std::lock_guard guard(lock);
        for (const auto& channel : scanList) {
            const i32 code = analog.convert(static_cast<u32>(channel.firstTerminal),
                                            static_cast<u32>(channel.secondTerminal), channel.range);
            if (samples.size() == capacity)
                hasOverflow = true;
            else
                samples.push_back(static_cast<u32>(code));
        }
        toTell = listener;
    }
    if (toTell) toTell();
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
    const std::lock_guard guard(lock);
    return {samples.empty(), hasOverflow, hasOverrun};
}

void tConverter::onScan(std::function<void()> wanted) {
    const std::lock_guard guard(lock);
    listener = std::move(wanted);
}

}
