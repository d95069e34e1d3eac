#include "plugin/digitizer/graph/attribute_block.h"

#include <stdexcept>

namespace nZVHSDE4QLR100 {

void tAttributeMap::insert(u32 id, tDepAttributeBase& node) {
    if (entries.empty() || entries.back().id < id) return entries.push_back({id, &node, node.getAttribute()});
    const auto place = std::ranges::lower_bound(entries, id, {}, &tEntry::id);
    if (place->id != id) entries.insert(place, {id, &node, node.getAttribute()});
}

tDepAttributeBase* tAttributeMap::find(u32 id) const {
    const auto found = std::ranges::lower_bound(entries, id, {}, &tEntry::id);
    return found != entries.end() && found->id == id ? found->node : nullptr;
}

void tAttributeMap::invalidateChanged(tStatus2& status) const {
    for (const tEntry& entry : entries)
        if (entry.attribute && entry.attribute->hasChanged()) entry.node->invalidateIfChanged(status);
}

tDepAttributeBase& tAttributeBlock::getNode(u32 id) const {
    if (tDepAttributeBase* node = all.find(id)) return *node;
    throw std::out_of_range("a digitizer has no attribute " + std::to_string(id) + " in this block");
}

}
