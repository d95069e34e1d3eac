#include "plugin/hardware/registers/tarsk.h"

namespace nZVQLRLP100::nTarsk {
namespace {

// The upper bits of a register's number carry other things.
u32 indexOf(u32 id, tStatus2& status) {
    const u32 index = id & 0x1FFFFFF;
    if (status.isNotFatal() && index >= kRegisterCount) raise(status, kOutOfRange);
    return index;
}

}

tTarsk::tTarsk(u32 deviceNumber, tStatus2& status) {
    if (status.isFatal()) return;
    const auto tree = iDeviceTree::getDeviceTree();
    if (!tree || !(node = tree->findNode(deviceNumber, status))) return;
    if (!(bus = node->getBus(status))) {
        raise(status, kNoDevice);
        return;
    }
    if (!(window = bus->mapWindow(kWindowSize, status))) {
        raise(status, kOutOfMemory);
        return;
    }
    registers = *window;
    // The chip's own values are not known, so the first flush of each register writes even a 0.
    for (u32 id = 0; id < kRegisterCount; ++id)
        if (kRegisters[id].access == writable) copies[id] = kDirty;
}

void tTarsk::markDirty(u32 id, tStatus2& status) {
    const u32 index = indexOf(id, status);
    if (status.isNotFatal()) copies[index] |= kDirty;
}

void tTarsk::clearDirty(u32 id, tStatus2& status) {
    const u32 index = indexOf(id, status);
    if (status.isNotFatal()) copies[index] &= ~kDirty;
}

bool tTarsk::isDirty(u32 id, tStatus2& status) const {
    const u32 index = indexOf(id, status);
    return status.isNotFatal() && copies[index] & kDirty;
}

}
