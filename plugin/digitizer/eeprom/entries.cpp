#include "plugin/digitizer/eeprom/entries.h"

#include <algorithm>

namespace nZVHSDR4QLR100 {
namespace {

constexpr u32 kBucketCounts[]{193,       389,       769,        1543,       3079,      6151,      12289,
                              24593,     49157,     98317,      196613,     393241,    786433,    1572869,
                              3145739,   6291469,   12582917,   25165843,   50331653,  100663319, 201326611,
                              402653189, 805306457, 1610612741, 3221225473, 4294967291};

// h = 5 h + c over the signed bytes. Names have up to 90 of them, so four steps are taken at once.
u32 hashOf(std::string_view name) {
    const auto at = [&](std::size_t i) { return static_cast<i32>(static_cast<i8>(name[i])); };
    u32 hash = 0;
    std::size_t i = 0;
    for (; i + 4 <= name.size(); i += 4)
        hash = hash * 625 + static_cast<u32>(((at(i) * 5 + at(i + 1)) * 5 + at(i + 2)) * 5 + at(i + 3));
    for (; i < name.size(); ++i) hash = hash * 5 + static_cast<u32>(at(i));
    return hash;
}

}

tEepromMapEntries::tEepromMapEntries() : buckets(kBucketCounts[0], kEnd) { nodes.reserve(256); }

bool tEepromMapEntries::insert(tEepromMapEntry entry) {
    return insertNode(std::move(entry), static_cast<u32>(nodes.size()));
}

bool tEepromMapEntries::insertAlias(std::string_view alias, std::string_view target) {
    return insertNode({std::string(alias)}, nodes.at(findNode(target, hashOf(target))).target);
}

bool tEepromMapEntries::insertNode(tEepromMapEntry&& entry, u32 target) {
    const u32 hash = hashOf(entry.name);
    if (findNode(entry.name, hash) != kEnd) return false;
    if (nodes.size() == buckets.size()) grow();
    nodes.push_back({std::move(entry), hash, target});
    link(static_cast<u32>(nodes.size() - 1));
    return true;
}

void tEepromMapEntries::link(u32 node) {
    nodes[node].next = std::exchange(buckets[nodes[node].hash % buckets.size()], node);
}

void tEepromMapEntries::grow() {
    const u32 count = *std::ranges::upper_bound(kBucketCounts, buckets.size());
    for (u32 node : std::exchange(buckets, std::vector<u32>(count, kEnd)))
        while (node != kEnd) link(std::exchange(node, nodes[node].next));
}

u32 tEepromMapEntries::findNode(std::string_view name, u32 hash) const {
    u32 node = buckets[hash % static_cast<u32>(buckets.size())];
    while (node != kEnd && (nodes[node].hash != hash || nodes[node].entry.name != name)) node = nodes[node].next;
    return node;
}

const tEepromMapEntry* tEepromMapEntries::find(std::string_view name) const {
    const u32 node = findNode(name, hashOf(name));
    return node == kEnd ? nullptr : &nodes[nodes[node].target].entry;
}

std::vector<std::string> tEepromMapEntries::getNames() const {
    std::vector<std::string> names;
    forEachNode([&](u32 node) { names.push_back(nodes[node].entry.name); });
    return names;
}

}
