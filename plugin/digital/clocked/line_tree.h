#pragma once
// The line tree of a board with clocked lines: its device node holds the plan of the task, and its line nodes know
// which edges are watched.

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/digital/line_tree.h"
#include "plugin/digital/clocked/plan.h"

namespace nZVQLX100 {

struct tCDIOLineAttributes {
    tAttribute<u32> option8662{kOption8662};
    tAttribute<double> option8663{kOption8663};
    tAttribute<u32> option11990{kOption11990};
    tAttribute<tText> option11988{kOption11988};
    tAttribute<double> option11989{kOption11989};
    tAttribute<u32> option12030{kOption12030};

    template <class Function> void forEach(Function function) {
        function(option8662), function(option8663), function(option11990);
        function(option11988), function(option11989), function(option12030);
    }
};

class tCDIODeviceNode final : public nZVORB100::tDerived<tCDIODeviceNode, nZVCDX100::tDeviceNode> {
  public:
    tCDIOPlan plan; // each compile begins with a new one
};

class tCDIOLineNode final : public nZVORB100::tDerived<tCDIOLineNode, nZVCDX100::tLineNode> {
  public:
    using tDerived::tDerived;

    bool watchesRising = false, watchesFalling = false;
    tCDIOLineAttributes* attributes = nullptr; // from the channel's first compile on; the node goes with the channel
};

class tCDIOLineTree final : public nZVCDX100::tLineTree {
    std::unique_ptr<nZVCDX100::tDeviceNode> _createDeviceNode() override { return std::make_unique<tCDIODeviceNode>(); }
    std::unique_ptr<nZVCDX100::tLineNode> _createLineNode(const nZVCDX100::tLineCaps& line) override {
        return std::make_unique<tCDIOLineNode>(line);
    }
};

// Raises kWrongInterface and returns null for another kind of tree.
inline tCDIOPlan* findPlan(nZVCDX100::tLineTree& tree, tStatus2& status) {
    auto* const node = castTo<tCDIODeviceNode>(&tree.getDeviceNodeRef(), status);
    return node ? &node->plan : nullptr;
}

}
