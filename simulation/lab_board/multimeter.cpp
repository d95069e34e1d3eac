#include "simulation/lab_board/multimeter.h"

namespace nSimulation {
namespace {

using namespace nBoards::nMultimeterFunction;

constexpr u32 kHighTerminal = 18, kLowTerminal = 26;
constexpr tBoardTime kWindow = 100'000'000'000; // a tenth of a second

struct tParts {
    double mean, rms; // of the DC part and of the AC part
};

// Over the window that begins there. The count is prime, so that no round frequency looks like DC.
template <class Signal> tParts separate(const Signal& signal, double start) {
    constexpr u32 kCount = 10'007;
    const double first = signal(start); // taken off, so that a large DC part costs no digits
    double sum = 0.0, squares = 0.0;
    for (u32 i = 1; i < kCount; ++i) {
        const double value = signal(start + toSeconds(kWindow) * i / kCount) - first;
        sum += value;
        squares += value * value;
    }
    const double mean = sum / kCount;
    return {first + mean, std::sqrt(std::max(0.0, squares / kCount - mean * mean))};
}

}

void tMultimeter::selectRange(u32 code, tStatus2& status) {
    const auto ranges = nBoards::kLabMultimeter.ranges;
    const auto found = std::ranges::find(ranges, code, &nBoards::tMultimeterRange::code);
    if (found == ranges.end()) return raise(status, kOutOfRange);
    range = &*found;
}

tSignal tMultimeter::follow(u32 terminal, tBoardTime time) const {
    const std::optional<u32> output = analog->findWiredOutput(terminal);
    if (!output) return analog->getSignal(terminal);
    if (!analog->getWaveformBegin(*output)) return constant(analog->getPastVolts(*output, time, false));
    return [=, this](double seconds) { return analog->getPastVolts(*output, toBoardTime(seconds), false); };
}

tBoardTime tMultimeter::getReadyTime() const {
    tBoardTime ready = 0;
    for (const u32 terminal : {kHighTerminal, kLowTerminal})
        if (const auto output = analog ? analog->findWiredOutput(terminal) : std::nullopt)
            if (const auto begin = analog->getWaveformBegin(*output)) ready = std::max(ready, *begin + kWindow);
    return ready;
}

// In the unit of the range. An ohmmeter sees volts, too, so two ranges with one code agree.
double tMultimeter::measure(tBoardTime time) const {
    const u16 function = range->range.maximum.unit;
    const double start = toSeconds(time) - toSeconds(kWindow), excitation = siValueToDouble(range->excitation);
    if (function == kDCCurrent) return separate(current, start).mean;
    if (function == kACCurrent) return separate(current, start).rms;
    const auto toUnit = [&](double volts) { return function == kResistance ? volts / excitation : volts; };
    const bool hasOpenLeads =
        function == kResistance && !analog->isDriven(kHighTerminal) && !analog->isDriven(kLowTerminal);
    if (function != kACVolts && (resistor || hasOpenLeads))
        return toUnit(excitation / (1.0 / resistor.value_or(HUGE_VAL) + 1.0 / errors.inputOhms));

    const tSignal high = follow(kHighTerminal, time), low = follow(kLowTerminal, time);
    const tParts volts = separate([&](double seconds) { return high(seconds) - low(seconds); }, start);
    return function == kACVolts ? volts.rms : toUnit(volts.mean);
}

u32 tMultimeter::convert(tBoardTime time) const {
    if (!analog) return 0;
    double share = errors.common(measure(time) / siValueToDouble(range->range.maximum));
    if (const auto own = errors.ranges.find(range->code); own != errors.ranges.end()) share = own->second(share);
    return static_cast<u32>(
        std::clamp(std::round((share + 1.0) * kMultimeterZeroCode), 0.0, 2 * kMultimeterZeroCode - 1));
}

}
