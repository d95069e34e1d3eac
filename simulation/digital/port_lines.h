#pragma once
// The lines of a simulated board's ports. Each is a terminal: "TXF3" where it has such a number, else "port0/line3". It
// shows what comes from outside, unless the port or a route drives it.

#include "plugin/boards/digital.h"
#include "simulation/routing/terminals.h"

#include <bit>
#include <functional>

namespace nSimulation {

// In masks and levels bit n is line n.
class tPortLines {
  public:
    tPortLines(const nBoards::tDigital& digital, tTerminals& signals);

    tTap getLine(u32 port, u32 line) const { return {states[port].lines[line]->name}; }
    u32 getByteCount(u32 port) const { return (ports[port].lines + 7) / 8; }
    u32 read(u32 port, u32 mask, tBoardTime time) const;
    // The watcher is called at each write and each clocked update, even if no level changes. It may be null.
    using tWatcher = std::function<void(u32 port, tBoardTime time)>;
    void watch(tWatcher wanted);

    // The rest needs the lock of the subsystems.
    bool isWatched() const { return watcher != nullptr; }
    struct tLevels {
        u32 levels;
        tBoardTime nextChange; // of any of the lines, as far as it is known
    };
    tLevels look(u32 port, u32 mask, tBoardTime time) const;
    // The first edge after the moment among those that the two masks select.
    tBoardTime findEdge(u32 port, u32 risingMask, u32 fallingMask, tBoardTime after) const;
    // Lines that have no change at the horizon or later cost nothing from now on, until they get one.
    void noteRestingLines(u32 port, tBoardTime horizon);

    // Lines that are written stay driven until they are released.
    void write(u32 port, u32 mask, u32 levels, tBoardTime time);
    void release(u32 port, u32 mask);

    // What a task does with lines. One that drives a line has it for itself, but for those that only read.
    struct tClaim {
        const void* owner;
        u32 port, used, driven, released;
    };
    // Lines that the port does not have or cannot drive give kOutOfRange. Those of another task give kWrongState, and
    // so does driving a terminal that a route holds.
    void claim(const tClaim& wanted, tStatus2& status);
    void giveBack(const void* owner);

  private:
    struct tPortState {
        std::vector<tNode*> lines;
        u32 moving = 0;        // the lines that have to be looked at
        u32 restingLevels = 0; // of the others
    };

    void setHolder(const tClaim& claim, tNode::tHolder holder);

    const std::span<const nBoards::tPort> ports;
    tTerminals& terminals;
    std::vector<tPortState> states;
    std::vector<tClaim> claims;
    tWatcher watcher;
};

// Calls the function with the number of each bit that is set.
template <class Function> void forEachLine(u32 mask, Function function) {
    for (; mask != 0; mask &= mask - 1) function(static_cast<u32>(std::countr_zero(mask)));
}

}
