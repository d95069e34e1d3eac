#include "simulation/digital/port_lines.h"

#include "framework/values/utf.h"

namespace nSimulation {

tPortLines::tPortLines(const nBoards::tDigital& digital, tTerminals& signals)
    : ports(digital.ports), terminals(signals), states(ports.size()) {
    for (const nBoards::tDigitalChannel& port : digital.channels)
        for (const nBoards::tDigitalChannel& line : port.getLines()) {
            tPortState& state = states[port.index];
            tNode& node = line.txf < 0 ? terminals.getDestination(line.name)
                                       : terminals.getDestination(toUtf16("TXF" + std::to_string(line.txf)));
            node.reportChanges(state.moving, 1u << state.lines.size());
            state.lines.push_back(&node);
        }
}

u32 tPortLines::read(u32 port, u32 mask, tBoardTime time) const {
    const std::lock_guard guard(terminals.subsystems.lock);
    terminals.subsystems.catchUp();
    return look(port, mask, time).levels;
}

void tPortLines::watch(tWatcher wanted) {
    const std::lock_guard guard(terminals.subsystems.lock);
    terminals.subsystems.catchUpOrStopShort();
    watcher = std::move(wanted);
}

tPortLines::tLevels tPortLines::look(u32 port, u32 mask, tBoardTime time) const {
    const tPortState& state = states[port];
    tLevels seen{state.restingLevels & mask & ~state.moving, kNever};
    forEachLine(mask & state.moving, [&](u32 line) {
        const tDigitalSignal& signal = state.lines[line]->getSignal();
        const u64 changes = signal.countChanges(time);
        seen.levels |= u32(changes % 2) << line;
        seen.nextChange = std::min(seen.nextChange, signal.findChange(changes + 1));
    });
    return seen;
}

tBoardTime tPortLines::findEdge(u32 port, u32 risingMask, u32 fallingMask, tBoardTime after) const {
    const tPortState& state = states[port];
    tBoardTime first = kNever;
    for (const bool isRising : {true, false})
        forEachLine((isRising ? risingMask : fallingMask) & state.moving, [&](u32 line) {
            first = std::min(first, state.lines[line]->getSignal().findEdge(isRising, after));
        });
    return first;
}

void tPortLines::noteRestingLines(u32 port, tBoardTime horizon) {
    if (horizon == 0) return;
    tPortState& state = states[port];
    forEachLine(state.moving, [&](u32 line) {
        const u32 bit = 1u << line;
        const tLevels seen = look(port, bit, horizon - 1);
        if (seen.nextChange != kNever) return;
        state.moving &= ~bit;
        state.restingLevels = (state.restingLevels & ~bit) | seen.levels;
    });
}

void tPortLines::write(u32 port, u32 mask, u32 levels, tBoardTime time) {
    forEachLine(mask, [&](u32 line) { states[port].lines[line]->putOut((levels >> line & 1) != 0, time); });
    if (watcher) watcher(port, time);
}

void tPortLines::release(u32 port, u32 mask) {
    const tBoardTime now = terminals.subsystems.catchUp();
    forEachLine(mask, [&](u32 line) { states[port].lines[line]->putOut(std::nullopt, now); });
}

void tPortLines::claim(const tClaim& wanted, tStatus2& status) {
    using enum nBoards::tDirection;
    if (wanted.port >= ports.size()) return raise(status, kOutOfRange);
    const nBoards::tPort& port = ports[wanted.port];
    if (u64(wanted.used) >> port.lines != 0 || (wanted.driven != 0 && port.direction == input) ||
        (wanted.released != 0 && port.direction == output))
        return raise(status, kOutOfRange);
    for (const tClaim& other : claims)
        if (other.port == wanted.port &&
            ((wanted.driven & (other.driven | other.released)) | (wanted.released & other.driven)) != 0)
            return raise(status, kWrongState);
    forEachLine(wanted.driven, [&](u32 line) {
        const tNode& node = *states[wanted.port].lines[line];
        if (node.holder == tNode::tHolder::route) raise(status, kWrongState, aboutTakenTerminal(node.name));
    });
    if (status.isFatal()) return;
    claims.push_back(wanted);
    setHolder(wanted, tNode::tHolder::port);
}

void tPortLines::setHolder(const tClaim& claim, tNode::tHolder holder) {
    forEachLine(claim.driven, [&](u32 line) { states[claim.port].lines[line]->holder = holder; });
}

void tPortLines::giveBack(const void* owner) {
    for (const tClaim& claim : claims)
        if (claim.owner == owner) setHolder(claim, tNode::tHolder::none);
    std::erase_if(claims, [&](const tClaim& claim) { return claim.owner == owner; });
}

}
