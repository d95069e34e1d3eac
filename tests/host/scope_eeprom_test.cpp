// The verb `eeprom --scope`, run the way a user does.

#include "tests/host/program.h"

#include <gtest/gtest.h>

namespace {

// What the dump shows as the value of an entry.
std::string valueOf(const std::string& output, const std::string& name) {
    const std::size_t begin = output.find("Value: ", output.find("Id: " + name)) + 7;
    return output.substr(begin, output.find('\n', begin) - begin);
}

TEST(ScopeEEPROM, ListsEveryFieldButNoPassword) {
    const auto [exitCode, output] = run("eeprom 0x73E7 --scope");
    EXPECT_EQ(exitCode, 0);
    EXPECT_EQ(count(output, "Id: "), 159);
    EXPECT_TRUE(output.ends_with("\nchecksums are valid\n"));
    EXPECT_EQ(valueOf(output, "ModuleName;"), "USB-3306");
    EXPECT_EQ(valueOf(output, "FactoryPassword;"), "********");
    EXPECT_EQ(valueOf(output, "Password;CalType=Ext;"), "********");
}

TEST(ScopeEEPROM, StoresByTypeInOneWrite) {
    const std::string trimCap = "TrimCap2;Channel=1;Range=1.000000e+001;";
    const std::string stored = run("eeprom 0x73E7 --scope --store '" + trimCap + "=9'").output;
    EXPECT_TRUE(stored.starts_with("wrote 292 bytes at 123\n"));
    EXPECT_EQ(valueOf(stored, trimCap), "9 (0x00000009)");
    EXPECT_EQ(valueOf(stored, "ChecksumExtCal2;"), "29490 (0x7332)");
    EXPECT_EQ(count(run("eeprom 0x73E7 --scope --store '" + trimCap + "=0xF'").output, "wrote"), 0);

    const std::string dac = "OffsetDacRange;Bandwidth=2.000000e+007;Channel=0;Impedance=1.000000e+006;Range=";
    const std::string both =
        run("eeprom 0x73E7 --scope --store '" + dac + "4.000000e+001;=2.5' --store 'UserMiscInfo;=bench'").output;
    EXPECT_EQ(count(both, "wrote"), 1);
    EXPECT_EQ(valueOf(both, dac + "1.000000e+001;"), " 2.500e+00");
    EXPECT_EQ(valueOf(both, "UserMiscInfo;"), "bench");
    EXPECT_TRUE(both.ends_with("checksums are valid\n"));
}

TEST(ScopeEEPROM, WritesNothingAfterAnError) {
    const std::pair<const char*, const char*> cases[]{
        {"0x73E7 --store 'Nothing;=1'", "\"Nothing;\" (code -223405)"},
        {"0x73E7 --store 'UserMiscInfo;=benches'", "\"UserMiscInfo;\"; at most 5 (code -223400)"},
        {"0x73E7 --store 'SPIRate;=fast'", "\"fast\""},
        {"0x73E7 --store 'SPIRate;=65536'", "at most 65535"},
        {"0x70AF", "has no digitizer"}};
    for (const auto& [words, complaint] : cases) {
        const auto [exitCode, output] = run("eeprom --scope --store 'ProductRevision;=1' 2>&1 " + std::string(words));
        EXPECT_EQ(exitCode, 1) << words;
        EXPECT_EQ(count(output, complaint), 1) << output;
        EXPECT_EQ(count(output, "wrote"), 0) << output;
    }
}

}
