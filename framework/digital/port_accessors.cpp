/*
 * Builds the chain of primitives between a task and its ports: an accessor for each port in use,
 * one that combines or splits if there are several, and a stream on top. Commits go from the ports
 * upwards, because each level stores the primitive ID of the one below.
 */
#include "framework/digital/port_accessors.h"

namespace nZVCDX100 {

using namespace nZVCDR100;

void tPortAccessors::initialize(const tDigBuilderContext& context, tDigDirection direction, tStatus2& status) {
    if (status.isFatal()) return;
    const bool reads = direction == tDigDirection::input;
    // The index is the port number, so the numbers in the tree must be below the count of ports.
    // Assigning a new vector, unlike resize, doesn't require managers that can be moved.
    ports = decltype(ports)(context.capabilities.getPorts().size());
    for (auto& port : ports)
        port.initialize(context.task, {tEnvironmentID::kKernel},
                        std::string(reads ? kImmedDigReaderSupName : kImmedDigWriterSupName), status);
    several.initialize(context.task, {tEnvironmentID::kKernel},
                       std::string(reads ? kDigCombiningReaderSupName : kDigSplittingWriterSupName), status);
}

u32 tPortAccessors::commit(tLineTree& tree, tStatus2& status) {
    if (status.isFatal()) return kNoPrimitive;
    const auto& subdevices = tree.getSubdevices();
    // Ports that have left the tree since the last commit give up their settings first.
    for (u32 port = 0; port < ports.size(); ++port)
        if (!subdevices.contains(port)) uncommit(port, status);
    auto& parts = several.settings.parts;
    parts.clear();
    // The map runs by ascending port number, so the parts lie in the record just as getByteOffset
    // counts them.
    for (const auto& [number, subdevice] : subdevices) {
        auto& port = ports[number];
        // The subdevice's primitiveID must be set by now, which is why the immediate settings are
        // compiled earlier.
        port.settings.fields() = {subdevice.getLineMask(), subdevice.primitiveID, subdevice.port.getByteCount()};
        port.commit(status);
        parts.push_back({port.getPrimitiveID(), port.settings.bytes});
    }
    // The accessor of a single port already has whole records. An earlier commit may have had more
    // ports, so the combining or splitting primitive is released.
    if (parts.size() < 2) {
        several.uncommit(status);
        return parts.empty() ? kNoPrimitive : parts.front().primitiveID;
    }
    several.commit(1, status);
    return several.getPrimitiveID();
}

// Each manager gets a status of its own, so one failure doesn't keep the others from being
// released.
void tPortAccessors::removeFromRuntime() {
    for (auto& port : ports) uncommitDroppingErrors(port);
    uncommitDroppingErrors(several);
}

void tPortStream::initialize(const tDigBuilderContext& context, tDigDirection direction, tStatus2& status) {
    const bool reads = direction == tDigDirection::input;
    flavor = reads ? tStreamFlavor::input : tStreamFlavor::output;
    accessors.initialize(context, direction, status);
    stream.initialize(context.task, {tEnvironmentID::kKernel},
                      std::string(reads ? kDigInputStreamSupName : kDigOutputStreamSupName), status);
}

u32 tPortStream::commit(tLineTree& tree, tStatus2& status) {
    // Braces evaluate from left to right, and the accessors must be committed before the stream
    // can refer to their ID.
    stream.settings.fields() = {accessors.commit(tree, status), tree.getByteCount()};
    stream.commit(status);
    return stream.getPrimitiveID();
}

void tPortStream::removeFromRuntime() {
    accessors.removeFromRuntime();
    uncommitDroppingErrors(stream);
}

void tPortStream::addTerminal(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) const {
    if (stream.isCommitted())
        terminals.add({{tEnvironmentID::kKernel}, stream.settings.bytes, stream.getPrimitiveID(), flavor}, status);
}

}
