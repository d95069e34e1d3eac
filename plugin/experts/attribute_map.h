#pragma once
// The attributes of one expert, found by ID.

#include "framework/attributes/provider.h"
#include "plugin/experts/attribute_hash.h"

namespace nZVQLX100 {

class tQIOAttributeMap final : public nZVORB100::tInterface<tQIOAttributeMap, nZVMEL200::iAttributeProvider> {
  public:
    // The hash says which IDs the expert has; the owner is that of all its attributes.
    void initialize(nZVMEL200::iTaskFacade* attributeOwner, const tAttributeHash& attributeHash);

    // Raises kUndefined when the expert has no attribute of that ID, or has it already.
    void addAttribute(nZVMEL200::tAttributeBase& attribute, tStatus2& status);
    void addAttributes(std::initializer_list<nZVMEL200::tAttributeBase*> attributes, tStatus2& status);

    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override {
        if (status.isFatal() || entries.empty()) return nullptr;
        const tEntry& entry = entries[hash.candidateFor(id)];
        return entry.id == id ? entry.attribute : nullptr;
    }
    nZVMEL200::iAttribute* getAttribute(u32 id, std::u16string_view, tStatus2& status) override {
        return getAttribute(id, status);
    }

    // Marks all attributes as dealt with.
    void markUnchanged();

    // Writes what the user asked for, in the order of the list of IDs.
    void exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) const;

  private:
    struct tEntry {
        u32 id;
        nZVMEL200::tAttributeBase* attribute;
    };

    tAttributeHash hash;
    std::vector<tEntry> entries;
    nZVMEL200::iTaskFacade* owner = nullptr;
};

}
