/*
 * Watches lines of port 0 for edges and passes a pulse on for each. Without a transfer, it also
 * samples its source at the edge into a latch, from which the reader takes it; with one, a clocked
 * input in the same task does the sampling. Whether there is a latch tells the two ways apart
 * after the reservation. While it runs, getNextTime gives the next edge and act deals with it.
 */
#include "simulation/digital/change_detection_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "framework/status/catalogue/transfer.h"

namespace nSimulation {

void tChangeDetectionSupervisor::_reserve(tStatus2& status) {
    // Each watched line has to belong to a port 0 supervisor of the task. Rising 0x03 and falling
    // 0x04 with a port mask of 0x03 leave 0x04 missing, which fails.
    u32 missing = settings.risingMask | settings.fallingMask;
    _forEach<tPortSupervisor>([&](const tPortSupervisor& port) {
        if (port.getPort() == 0) missing &= ~port.settings.lineMask;
    });
    if (missing != 0) return raise(status, kUndefined);
    _takeUnit(tDigitalEngine::changeDetection, status);
    event = &_getEngine().terminals.getSource(kChangeDetectionEvent);
    if (settings.withTransfer) return;

    source = _find<tRecordSupervisor<false>>(settings.sourcePrimitiveID, status);
    if (!source || source->getBytes() != settings.sampleByteCount) return raise(status, kOutOfRange);
    // Holds a single scan. A second edge before the reader has come overwrites the first, which
    // counts as a loss.
    latch = std::make_shared<tScanBuffer>(1, settings.sampleByteCount, tScanBuffer::tWhenFull::overwrite);
    reader.emplace(tFIFOWait{task->computer, isAborted}, latch, tFixedTime());
}

void tChangeDetectionSupervisor::_serve(u32 request, tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (request == tControlOperation::kStart) start();
    if (request == tControlOperation::kStop) stop();
    if (request != nZVQLR100::kGetChangeOverflow) return;
    if (!out) return raise(status, kNullPointer);
    // Edges that are due by now have to be dealt with first, or the flag would miss their losses.
    _getEngine().terminals.subsystems.catchUp();
    out->writeU32(hasOverflow, status);
}

void tChangeDetectionSupervisor::start() {
    // The source may read lines that are not watched, so with a latch all of them are sampled.
    const u32 sampledLines = latch ? ~0u : settings.risingMask | settings.fallingMask;
    last = _getEngine().start(tDigitalEngine::changeDetection, *this, sampledLines);
    changes = 0;
    hasOverflow = hasGivenUp = false;
}

void tChangeDetectionSupervisor::stop() {
    _getEngine().stop(tDigitalEngine::changeDetection, *this);
    // After giveUp the latch has already been finished with kSamplesLost, which a 0 must not
    // follow.
    if (latch && !hasGivenUp) latch->finish(0);
}

tBoardTime tChangeDetectionSupervisor::getNextTime() const {
    return isRunning() ? _getEngine().lines.findEdge(0, settings.risingMask, settings.fallingMask, last) : kNever;
}

void tChangeDetectionSupervisor::act(tBoardTime when, tBoardTime) {
    // The next search for an edge starts from here; without this it would start from the old place
    // again.
    last = when;
    ++changes;
    event->passOnPulse(when);
    if (!latch) return;
    latch->setStartTime(_getEngine().terminals.clock.toTimestamp(when));
    latch->write(1, [&](std::span<u8> place) { source->access(place.data(), when); });
    // Adds up, so one loss stays visible until the next start.
    hasOverflow |= latch->takeLoss();
    if (isComplete()) latch->finish(0);
}

// With a transfer, the clocked input is part of the same task. It ends before the change detection only by a loss.
bool tChangeDetectionSupervisor::hasLostSamples() const {
    if (latch) return hasOverflow;
    const iSubsystem* const transfer = _getEngine().terminals.subsystems.findRunning(tKind::digitalInput);
    return !transfer || transfer->hasLostSamples();
}

void tChangeDetectionSupervisor::giveUp() {
    // Marks the end as a loss for stop(). With a transfer there is no latch to finish, so the
    // clocked input is told to give up instead.
    hasOverflow = hasGivenUp = true;
    if (latch) return latch->finish(kSamplesLost);
    if (iSubsystem* const transfer = _getEngine().terminals.subsystems.findRunning(tKind::digitalInput))
        transfer->giveUp();
}

}
