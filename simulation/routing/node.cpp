#include "simulation/routing/node.h"

#include <algorithm>

namespace nSimulation {

tNode::tNode(std::u16string_view terminal, const tSubsystems& board) : name(terminal), subsystems(board) {
    level.reserve(); // to stop a signal or to give a terminal back then needs no memory
    applied.reserve();
}

void tNode::apply(const tDigitalSignal& signal, tBoardTime when) {
    applied.forgetBefore(when);
    applied.continueWith(signal, false, when, when);
    if (!source && !portLevel) update(when, *this);
}

void tNode::apply(bool isHigh, tBoardTime when) {
    applied.forgetBefore(when);
    applied.change(isHigh, when);
    if (!source && !portLevel) update(when, *this);
}

void tNode::pulse(tBoardTime when) {
    apply(true, when);
    apply(false, when);
}

void tNode::putOut(std::optional<bool> isHigh, tBoardTime when) {
    if (portLevel == isHigh) return;
    portLevel = isHigh;
    update(when, *this);
}

void tNode::connect(tNode& from, bool inverts, tBoardTime when) {
    from.destinations.push_back(this);
    source = &from;
    isInverted = inverts;
    update(when, *this);
}

void tNode::disconnect(tBoardTime when) {
    if (!source) return;
    std::erase(source->destinations, this);
    source = nullptr;
    update(when, *this);
}

void tNode::setFilter(tBoardTime width, tBoardTime when) {
    filter.reset();
    update(when, *this);
    if (width == 0) return;
    filter.emplace(tFilter{width, {}});
    update(when, *this);
}

void tNode::update(tBoardTime when, const tNode& first) {
    level.forgetBefore(subsystems.getHorizon());
    if (filter) filter->input.forgetBefore(when);
    if (changeMask) *changeMask |= changeBit;

    tDigitalSignal& driven = filter ? filter->input : level;
    if (source && this == &first && leadsTo(first))
        driven.change(false, when); // routes that go round in a circle carry nothing
    else if (source)
        driven.continueWith(source->level, isInverted, when, toTimeOf(*source, when));
    else if (portLevel)
        driven.change(*portLevel, when);
    else
        driven.continueWith(applied, false, when, when);
    if (filter) level.continueFiltered(driven, filter->width, when);

    for (tNode* destination : destinations)
        if (destination != &first) destination->update(toTimeOf(*destination, when), first);
}

// A node has one source, so the only circle that the routes from the first node can enter is one through that node.
bool tNode::leadsTo(const tNode& first) const {
    return std::ranges::any_of(destinations, [&](const tNode* next) { return next == &first || next->leadsTo(first); });
}

tBoardTime tNode::toTimeOf(const tNode& other, tBoardTime time) const {
    return other.subsystems.clock.fromComputer(subsystems.clock.toComputer(time));
}

}
