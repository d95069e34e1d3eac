#pragma once
// What a channel measures, and what follows from that for ranges and limits.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "plugin/analog_input/range_choice.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

enum class tSignalKind { resistance, bridge, current, coldJunction, other };

// The kind of signal follows from the physical channel and the measurement type.
tSignalKind classifySignal(std::u16string_view physicalChannel, tUsageTypeAI usage);

// Whether the front end treats the signal as that kind, and not as a voltage.
bool isResistance(const nBoards::tAnalogInput& input, tSignalKind kind);
bool isBridge(const nBoards::tAnalogInput& input, tSignalKind kind);

// The unit tag of the ranges that apply to the signal.
i32 getRangeUnit(const nBoards::tAnalogInput& input, tSignalKind kind, tBridgeConfiguration bridge);
// The widest limits that can be measured, in that unit.
tInterval getInputLimits(const nBoards::tAnalogInput& input, tSignalKind kind, tBridgeConfiguration bridge);

}
