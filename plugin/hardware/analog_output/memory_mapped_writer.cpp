#include "plugin/hardware/analog_output/memory_mapped_writer.h"

#include "plugin/hardware/registers/register_table.h"

namespace nZVQLP100 {

constexpr u32 kFirstConverter = 142, kConverters = 16; // among the registers

std::unique_ptr<tTarskAOMemoryMappedWriter> tTarskAOMemoryMappedWriter::create(u32 deviceID, u32 converter,
                                                                               tStatus2& status) {
    if (status.isNotFatal() && converter >= kConverters) raise(status, kOutOfRange);
    if (status.isFatal()) return nullptr;
    const auto tree = iDeviceTree::getDeviceTree();
    const auto node = tree ? tree->findNode(deviceID, status) : nullptr;
    const auto bus = node ? node->getBus(status) : nullptr;
    auto window = bus ? bus->mapWindow(0, status) : nullptr;
    if (!window) raise(status, kNoDevice);
    if (status.isFatal()) return nullptr;
    return std::unique_ptr<tTarskAOMemoryMappedWriter>(new tTarskAOMemoryMappedWriter(
        std::move(window), nZVQLRLP100::nTarsk::kRegisters[kFirstConverter + converter].offset));
}

}
