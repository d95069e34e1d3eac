#include "simulation/digital/clocked_transfer.h"

#include "framework/status/catalogue/transfer.h"
#include "simulation/timing/take_scans.h"

#include <algorithm>
#include <cstring>

namespace nSimulation {
namespace {

constexpr u64 kLargestBlock = 4096; // samples of one event, so that an event is short

// A port has one byte or four.
void fill(std::span<u8> place, u32 sample, std::size_t bytes) {
    if (bytes == 1)
        std::ranges::fill(place, static_cast<u8>(sample));
    else
        for (std::size_t i = 0; i < place.size(); i += sizeof sample) std::memcpy(&place[i], &sample, sizeof sample);
}

}

tClockedTransfer::tClockedTransfer(tDigitalEngine& ports, tClockedProgram wanted, const tDigitalSignal& sampleClock)
    : engine(ports), program(std::move(wanted)), clock(sampleClock) {
    lastRise = clock.countRises(engine.start(getUnit(), *this, program.isOutput ? 0 : program.lineMask));
}

tClockedTransfer::~tClockedTransfer() {
    engine.stop(getUnit(), *this);
    if (!isOver) finish(0); // whoever waits for it stops waiting
}

tBoardTime tClockedTransfer::getNextTime() const {
    if (isOver || (program.isOutput && !engine.isObserved(program.lineMask))) return kNever;
    return clock.findRise(lastRise + 1);
}

void tClockedTransfer::act(tBoardTime when, tBoardTime until) {
    if (program.isOutput)
        update(1);
    else
        sample(when, until);
}

void tClockedTransfer::advance(tBoardTime until) {
    if (program.isOutput) {
        if (const u64 edges = countEdgesBefore(until)) update(edges);
        return;
    }
    engine.lines.noteRestingLines(0, until);
    if (samples == 0) return; // the first one gives the start time
    const u64 coming = limitToTotal(countEdgesBefore(engine.terminals.subsystems.getTarget()));
    const u64 skipped = program.buffer->skipOverwritten(coming);
    account(skipped, skipped);
}

void tClockedTransfer::giveUp() {
    if (!isOver) finish(kSamplesLost);
}

u64 tClockedTransfer::countEdgesBefore(tBoardTime time) const {
    return time == 0 ? 0 : std::max(clock.countRises(time - 1), lastRise) - lastRise;
}

void tClockedTransfer::sample(tBoardTime when, tBoardTime until) {
    if (samples == 0) program.buffer->setStartTime(engine.terminals.clock.toTimestamp(when));
    const tPortLines::tLevels seen = engine.lines.look(0, program.lineMask, when);
    const u64 edges = countEdgesBefore(std::min(until, seen.nextChange));
    const u64 wanted = limitToTotal(std::clamp<u64>(edges, 1, kLargestBlock));
    const std::size_t bytes = program.buffer->getBytesPerScan();
    account(wanted, program.buffer->write(wanted, [&](std::span<u8> place) { fill(place, seen.levels, bytes); }));
}

void tClockedTransfer::update(u64 edges) {
    if (program.awaitsFirstSample && samples == 0 && program.buffer->getUnread() == 0) {
        lastRise += edges;
        return;
    }
    u32 next = 0;
    const u64 wanted = limitToTotal(edges);
    const u64 done = takeScans(*program.buffer, wanted, {reinterpret_cast<u8*>(&next), sizeof next});
    if (done != 0) {
        const u32 changed = samples == 0 ? program.lineMask : program.lineMask & (next ^ levels);
        engine.lines.write(0, changed, next, clock.findRise(lastRise + done));
        levels = next;
    }
    account(wanted, done);
}

u64 tClockedTransfer::limitToTotal(u64 edges) const {
    return program.totalSamples == 0 ? edges : std::min(edges, program.totalSamples - samples);
}

void tClockedTransfer::account(u64 wanted, u64 done) {
    lastRise += done;
    samples += done;
    if (done < wanted)
        finish(kSamplesLost);
    else if (samples == program.totalSamples)
        finish(0);
}

void tClockedTransfer::finish(i32 failure) {
    program.buffer->finish(failure);
    isOver = true;
}

}
