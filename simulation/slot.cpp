#include "simulation/slot.h"

#include <algorithm>

namespace nSimulation {

u32 tSlot::getProperty(u32 key, tStatus2& status) const {
    if (key == deviceNumber) return number;
    if (key == productID) return board;
    raise(status, kOutOfRange);
    return 0;
}

std::shared_ptr<iBus> tSlot::getBus(tStatus2&) { return {shared_from_this(), &bus}; }

u32 tSlot::tBus::getProperty(u32 key, tStatus2& status) const {
    if (key <= 2) return slot.getLocation()[key];
    raise(status, kOutOfRange);
    return 0;
}

std::shared_ptr<const tRegisterWindow> tSlot::tBus::mapWindow(u32, tStatus2&) {
    auto* const made = new tRegisterWindow(slot.chip);
    ++mappings;
    return {made, [keep = slot.shared_from_this(), this](const tRegisterWindow* window) {
                delete window;
                --mappings;
            }};
}

void tSlot::tBus::execute(const std::function<void()>& atomicOperation) {
    const std::lock_guard guard(atomic);
    atomicOperation();
}

tSlots::tSlots(bool ofThisComputer) : isTree(ofThisComputer) {
    if (isTree) before = setDeviceTree({std::shared_ptr<void>(), this});
}

tSlots::~tSlots() {
    if (isTree) setDeviceTree(before);
}

std::shared_ptr<tSlot> tSlots::add(u32 product, tConverter& converter) {
    const std::lock_guard guard(lock);
    return slots.emplace_back(std::make_shared<tSlot>(static_cast<u32>(slots.size() + 1), product, converter));
}

std::shared_ptr<iDeviceNode> tSlots::findNode(u32 deviceID, tStatus2& status) {
    const std::lock_guard guard(lock);
    const auto found = std::ranges::find(slots, deviceID, [](const auto& slot) { return slot->getNumber(); });
    if (found != slots.end()) return *found;
    raise(status, kNoDevice);
    return nullptr;
}

}
