#pragma once
// The run-time view of the hardware: one node for each board that is plugged in, and the bus that leads to its
// registers.

#include "framework/platform/register_window.h"
#include "framework/status/status.h"

#include <array>
#include <functional>
#include <memory>

class iBus {
  public:
    virtual ~iBus() = default;

    // Three numbers, under the keys 0 to 2, that tell where the board sits.
    virtual u32 getProperty(u32 key, tStatus2& status) const = 0;

    // The board's registers, mapped until the window is dropped. Length 0 is all of them. Null when it fails.
    virtual std::shared_ptr<const tRegisterWindow> mapWindow(u32 length, tStatus2& status) = 0;

    // Runs the operation with no other user of the bus in between.
    virtual void execute(const std::function<void()>& atomicOperation) = 0;

    // Returns when everything written before has reached the board.
    virtual void synchronise(tStatus2& status) = 0;
};

// The three numbers, by which the kernel side knows the board too.
inline std::array<u32, 3> getLocation(const iBus& bus, tStatus2& status) {
    return {bus.getProperty(0, status), bus.getProperty(1, status), bus.getProperty(2, status)};
}

class iDeviceNode {
  public:
    enum tProperty : u32 { deviceNumber = 0, productID = 2 };

    virtual ~iDeviceNode() = default;
    virtual u32 getProperty(u32 key, tStatus2& status) const = 0;
    // Null when there is none.
    virtual std::shared_ptr<iBus> getBus(tStatus2& status) = 0;
};

class iDeviceTree {
  public:
    virtual ~iDeviceTree() = default;
    // The node lives for as long as it is in use. Null, with a code, for an unknown device.
    virtual std::shared_ptr<iDeviceNode> findNode(u32 deviceID, tStatus2& status) = 0;

    // Null where no platform has given one.
    static std::shared_ptr<iDeviceTree> getDeviceTree();
    // The platform installs its tree with this. Returns the previous tree.
    static std::shared_ptr<iDeviceTree> setDeviceTree(std::shared_ptr<iDeviceTree> tree);
};
