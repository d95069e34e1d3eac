#pragma once
// One terminal of a simulated board, or one signal inside it. It has one driver at a time: a route, else a port, else
// what is applied to it. Each change of its level is passed on along the routes at once, so whoever uses a signal looks
// at one node only, and never needs to know where the signal comes from.

#include "simulation/routing/digital_signal.h"
#include "simulation/timing/subsystems.h"

#include <optional>
#include <string>

namespace nSimulation {

// A node is used with the lock of the subsystems held. Changes take place at the moment of an event or of a catch-up.
class tNode {
  public:
    tNode(std::u16string_view terminal, const tSubsystems& board);
    tNode(const tNode&) = delete;
    tNode& operator=(const tNode&) = delete;

    const tDigitalSignal& getSignal() const { return level; }
    // Null unless a route drives it.
    const tNode* getSource() const { return source; }
    const std::vector<tNode*>& getDestinations() const { return destinations; }
    bool hasDestinations() const { return !destinations.empty(); }
    bool isOnBoardOf(const tNode& other) const { return &subsystems == &other.subsystems; }

    // What comes from outside or, for a signal of the board's own, from its generator.
    void apply(const tDigitalSignal& signal, tBoardTime when);
    void apply(bool isHigh, tBoardTime when);
    void pulse(tBoardTime when);
    // A pulse of the board's own can only be seen at the end of a route.
    void passOnPulse(tBoardTime when) {
        if (hasDestinations()) pulse(when);
    }
    // The level that a port puts out; none when the port releases the line.
    void putOut(std::optional<bool> isHigh, tBoardTime when);
    // The source may be on another board.
    void connect(tNode& from, bool inverts, tBoardTime when);
    void disconnect(tBoardTime when);
    // A level counts only when it has lasted that long, as the present one has. A width of 0 removes the filter.
    void setFilter(tBoardTime width, tBoardTime when);

    // The node sets that bit in the mask whenever its signal gets another course.
    void reportChanges(u32& mask, u32 bit) { changeMask = &mask, changeBit = bit; }

    const std::u16string name;
    // Who has reserved it, from a commit to its uncommit.
    enum class tHolder { none, route, port } holder = tHolder::none;

  private:
    struct tFilter {
        tBoardTime width;
        tDigitalSignal input;
    };

    // `first` is the node at which the change began.
    void update(tBoardTime when, const tNode& first);
    bool leadsTo(const tNode& first) const;
    tBoardTime toTimeOf(const tNode& other, tBoardTime time) const;

    const tSubsystems& subsystems;
    tDigitalSignal level, applied;
    std::optional<bool> portLevel;
    tNode* source = nullptr;
    bool isInverted = false;
    std::vector<tNode*> destinations;
    std::optional<tFilter> filter;
    u32* changeMask = nullptr;
    u32 changeBit = 0;
};

}
