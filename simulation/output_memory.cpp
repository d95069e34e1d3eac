#include "simulation/output_memory.h"

#include <algorithm>

namespace nSimulation {

void tOutputMemory::update(tBoardTime when, u16 code, std::optional<u16> mean) {
    beginRest();
    if (!mean)
        waveformBegin.reset();
    else if (!waveformBegin)
        waveformBegin = when;

    tStretch& last = stretches.back();
    if (mean && mean == last.state.mean) {
        const u64 steps = count - last.first;
        if (steps == 1) last.period = when - last.begin;
        if (last.period != 0 && when == last.begin + steps * last.period) return put(code);
    }
    tState state{last.state.dac, mean};
    state.dac.code = code;
    begin(when, state);
}

void tOutputMemory::setUp(tBoardTime when, const tDAC& dac) {
    beginRest();
    begin(when, {dac, stretches.back().state.mean});
}

void tOutputMemory::endWaveform(tBoardTime when) {
    if (waveformBegin) restBegin = std::max(when, getLastUpdate());
    waveformBegin.reset();
}

void tOutputMemory::beginRest() {
    if (!restBegin) return;
    begin(*restBegin, find(*restBegin));
    restBegin.reset();
}

tBoardTime tOutputMemory::getLastUpdate() const {
    const tStretch& last = stretches.back();
    return last.begin + (count - 1 - last.first) * last.period;
}

// A run that is ended may have taken updates that lie a little ahead of the others' time.
void tOutputMemory::begin(tBoardTime when, const tState& state) {
    if (!stretches.empty()) when = std::max(when, getLastUpdate());
    stretches.push_back({count, when, 0, state});
    put(state.dac.code.value_or(0));
}

void tOutputMemory::put(u16 code) {
    codes[count++ % kCapacity] = code;
    while (stretches.size() > 1 && stretches[1].first + kCapacity <= count) stretches.pop_front();
}

tOutputMemory::tPlace tOutputMemory::locate(tBoardTime when) const {
    auto next = stretches.end();
    if (when < stretches.back().begin) next = std::ranges::upper_bound(stretches, when, {}, &tStretch::begin);
    if (next == stretches.begin()) return {*next, next->first};
    const tStretch& stretch = next[-1];
    const u64 steps = stretch.period == 0 ? 0 : (when - stretch.begin) / stretch.period;
    const u64 end = next == stretches.end() ? count : next->first;
    return {stretch, std::min(stretch.first + steps, end - 1)};
}

tOutputMemory::tState tOutputMemory::find(tBoardTime when) const {
    const auto [stretch, update] = locate(when);
    tState state = stretch.state;
    if (state.dac.code) state.dac.code = codes[update % kCapacity];
    if (restBegin && when >= *restBegin) state.mean.reset();
    return state;
}

}
