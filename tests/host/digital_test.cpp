// Digital terminals through the host program.

#include "tests/host/program.h"

#include <gtest/gtest.h>

namespace {

TEST(DigitalHost, PrintsWhatTheLinesShow) {
    // clang-format off
    const std::pair<const char*, const char*> commands[]{
        {"read 0x70AF port0 port1/line4:7 --input port0=0xA5 --input port1/line5=1 --csv",
         "time,port0,port1/line4:7\n0.000000,165,2\n"},
        {"write 0x7270 port1/line0:2 5", "port1/line0:2 of a simulated USB S16-2 puts out 5\n"},
        {"write 0x70AA port0 4294967295", "port0 of a simulated PCI G32-4 puts out 4294967295\n"},
        {"read 0x70AF port0/line3 --rate 1000 --samples 6 --input port0/line3=square:250 --csv",
         "time,port0/line3\n0.000000,1\n0.001000,1\n0.002000,0\n0.003000,0\n0.004000,1\n0.005000,1\n"},
        {"read 0x70AF port0/line3 --rate 5 --set sampleClockRate=1000 --samples 4 --input port0/line3=square:250 --csv",
         "time,port0/line3\n0.000000,1\n0.001000,1\n0.002000,0\n0.003000,0\n"},
        {"write 0x72DC port0 1 2 4 --rate 1000 --samples 4 --csv",
         "time,port0\n0.000000,1\n0.001000,2\n0.002000,4\n0.003000,1\n"},
        {"write 0x70AF port0 1 2 --rate 1000 --set sampleClockRate=0 --csv", "time,port0\n0.000000,1\n0.001000,2\n"},
        {"read 0x70AF port0/line0:3 --set port0/line2:8663=2.5 --show port0/line2:8663 --show port0/line0:3:6288 --csv 2>&1",
         "port0/line2:8663 = 2.5\nport0/line0:3:6288 = 1\ntime,port0/line0:3\n0.000000,0\n"},
        {"read 0x70AF port0 --samples 4 --set timingType=changeDetection "
         "--set changeDetectionRisingLines=Dev1/port0/line2 --set changeDetectionFallingLines=Dev1/port0/line2 "
         "--input port0/line2=square:100 --csv", "change,port0\n1,4\n2,0\n3,4\n4,0\n"},
        // nobody has declared the rate of these clocks
        {"read 0x70AF port0 --samples 2 --set timingType=sampleClock --set sampleClockSource=TXF0 "
         "--input port0=3 --input port1/line0=square:100 --csv", "scan,port0\n1,3\n2,3\n"},
        {"read 0x70AF ai0 --samples 2 --set timingType=sampleClock --set sampleClockSource=TXF0 "
         "--input port1/line0=square:100 --csv", "scan,ai0\n1,0.000000\n2,0.000000\n"},
        // a pause trigger may hold the clock
        {"read 0x70AF ai0 --rate 1000 --samples 2 --set pauseTriggerType=digitalLevel "
         "--set pauseTriggerDigitalSource=TXF0 --input port1/line0=square:100 --csv",
         "scan,ai0\n1,0.000000\n2,0.000000\n"},
    };
    // clang-format on
    for (const auto& [words, output] : commands) {
        const tOutcome outcome = run(words);
        EXPECT_EQ(outcome.output, output) << words;
        EXPECT_EQ(outcome.exitCode, 0) << words;
    }
}

TEST(DigitalHost, ReportsWhatIsRefused) {
    for (const auto& [words, text] : {std::pair("write 0x716B port0/line2 1", "-200012"),
                                      {"read 0x70AF port1 --rate 1000", "-201062"},
                                      {"write 0x70AF port0/line0:1 4", "-200077"}}) {
        const tOutcome outcome = run(std::string(words) + " 2>&1");
        EXPECT_EQ(count(outcome.output, text), 1) << outcome.output;
        EXPECT_EQ(outcome.exitCode, 1);
    }
    EXPECT_EQ(count(run("read 0x70AF port0/line8 2>&1").output, "is no port, line or range"), 1);
    EXPECT_EQ(count(run("read 0x70AF port0 --input port0/line1=2 2>&1").output, "from 0 to 1,"), 1);
}

}
