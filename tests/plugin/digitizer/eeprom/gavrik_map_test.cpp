// The three areas of the Gavrik family, on a map that adds a field of every type.

#include "plugin/digitizer/eeprom/gavrik_map.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVHSDR4QLR100;
using namespace nChecksum;
using namespace nLayout;
using enum tChecksumKind;
using tBytes = std::vector<u8>;

// Tests the Gavrik map from layout to dates, with the Lanvex map beside it where both must agree
// on calendar dates. tTestMap adds a second checksum group behind each of the three areas, and
// between them these hold every field type under test. The fixture opens the map, resets it to
// defaults and commits, so each test starts from a device with valid checksums. Tests then change
// values or raw bytes and look at the result through the same map, a second map or the device.
struct tTestMap final : tGavrikEepromMap {
    explicit tTestMap(tStatus2& status) : tGavrikEepromMap({}, {4, 3, 2, 1}, status) {}

    void finishDefinition(tStatus2& status) override {
        // The end of the area goes to both variables: ends keeps it for the layout test, while
        // cursor tells where the added rows start. The base class finishes the definition last,
        // when all rows are declared.
        u32 cursor = ends[0] = defineFactoryArea(0, status);
        declareRows(cursor,
                    {checksum(kFactory2, crc8, 1), field("u8;", u8{}, kFactory2), field("u16;", u16{}, kFactory2),
                     field("u32;", u32{}, kFactory2), field("u64;", u64{}, kFactory2)},
                    status);
        cursor = ends[1] = defineExtCalArea(256, status);
        declareRows(cursor,
                    {checksum(kExtCal2, crc16), field("i8;", i8{}, kExtCal2), field("i16;", i16{}, kExtCal2),
                     field("i32;", i32{}, kExtCal2), field("i64;", i64{}, kExtCal2), field("f32;", 0.0f, kExtCal2),
                     field("f64;", 0.0, kExtCal2)},
                    status);
        cursor = ends[2] = defineSelfCalArea(512, status);
        declareRows(cursor,
                    {checksum(kSelfCal2, crc32, 4), sized("Wide;", std::u16string(), 6, kSelfCal2),
                     sized("Text;", std::string("default"), 7, kSelfCal2), field("Short;", tShortText(), kSelfCal2),
                     sized("List;", std::vector<float>(2), 8, kSelfCal2)},
                    status);
        tGavrikEepromMap::finishDefinition(status);
    }

    std::array<u32, 3> ends{};
};

struct GavrikMap : testing::Test {
    GavrikMap() {
        open(map, eeprom, status);
        // The device starts without valid content, so the defaults and their checksums have to be
        // written before a test can verify them.
        map.resetAllToDefaults(status);
        map.commit(status);
    }
    ~GavrikMap() override { EXPECT_EQ(status.getCode(), 0); }

    // Comes before map so that the settings exist when the defaults are taken from them, and
    // outlives it.
    const tDigitizerSettings settings;
    tStatus2 status;
    tMemoryEeprom eeprom;
    tTestMap map{status};
};

TEST_F(GavrikMap, LaysOutItsAreas) {
    EXPECT_EQ(map.ends, (std::array<u32, 3>{123, 358, 598}));
    // The last summand is the 5 + 7 + 5 rows that tTestMap adds, checksums included.
    EXPECT_EQ(map.getEntryStatistics(status).count, 3u + 41 + 54 + 17);
    EXPECT_EQ(eeprom.slice(24, 27), (tBytes{2, 'S', 'I', 0,  0, 0,    0,    0,    0,    0,    1,    0,    0,   0,
                                            2, 0,   0,   24, 0, 0x08, 0x40, 0x08, 0x40, 0xC0, 0x3B, 0x47, 0x03}));
    EXPECT_EQ(eeprom.slice(256, 17), (tBytes{4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 1}));
    EXPECT_EQ(eeprom.slice(512, 17), (tBytes{7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 4, 0, 0, 0, 3}));
    u32 end = 0;
    // Declaring the area twice fails on its names, but the end is still computed: 600 + 123 = 723.
    EXPECT_EQ(CODE_OF(end = map.defineFactoryArea(600, own)), -223405);
    EXPECT_EQ(end, 723u);
}

TEST_F(GavrikMap, TakesEveryTypeThroughTheDeviceAndBack) {
    // Each field keeps the low bytes of the number: 0xF8, then 0xF7F8, then 0xF5F6F7F8.
    for (const char* name : {"u8;", "u16;", "u32;"}) map.setUnsignedValue(name, 0xF1F2F3F4F5F6F7F8, status);
    // The type passed along need not be that of the field, and it does not narrow the number: all
    // 64 bits arrive.
    map.setNumericValue("u64;", tEepromType::u8, 0xF1F2F3F4F5F6F7F8, 0, status);
    for (const char* name : {"i8;", "i16;", "i32;"}) map.setSignedValue(name, -3, status);
    map.setNumericValue("i64;", tEepromType::i64, static_cast<u64>(-4), 0, status);
    map.setFloatValue("f32;", 0.1, status);
    map.setNumericValue("f64;", tEepromType::f32, 0, 0.1, status);
    map.setWideTextValue("Wide;", u"A\u20AC", status);
    map.setTextValue("Text;", "AB", status);
    // A short text is cut to its 8 characters, where a sized text that is too long would be
    // refused.
    map.setTextValue("Short;", "ABCDEFGHIJ", status);
    map.setF32ArrayValue("List;", {1.0f, -2.0f}, status);
    map.commit(status);
    EXPECT_EQ(eeprom.slice(124, 7), (tBytes{0xF8, 0xF8, 0xF7, 0xF8, 0xF7, 0xF6, 0xF5}));
    // Wide text is stored high byte first, unlike the integers, and the rest of a text field is
    // filled with zeros.
    EXPECT_EQ(eeprom.slice(602, 13), (tBytes{0, 'A', 0x20, 0xAC, 0, 0, 'A', 'B', 0, 0, 0, 0, 0}));

    // A second map has only the device to take its values from, so nothing can pass just because
    // the first map still remembers it.
    tTestMap again(status);
    open(again, eeprom, status);
    again.verifyChecksums(status);
    EXPECT_EQ(again.getU64Value("u8;", status), 0xF8u);
    EXPECT_EQ(again.getU16Value("u16;", status), 0xF7F8);
    EXPECT_EQ(again.getDoubleValue("u32;", status), 0xF5F6F7F8);
    EXPECT_EQ(again.getU64Value("u64;", status), 0xF1F2F3F4F5F6F7F8);
    EXPECT_EQ(again.getI8Value("i8;", status), -3);
    EXPECT_EQ(again.getI16Value("i16;", status), -3);
    EXPECT_EQ(again.getI32Value("i16;", status), 0xFFFD); // bits, not a conversion
    EXPECT_EQ(again.getDoubleValue("i32;", status), -3);
    EXPECT_EQ(again.getI64Value("i64;", status), -4);
    EXPECT_EQ(again.getF32Value("f32;", status), 0.1f);
    EXPECT_EQ(again.getU32Value("f32;", status), 0x3DCCCCCDu);
    EXPECT_EQ(again.getF64Value("f64;", status), 0.1);
    EXPECT_EQ(again.getWideTextValue("Wide;", status), u"A\u20AC");
    EXPECT_EQ(again.getWideTextValue("Text;", status), u"AB");
    EXPECT_EQ(again.getDoubleValue("Text;", status), 0.0);
    EXPECT_EQ(again.getTextValue("Short;", status), "ABCDEFGH");
    EXPECT_EQ(again.getF32ArrayValue("List;", status), (std::vector{1.0f, -2.0f}));
}

TEST_F(GavrikMap, VerifiesEachAreaAfterEveryRead) {
    // 122, 357 and 597 are the last bytes of the three areas, while 124, 361 and 610 lie in the
    // added groups; both groups of an area report the same code. Changes at 2, 259 and 514 go
    // unnoticed.
    const std::pair<u32, i32> cases[]{{2, 0},         {122, -200152}, {124, -200152}, {259, 0},      {357, -200437},
                                      {361, -200437}, {514, 0},       {597, -200549}, {610, -200549}};
    for (const auto& [address, code] : cases) {
        eeprom.bytes[address] ^= 0xFF;
        map.read(status);
        // Asking twice shows that a verdict stays until the next read.
        for (int i = 0; i < 2; ++i) EXPECT_EQ(CODE_OF(map.verifyChecksums(own)), code) << address;
        // A second XOR restores the byte, so each case has a single fault.
        eeprom.bytes[address] ^= 0xFF;
    }
}

TEST_F(GavrikMap, DecodesTheMemorySize) {
    // The rows fit this rule: each 16-bit half has its unit in the top two bits and its count in
    // the low ones, and the result is twice the smaller half. 0x4008 is 8 MiB, which gives
    // 16777216; 3 GiB beside 4 KiB gives 8192. Twice 2 GiB no longer fits in 32 bits and is an
    // error, as is a size of zero.
    const struct {
        u32 banks, bytes;
        i32 code;
    } cases[]{{0x40084008, 16777216, 0}, {0x3C013C01, 2048, 0},    {0x80030004, 8192, 0},    {0x80018003, 1u << 31, 0},
              {0xC001C001, 2, -233408},  {0x40004008, 0, -233408}, {0x80040004, 8, -233408}, {0x80028002, 0, -233408}};
    for (const auto& [banks, bytes, code] : cases) {
        map.setUnsignedValue("KRVConfiguration;", banks, status);
        tStatus2 own;
        EXPECT_EQ(map.getOnboardMemorySize(own), bytes) << std::hex << banks;
        EXPECT_EQ(own.getCode(), code) << std::hex << banks;
    }
}

TEST_F(GavrikMap, DatesAreUTCInBothForms) {
    // With local time 5:30 ahead of UTC, a conversion that used local time would be off by that
    // much.
    setenv("TZ", "EAST-5:30", 1);
    tzset();
    tMemoryEeprom other;
    tLanvexEepromMap lanvex(0x73E7, status);
    open(lanvex, other, status);

    // Seconds from the start of 1904 to the start of 1970, which turns the Unix times below into
    // timestamps.
    constexpr i64 epoch = 2082844800;
    constexpr u64 half = u64{1} << 63;
    const std::pair<i64, tCalendarTime> cases[]{{1704067200, {2024, 1, 1, 0, 0, 0}},
                                                {1709251198, {2024, 2, 29, 23, 59, 58}},
                                                {0x80000000, {2038, 1, 19, 3, 14, 8}}};
    for (iEepromMap* form : std::initializer_list<iEepromMap*>{&map, &lanvex}) {
        for (const auto& [seconds, date] : cases) {
            // Half a second before an even second is a tie between two whole seconds. All the
            // dates here are even, so rounding must go up.
            form->setCalibrationTimestamp(tCalType::external, {epoch + seconds - 1, half}, status); // to the even one
            form->setCalibrationDateTime(tCalType::self, date, status);
            form->commit(status);
            form->read(status);
            EXPECT_EQ(form->getCalibrationDateTime(tCalType::external, status), date);
            EXPECT_EQ(form->getCalibrationTimestamp(tCalType::self, status), tFixedTime{epoch + seconds});
        }
        EXPECT_EQ(CODE_OF(form->setCalibrationTimestamp(tCalType::self, {INT64_MIN}, own)), -50175);
        EXPECT_EQ(CODE_OF(form->setCalibrationDateTime(tCalType{3}, {}, own)), -50150);
        // The two refused calls have left the last date in place.
        EXPECT_EQ(form->getCalibrationDateTime(tCalType::self, status).year, 2038u);
        // Month 13 of 2023 is accepted and counts as January 2024.
        form->setCalibrationDateTime(tCalType::self, {2023, 13, 1, 0, 0, 0}, status);
        EXPECT_EQ(form->getCalibrationTimestamp(tCalType::self, status), tFixedTime{epoch + 1704067200});
    }
    EXPECT_EQ(eeprom.slice(260, 7), (tBytes{8, 14, 3, 19, 1, 0xF6, 0x07}));
    // This form stores seconds since 1970 in 8 bytes, low byte first; the other stores separate
    // fields, from the second up to the year. Both show the last commit, 0x80000000.
    EXPECT_EQ(other.slice(107, 8), (tBytes{0, 0, 0, 0x80, 0, 0, 0, 0}));
    // The map with separate fields keeps the month as it was given and only carries it over when
    // converting.
    EXPECT_EQ(map.getU8Value("Month;CalType=Self;", status), 13);
    EXPECT_EQ(CODE_OF(map.setCalibrationTimestamp(tCalType::factory, {i64{1} << 60}, own)), -50175);
    EXPECT_EQ(CODE_OF(lanvex.setCalibrationDateTime(tCalType::self, {0xFFFFFFFF, 1, 1}, own)), -50175);
    EXPECT_EQ(CODE_OF(lanvex.getCalibrationDateTime(tCalType::factory, own)), -223405);
    // The zone belongs to the whole process, so it is removed for the tests that follow.
    unsetenv("TZ");
    tzset();
}

}
