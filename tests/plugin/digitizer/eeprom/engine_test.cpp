// The engine on small layouts: keys, walk order, checksums, error codes and the dump.

#include "framework/attributes/catalogue/digitizer_triggers.h"
#include "plugin/digitizer/eeprom/eeprom_map.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVHSDR4QLR100;
using namespace nLayout;
using enum tChecksumKind;
using tNames = std::vector<std::string>;

// Runs the map engine by itself, on small layouts that the tests declare, against an EEPROM that
// lives in memory. tBareMap fills the two hooks left to a real digitizer with nothing and 0, so
// results come from the base class. A test declares entries, finishes the definition or opens the
// map on the device, then sets, commits and reads values and compares bytes, write ranges and
// error codes. The order of calls matters: values can be read once the definition is finished, but
// set, reset or committed only after a read from the device.
struct tBareMap final : tEepromMap {
    using tEepromMap::tEepromMap;
    void verifyChecksums(tStatus2&) override {}
    u32 getOnboardMemorySize(tStatus2&) const override { return 0; }
};

struct Engine : testing::Test {
    // Checks once, at the end of each test, everything reported into status. A call that is
    // expected to fail must therefore report into another status object.
    ~Engine() override { EXPECT_EQ(status.getCode(), 0); }
    // Rows are laid end to end from cursor, which a test may set first: from 250, two u16 fields
    // lie at 250 and 252.
    void declare(std::initializer_list<tLayoutRow> rows) { map.declareRows(cursor, rows, status); }

    // Must stay ahead of map, whose constructor reports into it, because members are built in the
    // order of declaration.
    tStatus2 status;
    tMemoryEeprom eeprom;
    tBareMap map{{1.5, 2.5}, status};
    u32 cursor = 0;
};

// Entries are found by the exact text of their keys, so the number format matters. The bare double
// has at least two exponent digits, e-01 or e+100, while the range, impedance and bandwidth parts
// have three, e-001. The integer is printed as signed, which turns 0xFFFFFFFF into -1.
TEST_F(Engine, KeyPartsAreTheSameForEveryWriter) {
    // The first status already holds an error, and key parts made with it keep their name and
    // separator but lose the value, as in "Channel=;". The second starts without one and receives
    // the code for calibration type 5.
    tStatus2 failed(-1), unknownType;
    const std::pair<std::string, const char*> cases[]{
        {intToKeyText(0xFFFFFFFF, status), "-1"},
        {doubleToKeyText(-0.5, status), "-5.000000e-01"},
        {doubleToKeyText(1e100, status), "1.000000e+100"},
        {doubleToKeyText(-1e-300, status), "-1.000000e-300"},
        {channelKeyPart(3, status), "Channel=3;"},
        {channelKeyPart(3, status, true), "Channel=Trig;"},
        {rangeKeyPart(0.2, status), "Range=2.000000e-001;"},
        {impedanceKeyPart(50, status), "Impedance=5.000000e+001;"},
        {bandwidthKeyPart(0, status), "Bandwidth=0.000000e+000;"},
        {edgeKeyPart(i32(tSlope::rising), status) + edgeKeyPart(0, status), "Edge=Rising;Edge=Falling;"},
        {dacKeyPart(0, status) + dacKeyPart(7, status), "Dac=Mid;Dac=Range;"},
        {thresholdKeyPart(i32(tEdgeTriggerCondition::highThreshold), status) +
             thresholdKeyPart(i32(tEdgeTriggerCondition::lowThreshold), status),
         "Threshold=High;Threshold=Low;"},
        {calTypeKeyPart(tCalType::self, status) + calTypeKeyPart(tCalType::external, status),
         "CalType=Self;CalType=Ext;"},
        {calTypeKeyPart(tCalType::factory, status), "CalType=Factory;"},
        {calTypeKeyPart(tCalType{5}, unknownType), "CalType=;"},
        {channelKeyPart(3, failed) + rangeKeyPart(1, failed), "Channel=;Range=;"}};
    for (const auto& [made, expected] : cases) EXPECT_EQ(made, expected);
    EXPECT_EQ(unknownType.getCode(), -50150);
}

// Within a bucket the entry declared last is listed first, so the alias BB stands before AG. An
// alias appears under its own name, not its target's.
TEST_F(Engine, ListsNamesByBucketAndNewestFirst) {
    // "AG" and "BB" have one hash, and so one bucket; the byte 0xFF counts as -1
    declare({field("A;", u8{}, {}), field("AG", u8{}, {}), field("B;", u8{}, {}), field("\xFF", u8{}, {})});
    map.declareAlias("BB", "A;", status);
    EXPECT_EQ(map.getEntryNames(status), (tNames{"B;", "BB", "AG", "\xFF", "A;"}));

    EXPECT_EQ(CODE_OF(map.declareReserved(0, 3, {}, own)), -223432); // uses up no number
    declare({reserved(2, 4)});
    // Numbering starts at 0, so the two reserved entries have the indexes 0 and 1, and index 2 is
    // not found.
    EXPECT_EQ(map.findEntryName("Reserved;Index=1;", status), "Reserved;Index=1;");
    EXPECT_EQ(CODE_OF(map.findEntryName("Reserved;Index=2;", own)), -223427);
    // Four fields, one alias and two reserved entries make 7. The longest name is
    // "Reserved;Index=1;" with 17 characters.
    EXPECT_EQ(map.getEntryStatistics(status).count, 7u);
    EXPECT_EQ(map.getEntryStatistics(status).longestName, 17u);
    EXPECT_EQ(map.getDoubleList(status), (std::vector{1.5, 2.5}));
}

TEST_F(Engine, The194thEntryReversesTheChains) {
    // Two fields and 191 reserved entries make 193, the last count at which the newest entry still
    // leads its bucket. The single entry added further down is the 194th.
    declare({field("AG", u8{}, {}), field("BB", u8{}, {}), reserved(191, 1)});
    const auto isNewestFirst = [&] {
        const tNames names = map.getEntryNames(status);
        // Both names are in the list, so the smaller iterator belongs to the one nearer the front.
        // The list is fetched anew at each call because the order changes between the two.
        return std::ranges::find(names, "BB") < std::ranges::find(names, "AG");
    };
    EXPECT_TRUE(isNewestFirst());
    declare({reserved(1, 1)});
    EXPECT_FALSE(isNewestFirst());
}

// The digits "1" to "9" are the bytes 0x31 to 0x39, whose sum is 477 or 0x1DD; a checksum one byte
// wide keeps 0xDD. An 8-bit CRC in two bytes is padded with zero, and an unknown kind gives 0 and
// still counts as valid.
TEST_F(Engine, ChecksumsOfEveryKindAndWidth) {
    const struct {
        tChecksumKind kind;
        u32 width, expected;
    } cases[]{{sum, 2, 0x1DD},    {sum, 1, 0xDD},         {crc8, 1, 0xAC},         {crc8, 2, 0xAC},
              {crc16, 2, 0x11C4}, {crc32, 4, 0xFC891918}, {tChecksumKind{4}, 4, 0}};
    for (const auto& [kind, width, expected] : cases)
        for (const bool byWidth : {false, true}) {
            // The CRC declared by width gets its kind from the width alone. bit_width turns the
            // widths 1, 2 and 4 into 1, 2 and 3, and only rows whose kind has that number are
            // repeated. The row with kind 4 and width 4 gives 3 and is skipped.
            if (byWidth && (kind == sum || static_cast<u32>(kind) != u32(std::bit_width(width)))) continue;
            tBareMap own({}, status);
            // The text names its checksum before that is declared, which is allowed. Address 10
            // keeps it clear of the checksum at 0, which takes up to four bytes.
            own.declareEntry("Text;", 10, {std::string("123456789"), 9, status}, "Sum;", {}, status);
            byWidth ? own.declareCrcChecksum("Sum;", 0, width, status)
                    : own.declareChecksum("Sum;", 0, width, kind, status);
            open(own, eeprom, status);
            // The commit puts text and checksum on the device, and the read after it passes the
            // verdict that is tested below.
            own.resetAllToDefaults(status);
            own.commit(status);
            own.read(status);
            EXPECT_EQ(own.getU32Value("Sum;", status), expected);
            EXPECT_TRUE(own.isChecksumValid("Sum;", status));
        }
}

TEST_F(Engine, AChecksumIsJudgedAtReadAndCanBeAccepted) {
    declare({field("N;", u16{}, "Sum;")});
    map.declareSumChecksum("Sum;", 2, 2, status);
    // The bytes 2 and 1 add up to 3, but the stored sum is 0, so the read during open finds it
    // wrong.
    eeprom.bytes[0] = 2, eeprom.bytes[1] = 1;
    open(map, eeprom, status);
    EXPECT_FALSE(map.isChecksumValid("Sum;", status));
    map.acceptChecksum("Sum;", status);
    EXPECT_TRUE(map.isChecksumValid("Sum;", status));
    // Judges the device again, where the sum is still wrong, so that the acceptance does not carry
    // over into the next steps.
    map.read(status);

    map.setUnsignedValue("N;", 259, status);
    map.commit(status);
    // 259 is 0x0103, stored low byte first as 3 and 1, and their sum 4 follows in two bytes. The
    // commit has corrected the sum, yet the verdict stays that of the last read until the next
    // one.
    EXPECT_EQ(eeprom.slice(0, 4), (std::vector<u8>{3, 1, 4, 0}));
    EXPECT_FALSE(map.isChecksumValid("Sum;", status));
    map.read(status);
    EXPECT_TRUE(map.isChecksumValid("Sum;", status));
}

TEST_F(Engine, ACommitLeavesValidChecksumsWhateverTheLengthOfATextOrList) {
    declare({sized("Text;", std::string("A"), 4, "Sum;"), checksum("Sum;", sum), field("N;", u8{}, "Sum;"),
             sized("List;", std::vector{1.0f, 2.0f}, 12, "Sum;")});
    // The stale 'x' is part of the four-byte field though not of the text. A checksum taken over
    // the text alone would not match what the device holds.
    eeprom.bytes[0] = 'A', eeprom.bytes[2] = 'x'; // left behind the end of the text
    open(map, eeprom, status);
    map.setTextValue("Text;", "A", status);
    for (const std::vector<float>& list : {std::vector{1.0f, 2.0f, 3.0f}, std::vector{5.0f}}) {
        map.setF32ArrayValue("List;", list, status);
        map.commit(status);
        map.read(status);
        EXPECT_TRUE(map.isChecksumValid("Sum;", status));
    }
    // The list {5} overwrites only the first float, so 2 remains from the round before. The read
    // returns two floats, as many as the default has, although the field has room for three.
    EXPECT_EQ(map.getF32ArrayValue("List;", status), (std::vector{5.0f, 2.0f}));
}

TEST_F(Engine, CommitsOnlyTheChangedRange) {
    declare({field("A;", u32{}, {}), sized("Text;", std::string(), 8, {}), field("B;", u8{}, {})});
    open(map, eeprom, status);
    // The device already holds 0 here, so this commit writes nothing.
    map.setUnsignedValue("A;", 0, status);
    map.commit(status);
    map.setTextValue("Text;", "AB", status);
    map.commit(status);
    map.commit(status);
    // 300 does not fit in a u8 and keeps its low byte, 300 - 256 = 44.
    map.setUnsignedValue("B;", 300, status);
    EXPECT_EQ(map.getU32Value("B;", status), 44u);
    map.read(status); // drops the value and keeps the range
    map.commit(status);
    // A changed text is written as its whole field, 8 bytes from address 4, although only two
    // characters were set. The commit without a change adds no entry.
    EXPECT_EQ(eeprom.writes, (tMemoryEeprom::tWrites{{4, 8}, {12, 1}}));
    EXPECT_EQ(eeprom.bytes[12], 0);
}

TEST_F(Engine, RefusesDeclarations) {
    declare({field("A;", u8{7}, {})});
    // The map ends at 768: two bytes fit at 766 but not at 767. Address 0xFFFFFFFF plus 2 would
    // wrap to 1 in 32 bits and must still be refused. With width 3 at 766, a reserved entry
    // reports the range and a checksum the width, so the order of those checks shows in the code.
    // The last row succeeds, which proves that no refused "B;" was left behind.
    const std::pair<i32, i32> cases[]{
        {CODE_OF(map.declareEntry("B;", 767, {u16{}, 2, own}, {}, {}, own)), -223426},
        {CODE_OF(map.declareEntry("B;", 0xFFFFFFFF, {u16{}, 2, own}, {}, {}, own)), -223426},
        {CODE_OF(map.declareEntry("B;", 764, {std::string(), 8, own}, {}, {}, own)), -223426},
        {CODE_OF(map.declareEntry("B;", 764, {std::vector{1.0f}, 8, own}, {}, {}, own)), -223426},
        {CODE_OF(map.declareEntry("B;", 0, {u32{}, 2, own}, {}, {}, own)), -223400},
        {CODE_OF(map.declareEntry("A;", 1, {u8{8}, 1, own}, {}, {}, own)), -223405},
        {CODE_OF(map.declareAlias("B;", "C;", own)), -223405},
        {CODE_OF(map.declareAlias("A;", "A;", own)), -223405},
        {CODE_OF(map.declareReserved(766, 3, {}, own)), -223426},
        {CODE_OF(map.declareChecksum("B;", 766, 3, sum, own)), -223432},
        {CODE_OF(map.declareChecksum("B;", 766, 4, sum, own)), -223426},
        {CODE_OF(map.declareChecksum("", 0, 4, sum, own)), -223433},
        {CODE_OF(map.declareChecksum("A;", 0, 4, sum, own)), -223405},
        {CODE_OF(map.attachEeprom(nullptr, own)), -223405},
        {CODE_OF(map.declareEntry("B;", 766, {u16{}, 2, own}, {}, {}, own)), 0}};
    for (const auto& row : cases) EXPECT_EQ(row.first, row.second) << "case " << &row - cases;
    map.finishDefinition(status);
    // The refused second declaration of "A;" with 8 has not replaced the first.
    EXPECT_EQ(map.getU8Value("A;", status), 7);
    EXPECT_EQ(map.getEntryStatistics(status).count, 2u);
}

TEST_F(Engine, RefusesWhatComesTooEarlyOrTooLate) {
    declare({field("A;", u8{}, {}), checksum("Sum;", sum)});
    tStatus2 failed(-1);
    tBareMap broken({}, failed);
    // The rows run from top to bottom and each depends on the state left by those before, so they
    // can't be reordered. Attaching an EEPROM calls for finishDefinition again before a read, and
    // after a read the definition can't be finished any more.
    const std::pair<i32, i32> cases[]{{CODE_OF(broken.attachEeprom(&eeprom, own)), -233403},
                                      {CODE_OF(broken.declareSumChecksum("Sum;", 0, 2, own)), -233403},
                                      {CODE_OF(map.getU8Value("A;", own)), -233403},
                                      {CODE_OF(map.dump(own)), -233403},
                                      {CODE_OF(map.finishDefinition(own)), 0},
                                      {CODE_OF(map.read(own)), -233403}, // no EEPROM
                                      {CODE_OF(map.attachEeprom(&eeprom, own), map.read(own)), -233403},
                                      {CODE_OF(map.finishDefinition(own)), 0},
                                      {CODE_OF(map.setUnsignedValue("A;", 1, own)), -233403},
                                      {CODE_OF(map.commit(own)), -233403},
                                      {CODE_OF(map.resetAllToDefaults(own)), -233403},
                                      {CODE_OF(map.acceptChecksum("Sum;", own)), -233403},
                                      {CODE_OF(map.getCalibrationDateTime(tCalType::self, own)), -233403},
                                      {CODE_OF(map.read(own), map.finishDefinition(own)), -223405}};
    for (const auto& row : cases) EXPECT_EQ(row.first, row.second) << "case " << &row - cases;
}

TEST_F(Engine, RefusedSettersChangeNothing) {
    declare({field("U;", u8{}, {}), field("F;", 0.0f, {}), sized("Text;", std::string(), 8, {}),
             sized("Wide;", std::u16string(), 5, {}), sized("List;", std::vector<float>(), 4, {})});
    open(map, eeprom, status);
    // Names are case-sensitive, so "u;" is unknown. Too long means longer than the field in bytes:
    // "ABC" takes 6 as wide text and "Wide;" has 5, while two floats take 8 and "List;" has 4.
    const std::pair<i32, i32> cases[]{{CODE_OF(map.setUnsignedValue("u;", 1, own)), -223405},
                                      {CODE_OF(map.setSignedValue("U;", 1, own)), -223428},
                                      {CODE_OF(map.setUnsignedValue("F;", 1, own)), -223428},
                                      {CODE_OF(map.setFloatValue("U;", 1, own)), -223428},
                                      {CODE_OF(map.setTextValue("U;", "A", own)), -223428},
                                      {CODE_OF(map.setWideTextValue("Text;", u"A", own)), -223428},
                                      {CODE_OF(map.setF32ArrayValue("F;", {1}, own)), -223428},
                                      {CODE_OF(map.setNumericValue("Text;", tEepromType::text, 1, 1, own)), -223428},
                                      {CODE_OF(map.setTextValue("Text;", "ABCDEFGHI", own)), -223400},
                                      {CODE_OF(map.setTextValue("Wide;", "ABC", own)), -223400},
                                      {CODE_OF(map.setF32ArrayValue("List;", {1, 2}, own)), -223400},
                                      {CODE_OF(map.getTextValue("Wide;", own)), -223443},
                                      {CODE_OF(map.getWideTextValue("U;", own)), -223443},
                                      {CODE_OF(map.getTextValue("u;", own)), -223405},
                                      {CODE_OF(map.resetEntryToDefault("u;", own)), -223427},
                                      {CODE_OF(map.acceptChecksum("U;", own)), -223433}};
    for (const auto& row : cases) EXPECT_EQ(row.first, row.second) << "case " << &row - cases;
    map.commit(status);
    // A refused setter must not mark its range as changed either, or this commit would write.
    EXPECT_TRUE(eeprom.writes.empty());
}

TEST_F(Engine, DumpsEveryTypeSortedByName) {
    // Starting at 250 makes the addresses grow from two hex digits to three, which tests their
    // padding.
    cursor = 250;
    declare({field("B;", u16{0x1234}, {}), field("A;", i16{-1}, {}), field("AB;", u32{0xFFFFFFFF}, {}), reserved(1, 4),
             field("C;", u8{9}, {}), field("D;", i64{-2}, {}), field("E;", 0.1f, {}), field("F;", tShortText("ab"), {}),
             sized("G;", std::u16string(u"cd"), 4, {}), sized("H;", std::vector{1.0f, -2.0f}, 8, {}),
             sized("MyPassword;", std::string("xyz"), 4, {}), sized("N;", std::monostate(), 8, {}),
             sized("O;", std::string("uv"), 4, {})});
    map.declareAlias("Alias;", "A;", status);
    map.finishDefinition(status);
    const auto line = [](std::string name, const char* address, const char* type, const char* value) {
        name.resize(50, ' ');
        return "Id: " + name + "\t Address: " + address + "\t " + type + "\t Value: " + value + '\n';
    };
    // Reserved entries and aliases are left out. Sorting is by character, and ';' comes before
    // 'B', so "A;" precedes "AB;". The i16 is widened to 32 bits before its hex form is printed,
    // and a password shows eight stars whatever its length.
    EXPECT_EQ(map.dump(status),
              line("A;", "  FC", "Type: i16", "-1 (0xffffffff)") + line("AB;", "  FE", "Type: u32", "-1 (0xffffffff)") +
                  line("B;", "  FA", "Type: u16", "4660 (0x1234)") + line("C;", " 106", "Type:  u8", "9 (0x09)") +
                  line("D;", " 107", "Type: i64", "-2 (0xfffffffffffffffe)") +
                  line("E;", " 10F", "Type: f32", " 1.000e-01") + line("F;", " 113", "Type: str", "ab") +
                  line("G;", " 11B", "Type: WSt", "cd") + line("H;", " 11F", "Type: lst", " 1.000e+00 -2.000e+00") +
                  line("MyPassword;", " 127", "Type: Str", "********") + line("N;", " 12B", "Size: bad", "0 (0x0)") +
                  line("O;", " 133", "Type: Str", "uv"));
}

// A value without content must leave the bytes of its field as they are, and reading through it
// yields no content again.
TEST(EepromValue, WithoutContentNeitherWritesNorReadsItsField) {
    const std::array<u8, 8> stored{1, 2, 3, 4, 5, 6, 7, 8};
    auto field = stored;
    const tEepromMapValue none;
    none.toBytes(field);
    EXPECT_EQ(field, stored);
    EXPECT_EQ(none.fromBytes(field).getType(), tEepromType::none);
}

}
