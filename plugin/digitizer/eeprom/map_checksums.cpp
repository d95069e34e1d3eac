// How an EEPROM map checks its checksums after a read and updates them before a commit.

#include "plugin/digitizer/eeprom/eeprom_map.h"
#include "plugin/digitizer/eeprom/entry_report.h"

namespace nZVHSDR4QLR100 {

// A list counts with the length of its default, which is what the next read finds, whatever was stored.
u32 tEepromMap::computeChecksum(tName name, tChecksumKind kind) const {
    tChecksumEngine engine(kind);
    entries.walk([&](const tEepromMapEntry& entry) {
        if (entry.group == name)
            engine.feed(std::span(image).subspan(entry.address, entry.defaultValue.getEncodedSize()));
    });
    return engine.getResult();
}

void tEepromMap::refreshChecksumStates() {
    for (auto& [name, checksum] : checksums) {
        const tEepromMapValue& field = entries.find(name)->current;
        checksum.stored = static_cast<u32>(field.getBits());
        checksum.computed = computeChecksum(name, checksum.kind) & 0xFFFFFFFF >> (32 - 8 * field.getSize());
    }
}

void tEepromMap::updateChecksums(tStatus2& status) {
    for (const auto& [name, checksum] : checksums) setUnsignedValue(name, computeChecksum(name, checksum.kind), status);
}

bool tEepromMap::checkHasChecksum(tName name, tStatus2& status) const {
    if (checkIsRead(status) && !checksums.contains(name)) raise(status, kUnknownChecksum, aboutEntry(name));
    return status.isNotFatal();
}

bool tEepromMap::isChecksumValid(tName name, tStatus2& status) const {
    if (!checkHasChecksum(name, status)) return false;
    const tEepromMapChecksum& checksum = checksums.find(name)->second;
    return checksum.stored == checksum.computed;
}

void tEepromMap::acceptChecksum(tName name, tStatus2& status) {
    if (!checkHasChecksum(name, status)) return;
    tEepromMapChecksum& checksum = checksums.find(name)->second;
    checksum.stored = checksum.computed;
}

}
