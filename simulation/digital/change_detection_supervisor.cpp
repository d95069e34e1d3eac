#include "simulation/digital/change_detection_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "simulation/digital/clocked_transfer.h"

namespace nSimulation {

void tChangeDetectionSupervisor::_reserve(tStatus2& status) {
    u32 missing = settings.risingMask | settings.fallingMask;
    _forEach<tPortSupervisor>([&](const tPortSupervisor& port) {
        if (port.getPort() == 0) missing &= ~port.settings.lineMask;
    });
    if (missing != 0) return raise(status, kUndefined);
    _takeUnit(tDigitalEngine::changeDetection, status);

    const tPortLines& lines = _getEngine().lines;
    watched.clear();
    forEachLine(settings.risingMask, [&](u32 line) { watched.push_back(lines.getLine(0, line)); });
    forEachLine(settings.fallingMask, [&](u32 line) { watched.push_back({lines.getLine(0, line).source, true}); });
    if (settings.withTransfer) return;

    source = _find<tRecordSupervisor<false>>(settings.sourcePrimitiveID, status);
    if (!source || source->getBytes() != settings.sampleByteCount) return raise(status, kOutOfRange);
    latch = std::make_shared<tScanBuffer>(1, settings.sampleByteCount, tScanBuffer::tWhenFull::overwrite);
    reader.emplace(task->computer, latch, tFixedTime());
}

void tChangeDetectionSupervisor::_serve(u32 request, tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (request == tControlOperation::kStart) start();
    if (request == tControlOperation::kStop) stop();
    if (request != nZVQLR100::kGetChangeOverflow) return;
    if (!out) return raise(status, kNullPointer);
    _getEngine().terminals.subsystems.catchUp();
    out->writeU32(hasOverflow, status);
}

void tChangeDetectionSupervisor::start() {
    last = _getEngine().terminals.clock.getNow();
    changes = 0;
    hasOverflow = false;
    _getEngine().start(tDigitalEngine::changeDetection, *this);
}

void tChangeDetectionSupervisor::stop() {
    _getEngine().stop(tDigitalEngine::changeDetection, *this);
    if (latch) latch->finish(0);
}

tBoardTime tChangeDetectionSupervisor::findEdge() const {
    tBoardTime first = kNever;
    if (isComplete()) return first;
    for (const tTap& line : watched) first = std::min(first, _getEngine().terminals.findEdge(line, last));
    return first;
}

void tChangeDetectionSupervisor::take(tBoardTime edge) {
    tTerminals& terminals = _getEngine().terminals;
    terminals.publish(kChangeDetectionEvent, edge);
    last = edge;
    ++changes;
    if (!latch) return;
    latch->setStartTime(toTimestamp(terminals.clock, edge));
    latch->write(1, [&](std::span<u8> place) { source->access(place.data(), edge); });
    hasOverflow |= latch->takeLoss();
    if (isComplete()) latch->finish(0);
}

}
