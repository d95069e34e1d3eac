#pragma once
// What gives the attributes of a board's experts their defaults and ranges:
//
//   getAITimingInitializer(board, status)(attributes, status);

#include "plugin/boards/attributes/set_defaults.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

using tAttributeInitializer = tInitializer<const tStep*>;

bool hasExpert(const tDeviceDescriptor& board, tExpertKind kind);

// Raises kUnknownProduct when the board has no expert of that kind.
tAttributeInitializer getInitializer(tExpertKind kind, const tDeviceDescriptor& board, tStatus2& status);

template <tExpertKind kind> tAttributeInitializer getInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(kind, board, status);
}
constexpr auto getAIDeviceInitializer = getInitializer<tExpertKind::aiDevice>;
constexpr auto getAITimingInitializer = getInitializer<tExpertKind::aiTiming>;
constexpr auto getAIChannelInitializer = getInitializer<tExpertKind::aiChannel>;
constexpr auto getAODeviceInitializer = getInitializer<tExpertKind::aoDevice>;
constexpr auto getAOTimingInitializer = getInitializer<tExpertKind::aoTiming>;
constexpr auto getAOChannelInitializer = getInitializer<tExpertKind::aoChannel>;
constexpr auto getCDIODeviceInitializer = getInitializer<tExpertKind::cdioDevice>;
constexpr auto getCDIOTimingInitializer = getInitializer<tExpertKind::cdioTiming>;
constexpr auto getCDIOChannelInitializer = getInitializer<tExpertKind::cdioChannel>;

}
