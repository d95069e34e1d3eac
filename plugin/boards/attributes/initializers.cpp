/*
 * Finds the attribute list for one kind of expert on a given board, after checking that the board
 * has the part which that expert serves.
 */
#include "plugin/boards/attributes/initializers.h"

namespace nZVQLX100 {

bool hasExpert(const tDeviceDescriptor& board, tExpertKind kind) {
    switch (kind) {
    case tExpertKind::aiDevice:
    case tExpertKind::aiTiming:
    case tExpertKind::aiChannel: return board.analogInput != nullptr;
    case tExpertKind::aoDevice:
    case tExpertKind::aoTiming:
    case tExpertKind::aoChannel: return board.analogOutput != nullptr;
    case tExpertKind::cdioDevice:
    case tExpertKind::cdioTiming:
    case tExpertKind::cdioChannel: return board.clockedDigital.has_value();
    }
    return false;
}

tAttributeInitializer getInitializer(tExpertKind kind, const tDeviceDescriptor& board, tStatus2& status) {
    if (status.isFatal()) return {};
    // The list comes from the plug-in or the USB set; an already fatal status returns an empty
    // initializer before the descriptor is read.
    if (hasExpert(board, kind)) return {(board.isPlugIn() ? board.attributes->plugIn : board.attributes->usb).of(kind)};
    raise(status, kUnknownProduct);
    return {};
}

}
