#include "plugin/digitizer/graph/dependency.h"

#include "framework/platform/log.h"
#include "framework/status/guard.h"

#include <set>

namespace nZVHSDE4QLR100 {

void tDependency::dependOn(tDependency& node) {
    node.addDependent(*this);
    addPrerequisite(node);
}

void tDependency::invalidate(tStatus2& status) {
    if (dirty || status.isFatal()) return;
    dirty = true;
    invalidateDependents(status);
}

void tDependency::invalidateDependents(tStatus2& status) {
    for (tDependency* node : dependents) node->invalidate(status);
}

void tDependency::update(tStatus2& status) {
    if (!dirty || status.isFatal()) return;
    for (tDependency* node : prerequisites)
        if (node->dirty) node->update(status);
    if (status.isFatal()) return;
    compute(status);
    clear(status);
    for (tDependency* node : postUpdateNodes) node->clear(status);
}

void tDependency::clear(tStatus2& status) {
    if (status.isNotFatal()) dirty = false;
}

void tDependency::dumpGraph(const std::string& parentName, std::string& text, tStatus2& status) const {
    if (status.isFatal()) return;
    std::set<const tDependency*> dumped;
    const auto dump = [&](const auto& self, const std::string& parent, const tDependency& node) -> void {
        if (!parent.empty()) text += '"' + parent + "\"->\"" + node.name + "\";\n";
        if (!dumped.insert(&node).second) return;
        for (const tDependency* prerequisite : node.prerequisites) self(self, node.name, *prerequisite);
    };
    dump(dump, parentName, *this);
}

// A cycle is walked a second time, so that each of its nodes is named.
void tDependency::checkCycles(tStatus2& status) {
    guarded(status, [&] {
        if (visitCount == 2) {
            writeLogLine(tLogChannel::debugger, "Circular Dependency on " + name + "\n");
            return raise(status, kCircularDependency);
        }
        if (visitCount == 1) writeLogLine(tLogChannel::debugger, "Possible Involved Node: " + name + "\n");
        ++visitCount;
        for (tDependency* node : prerequisites) node->checkCycles(status);
        visitCount = 0;
    });
}

}
