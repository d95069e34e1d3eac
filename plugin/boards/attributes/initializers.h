#pragma once
// What gives the attributes of a board's experts their defaults and ranges:
//
//   getAITimingInitializer(board, status)(attributes, status);

#include "plugin/boards/attributes/set_defaults.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

using tAttributeInitializer = tInitializer<const tStep*>;

bool hasExpert(const tDeviceDescriptor& board, tExpertKind kind);

// -223747 when the board has no expert of that kind.
tAttributeInitializer getInitializer(tExpertKind kind, const tDeviceDescriptor& board, tStatus2& status);

inline auto getAIDeviceInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::aiDevice, board, status);
}
inline auto getAITimingInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::aiTiming, board, status);
}
inline auto getAIChannelInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::aiChannel, board, status);
}
inline auto getAODeviceInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::aoDevice, board, status);
}
inline auto getAOTimingInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::aoTiming, board, status);
}
inline auto getAOChannelInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::aoChannel, board, status);
}
inline auto getCDIODeviceInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::cdioDevice, board, status);
}
inline auto getCDIOTimingInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::cdioTiming, board, status);
}
inline auto getCDIOChannelInitializer(const tDeviceDescriptor& board, tStatus2& status) {
    return getInitializer(tExpertKind::cdioChannel, board, status);
}

}
