#include "simulation/terminals.h"

namespace nSimulation {
namespace {

constexpr struct {
    std::u16string_view name;
    tBoardTime tick;
} kTimebases[]{
    {u"MasterTimebase", kUsualTick}, {u"20MHzTimebase", kUsualTick}, {u"80MHzTimebase", 12'500},
    {u"100MHzTimebase", 10'000},     {u"10MHzRefClock", 100'000},    {u"100kHzTimebase", 10'000'000},
};

}

void tTerminals::setLevel(const std::u16string& terminal, bool isHigh) {
    catchUp();
    change(terminal, isHigh, clock.getNow());
}

void tTerminals::pulse(const std::u16string& terminal) {
    catchUp();
    const tBoardTime now = clock.getNow();
    change(terminal, true, now);
    change(terminal, false, now);
}

void tTerminals::drive(const std::u16string& terminal, tDigitalSignal signal) {
    catchUp();
    const std::lock_guard guard(lock);
    signals[terminal] = std::move(signal);
}

void tTerminals::change(const std::u16string& terminal, bool isHigh, tBoardTime when) {
    const std::lock_guard guard(lock);
    signals[terminal].change(isHigh, when);
}

tTap tTerminals::follow(const std::u16string& terminal, std::u16string_view stop) const {
    constexpr int longestRoute = 8; // longer ones go round in circles
    tTap tap;
    const tConnection* connection = router.find(terminal);
    for (int hops = 0; connection && hops < longestRoute; ++hops) {
        tap.source = connection->source.name;
        tap.isInverted ^= connection->signalModifiers == tSignalModifiers::kInverted;
        if (compareCaseInsensitive(tap.source, stop) == 0) return tap;
        connection = router.find(tap.source);
    }
    for (const auto& [name, tick] : kTimebases)
        if (compareCaseInsensitive(tap.source, name) == 0) tap.tick = tick;
    return tap;
}

const tDigitalSignal* tTerminals::find(const tTap& tap) const {
    static const tDigitalSignal nothing;
    const auto found = signals.find(tap.source);
    return found == signals.end() ? &nothing : &found->second;
}

bool tTerminals::isHigh(const tTap& tap, tBoardTime time) const {
    if (compareCaseInsensitive(tap.source, u"High") == 0) return !tap.isInverted;
    const std::lock_guard guard(lock);
    return find(tap)->isHigh(time) != tap.isInverted;
}

tBoardTime tTerminals::findEdge(const tTap& tap, tBoardTime after, u64 count) const {
    if (tap.isTimebase()) return after + count * tap.tick;
    const std::lock_guard guard(lock);
    return find(tap)->findEdge(!tap.isInverted, after, count);
}

}
