#include "simulation/digital/digital_engine.h"

namespace nSimulation {

tBoardTime tDigitalEngine::start(tUnit unit, iSubsystem& subsystem, u32 sampledLines) {
    using tKind = iSubsystem::tKind;
    constexpr tKind kinds[]{tKind::digitalOutput, tKind::changeDetection, tKind::digitalInput};
    stop(unit, subsystem);
    const tBoardTime now = terminals.subsystems.catchUp();
    terminals.subsystems.add(subsystem, kinds[unit]);
    runs[unit] = {&subsystem, sampledLines};
    return now;
}

void tDigitalEngine::stop(tUnit unit, const iSubsystem& subsystem) {
    if (runs[unit].subsystem != &subsystem) return;
    terminals.subsystems.catchUpOrStopShort();
    terminals.subsystems.remove(subsystem);
    runs[unit] = {};
}

// No route begins at a clocked line.
bool tDigitalEngine::isObserved(u32 mask) const {
    const auto samples = [=](const tRun& run) { return (run.sampledLines & mask) != 0 && run.subsystem->isRunning(); };
    return lines.isWatched() || samples(runs[changeDetection]) || samples(runs[clockedInput]);
}

}
