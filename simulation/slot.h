#pragma once
// The slots of a simulated computer, each with a board in it: the way from the device tree to the chip.

#include "framework/platform/device_tree.h"
#include "simulation/chip.h"

#include <atomic>

namespace nSimulation {

class tSlot final : public iDeviceNode, public std::enable_shared_from_this<tSlot> {
  public:
    // The number is the device's ID, too.
    tSlot(u32 slotNumber, u32 product, tConverter& converter) : chip(converter), number(slotNumber), board(product) {}

    u32 getNumber() const { return number; }
    std::array<u32, 3> getLocation() const { return {2, number, 0}; } // bus, slot, function
    // How often the registers are mapped at the moment.
    int getMappings() const { return bus.mappings; }

    u32 getProperty(u32 key, tStatus2& status) const override;
    std::shared_ptr<iBus> getBus(tStatus2& status) override;

    tChip chip;

  private:
    struct tBus final : iBus {
        explicit tBus(tSlot& own) : slot(own) {}
        u32 getProperty(u32 key, tStatus2& status) const override;
        std::shared_ptr<const tRegisterWindow> mapWindow(u32 length, tStatus2& status) override;
        void execute(const std::function<void()>& atomicOperation) override;
        void synchronise(tStatus2&) override {}

        tSlot& slot;
        std::mutex atomic;
        std::atomic<int> mappings = 0;
    };

    const u32 number;
    const u32 board; // its product ID
    tBus bus{*this};
};

class tSlots final : public iDeviceTree {
  public:
    // The slots of the local computer make up its device tree as long as they live.
    explicit tSlots(bool ofThisComputer);
    ~tSlots();

    std::shared_ptr<tSlot> add(u32 product, tConverter& converter);
    std::shared_ptr<iDeviceNode> findNode(u32 deviceID, tStatus2& status) override;

  private:
    std::mutex lock;
    std::vector<std::shared_ptr<tSlot>> slots;
    const bool isTree;
    std::shared_ptr<iDeviceTree> before;
};

}
