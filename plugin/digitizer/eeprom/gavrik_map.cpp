/*
 * Places the factory, external calibration and self-calibration areas of the EEPROM, checks their
 * checksums, and works out the onboard memory size from one factory field. Each area method hands
 * its rows to declareRows, which moves the address on row by row. Its first two bytes hold the
 * checksum and the next two stay outside the checksum's group, so a change there goes unnoticed.
 * The checksums with a "2" in their names are verified here but not declared. A successful
 * verification is remembered in a flag that the next read clears.
 */
#include "plugin/digitizer/eeprom/gavrik_map.h"

#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/digitizer_eeprom.h"
#include "plugin/module/driver_settings.h"
#include "plugin/support/text_conversion.h"

#include <algorithm>

namespace nZVHSDR4QLR100 {
namespace {

using namespace nChecksum;
using namespace nLayout;

// Bits 14 and 15 give the unit (KiB, MiB, GiB), bits 0 to 9 the count.
u64 decodeBankSize(u32 bank, tStatus2& status) {
    // For 0x4008 the unit is 1 and the count 8, which gives 8 << 20, or 8 MiB.
    const u32 unit = bank >> 14 & 3, count = bank & 0x3FF;
    // The shift needs 64 bits: 4 GiB is 4 << 30, which would wrap to 0 in a u32. Unit 3 shifts by
    // 40, so with it any count but 0 ends above the limit of the next line.
    const u64 bytes = u64{count} << 10 * (unit + 1);
    if (count != 0 && bytes <= 0xFFFFFFFF) return bytes;
    raise(status, kInvalidMemorySize);
    // This is no size, so a caller has to look at the status. The count is at most 1023 and thus
    // smaller than any valid bank, so it wins the minimum in getOnboardMemorySize and cannot push
    // the doubled value over the limit there.
    return count;
}

}

void tGavrikEepromMap::read(tStatus2& status) {
    if (status.isFatal()) return;
    // Cleared before the image is read, so that even a failed read makes the next verification
    // look at the checksums again.
    isVerified = false;
    tEepromMap::read(status);
}

// A map class with other factory checksums can override this and pass its own pair to
// verifyWithFactoryChecksums.
void tGavrikEepromMap::verifyChecksums(tStatus2& status) { verifyWithFactoryChecksums(kFactory1, kFactory2, status); }

void tGavrikEepromMap::verifyWithFactoryChecksums(tName first, tName second, tStatus2& status) {
    // The flag does not depend on the names: after a success, a call with another factory pair
    // returns here too, until the next read. After a failure it stays false, so a checksum passed
    // to acceptChecksum is compared again on the next call.
    if (isVerified) return;
    const auto verify = [&](tName one, tName other, i32 code) {
        // An undeclared name also ends here, because isChecksumValid raises kUnknownChecksum and
        // returns false. Once the status is fatal it returns false for the later pairs as well,
        // whatever their contents.
        if (!isChecksumValid(one, status) || !isChecksumValid(other, status)) raise(status, code);
    };
    verify(first, second, kNoEEPROM);
    verify(kExtCal1, kExtCal2, kExtCalChecksumInvalid);
    verify(kSelfCal1, kSelfCal2, kSelfCalChecksumInvalid);
    isVerified = status.isNotFatal();
}

u32 tGavrikEepromMap::getOnboardMemorySize(tStatus2& status) const {
    // Each half of the value describes one bank. The default 0x40084008 has 8 MiB in both halves
    // and gives 2 * 8 MiB = 16 MiB.
    const u32 banks = getU32Value("KRVConfiguration;", status);
    if (status.isFatal()) return 0;
    // The product is formed in 64 bits. Two banks of 2 GiB are valid one by one, but together they
    // make 2^32 bytes, which does not fit the result and is refused below.
    const u64 bytes = 2 * std::min(decodeBankSize(banks >> 16, status), decodeBankSize(banks & 0xFFFF, status));
    if (bytes <= 0xFFFFFFFF) return static_cast<u32>(bytes);
    raise(status, kInvalidMemorySize);
    return 0;
}

// clang-format off
u32 tGavrikEepromMap::defineFactoryArea(u32 base, tStatus2& status) {
    if (status.isFatal()) return 0;
    checkIsDefinable(status);
    // The password becomes a tShortText because field() takes the size of a field from its type
    // and refuses types that are not trivially copyable, such as std::string.
    const tShortText password(convertToNarrow(getDefaultCalibrationPassword(status), status));
    // Rows follow each other without padding: ProductCode is at base + 4 and the year at base +
    // 13. A row that is added, removed or resized moves everything behind it, so a new field has
    // to take its bytes from a reserved row.
    declareRows(base, {
        checksum(kFactory1, tChecksumKind::sum),
        reserved(1, 2),
        field("ProductCode;",              u16{0},          kFactory1),
        field("ProductRevision;",          u8{0},           kFactory1),
        field("KRVRevision;",              u8{0},           kFactory1),
        field("Second;CalType=Factory;",   u8{0},           kFactory1),
        field("Minute;CalType=Factory;",   u8{0},           kFactory1),
        field("Hour;CalType=Factory;",     u8{0},           kFactory1),
        field("Day;CalType=Factory;",      u8{0},           kFactory1),
        field("Month;CalType=Factory;",    u8{0},           kFactory1),
        field("Year;CalType=Factory;",     u16{0},          kFactory1),
        reserved(1, 1,                                      kFactory1),
        reserved(2, 4,                                      kFactory1),
        field("EEPROMMapRevision;",        u8{2},           kFactory1),
        field("Password;CalType=Ext;",     password,        kFactory1),
        field("Pointer;CalType=Ext;",      u32{256},        kFactory1),
        field("Pointer;CalType=Self;",     u32{512},        kFactory1),
        field("RecommendedCalInterval;",   u16{24},         kFactory1), // months
        field("KRVConfiguration;",         u32{0x40084008}, kFactory1), // two banks of 8 MiB
        field("ThesselClockFrequency;",    u32{55'000'000}, kFactory1), // Hz
        field("KRVSerialNumber;",          u32{0},          kFactory1),
        field("DaughterCardSerialNumber;", u32{0},          kFactory1),
        field("ProductSerialNumber;",      u32{0},          kFactory1),
        reserved(15, 4,                                     kFactory1),
    }, status);
    // The parameter is a copy that declareRows has advanced, so the caller's own address is
    // unchanged and has to be set from this result.
    return base;
}

u32 tGavrikEepromMap::defineExtCalArea(u32 base, tStatus2& status) {
    if (status.isFatal()) return 0;
    // The two revisions at base + 12 and base + 16 get their defaults from the constructor, so map
    // classes can share this layout and still differ in compatibility.
    declareRows(base, {
        checksum(kExtCal1, tChecksumKind::sum),
        reserved(1, 2),
        field("Second;CalType=Ext;",                      u8{0},                            kExtCal1),
        field("Minute;CalType=Ext;",                      u8{0},                            kExtCal1),
        field("Hour;CalType=Ext;",                        u8{0},                            kExtCal1),
        field("Day;CalType=Ext;",                         u8{0},                            kExtCal1),
        field("Month;CalType=Ext;",                       u8{0},                            kExtCal1),
        field("Year;CalType=Ext;",                        u16{0},                           kExtCal1),
        reserved(1, 1,                                                                      kExtCal1),
        field("CurrentExtCalEEPROMMapRevision;",          revisions.currentExtCal,          kExtCal1),
        field("OldestCompatibleExtCalEEPROMMapRevision;", revisions.oldestCompatibleExtCal, kExtCal1),
        field("CalCount;CalType=Ext;",                    u16{0},                           kExtCal1),
        field("CalTemperature;CalType=Ext;",              0.0f,                             kExtCal1),
        field("UserMiscInfo;",                            tShortText(),                     kExtCal1),
        field("ExternalCalSpecificPointer;",              u32{256},                         kExtCal1),
        reserved(16, 4,                                                                     kExtCal1),
    }, status);
    return base;
}

u32 tGavrikEepromMap::defineSelfCalArea(u32 base, tStatus2& status) {
    if (status.isFatal()) return 0;
    // The area takes 86 bytes: 26 up to the temperature and 60 reserved, so a base of 512 returns
    // 598. Fields declared behind it can still join its checksum by naming kSelfCal1 as their
    // group, since computeChecksum goes by group and not by address.
    declareRows(base, {
        checksum(kSelfCal1, tChecksumKind::sum),
        reserved(1, 2),
        field("Second;CalType=Self;",                      u8{0},                             kSelfCal1),
        field("Minute;CalType=Self;",                      u8{0},                             kSelfCal1),
        field("Hour;CalType=Self;",                        u8{0},                             kSelfCal1),
        field("Day;CalType=Self;",                         u8{0},                             kSelfCal1),
        field("Month;CalType=Self;",                       u8{0},                             kSelfCal1),
        field("Year;CalType=Self;",                        u16{0},                            kSelfCal1),
        reserved(1, 1,                                                                        kSelfCal1),
        field("CurrentSelfCalEEPROMMapRevision;",          revisions.currentSelfCal,          kSelfCal1),
        field("OldestCompatibleSelfCalEEPROMMapRevision;", revisions.oldestCompatibleSelfCal, kSelfCal1),
        field("CalCount;CalType=Self;",                    u16{0},                            kSelfCal1),
        field("CalTemperature;CalType=Self;",              0.0f,                              kSelfCal1),
        reserved(15, 4,                                                                       kSelfCal1),
    }, status);
    return base;
}
// clang-format on

}
