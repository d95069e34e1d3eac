// The host program's listing of a digitizer's graph.

#include "tests/host/program.h"

#include <gtest/gtest.h>

TEST(HostProgram, PrintsTheGraphOfADigitizer) {
    const std::string graph = run("graph 0x73E7 2>&1").output;
    const int builders = count(graph, "->");
    EXPECT_GT(builders, 0);
    std::string expected = "digraph topography {\nrankdir=LR;\n";
    for (int i = 0; i < builders; ++i) expected += "\"Root\"->\"\";\n";
    EXPECT_EQ(graph, expected + "}\n");

    const tOutcome refused = run("graph 0x70AF 2>&1");
    EXPECT_EQ(refused.exitCode, 1);
    EXPECT_EQ(count(refused.output, "has no digitizer"), 1) << refused.output;
}
