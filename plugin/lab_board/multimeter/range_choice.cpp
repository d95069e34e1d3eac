#include "plugin/lab_board/multimeter/range_choice.h"

namespace nZVQLX100 {

tMultimeterFunction getMultimeterFunction(tUsageTypeAI measurement) {
    switch (measurement) {
    case tUsageTypeAI::thermocoupleVoltage:
    case tUsageTypeAI::voltage: return tMultimeterFunction::dcVolts;
    case tUsageTypeAI::current: return tMultimeterFunction::dcCurrent;
    case tUsageTypeAI::acVoltage: return tMultimeterFunction::acVolts;
    case tUsageTypeAI::acCurrent: return tMultimeterFunction::acCurrent;
    case tUsageTypeAI::resistance:
    case tUsageTypeAI::resistance10301:
    case tUsageTypeAI::resistance10302: return tMultimeterFunction::resistance;
    default: return tMultimeterFunction::none;
    }
}

tMultimeterChoice chooseMultimeterRange(const nBoards::tDMMCaps& caps, tUsageTypeAI measurement, bool isExcitationInUse,
                                        const tLimits& signal, tStatus2& status) {
    if (status.isFatal()) return {};
    const tMultimeterFunction function = getMultimeterFunction(measurement);
    const u16 unit = static_cast<u16>(function);

    tMultimeterChoice choice;
    double bestUsage = std::numeric_limits<double>::epsilon();
    for (const nBoards::tMultimeterRange& entry : caps.ranges) {
        if (entry.range.minimum.unit != unit || entry.range.maximum.unit != unit) continue;
        if (measurement == tUsageTypeAI::voltage && entry.hasExcitation() != isExcitationInUse) continue;
        choice.candidates.push_back(getEnds(entry.range));
        const double usage = rangeUsageRatio(signal.low, signal.high, unit, entry.range, status);
        if (usage > bestUsage) {
            bestUsage = usage;
            choice.range = &entry.range;
        }
    }
    if (choice.candidates.empty()) {
        raise(status, kUndefined);
        return {};
    }

    std::ranges::sort(choice.candidates, std::greater(), [](const tLimits& ends) { return ends.high - ends.low; });
    choice.reach = choice.candidates.front();
    if (function == tMultimeterFunction::acVolts || function == tMultimeterFunction::acCurrent)
        choice.reach.low = std::max(choice.reach.low, 0.0); // an RMS value is never negative
    return choice;
}

}
