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

bool isGenerated(std::u16string_view signal) {
    return compareCaseInsensitive(signal, kAISampleClock) == 0 || compareCaseInsensitive(signal, kAIStartTrigger) == 0;
}

// Moments before a board was plugged in are its time 0.
tBoardTime shift(tBoardTime time, i64 by) {
    return time == kNever ? kNever : static_cast<tBoardTime>(std::max<i64>(static_cast<i64>(time) + by, 0));
}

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

void tTerminals::subscribe(const std::u16string& signal) const {
    const std::lock_guard guard(lock);
    signals.try_emplace(signal);
}

void tTerminals::publish(std::u16string_view signal, tBoardTime when) {
    const std::lock_guard guard(lock);
    const auto found = signals.empty() ? signals.end() : signals.find(signal);
    if (found == signals.end()) return;
    found->second.change(true, when);
    found->second.change(false, when);
}

tTap tTerminals::follow(const std::u16string& terminal, std::u16string_view stop) const {
    constexpr int longestRoute = 8; // longer ones go round in circles
    tTap tap;
    const tTerminals* board = this;
    const tConnection* connection = router.find(terminal);
    for (int hops = 0; connection && hops < longestRoute; ++hops) {
        tap.source = connection->source.name;
        tap.isInverted ^= connection->signalModifiers == tSignalModifiers::kInverted;
        if (tTerminals* other = board->findOther(connection->source.device)) {
            board = other;
            tap.remote = other == this ? nullptr : other;
            tap.remoteLead = static_cast<i64>(clock.getOrigin() - other->clock.getOrigin());
        }
        if (board == this && compareCaseInsensitive(tap.source, stop) == 0) return tap;
        if (isGenerated(tap.source)) {
            board->subscribe(tap.source);
            return tap;
        }
        connection = board->router.find(tap.source);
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
    if (tap.remote) tap.remote->tryCatchUp();
    const tTerminals& board = tap.remote ? *tap.remote : *this;
    const std::lock_guard guard(board.lock);
    return board.find(tap)->isHigh(shift(time, tap.remoteLead)) != tap.isInverted;
}

tBoardTime tTerminals::findEdge(const tTap& tap, tBoardTime after, u64 count) const {
    if (tap.isTimebase()) return after + count * tap.tick;
    if (tap.remote) tap.remote->tryCatchUp();
    const tTerminals& board = tap.remote ? *tap.remote : *this;
    const std::lock_guard guard(board.lock);
    return shift(board.find(tap)->findEdge(!tap.isInverted, shift(after, tap.remoteLead), count), -tap.remoteLead);
}

}
