// How a map class declares its entries.

#include "plugin/digitizer/eeprom/eeprom_map.h"
#include "plugin/digitizer/eeprom/entry_report.h"

namespace nZVHSDR4QLR100 {
namespace {

void checkIsInside(u32 address, u32 size, tStatus2& status) {
    // The sum is formed in 64 bits, since address 0xFFFFFFFF with size 2 would wrap to 1 in a u32
    // and pass. A field may end exactly at the end of the image.
    if (u64{address} + size > tEepromMap::kImageSize) raise(status, kFieldOutsideEeprom);
}

// The default of a checksum or a reserved field.
tEepromMapValue zeroOfWidth(u32 width, tStatus2& status) {
    // The type of the zero becomes the type of the entry, so a width of 2 makes a u16 field.
    switch (width) {
    case 1: return {u8{}, width, status};
    case 2: return {u16{}, width, status};
    case 4: return {u32{}, width, status};
    }
    raise(status, kInvalidEepromFieldWidth);
    return {};
}

}

void tEepromMap::declareEntry(tName name, u32 address, tEepromMapValue defaultValue, std::string_view group,
                              std::string_view area, tStatus2& status) {
    // A list set later may be longer than its default, so its whole field has to lie inside the
    // image.
    const bool canGrow = defaultValue.getType() == tEepromType::f32List;
    checkIsInside(address, canGrow ? defaultValue.getSize() : defaultValue.getEncodedSize(), status);
    if (status.isFatal()) return;
    // Default, stored and current value start out equal, which is why getters can show defaults
    // before the first read. Braced initializers are evaluated from left to right, so both copies
    // are made before the move.
    if (!entries.insert({std::string(name), defaultValue, defaultValue, std::move(defaultValue), address,
                         std::string(group), std::string(area)}))
        raise(status, kInvalidEepromEntry, aboutEntry(name));
}

void tEepromMap::declareAlias(tName alias, tName target, tStatus2& status) {
    if (status.isFatal()) return;
    // The report names the target when that is missing, and the alias when its name is already
    // taken.
    if (!hasEntry(target)) return raise(status, kInvalidEepromEntry, aboutEntry(target));
    if (!entries.insertAlias(alias, target)) raise(status, kInvalidEepromEntry, aboutEntry(alias));
}

void tEepromMap::declareReserved(u32 address, u32 width, std::string_view group, tStatus2& status) {
    checkIsInside(address, width, status);
    // The index runs through the whole map and keeps the names unique. The dump recognizes
    // reserved fields by this prefix.
    const std::string name = "Reserved;Index=" + intToKeyText(reservedCount, status) + ';';
    declareEntry(name, address, zeroOfWidth(width, status), group, {}, status);
    if (status.isNotFatal()) ++reservedCount;
}

void tEepromMap::declareChecksum(tName name, u32 address, u32 width, tChecksumKind kind, tStatus2& status) {
    if (!checkState(tState::constructed, status)) return;
    tEepromMapValue zero = zeroOfWidth(width, status);
    checkIsInside(address, width, status);
    // An empty name would match every entry without a group when computeChecksum compares the two.
    if (name.empty()) raise(status, kUnknownChecksum);
    // The entry gets no group, so a checksum field never counts towards a checksum.
    declareEntry(name, address, std::move(zero), {}, {}, status);
    // Added only once the entry exists, because refreshChecksumStates uses the result of its
    // lookup without a test for null.
    if (status.isNotFatal()) checksums.emplace(name, tEepromMapChecksum{kind});
}

void tEepromMap::declareSumChecksum(tName name, u32 address, u32 width, tStatus2& status) {
    declareChecksum(name, address, width, tChecksumKind::sum, status);
}

void tEepromMap::declareCrcChecksum(tName name, u32 address, u32 width, tStatus2& status) {
    using enum tChecksumKind;
    // Widths other than 1 and 2 select crc32 here, and declareChecksum then refuses those that are
    // not 4.
    declareChecksum(name, address, width, width == 1 ? crc8 : width == 2 ? crc16 : crc32, status);
}

void tEepromMap::declareRows(u32& cursor, std::initializer_list<tLayoutRow> rows, tStatus2& status) {
    // A row with a count is laid out that many times: reserved(15, 4) moves the cursor by 60
    // bytes. The cursor moves on in the loop header, so it advances after a failed declaration
    // too.
    for (const tLayoutRow& row : rows)
        for (u32 i = 0; i < row.count; ++i, cursor += row.size) switch (row.role) {
            case tLayoutRow::tRole::field:
                declareEntry(row.name, cursor, {row.defaultValue, row.size, status}, row.group, row.area, status);
                break;
            case tLayoutRow::tRole::reserved: declareReserved(cursor, row.size, row.group, status); break;
            case tLayoutRow::tRole::checksum: declareChecksum(row.name, cursor, row.size, row.kind, status); break;
            }
}

}
