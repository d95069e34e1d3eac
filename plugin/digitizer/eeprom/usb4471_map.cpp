#include "plugin/digitizer/eeprom/usb4471_map.h"

#include "plugin/module/driver_settings.h"

namespace nZVHSDR4QLR100 {
namespace {

using namespace nChecksum;
using namespace nLayout;
using enum tChecksumKind;

constexpr std::string_view kArea = "kFactoryArea;";
constexpr u32 kCalTableAddress = 48;

}

void tUSB4471EepromMap::finishDefinition(tStatus2& status) {
    if (!checkIsDefinable(status)) return;
    u32 cursor = 0;
    defineModulePrefix(cursor, status);
    cursor = kCalTableAddress;
    defineCalTableHeader(cursor, status);
    extCalAddress = cursor;
    defineExtCalCoefficients(cursor, kExtCal2, status);
    selfCalAddress = cursor;
    defineSelfCalCoefficients(cursor, kSelfCal2, status);
    descriptorAddress = cursor;
    defineModuleDescriptor(cursor, status);
    suffixAddress = cursor;
    declareRows(cursor, {checksum(kPrefix1, crc16), field("EndSentinel;", u16{0xC5D7}, {}, kArea)}, status);
    tGavrikEepromMap::finishDefinition(status);
}

void tUSB4471EepromMap::verifyChecksums(tStatus2& status) { verifyWithFactoryChecksums(kPrefix1, kCalTable1, status); }

void tUSB4471EepromMap::storeLayoutAddresses(tStatus2& status) {
    setUnsignedValue("ModuleDescriptorAddr;", descriptorAddress, status);
    setUnsignedValue("ModuleDescrLen;", suffixAddress - descriptorAddress, status);
    setUnsignedValue("SuffixAddr;", suffixAddress, status);
    setUnsignedValue("ExtCalCoeffsAddress;", extCalAddress, status);
    setUnsignedValue("SelfCalCoeffsAddress;", selfCalAddress, status);
}

// clang-format off
void tUSB4471EepromMap::defineModulePrefix(u32& cursor, tStatus2& status) {
    declareRows(cursor, {
        field("EepromAddressMode;",         u16{0x4A00},                          kPrefix1, kArea),
        field("StartSentinel;",             u16{0x3A29},                          kPrefix1, kArea),
        field("ClassID;",                   u16{0x3100},                          kPrefix1, kArea),
        field("ProductCode;",               static_cast<u16>(module.productCode), kPrefix1, kArea),
        field("VendorID;",                  getVendorID(status),                  kPrefix1, kArea),
        field("ModuleModelCode;",           static_cast<u16>(module.modelNumber), kPrefix1, kArea),
        field("ExtendedSerialNumber;",      u32{0},                               kPrefix1, kArea),
        field("ProductSerialNumber;",       u32{0},                               kPrefix1, kArea),
        field("ConfigurationVersion;Major", u8{1},                                kPrefix1, kArea),
        field("ConfigurationVersion;Minor", u8{3},                                kPrefix1, kArea),
        field("ModuleDescriptorAddr;",      u16{0},                               kPrefix1, kArea),
    }, status);
}

void tUSB4471EepromMap::defineCalTableHeader(u32& cursor, tStatus2& status) {
    constexpr u32 twoYears = 730 * 86400; // seconds
    declareRows(cursor, {
        field("TableTypeMajor;",                           u8{2},                                     kCalTable1, kArea),
        field("TableTypeMinor;",                           u8{0},                                     kCalTable1, kArea),
        sized("FactoryPassword;",                          getDefaultFactoryPassword(status),     10, kCalTable1, kArea),
        sized("Password;CalType=Ext;",                     getDefaultCalibrationPassword(status), 10, kCalTable1, kArea),
        sized("UserMiscInfo;",                             std::u16string(),                      10, kCalTable1, kArea),
        field("RecommendedCalInterval;",                   twoYears,                                  kCalTable1, kArea),
        field("EEPROMMapRevision;",                        u8{0},                                     kCalTable1, kArea),
        field("CurrentExtCalEEPROMMapRevision;",           revisions.currentExtCal,                   kExtCal1,   kArea),
        field("OldestCompatibleExtCalEEPROMMapRevision;",  revisions.oldestCompatibleExtCal,          kExtCal1,   kArea),
        field("CurrentSelfCalEEPROMMapRevision;",          revisions.currentSelfCal,                  kExtCal1,   kArea),
        field("OldestCompatibleSelfCalEEPROMMapRevision;", revisions.oldestCompatibleSelfCal,         kExtCal1,   kArea),
        field("OnboardMemory;",                            u32{8388606},                              kExtCal1,   kArea),
        checksum(kCalTable1, crc16),
        field("DateTime;CalType=Ext;",                     u64{0},                                    kExtCal1,   kArea),
        field("CalTemperature;CalType=Ext;",               25.0f,                                     kExtCal1,   kArea),
        checksum(kExtCal1, crc16),
        field("ExtCalCoeffsAddress;",                      u16{0},                                    kExtCal2,   kArea),
        checksum(kExtCal2, crc16),
        field("DateTime;CalType=Self;",                    u64{0},                                    kSelfCal1,  kArea),
        field("CalTemperature;CalType=Self;",              25.0f,                                     kSelfCal1,  kArea),
        checksum(kSelfCal1, crc16),
        field("SelfCalCoeffsAddress;",                     u16{0},                                    kSelfCal2,  kArea),
        checksum(kSelfCal2, crc16),
        reserved(8, 4),
    }, status);
}

void tUSB4471EepromMap::defineModuleDescriptor(u32& cursor, tStatus2& status) {
    declareRows(cursor, {
        field("ModuleDescrLen;",  u16{0},                                        kPrefix1, kArea),
        field("ProductRevision;", u8{0},                                         kPrefix1, kArea),
        field("ModuleRevMinor;",  u8{0},                                         kPrefix1, kArea),
        field("SPIRate;",         u16{100},                                      kPrefix1, kArea),
        field("SuffixAddr;",      u16{0},                                        kPrefix1, kArea),
        field("ModuleNameLen;",   static_cast<u16>(2 * module.modelName.size()), kPrefix1, kArea),
        sized("ModuleName;",      module.modelName, 16,                          kPrefix1, kArea),
    }, status);
}
// clang-format on

}
