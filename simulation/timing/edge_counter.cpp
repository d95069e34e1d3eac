#include "simulation/timing/edge_counter.h"

namespace nSimulation {
namespace {

bool isNamed(const tNode& node, std::u16string_view name) { return compareCaseInsensitive(node.name, name) == 0; }

}

tEdgeSource findClock(tTerminals& terminals, std::u16string_view clock, std::u16string_view timebase) {
    const tNode &clockInput = terminals.getDestination(clock), &timebaseInput = terminals.getDestination(timebase);
    if (clockInput.getSource() && clockInput.getSource() != &timebaseInput) return {&clockInput.getSignal()};

    const tNode* origin = timebaseInput.getSource();
    if (origin && isNamed(*origin, u"ai/SampleClockTimebase")) origin = origin->getSource(); // shared by conversions
    const tBoardTime tick = origin ? getTimebaseTick(origin->name) : kUsualTick;
    return {tick == 0 ? &timebaseInput.getSignal() : nullptr, tick, true};
}

const tDigitalSignal* findTrigger(tTerminals& terminals, std::u16string_view trigger) {
    const tNode& input = terminals.getDestination(trigger);
    const tNode* const origin = input.getSource();
    return !origin || isNamed(*origin, u"Software") || isNamed(*origin, u"None") ? nullptr : &input.getSignal();
}

const tDigitalSignal* findPauseTrigger(tTerminals& terminals, std::u16string_view trigger) {
    const tNode& input = terminals.getDestination(trigger);
    // "High" stands for no trigger, though it is inverted on its way like every other signal.
    return !input.getSource() || isNamed(*input.getSource(), u"High") ? nullptr : &input.getSignal();
}

void tEdgeCounter::await(u64 edges, tBoardTime now) {
    from = now;
    count = edges;
    if (source.signal) awaitedRise = source.signal->countRises(now) + edges;
}

tBoardTime tEdgeCounter::getTime() const {
    if (from == kNever) return kNever;
    if (!source.signal || count == 0) return from + count * source.tick;
    while (source.signal->findRise(awaitedRise - count + 1) <= from) ++awaitedRise;
    return source.signal->findRise(awaitedRise);
}

u64 tEdgeCounter::countFurtherEdges(tBoardTime until) const {
    const tBoardTime time = getTime();
    if (until <= time) return 0;
    if (!source.signal) return (until - 1 - time) / source.tick;
    return source.signal->countRises(until - 1) - source.signal->countRises(time);
}

tBoardTime tEdgeCounter::findFurtherEdge(u64 n) const {
    return source.signal && n != 0 ? source.signal->findEdge(true, getTime(), n) : getTime() + n * source.tick;
}

}
