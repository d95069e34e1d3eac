#pragma once
// A digitizer's EEPROM as named, typed entries: what settings builders read and calibration writes.
//
//   map.attachEeprom(&proxy, status);
//   map.finishDefinition(status);    // from here on getters and the dump work; they show the defaults
//   map.read(status);                // from here on everything works
//   map.setUnsignedValue("TrimCap1;" + channelKeyPart(0, status) + rangeKeyPart(2.0, status), 9, status);
//   map.commit(status);
//
// An operation that comes too early gives kEepromMapNotReady, an unknown name kInvalidEepromEntry. An alias stands for
// its target.

#include "framework/platform/fixed_time.h"
#include "plugin/digitizer/eeprom/eeprom.h"
#include "plugin/digitizer/eeprom/key_parts.h"
#include "plugin/digitizer/eeprom/value.h"

#include <bit>

namespace nZVHSDR4QLR100 {

struct tEepromMapEntry;

// A date and time in UTC.
struct tCalendarTime {
    u32 year = 0;
    u8 month = 0, day = 0, hour = 0, minute = 0, second = 0;

    friend bool operator==(const tCalendarTime&, const tCalendarTime&) = default;
};

struct tEntryStatistics {
    u32 count = 0, longestName = 0;
};

class iEepromMap {
  public:
    using tName = std::string_view;

    virtual ~iEepromMap() = default;

    // The EEPROM must outlive the map's last read or commit.
    virtual void attachEeprom(nZVGPL4QLR100::iEEPROM* accessor, tStatus2& status) = 0;
    virtual void finishDefinition(tStatus2& status) = 0;
    // Reads the whole image in one request. If that fails, the map stays as it was.
    virtual void read(tStatus2& status) = 0;
    // Updates all checksums and writes the range of changed bytes in one request; nothing when nothing has changed.
    virtual void commit(tStatus2& status) = 0;

    // An entry of another type gives kWrongEepromEntryType, content that is larger than the field kDigitizerFault.
    // Integers keep the low bits that fit. A narrow text goes into an entry of any text type.
    void setTextValue(tName name, std::string_view text, tStatus2& status);
    void setWideTextValue(tName name, std::u16string_view text, tStatus2& status);
    void setUnsignedValue(tName name, u64 number, tStatus2& status);
    void setSignedValue(tName name, i64 number, tStatus2& status);
    void setFloatValue(tName name, double number, tStatus2& status);
    void setF32ArrayValue(tName name, std::vector<float> list, tStatus2& status);
    // The type chooses among the three numeric setters, and so between the two numbers.
    void setNumericValue(tName name, tEepromType type, u64 integer, double real, tStatus2& status);

    // The current value. After an error it has the type `none`.
    virtual const tEepromMapValue& getValue(tName name, tStatus2& status) const = 0;
    // Raises kEepromEntryIsNoText for an entry that is no text. Only the wide getter takes a wide text.
    std::string getTextValue(tName name, tStatus2& status) const;
    std::u16string getWideTextValue(tName name, tStatus2& status) const;
    // Converts any number.
    double getDoubleValue(tName name, tStatus2& status) const { return getValue(name, status).toDouble(); }
    // These give the entry's bits, whatever its type.
    u64 getU64Value(tName name, tStatus2& status) const { return getValue(name, status).getBits(); }
    u32 getU32Value(tName name, tStatus2& status) const { return static_cast<u32>(getU64Value(name, status)); }
    u16 getU16Value(tName name, tStatus2& status) const { return static_cast<u16>(getU64Value(name, status)); }
    u8 getU8Value(tName name, tStatus2& status) const { return static_cast<u8>(getU64Value(name, status)); }
    i64 getI64Value(tName name, tStatus2& status) const { return static_cast<i64>(getU64Value(name, status)); }
    i32 getI32Value(tName name, tStatus2& status) const { return static_cast<i32>(getU64Value(name, status)); }
    i16 getI16Value(tName name, tStatus2& status) const { return static_cast<i16>(getU64Value(name, status)); }
    i8 getI8Value(tName name, tStatus2& status) const { return static_cast<i8>(getU64Value(name, status)); }
    float getF32Value(tName name, tStatus2& status) const { return std::bit_cast<float>(getU32Value(name, status)); }
    double getF64Value(tName name, tStatus2& status) const { return std::bit_cast<double>(getU64Value(name, status)); }
    // Empty for an entry that is no list.
    std::vector<float> getF32ArrayValue(tName name, tStatus2& status) const;

    // A map keeps the date of a calibration as seconds since 1970 in "DateTime;", or else in six calendar fields. A
    // timestamp counts from 1904. A time that cannot be converted gives kDoesNotFit.
    void setCalibrationTimestamp(tCalType type, tFixedTime time, tStatus2& status);
    void setCalibrationDateTime(tCalType type, const tCalendarTime& date, tStatus2& status);
    tFixedTime getCalibrationTimestamp(tCalType type, tStatus2& status) const;
    tCalendarTime getCalibrationDateTime(tCalType type, tStatus2& status) const;

    // Raises kEepromEntryNotFound for an unknown name.
    virtual void resetEntryToDefault(tName name, tStatus2& status) = 0;
    // These two select the entries whose area label contains the text.
    virtual void resetAreaToDefaults(std::string_view area, tStatus2& status) = 0;
    virtual void revertAreaToStored(std::string_view area, tStatus2& status) = 0;
    virtual void resetAllToDefaults(tStatus2& status) = 0;

    // Verifies the checksums as they were at the last read.
    virtual void verifyChecksums(tStatus2& status) = 0;
    // Whether the checksum was valid at the last read. An unknown name raises kUnknownChecksum.
    virtual bool isChecksumValid(tName name, tStatus2& status) const = 0;
    // The checksum counts as valid until the next read.
    virtual void acceptChecksum(tName name, tStatus2& status) = 0;
    virtual void declareSumChecksum(tName name, u32 address, u32 width, tStatus2& status) = 0;

    // The size is in bytes.
    virtual u32 getOnboardMemorySize(tStatus2& status) const = 0;
    // The list that the map was made with: the bandwidths of the device.
    virtual std::vector<double> getDoubleList(tStatus2& status) const = 0;

    // Raises kEepromEntryNotFound for an unknown name.
    virtual std::string findEntryName(tName name, tStatus2& status) const = 0;
    // These two cover aliases, reserved fields and checksums too.
    virtual std::vector<std::string> getEntryNames(tStatus2& status) const = 0;
    tEntryStatistics getEntryStatistics(tStatus2& status) const;
    // One line for each field, sorted by name. Passwords are hidden.
    virtual std::string dump(tStatus2& status) const = 0;

  protected:
    // Raises kEepromMapNotReady and returns false before the first read, and false on an error.
    virtual bool checkIsRead(tStatus2& status) const = 0;
    virtual bool hasEntry(tName name) const = 0;
    // Null after an error.
    virtual tEepromMapEntry* findEntryToChange(tName name, tStatus2& status) = 0;
    virtual void storeValue(tEepromMapEntry& entry, tEepromMapValue value, tStatus2& status) = 0;

  private:
    template <class... Accepted, class Convert> void set(tName name, Convert convert, tStatus2& status);
};

}
