#include "plugin/experts/attribute_map.h"

namespace nZVQLX100 {

void tQIOAttributeMap::initialize(nZVMEL200::iTaskFacade* attributeOwner, const tAttributeHash& attributeHash) {
    owner = attributeOwner;
    hash = attributeHash;
    entries.clear();
    for (const u32 id : hash.getIDs()) entries.push_back({id, nullptr});
}

void tQIOAttributeMap::addAttribute(nZVMEL200::tAttributeBase& attribute, tStatus2& status) {
    if (status.isFatal()) return;
    attribute.setOwner(owner);
    const u32 index = hash.indexOf(attribute.getID());
    if (index == kNoAttribute || entries[index].attribute)
        raise(status, kUndefined, about(attribute.getID()));
    else
        entries[index].attribute = &attribute;
}

void tQIOAttributeMap::addAttributes(std::initializer_list<nZVMEL200::tAttributeBase*> attributes, tStatus2& status) {
    for (auto* attribute : attributes) addAttribute(*attribute, status);
}

void tQIOAttributeMap::markUnchanged() {
    for (const tEntry& entry : entries)
        if (entry.attribute) entry.attribute->markUnchanged();
}

void tQIOAttributeMap::exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) const {
    for (const tEntry& entry : entries) {
        if (status.isFatal()) return;
        if (entry.attribute) entry.attribute->exportUserDesiredValue(writer, status);
    }
}

}
