#include "simulation/digital/port_lines.h"

#include "framework/values/utf.h"

namespace nSimulation {

tPortLines::tPortLines(const nBoards::tDigital& digital, tTerminals& signals)
    : ports(digital.ports), terminals(signals), taps(ports.size()) {
    for (const nBoards::tDigitalChannel& port : digital.channels)
        for (const nBoards::tDigitalChannel& line : port.getLines())
            taps[port.index].push_back({line.txf < 0 ? std::u16string(std::u16string_view(line.name))
                                                     : toUtf16("TXF" + std::to_string(line.txf))});
}

u32 tPortLines::read(u32 port, u32 mask, tBoardTime time) const {
    u32 levels = 0;
    forEachLine(mask, [&](u32 line) { levels |= u32(terminals.isHigh(taps[port][line], time)) << line; });
    return levels;
}

void tPortLines::watch(tWatcher wanted) {
    const std::lock_guard guard(terminals.subsystems.lock);
    watcher = std::move(wanted);
}

void tPortLines::write(u32 port, u32 mask, u32 levels, tBoardTime time) {
    // No route begins at a line without a TXF number, so its earlier levels are never needed.
    const bool keepsPast = ports[port].firstTXF >= 0;
    forEachLine(mask,
                [&](u32 line) { terminals.putOut(taps[port][line].source, levels >> line & 1, time, keepsPast); });
    if (watcher) watcher(port, time);
}

void tPortLines::release(u32 port, u32 mask) {
    forEachLine(mask, [&](u32 line) { terminals.release(taps[port][line].source); });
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
    claims.push_back(wanted);
}

void tPortLines::giveBack(const void* owner) {
    std::erase_if(claims, [&](const tClaim& claim) { return claim.owner == owner; });
}

}
