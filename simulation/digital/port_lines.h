#pragma once
// The lines of a simulated board's ports. Each is a terminal: "TXF3" where it has such a number, else "port0/line3". It
// shows what comes from outside, unless the board drives it.

#include "plugin/boards/digital.h"
#include "simulation/routing/terminals.h"

namespace nSimulation {

// In masks and levels bit n is line n.
class tPortLines {
  public:
    tPortLines(const nBoards::tDigital& digital, tTerminals& signals);

    const tTap& getLine(u32 port, u32 line) const { return taps[port][line]; }
    u32 getByteCount(u32 port) const { return (ports[port].lines + 7) / 8; }
    u32 read(u32 port, u32 mask, tBoardTime time) const;
    // Called at each write and each clocked update, even if no level changes; may be null.
    using tWatcher = std::function<void(u32 port, tBoardTime time)>;
    void watch(tWatcher wanted);

    // From here on with the lock of the subsystems held. Lines that are written stay driven until they are released.
    void write(u32 port, u32 mask, u32 levels, tBoardTime time);
    void release(u32 port, u32 mask);

    // What a task does with lines. One that drives a line has it for itself, but for those that only read.
    struct tClaim {
        const void* owner;
        u32 port, used, driven, released;
    };
    // -50003 for lines that the port does not have or cannot drive, -50006 for those of another task.
    void claim(const tClaim& wanted, tStatus2& status);
    void giveBack(const void* owner);

  private:
    const std::span<const nBoards::tPort> ports;
    tTerminals& terminals;
    std::vector<std::vector<tTap>> taps;
    std::vector<tClaim> claims;
    tWatcher watcher;
};

// Calls the function with the number of each bit that is set.
template <class Function> void forEachLine(u32 mask, Function function) {
    for (; mask != 0; mask &= mask - 1) function(static_cast<u32>(std::countr_zero(mask)));
}

}
