#pragma once
// The entries of an EEPROM map, by name and in walk order.
//
// A CRC runs over its fields in walk order, so that order is part of the EEPROM's format. It is the order of this very
// hash table: its hash function, its bucket counts and its insertion at the front of a chain must stay as they are.

#include "plugin/digitizer/eeprom/value.h"

#include <utility>

namespace nZVHSDR4QLR100 {

struct tEepromMapEntry {
    std::string name;
    tEepromMapValue defaultValue{}; // gives the entry its type and the size of its field
    tEepromMapValue stored{};       // as last read
    tEepromMapValue current{};
    u32 address = 0;
    std::string group{}; // the name of the checksum that covers the field
    std::string area{};  // the label by which resets select
};

class tEepromMapEntries {
  public:
    tEepromMapEntries();

    // Returns false and changes nothing when the name exists. The target of an alias must exist.
    bool insert(tEepromMapEntry entry);
    bool insertAlias(std::string_view alias, std::string_view target);

    // An alias gives its final target, and an unknown name null. The pointer is valid until the next insertion.
    const tEepromMapEntry* find(std::string_view name) const;
    tEepromMapEntry* find(std::string_view name) {
        return const_cast<tEepromMapEntry*>(std::as_const(*this).find(name));
    }

    std::size_t getCount() const { return nodes.size(); }
    // All names in walk order.
    std::vector<std::string> getNames() const;

    // Visits the entries that are no aliases, in walk order.
    template <class Visit> void walk(Visit visit) const {
        forEachNode([&](u32 node) {
            if (nodes[node].target == node) visit(nodes[node].entry);
        });
    }
    template <class Visit> void walk(Visit visit) {
        std::as_const(*this).walk([&](const tEepromMapEntry& entry) { visit(const_cast<tEepromMapEntry&>(entry)); });
    }

  private:
    static constexpr u32 kEnd = ~0u;

    struct tNode {
        tEepromMapEntry entry; // an alias has only its name here
        u32 hash;
        u32 target; // the node itself, unless it is an alias
        u32 next = kEnd;
    };

    u32 findNode(std::string_view name, u32 hash) const;
    bool insertNode(tEepromMapEntry&& entry, u32 target);
    void link(u32 node);
    void grow();
    template <class Visit> void forEachNode(Visit visit) const {
        for (const u32 first : buckets)
            for (u32 node = first; node != kEnd; node = nodes[node].next) visit(node);
    }

    std::vector<tNode> nodes; // in the order of insertion
    std::vector<u32> buckets; // the first node of each chain
};

}
