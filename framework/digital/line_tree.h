#pragma once
// The lines that a digital task uses: one node for the device, under it one for each port (a subdevice), and under
// these one for each line. A driver keeps what it knows about them in node classes of its own.

#include "framework/digital/device_capabilities.h"
#include "framework/runtime/primitive_settings.h"

#include <map>

namespace nZVCDX100 {

class tDeviceNode : public nZVORB100::tInterface<tDeviceNode, nZVORB100::tObject> {};

class tLineNode : public nZVORB100::tInterface<tLineNode, nZVORB100::tObject> {
  public:
    explicit tLineNode(const tLineCaps& line) : caps(line) {}

    u32 getMask() const { return 1u << caps.line; }

    const tLineCaps& caps;
    bool isTristated = false; // as its channel was compiled
};

struct tSubdeviceNode {
    tPortCaps port;
    std::map<u32, std::unique_ptr<tLineNode>> lines = {}; // by number; none while it is unused
    u32 primitiveID = kNoPrimitive;                       // of its immediate settings, once they are compiled

    u32 getLineMask() const;
};

class tLineTree {
  public:
    virtual ~tLineTree() = default;

    void initialize() { device = _createDeviceNode(); }
    tDeviceNode& getDeviceNodeRef() { return *device; }

    // The key is the port number.
    std::map<u32, tSubdeviceNode>& getSubdevices() { return subdevices; }
    // Null when the task does not use the line.
    tLineNode* find(u32 port, u32 line);

    // The line must not be in the tree yet, and its capabilities must outlive the node.
    tLineNode& add(const tPortCaps& port, const tLineCaps& line);
    // The subdevice stays until the builders have given up what they hold for it.
    void remove(const tLineNode& line);
    std::vector<const tSubdeviceNode*> getUnusedSubdevices() const;
    void removeUnusedSubdevices();

    // A record has the bytes of all subdevices, in their order.
    u32 getByteOffset(u32 port) const;
    u32 getByteCount() const { return getByteOffset(~0u); }

  protected:
    virtual std::unique_ptr<tDeviceNode> _createDeviceNode() { return std::make_unique<tDeviceNode>(); }
    virtual std::unique_ptr<tLineNode> _createLineNode(const tLineCaps& line) {
        return std::make_unique<tLineNode>(line);
    }

  private:
    std::unique_ptr<tDeviceNode> device;
    std::map<u32, tSubdeviceNode> subdevices;
};

}

DECLARE_IDENTITY(nZVCDX100::tDeviceNode);
DECLARE_IDENTITY(nZVCDX100::tLineNode);
