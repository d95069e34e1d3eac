#pragma once
// A node of a digitizer's dependency graph. A change makes nodes dirty from the attributes upwards; an update of a root
// computes the dirty ones, each after its prerequisites.
//
// Nodes are linked by address and never unlinked: none may move, and a graph is destroyed as a whole.

#include "framework/status/catalogue/digitizer_graph.h"
#include "framework/status/status.h"

#include <string>
#include <vector>

namespace nZVHSDE4QLR100 {

class tDependency {
  public:
    explicit tDependency(std::string nodeName = {}) : name(std::move(nodeName)) {}
    virtual ~tDependency() = default;
    tDependency(const tDependency&) = delete;
    tDependency& operator=(const tDependency&) = delete;

    // A dependent becomes dirty when this node does.
    void addDependent(tDependency& node) { dependents.push_back(&node); }
    // A prerequisite is updated before this node is computed.
    void addPrerequisite(tDependency& node) { prerequisites.push_back(&node); }
    // A post-update node is cleared after this node is computed.
    void addPostUpdate(tDependency& node) { postUpdateNodes.push_back(&node); }
    // The usual pair of links: the other node is updated first, and its changes make this one dirty.
    void dependOn(tDependency& node);
    const std::vector<tDependency*>& getPrerequisites() const { return prerequisites; }

    bool isDirty() const { return dirty; }
    // Marks this node and its dependents as dirty. It stops at nodes that are dirty already.
    void invalidate(tStatus2& status);
    // After an error, the node that failed and all that wait for it stay dirty.
    void update(tStatus2& status);
    virtual void clear(tStatus2& status);

    // Appends a line of the dot language for each edge from a named node to a prerequisite.
    void dumpGraph(const std::string& parentName, std::string& text, tStatus2& status) const;
    // Raises kCircularDependency for a cycle, whose nodes are written to the debug log. Walks every path.
    void checkCycles(tStatus2& status);

  protected:
    // Does the node's own work. It is never called with an error in the status.
    virtual void compute(tStatus2&) {}
    void invalidateDependents(tStatus2& status);

  private:
    const std::string name;
    std::vector<tDependency*> prerequisites, dependents, postUpdateNodes;
    u8 visitCount = 0; // on the path that checkCycles is walking
    bool dirty = true;
};

}
