// Which versions the plug-in is compatible with.

#include "plugin/module/version.h"

#include "framework/platform/log.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kCurrent = 0x1680C0D3, kOldest = 0x02004000;

TEST(Version, SaysWhetherThePluginSuitsACaller) {
    i32 code = 0;
    EXPECT_EQ(nZVQLR100::getCurrentVersion(code).toString(), "22.8.0f211");
    EXPECT_EQ(nZVQLR100::getOldestCompatibleVersion(code).toString(), "2.0.0a0");
    const struct {
        u32 newest, oldest;
        i32 before, after;
    } cases[] = {
        {kCurrent, kCurrent, 0, 0},
        {kOldest, kOldest, 0, 0},
        {0xFFFFFFFF, 0, 0, 0},
        {kCurrent + 1, kCurrent + 1, 0, -50252},
        {kOldest - 1, 0, 0, -50253},
        {kOldest - 2, kOldest - 1, 0, -50000}, // inverted comes before too old
        {kCurrent, kCurrent, 5, 5},
        {kCurrent + 1, kCurrent + 1, 5, -50252},
        {kCurrent + 1, kCurrent + 1, -1, -1},
    };
    for (const auto& [newest, oldest, before, after] : cases) {
        std::string trace;
        const tLogCapture capture([&](const tLogLine& line) { trace += line.text; });
        i32 status = before;
        nZVQLR100::compareVersion({newest}, {oldest}, status, nullptr);
        EXPECT_EQ(status, after) << newest << ' ' << oldest;
        EXPECT_EQ(trace.empty(), after >= 0 || before < 0) << trace;
    }
}

TEST(Version, ReportsBothRanges) {
    std::string trace;
    const tLogCapture capture([&](const tLogLine& line) { trace = line.text; });
    for (const char* component : {"zvhost", static_cast<const char*>(nullptr)}) {
        i32 status = 0;
        nZVQLR100::compareVersion({0x20000000}, {0x18000000}, status, component);
        const std::string caller = component ? "Component 'zvhost'" : "The calling component";
        EXPECT_NE(
            trace.find("] version check failed with status = -50252. " + caller +
                       " desires the range 24.0.0d0 - 32.0.0d0 however the installed range is 2.0.0a0 - 22.8.0f211"),
            std::string::npos)
            << trace;
    }
}

}
