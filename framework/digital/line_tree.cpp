/*
 * Keeps the lines of a task in two ordered maps, ports by number and under them lines by number.
 * That order fixes the layout of a record. Removing the last line of a port leaves an empty
 * subdevice, which counts in getByteOffset until removeUnusedSubdevices runs.
 */
#include "framework/digital/line_tree.h"

namespace nZVCDX100 {

u32 tSubdeviceNode::getLineMask() const {
    u32 mask = 0;
    for (const auto& [number, line] : lines) mask |= line->getMask();
    return mask;
}

tLineNode* tLineTree::find(u32 port, u32 line) {
    const auto subdevice = subdevices.find(port);
    if (subdevice == subdevices.end()) return nullptr;
    const auto found = subdevice->second.lines.find(line);
    return found == subdevice->second.lines.end() ? nullptr : found->second.get();
}

// A subdevice that exists already is kept along with its primitiveID; port is used just for a new
// one.
tLineNode& tLineTree::add(const tPortCaps& port, const tLineCaps& line) {
    tSubdeviceNode& subdevice = subdevices.try_emplace(port.number, port).first->second;
    return *subdevice.lines.emplace(line.line, _createLineNode(line)).first->second;
}

// Destroys the node, so the caller's reference is dangling afterwards. The port must be in the
// tree, else at() throws.
void tLineTree::remove(const tLineNode& line) { subdevices.at(line.caps.port).lines.erase(line.caps.line); }

std::vector<const tSubdeviceNode*> tLineTree::getUnusedSubdevices() const {
    std::vector<const tSubdeviceNode*> unused;
    for (const auto& [number, subdevice] : subdevices)
        if (subdevice.lines.empty()) unused.push_back(&subdevice);
    return unused;
}

void tLineTree::removeUnusedSubdevices() {
    std::erase_if(subdevices, [](const auto& entry) { return entry.second.lines.empty(); });
}

// With port 0 of 1 byte and port 2 of 4 bytes, port 2 starts at byte 1, and ~0u gives the whole 5.
u32 tLineTree::getByteOffset(u32 port) const {
    u32 bytes = 0;
    for (const auto& [number, subdevice] : subdevices)
        if (number < port) bytes += subdevice.port.getByteCount();
    return bytes;
}

}
