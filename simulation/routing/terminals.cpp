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

bool isGenerated(std::u16string_view signal) {
    constexpr std::u16string_view generated[]{kAISampleClock, kAIStartTrigger, kAOSampleClock, kAOStartTrigger,
                                              kChangeDetectionEvent};
    return std::ranges::any_of(generated, [&](auto name) { return compareCaseInsensitive(signal, name) == 0; });
}

// Moments before a board was plugged in are its time 0.
tBoardTime shift(tBoardTime time, i64 by) {
    return time == kNever ? kNever : static_cast<tBoardTime>(std::max<i64>(static_cast<i64>(time) + by, 0));
}

}

template <class Change> void tTerminals::changeInput(std::u16string_view terminal, tBoardTime when, Change change) {
    const std::lock_guard guard(lock);
    if (const auto overridden = outside.find(terminal); overridden != outside.end()) return change(overridden->second);
    changeLevel(terminal, when, change);
}

template <class Change> void tTerminals::changeLevel(std::u16string_view terminal, tBoardTime when, Change change) {
    auto seen = signals.find(terminal);
    if (seen == signals.end()) seen = signals.try_emplace(terminal).first;
    const auto filter = filters.find(terminal);
    if (filter == filters.end()) return change(seen->second);
    auto& [width, input] = filter->second;
    change(input);
    seen->second.continueWith(input.filtered(width), when);
}

void tTerminals::stopClock(std::u16string_view terminal) {
    const tBoardTime now = clock.getNow();
    changeInput(terminal, now, [&](tDigitalSignal& input) { input.stopClock(now); });
}

void tTerminals::setFilter(std::u16string_view terminal, tBoardTime width) {
    const tBoardTime now = clock.getNow();
    const std::lock_guard guard(lock);
    if (const auto old = filters.find(terminal); old != filters.end()) {
        const auto removed = filters.extract(old);
        signals.find(terminal)->second.continueWith(removed.mapped().input, now);
    }
    if (width == 0) return;
    tDigitalSignal& seen = signals[terminal];
    tDigitalSignal input; // its present level counts as settled
    input.change(seen.isHigh(now), 0);
    input.continueWith(seen, now);
    const tDigitalSignal output = input.filtered(width);
    filters.try_emplace(terminal, width, std::move(input));
    seen.continueWith(output, now);
}

void tTerminals::setLevel(const std::u16string& terminal, bool isHigh) {
    subsystems.catchUp();
    change(terminal, isHigh, clock.getNow());
}

void tTerminals::pulse(const std::u16string& terminal) {
    subsystems.catchUp();
    const tBoardTime now = clock.getNow();
    change(terminal, true, now);
    change(terminal, false, now);
}

void tTerminals::drive(const std::u16string& terminal, tDigitalSignal signal) {
    subsystems.catchUp();
    changeInput(terminal, clock.getNow(), [&](tDigitalSignal& input) { input = std::move(signal); });
}

void tTerminals::change(const std::u16string& terminal, bool isHigh, tBoardTime when) {
    changeInput(terminal, when, [&](tDigitalSignal& input) { input.change(isHigh, when); });
    subsystems.noteChange();
}

void tTerminals::driveTogether(const std::map<std::u16string, tDigitalSignal>& wanted) {
    const std::lock_guard guard(subsystems.lock);
    subsystems.catchUp();
    for (const auto& [terminal, signal] : wanted)
        changeInput(terminal, clock.getNow(), [&](tDigitalSignal& input) { input = signal; });
}

void tTerminals::putOut(std::u16string_view terminal, bool isHigh, tBoardTime when, bool keepsPast) {
    const std::lock_guard guard(lock);
    changeLevel(terminal, when, [&](tDigitalSignal& level) {
        if (!outside.contains(terminal)) outside.emplace(terminal, level);
        if (!keepsPast) level.forgetBefore(when);
        level.change(isHigh, when);
    });
    subsystems.noteChange();
}

void tTerminals::release(std::u16string_view terminal) {
    subsystems.catchUp();
    const tBoardTime now = clock.getNow();
    const std::lock_guard guard(lock);
    const auto overridden = outside.find(terminal);
    if (overridden == outside.end()) return;
    changeLevel(terminal, now, [&](tDigitalSignal& level) { level.continueWith(overridden->second, now); });
    outside.erase(overridden);
}

void tTerminals::subscribe(tTap& tap) const {
    const std::lock_guard guard(lock);
    signals.try_emplace(tap.source);
    auto& known = listeners[tap.source];
    std::erase_if(known, [](const auto& listener) { return listener.expired(); });
    known.push_back(tap.position = std::make_shared<tBoardTime>(0));
}

void tTerminals::publish(std::u16string_view signal, tBoardTime when) {
    const std::lock_guard guard(lock);
    const auto found = listeners.empty() ? listeners.end() : listeners.find(signal);
    if (found == listeners.end()) return;
    tBoardTime needed = kNever;
    for (const auto& listener : found->second)
        if (const auto position = listener.lock()) needed = std::min(needed, *position);
    if (needed == kNever) return;
    tDigitalSignal& pulses = signals.find(signal)->second;
    pulses.forgetBefore(needed);
    pulses.change(true, when);
    pulses.change(false, when);
    subsystems.noteChange();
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
            board->subscribe(tap);
            return tap;
        }
        connection = board->router.find(tap.source);
        if (connection && connection->source.name == kFrequencyOutput && !board->findOther(connection->source.device))
            break;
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

// Gives the board on which the signal begins.
const tTerminals& tTerminals::catchUpWith(const tTap& tap) const {
    if (!tap.remote) {
        subsystems.letOthersCatchUp();
        return *this;
    }
    tap.remote->subsystems.tryCatchUp();
    return *tap.remote;
}

bool tTerminals::isHigh(const tTap& tap, tBoardTime time) const {
    if (compareCaseInsensitive(tap.source, u"High") == 0) return !tap.isInverted;
    const tTerminals& board = catchUpWith(tap);
    const std::lock_guard guard(board.lock);
    return board.find(tap)->isHigh(shift(time, tap.remoteLead)) != tap.isInverted;
}

tBoardTime tTerminals::findEdge(const tTap& tap, tBoardTime after, u64 count) const {
    if (tap.isTimebase()) return after + count * tap.tick;
    const tTerminals& board = catchUpWith(tap);
    const std::lock_guard guard(board.lock);
    if (tap.position) *tap.position = shift(after, tap.remoteLead);
    return shift(board.find(tap)->findEdge(!tap.isInverted, shift(after, tap.remoteLead), count), -tap.remoteLead);
}

}
