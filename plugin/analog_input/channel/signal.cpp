/*
 * Sorts a channel's signal into a kind and derives the unit and limits of its input from that.
 * getRangeUnit and getInputLimits test for resistance and bridge alike, so that limits and unit
 * belong together.
 */
#include "plugin/analog_input/channel/signal.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/values/case_folding.h"
#include "plugin/support/terminal_names.h"

#include <limits>

namespace nZVQLX100 {
namespace {

constexpr i32 kVoltsPerVoltUnit = static_cast<i16>(kVoltsPerVolt);

// Reads the bridge front end directly, so isBridge must have held before.
bool isQuarterInOhms(const nBoards::tAnalogInput& input, tBridgeConfiguration bridge) {
    return input.conditioning.bridge->quarterInOhms && bridge == tBridgeConfiguration::quarter;
}

}

tSignalKind classifySignal(std::u16string_view physicalChannel, tUsageTypeAI usage) {
    // A result of 0 means that the name starts with this terminal, and it takes precedence over
    // the usage.
    if (findCaseInsensitive(physicalChannel, nTerminals::kColdJunction) == 0) return tSignalKind::coldJunction;
    switch (usage) {
    case tUsageTypeAI::resistance:
    case tUsageTypeAI::resistance10301:
    case tUsageTypeAI::resistance10302: return tSignalKind::resistance;
    case tUsageTypeAI::bridge10300:
    case tUsageTypeAI::bridge10323:
    case tUsageTypeAI::bridge15899:
    case tUsageTypeAI::bridge15902:
    case tUsageTypeAI::bridge15905:
    case tUsageTypeAI::bridge15908: return tSignalKind::bridge;
    case tUsageTypeAI::current: return tSignalKind::current;
    default: return tSignalKind::other;
    }
}

// The kind alone is not enough. Without a front end for resistances the signal is measured in
// volts within the board's general limits, and bridges are treated likewise.
bool isResistance(const nBoards::tAnalogInput& input, tSignalKind kind) {
    return kind == tSignalKind::resistance && input.conditioning.resistance;
}
bool isBridge(const nBoards::tAnalogInput& input, tSignalKind kind) {
    return kind == tSignalKind::bridge && input.conditioning.bridge;
}

i32 getRangeUnit(const nBoards::tAnalogInput& input, tSignalKind kind, tBridgeConfiguration bridge) {
    if (isResistance(input, kind)) return kOhms;
    if (isBridge(input, kind)) return isQuarterInOhms(input, bridge) ? kOhms : kVoltsPerVoltUnit;
    return kVolts;
}

tInterval getInputLimits(const nBoards::tAnalogInput& input, tSignalKind kind, tBridgeConfiguration bridge) {
    const auto& frontEnd = input.conditioning;
    if (isResistance(input, kind)) return {frontEnd.resistance->lowest, frontEnd.resistance->highest};
    if (!isBridge(input, kind)) return {input.lowest, input.highest};
    // A quarter bridge in ohms has no limits of its own; tAIIntervalSubExpert narrows them to the
    // widest range later.
    constexpr double any = std::numeric_limits<double>::max();
    if (isQuarterInOhms(input, bridge)) return {-any, any};
    return {frontEnd.bridge->lowest, frontEnd.bridge->highest};
}

}
