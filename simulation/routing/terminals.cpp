#include "simulation/routing/terminals.h"

namespace nSimulation {
namespace {

constexpr struct {
    std::u16string_view name;
    tBoardTime tick;
} kTimebases[]{
    {u"MasterTimebase", kUsualTick}, {u"20MHzTimebase", kUsualTick}, {u"80MHzTimebase", 12'500},
    {u"100MHzTimebase", 10'000},     {u"10MHzRefClock", 100'000},    {u"100kHzTimebase", 10'000'000},
};

constexpr std::u16string_view kGeneratedSignals[]{kAISampleClock,         kAIConvertClock, kAIStartTrigger,
                                                  kAOSampleClock,         kAOStartTrigger, kChangeDetectionEvent,
                                                  kAnalogComparisonEvent, kFrequencyOutput};

}

tBoardTime getTimebaseTick(std::u16string_view signal) {
    for (const auto& [name, tick] : kTimebases)
        if (compareCaseInsensitive(signal, name) == 0) return tick;
    return 0;
}

tTerminals::tTerminals(tScheduler& computer) : clock(computer.clock), subsystems(computer, clock) {
    const std::lock_guard guard(subsystems.lock);
    for (const auto& [name, tick] : kTimebases) findOrCreate(ownSignals, name).apply(tDigitalSignal::clock(tick, 0), 0);
    for (const std::u16string_view name : kGeneratedSignals) findOrCreate(ownSignals, name);
    findOrCreate(ownSignals, u"High").apply(true, 0);
}

tNode& tTerminals::findOrCreate(tNodes& among, std::u16string_view name) {
    const auto found = among.find(name);
    return found != among.end() ? found->second : among.try_emplace(name, name, subsystems).first->second;
}

tNode& tTerminals::getDestination(std::u16string_view name) { return findOrCreate(nodes, name); }

tNode& tTerminals::getSource(std::u16string_view name) {
    const auto own = ownSignals.find(name);
    return own != ownSignals.end() ? own->second : getDestination(name);
}

void tTerminals::drive(const std::u16string& terminal, const tDigitalSignal& signal) {
    const std::lock_guard guard(subsystems.lock);
    getSource(terminal).apply(signal, subsystems.catchUp());
}

void tTerminals::driveFromNow(const std::map<std::u16string, tDigitalSignal>& wanted) {
    const std::lock_guard guard(subsystems.lock);
    const tBoardTime now = subsystems.catchUp();
    for (const auto& [terminal, signal] : wanted) {
        tDigitalSignal shifted;
        shifted.continueWith(signal, false, now, 0);
        getSource(terminal).apply(shifted, now);
    }
}

void tTerminals::setLevel(const std::u16string& terminal, bool isHigh) {
    const std::lock_guard guard(subsystems.lock);
    getSource(terminal).apply(isHigh, subsystems.catchUp());
}

void tTerminals::pulse(const std::u16string& terminal) {
    const std::lock_guard guard(subsystems.lock);
    getSource(terminal).pulse(subsystems.catchUp());
}

void tTerminals::setFilter(std::u16string_view terminal, tBoardTime width) {
    const std::lock_guard guard(subsystems.lock);
    getSource(terminal).setFilter(width, subsystems.catchUpOrStopShort());
}

tTap tTerminals::follow(std::u16string_view terminal) const {
    const std::lock_guard guard(subsystems.lock);
    const auto found = nodes.find(terminal);
    if (found == nodes.end() || !found->second.getSource()) return {};
    return {.source = found->second.getSource()->name, .end = &found->second};
}

const tDigitalSignal& tTerminals::findSignal(const tTap& tap) const {
    static const tDigitalSignal nothing;
    if (tap.end) return tap.end->getSignal();
    for (const tNodes* among : {&ownSignals, &nodes})
        if (const auto found = among->find(std::u16string_view(tap.source)); found != among->end())
            return found->second.getSignal();
    return nothing;
}

bool tTerminals::isHigh(const tTap& tap, tBoardTime time) const {
    const std::lock_guard guard(subsystems.lock);
    subsystems.catchUp();
    return findSignal(tap).isHigh(time) != tap.isInverted;
}

tBoardTime tTerminals::findEdge(const tTap& tap, tBoardTime after, u64 count) const {
    const std::lock_guard guard(subsystems.lock);
    subsystems.catchUp();
    return findSignal(tap).findEdge(!tap.isInverted, after, count);
}

}
