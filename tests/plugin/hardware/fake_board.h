/*
 * Lets code that reaches registers through the device tree run on an array of 620 bytes. One
 * object plays the tree, the node, the bus and the chip, so findNode, getBus and mapWindow lead
 * back to it, and kind makes one of them return null. With mapsMemory the window goes straight to
 * the array, and neither written nor reads notices an access.
 */
#pragma once
// A device tree with one board in it, whose registers are memory: mapped as it is, or behind a chip that writes down
// the accesses.

#include "framework/platform/device_tree.h"

#include <array>
#include <cstring>
#include <utility>
#include <vector>

class tFakeBoard final : public iDeviceTree, public iDeviceNode, public iBus, public iRegisterChip {
  public:
    struct tAccess {
        u32 offset, bytes, value;
        friend bool operator==(const tAccess&, const tAccess&) = default;
    };

    static constexpr u32 kNumber = 7;
    enum { complete, withoutNode, withoutBus, withoutWindow } kind = complete;
    u32 product = 0;
    bool mapsMemory = false;
    alignas(4) std::array<u8, 620> memory{};
    std::vector<tAccess> written;
    int reads = 0;

    // Replaces the current device tree until the destructor puts the former one back. The shared
    // pointers handed out own nothing, so this object must outlive whoever holds them.
    tFakeBoard() { before = setDeviceTree({std::shared_ptr<void>(), this}); }
    ~tFakeBoard() { setDeviceTree(before); }

    // What was written since the last call.
    std::vector<tAccess> takeWritten() { return std::exchange(written, {}); }

    std::shared_ptr<iDeviceNode> findNode(u32 id, tStatus2&) override {
        return id == kNumber && kind != withoutNode ? std::shared_ptr<iDeviceNode>(std::shared_ptr<void>(), this)
                                                    : nullptr;
    }
    u32 getProperty(u32 key, tStatus2&) const override { return key == productID ? product : kNumber; }
    std::shared_ptr<iBus> getBus(tStatus2&) override {
        return kind == withoutBus ? nullptr : std::shared_ptr<iBus>(std::shared_ptr<void>(), this);
    }
    std::shared_ptr<const tRegisterWindow> mapWindow(u32, tStatus2&) override {
        if (kind == withoutWindow) return nullptr;
        return std::make_shared<tRegisterWindow>(mapsMemory ? tRegisterWindow(memory.data()) : tRegisterWindow(*this));
    }
    void execute(const std::function<void()>& atomicOperation) override { atomicOperation(); }
    void synchronise(tStatus2&) override {}

    u32 read(u32 offset, u32 bytes) override {
        ++reads;
        // Starts at 0 because a read of one or two bytes fills only part of it.
        u32 value = 0;
        std::memcpy(&value, &memory.at(offset), bytes);
        return value;
    }
    void write(u32 offset, u32 bytes, u32 value) override {
        written.push_back({offset, bytes, value});
        std::memcpy(&memory.at(offset), &value, bytes);
    }

  private:
    std::shared_ptr<iDeviceTree> before;
};
