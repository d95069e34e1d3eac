#include "simulation/digital/clocked_transfer.h"

#include "framework/status/catalogue/transfer.h"

#include <cstring>

namespace nSimulation {

tFixedTime toTimestamp(tBoardClock& clock, tBoardTime moment) {
    return getClock().getTime() + tFixedTime::fromSeconds(-toSeconds(clock.getNow() - moment));
}

tClockedTransfer::tClockedTransfer(tDigitalEngine& ports, tClockedProgram wanted, tTap sampleClock)
    : engine(ports), program(std::move(wanted)), clock(std::move(sampleClock)), last(engine.terminals.clock.getNow()) {
    engine.start(getUnit(), *this);
}

tClockedTransfer::~tClockedTransfer() {
    engine.stop(getUnit(), *this);
    if (!isOver && !program.isOutput) finish(0); // readers stop waiting
}

void tClockedTransfer::take(tBoardTime edge) {
    last = edge;
    if (program.awaitsFirstSample && samples == 0 && program.buffer->getUnread() == 0) return;
    if (!(program.isOutput ? update() : sample())) return finish(kSamplesLost);
    if (++samples == program.totalSamples) finish(0);
}

bool tClockedTransfer::sample() {
    if (samples == 0) program.buffer->setStartTime(toTimestamp(engine.terminals.clock, last));
    const u32 seen = engine.lines.read(0, program.lineMask, last);
    return program.buffer->write(1, [&](std::span<u8> place) { std::memcpy(place.data(), &seen, place.size()); }) == 1;
}

bool tClockedTransfer::update() {
    u32 next = 0;
    if (program.buffer->read(1, [&](std::span<const u8> found) { std::memcpy(&next, found.data(), found.size()); }) ==
        0)
        return false;
    engine.lines.write(0, samples == 0 ? program.lineMask : program.lineMask & (next ^ levels), next, last);
    levels = next;
    return true;
}

void tClockedTransfer::finish(i32 failure) {
    program.buffer->finish(failure);
    isOver = true;
}

}
