#include "plugin/hardware/device/device.h"

namespace nZVQLP100 {

std::unique_ptr<tTessalySeriesDevice> tTessalySeriesDevice::create(u32 deviceID, const nZVORB100::tGUID& guid,
                                                                   tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const auto tree = iDeviceTree::getDeviceTree();
    if (!tree) raise(status, kOutOfMemory);
    const auto node = tree ? tree->findNode(deviceID, status) : nullptr;
    if (!node) {
        raise(status, kNoDevice);
        return nullptr;
    }
    const u32 product = node->getProperty(iDeviceNode::productID, status);
    const tDeviceDescriptor* board = findDeviceDescriptor(product, status);
    if (board && !board->isPlugIn()) raise(status, kUndefined);
    const u32 number = node->getProperty(iDeviceNode::deviceNumber, status);
    if (status.isFatal()) return nullptr;
    std::unique_ptr<tTessalySeriesDevice> device(new tTessalySeriesDevice(*board, number, guid, status));
    return status.isFatal() ? nullptr : std::move(device);
}

tTessalySeriesDevice::tTessalySeriesDevice(const tDeviceDescriptor& board, u32 deviceNumber,
                                           const nZVORB100::tGUID& guid, tStatus2& status)
    : registers(deviceNumber, status) {
    if (!registers.isReady()) raise(status, kNoDevice);
    if (status.isNotFatal() && board.analogInput)
        analogInput = std::make_unique<tAISubsystem>(*board.analogInput, registers, guid, status);
}

}
