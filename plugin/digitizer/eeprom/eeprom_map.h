#pragma once
// The engine behind every EEPROM map: it keeps the image, the entries in it and their checksums. A map class declares
// its entries in `finishDefinition`; one that extends another calls that one's first and then declares its own.

#include "plugin/digitizer/eeprom/entries.h"
#include "plugin/digitizer/eeprom/layout.h"
#include "plugin/digitizer/eeprom/map_interface.h"

#include <map>

namespace nZVHSDR4QLR100 {

class tEepromMap : public iEepromMap {
  public:
    static constexpr u32 kImageSize = 768;

    tEepromMap(std::vector<double> list, tStatus2& status);

    void attachEeprom(nZVGPL4QLR100::iEEPROM* accessor, tStatus2& status) override;
    void finishDefinition(tStatus2& status) override;
    void read(tStatus2& status) override;
    void commit(tStatus2& status) override;
    const tEepromMapValue& getValue(tName name, tStatus2& status) const override;

    void resetEntryToDefault(tName name, tStatus2& status) override;
    void resetAreaToDefaults(std::string_view area, tStatus2& status) override;
    void revertAreaToStored(std::string_view area, tStatus2& status) override;
    void resetAllToDefaults(tStatus2& status) override;

    bool isChecksumValid(tName name, tStatus2& status) const override;
    void acceptChecksum(tName name, tStatus2& status) override;

    std::vector<double> getDoubleList(tStatus2& status) const override;
    std::string findEntryName(tName name, tStatus2& status) const override;
    std::vector<std::string> getEntryNames(tStatus2& status) const override;
    std::string dump(tStatus2& status) const override;

    // A field outside the image gives kFieldOutsideEeprom, a name that exists kInvalidEepromEntry. Every declaration
    // can change the walk order (entries.h), and so the CRCs.
    void declareEntry(tName name, u32 address, tEepromMapValue defaultValue, std::string_view group,
                      std::string_view area, tStatus2& status);
    void declareAlias(tName alias, tName target, tStatus2& status);
    // These have a width of 1, 2 or 4 bytes, else kInvalidEepromFieldWidth. A checksum covers the entries that name it
    // as their group.
    void declareReserved(u32 address, u32 width, std::string_view group, tStatus2& status);
    void declareChecksum(tName name, u32 address, u32 width, tChecksumKind kind, tStatus2& status);
    void declareSumChecksum(tName name, u32 address, u32 width, tStatus2& status) override;
    void declareCrcChecksum(tName name, u32 address, u32 width, tStatus2& status);
    // Declares the rows from the cursor on and moves it behind them, even after an error.
    void declareRows(u32& cursor, std::initializer_list<tLayoutRow> rows, tStatus2& status);

  protected:
    // Each state allows what the ones before it allow, except that a map that was read cannot be defined again.
    enum class tState : u8 { failed, constructed, attached, defined, read };

    // Checks that the map has reached that state. Returns false when the status holds an error afterwards.
    bool checkState(tState lowest, tStatus2& status) const;
    bool checkIsDefinable(tStatus2& status) const;

    virtual void afterRead(tStatus2&) {}
    virtual void afterReset(tStatus2&) {}

  private:
    struct tEepromMapChecksum {
        tChecksumKind kind;
        u32 stored = 0, computed = 0; // at the last read
    };
    struct tByteRange {
        u32 begin = kImageSize, end = 0;
    };

    bool checkIsRead(tStatus2& status) const override { return checkState(tState::read, status); }
    bool hasEntry(tName name) const override { return entries.find(name) != nullptr; }
    tEepromMapEntry* findEntryToChange(tName name, tStatus2& status) override;
    void storeValue(tEepromMapEntry& entry, tEepromMapValue value, tStatus2& status) override;
    template <class Select> void restore(tEepromMapValue tEepromMapEntry::*source, Select isSelected, tStatus2& status);

    u32 computeChecksum(tName name, tChecksumKind kind) const;
    void refreshChecksumStates();
    void updateChecksums(tStatus2& status);
    bool checkHasChecksum(tName name, tStatus2& status) const;

    tState state;
    nZVGPL4QLR100::iEEPROM* eeprom = nullptr;
    std::array<u8, kImageSize> image{}; // as last read, with every change since
    tByteRange changed;                 // since the last commit
    tEepromMapEntries entries;
    std::map<std::string, tEepromMapChecksum, std::less<>> checksums;
    u32 reservedCount = 0;
    const std::vector<double> constructionList;
    const tEepromMapValue noValue;
};

}
