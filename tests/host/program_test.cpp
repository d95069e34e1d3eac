// Runs the host program the way a user does.

#include <gtest/gtest.h>
#include <sys/wait.h>

namespace {

struct tOutcome {
    int exitCode;
    std::string output;
};

tOutcome run(const std::string& words) {
    FILE* const program = popen((HOST_PROGRAM " " + words).c_str(), "r");
    std::string output;
    for (int unit; (unit = std::getc(program)) != EOF;) output += static_cast<char>(unit);
    return {WEXITSTATUS(pclose(program)), output};
}

TEST(HostProgram, AnswersOnStandardOutputAndComplainsOnStandardError) {
    const tOutcome mainJob = run("");
    EXPECT_EQ(mainJob.exitCode, 0);
    EXPECT_NE(mainJob.output.find("tNetworkVersion"), std::string::npos) << mainJob.output;
    EXPECT_NE(run("help").output.find("./run classes"), std::string::npos);
    EXPECT_NE(run("boards").output.find("\n110 boards\n"), std::string::npos);

    for (const char* wrong : {"fly", "classes now"}) {
        const tOutcome complaint = run(std::string(wrong) + " 2>/dev/null");
        EXPECT_EQ(complaint.exitCode, 1) << wrong;
        EXPECT_EQ(complaint.output, "") << wrong;
        EXPECT_NE(run(std::string(wrong) + " 2>&1").output, "") << wrong;
    }
}

}
