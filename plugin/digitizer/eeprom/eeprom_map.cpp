#include "plugin/digitizer/eeprom/eeprom_map.h"

#include "plugin/digitizer/eeprom/entry_report.h"

#include <algorithm>

namespace nZVHSDR4QLR100 {
namespace {

auto isInArea(std::string_view text) {
    return [text](const tEepromMapEntry& entry) { return !entry.area.empty() && entry.area.find(text) != text.npos; };
}

}

tEepromMap::tEepromMap(std::vector<double> list, tStatus2& status)
    : state(status.isFatal() ? tState::failed : tState::constructed), constructionList(std::move(list)) {}

bool tEepromMap::checkState(tState lowest, tStatus2& status) const {
    if (state < lowest) raise(status, kEepromMapNotReady);
    return status.isNotFatal();
}

bool tEepromMap::checkIsDefinable(tStatus2& status) const {
    if (state == tState::read) raise(status, kInvalidEepromEntry);
    return checkState(tState::constructed, status);
}

void tEepromMap::attachEeprom(nZVGPL4QLR100::iEEPROM* accessor, tStatus2& status) {
    if (!checkState(tState::constructed, status)) return;
    eeprom = accessor;
    if (!eeprom) return raise(status, kInvalidEepromEntry);
    state = tState::attached;
}

void tEepromMap::finishDefinition(tStatus2& status) {
    if (checkIsDefinable(status)) state = tState::defined;
}

void tEepromMap::read(tStatus2& status) {
    if (!eeprom) raise(status, kEepromMapNotReady);
    if (!checkState(tState::defined, status)) return;
    std::array<u8, kImageSize> bytes{};
    eeprom->read(0, bytes, status);
    if (status.isFatal()) return;

    // Texts and lists need memory, so the map changes only when all values are decoded.
    std::vector<tEepromMapValue> values;
    values.reserve(2 * entries.getCount());
    entries.walk([&](const tEepromMapEntry& entry) {
        values.push_back(entry.defaultValue.fromBytes(std::span(bytes).subspan(entry.address)));
        values.push_back(values.back());
    });
    auto next = values.begin();
    entries.walk([&](tEepromMapEntry& entry) {
        entry.stored = std::move(*next++);
        entry.current = std::move(*next++);
    });
    image = bytes;
    state = tState::read;
    refreshChecksumStates();
    afterRead(status);
}

void tEepromMap::commit(tStatus2& status) {
    if (!eeprom) raise(status, kEepromMapNotReady);
    if (!checkIsRead(status) || changed.begin >= changed.end) return;
    updateChecksums(status);
    eeprom->write(changed.begin, std::span(image).subspan(changed.begin, changed.end - changed.begin), status);
    if (status.isNotFatal()) changed = {};
}

const tEepromMapValue& tEepromMap::getValue(tName name, tStatus2& status) const {
    if (!checkState(tState::defined, status)) return noValue;
    if (const tEepromMapEntry* entry = entries.find(name)) return entry->current;
    raise(status, kInvalidEepromEntry, aboutEntry(name));
    return noValue;
}

tEepromMapEntry* tEepromMap::findEntryToChange(tName name, tStatus2& status) {
    if (!checkIsRead(status)) return nullptr;
    tEepromMapEntry* const entry = entries.find(name);
    if (!entry) raise(status, kInvalidEepromEntry, aboutEntry(name));
    return entry;
}

void tEepromMap::storeValue(tEepromMapEntry& entry, tEepromMapValue value, tStatus2& status) {
    if (status.isFatal()) return;
    if (value.getType() != entry.defaultValue.getType())
        return raise(status, kInvalidEepromEntry, aboutEntry(entry.name));

    // An equal value can still change bytes, such as those behind the end of a text. Checksums cover them too.
    const auto field = std::span(image).subspan(entry.address, value.getEncodedSize());
    std::array<u8, kImageSize> before;
    std::ranges::copy(field, before.begin());
    value.toBytes(field);
    if (!value.equals(entry.current) || !std::equal(field.begin(), field.end(), before.begin()))
        changed = {std::min(changed.begin, entry.address),
                   std::max(changed.end, entry.address + value.getEncodedSize())};
    entry.current = std::move(value);
}

template <class Select>
void tEepromMap::restore(tEepromMapValue tEepromMapEntry::*source, Select isSelected, tStatus2& status) {
    if (!checkIsRead(status)) return;
    entries.walk([&](tEepromMapEntry& entry) {
        if (isSelected(entry)) storeValue(entry, entry.*source, status);
    });
    afterReset(status);
}

void tEepromMap::resetEntryToDefault(tName name, tStatus2& status) {
    if (!checkIsRead(status)) return;
    tEepromMapEntry* const entry = entries.find(name);
    if (!entry) return raise(status, kEepromEntryNotFound);
    storeValue(*entry, entry->defaultValue, status);
    afterReset(status);
}

void tEepromMap::resetAreaToDefaults(std::string_view area, tStatus2& status) {
    restore(&tEepromMapEntry::defaultValue, isInArea(area), status);
}

void tEepromMap::revertAreaToStored(std::string_view area, tStatus2& status) {
    restore(&tEepromMapEntry::stored, isInArea(area), status);
}

void tEepromMap::resetAllToDefaults(tStatus2& status) {
    const auto all = [](const tEepromMapEntry&) { return true; };
    restore(&tEepromMapEntry::defaultValue, all, status);
}

std::vector<double> tEepromMap::getDoubleList(tStatus2& status) const {
    return status.isFatal() ? std::vector<double>() : constructionList;
}

std::string tEepromMap::findEntryName(tName name, tStatus2& status) const {
    if (!checkState(tState::constructed, status)) return {};
    if (hasEntry(name)) return std::string(name);
    raise(status, kEepromEntryNotFound, aboutEntry(name));
    return {};
}

std::vector<std::string> tEepromMap::getEntryNames(tStatus2& status) const {
    return status.isFatal() ? std::vector<std::string>() : entries.getNames();
}

}
