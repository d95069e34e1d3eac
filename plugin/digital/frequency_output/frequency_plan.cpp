/*
 * Turns a requested frequency into a divider setting and picks a board's default output terminal.
 * planFrequency tries half of the timebase first and then a 200th of it, and divide checks the
 * ratio and builds the plan for both.
 */
#include "plugin/digital/frequency_output/frequency_plan.h"

#include "plugin/settings/fields/digital_lines.h"
#include "plugin/support/tolerant_value.h"

namespace nZVQLX100 {
namespace {

using tFields = nZVQLR100::tTarskFREQOUTPrimitiveFields;

constexpr double kFastPrescaler = 2.0, kSlowPrescaler = 200.0;

std::optional<tFrequencyPlan> divide(u32 timebaseSelect, double source, double requested) {
    const tTolerantValue ratio{source / requested};
    if (!ratio.isGreaterOrEqual(1.0) || !ratio.isLessOrEqual(tFields::kLargestDivisor)) return {};
    // Cutting off the fraction rounds the frequency up: a ratio of 3.33 divides by 3. The
    // tolerance keeps a ratio just below 3 from dropping to 2.
    const auto divider = static_cast<u16>(ratio.value + ratio.tolerance);
    return tFrequencyPlan{timebaseSelect, static_cast<u16>(divider % tFields::kLargestDivisor), source / divider};
}

}

double getLowestFrequency(double timebase) { return timebase / kSlowPrescaler / tFields::kLargestDivisor; }
double getHighestFrequency(double timebase) { return timebase / kFastPrescaler; }

std::optional<tFrequencyPlan> planFrequency(double timebase, double requested) {
    const double fast = timebase / kFastPrescaler, slow = timebase / kSlowPrescaler,
                 lowestOfFast = fast / tFields::kLargestDivisor;
    if (const auto plan = divide(tFields::kTimebaseBy2, fast, requested)) return plan;
    // Closes the gap between the two ranges. With a timebase of 20 MHz, they are 625 kHz to 10 MHz
    // and 6.25 to 100 kHz, so 300 kHz becomes 625 kHz.
    if (requested > slow && requested < lowestOfFast) return divide(tFields::kTimebaseBy2, fast, lowestOfFast);
    return divide(tFields::kTimebaseBy200, slow, requested);
}

tFrequencyTerminal chooseFrequencyTerminal(const tDeviceDescriptor& board) {
    const auto hasPorts = [&](u32 firstLines, u32 secondLines) {
        const auto ports = board.digital ? board.digital->ports : std::span<const nBoards::tPort>();
        return ports.size() >= 2 && ports[0].lines == firstLines && ports[1].lines == secondLines;
    };
    if (hasPorts(6, 4)) return tFrequencyTerminal::txf8;
    // The 6 and 4 line layout is tested earlier and so wins over this rule.
    if (!board.getFPGAImages().empty()) return tFrequencyTerminal::txf6;
    if (hasPorts(2, 8)) return tFrequencyTerminal::txf5;
    return board.hasSlotLines() ? tFrequencyTerminal::none : tFrequencyTerminal::txf14;
}

}
