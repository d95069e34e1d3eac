// The trace output of the plug-in.

#include "plugin/support/trace.h"

#include "framework/platform/log.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVQLR100::nZVAVPL000;

TEST(Trace, SaysWhereALineComesFromAndCutsLongOnes) {
    std::string output;
    const tLogCapture capture([&](const tLogLine& line) {
        if (line.channel == tLogChannel::debugger) output = line.text;
    });
#line 123456 "a.c"
    tTrace::getInstance().writeLine("text");
    EXPECT_EQ(output, "[    zvqlru|" + std::string(29, ' ') + "a.c|3456] text");
#line 7 "a/long/path/of/which/only/the/end/is/shown.cpp"
    EXPECT_EQ(tracePrefix(), "[    zvqlru|/which/only/the/end/is/shown.cpp|0007] ");

    tTrace::getInstance().writeLine(std::string(600, 'x'));
    EXPECT_EQ(output.size(), 511u);
}

TEST(Trace, TellsItsConfigurationAsFarAsThereIsRoom) {
    const tConsoleTraceDestination destination;
    EXPECT_TRUE(destination.isAvailable());
    EXPECT_EQ(destination.getName(), "zvsdbg_printf");
    char buffer[20];
    EXPECT_EQ(destination.getConfiguration(buffer), 20u);
    EXPECT_STREQ(buffer, " --destination avpl");
    EXPECT_EQ(destination.getConfiguration(std::span(buffer, 8)), 20u);
    EXPECT_STREQ(buffer, " --dest");
    EXPECT_EQ(destination.getConfiguration({}), 20u);
}

}
