// Runs the host program the way a user does.

#include "plugin/boards/device_descriptor.h"
#include "tests/host/program.h"

#include <algorithm>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>

namespace {

TEST(HostProgram, AnswersOnStandardOutputAndComplainsOnStandardError) {
    const tOutcome mainJob = run("");
    EXPECT_EQ(mainJob.exitCode, 0);
    EXPECT_TRUE(mainJob.output.starts_with("== Analog input\n4 scans of a simulated")) << mainJob.output;
    EXPECT_LT(count(mainJob.output, "\n"), 80) << "two screens";
    EXPECT_NE(run("classes").output.find("tNetworkVersion"), std::string::npos);
    for (const char* asking : {"read --help", "help read"}) {
        const tOutcome usage = run(asking);
        EXPECT_EQ(usage.exitCode, 0);
        EXPECT_TRUE(usage.output.starts_with("./run read PRODUCT")) << usage.output;
    }
    EXPECT_NE(run("help").output.find("./run classes"), std::string::npos);
    EXPECT_TRUE(
        run("boards").output.ends_with("\n" + std::to_string(nBoards::getDeviceDescriptors().size()) + " boards\n"));

    for (const char* wrong : {"fly", "classes now", "attributes 0x7171 CDch", "attributes 0x7171 AOdev too"}) {
        const tOutcome complaint = run(std::string(wrong) + " 2>/dev/null");
        EXPECT_EQ(complaint.exitCode, 1) << wrong;
        EXPECT_EQ(complaint.output, "") << wrong;
        EXPECT_NE(run(std::string(wrong) + " 2>&1").output, "") << wrong;
    }
}

TEST(HostProgram, DescribesABoardThatItBroughtUp) {
    EXPECT_EQ(run("describe 0x7171").output,
              "Dev1 is a PCI B16-2\n"
              "  input ranges   -5 to 5, -1 to 1, -0.2 to 0.2 V\n"
              "  channels       ai0 to ai15, ao0 to ao1, port0 to port1, ctr0 to ctr1, freqout\n");
    const std::string log = run("describe 0x726F --log").output; // one that needs images
    EXPECT_NE(log.find("driver 10: image for the FPGA, 2 times\n"), std::string::npos) << log;
    EXPECT_EQ(run("describe 0x7000 2>/dev/null").exitCode, 1);
}

TEST(HostProgram, ReadsAndWritesAnEEPROMButHidesItsSecrets) {
    EXPECT_EQ(run("eeprom 0x70AF --read 0,2 --read 148,4").output, "0: AF 70\n148: 00 00 A0 39\n");
    EXPECT_EQ(run("eeprom 0x70AF --read 899,5 --write 900=DE,AD,01").output, "899: 00 DE AD 01 00\n");
    EXPECT_EQ(run("eeprom 0x70AF --read 734,4 --read 755,2").output, "734: 00 00 ** **\n755: ** 00\n");
    EXPECT_NE(run("eeprom 0x70AF").output.find("2023-11-14 22:13:20 UTC"), std::string::npos);
    for (const auto& [words, code] : {std::pair{"0x70AF --write 1023=01,02", "-50003"}, {"0x7269", "-200152"}}) {
        const tOutcome refused = run(std::string("eeprom ") + words + " 2>&1");
        EXPECT_EQ(refused.exitCode, 1);
        EXPECT_NE(refused.output.find(code), std::string::npos) << refused.output;
    }
}

TEST(HostProgram, CalibratesABoardAndTellsWhyItCannot) {
    const tOutcome adjusted = run("calibrate 0x720B --reference-error -0.02 --external 7");
    EXPECT_EQ(adjusted.exitCode, 0);
    for (const char* text :
         {"ai0 -10..10 V: expected 8.00000, before 7.84210, after 8.000",
          "\nao1: expected 0.0100000, before 0.0101000, after ", "\nreference: 4.980", "\ntemperature: 25.0 C\n"})
        EXPECT_NE(adjusted.output.find(text), std::string::npos) << adjusted.output;

    EXPECT_NEAR(std::stod(adjusted.output.substr(adjusted.output.rfind("after ") + 6)), 0.01, 4e-6);

    const tOutcome refused = run("calibrate 0x70AF --external 4 2>&1");
    EXPECT_EQ(refused.exitCode, 1);
    for (const char* text :
         {"before 7.84210, after 7.84210", "value 4; lowest allowed 5; highest allowed 8.5 (code -200153)"})
        EXPECT_NE(refused.output.find(text), std::string::npos) << refused.output;
}

TEST(HostProgram, SelfCalibratesOnlyAsWellAsTheReferenceAndTheLimitsAllow) {
    const std::pair<const char*, const char*> cases[]{
        {"0x70AF --reference-error -0.02", "expected 8.00000, before 7.84210, after 8.032"},
        {"0x70B8 --gain-error 2", "\"k10V_10V_gain\" (code -201294)"}};
    for (const auto& [words, text] : cases) {
        const std::string output = run(std::string("calibrate ") + words + " 2>&1").output;
        EXPECT_NE(output.find(text), std::string::npos) << output;
    }
}

TEST(HostProgram, SaysWhatARefusedAttributeIsFor) {
    const std::string complaint = run("read 0x70AF ai0 --rate 1e9 2>&1").output;
    EXPECT_TRUE(complaint.starts_with(
        "The value is not allowed: attribute sampleClockRate (4932, rate of the sample clock, in Hz) = "
        "1000000000; at most 6666666.67;"))
        << complaint;
}

TEST(HostProgram, ListsTheAttributesOfAllBoardsWhenNoneIsNamed) {
    const std::string all = run("attributes --all --exact").output;
    EXPECT_EQ(count(all, " AIch\n"),
              std::ranges::count_if(nBoards::getDeviceDescriptors(), &tDeviceDescriptor::analogInput));
    EXPECT_EQ(count(all, "7171 AOdev\n" + run("attributes --exact 0x7171 AOdev").output), 1);
}

TEST(HostProgram, ListsAttributesToTheLastBit) {
    EXPECT_EQ(run("attributes --exact 0x7171 AOdev").output,
              "6253 u64 0 -\n"
              "8971 u64 0 c 1 0\n"
              "8881 i32 12547 d 12524 12525 12547\n"
              "8882 f64 3f50624dd2f1a9fc c 0000000000000000 4150624dd2e147ae\n"
              "5203 i32 10097 d 10097 10158 10381\n");
}

TEST(HostProgram, RunsTheFrequencyOutputAndCablesAccessories) {
    const struct {
        const char *words, *printed;
        int exitCode = 0;
    } cases[]{
        {"write 0x70AF freqout 2400000 --show freqout:pulseFrequency",
         "freqout:pulseFrequency = 2500000\nfreqout of a simulated PCI G16-2 puts out 2500000 Hz on TXF14\n"},
        {"write 0x716B freqout 50000", " 50000 Hz on TXF8\n"},
        {"write 0x70AF freqout 50000 --set freqout:pulseTerminal=TXF3", " 50000 Hz on TXF3\n"},
        {"write 0x70AF freqout 5000", "(code -200736)", 1},
        {"read 0x70AA ai20 --accessory 0x44A@1 --accessory 0x71C8 --input ai20=2.5 "
         "--set ai20:terminalConfiguration=groundReferenced "
         "--show ai20:coldJunctionChannel --show ai20:wiringNegativeInput",
         "ai20:coldJunctionChannel = ai16\nai20:wiringNegativeInput = 29\n"},
        {"read 0x70AA ai2 --accessory 0x44A@1 --accessory 0x71C8 --show ai2:coldJunctionChannel",
         "ai2:coldJunctionChannel = ai7\n"},
        {"read 0x7252 ai1 --set ai1:terminalConfiguration=groundReferenced "
         "--show ai1:wiringAccessoryName --show ai1:wiringNegativeInput",
         "ai1:wiringAccessoryName = 64Terminals\nai1:wiringNegativeInput = 6\n"},
        {"read 0x70AF ai0 --accessory 0x44A --set ai0:accessoryFirstCoefficients= --show "
         "ai0:accessoryFirstCoefficients",
         "ai0:accessoryFirstCoefficients = \n"},
    };
    for (const auto& [words, printed, exitCode] : cases) {
        const tOutcome outcome = run(std::string(words) + " 2>&1");
        EXPECT_EQ(outcome.exitCode, exitCode) << words;
        EXPECT_NE(outcome.output.find(printed), std::string::npos) << outcome.output;
    }
}

TEST(HostProgram, ListsTheAttributesOfADigitizer) {
    const std::string device = run("attributes --exact 0x73E7 HSDdev").output;
    const std::string channel = run("attributes --exact 0x73E7 HSDch").output;
    EXPECT_GE(count(device, "\n"), 213);
    EXPECT_GE(count(channel, "\n"), 36);
    for (const char* line : {"5233 u32 8388606 -", "6581 u32 4 -", "6526 i32 1 -", "1412 list [] -", "6668 list [] -",
                             "8622 str \"/Dev1/StartTrigger\" -", "8848 u32 24117248 -", "5989 f64 4020000000000000 -",
                             "8922 u32 16 -", "6511 u32 15 -", "6544 f64 403e000000000000 -"})
        EXPECT_EQ(count('\n' + device + channel, std::string("\n") + line + '\n'), 1) << line;
    EXPECT_EQ(count(run("attributes 0x73E7 HSDch").output, " groundReferenced\n"), 1);

    const tOutcome refused = run("attributes 0x70AF HSDdev 2>&1");
    EXPECT_EQ(refused.exitCode, 1);
    EXPECT_EQ(count(refused.output, "has no digitizer"), 1) << refused.output;
}

TEST(HostProgram, SetsAndShowsAttributes) {
    const std::string words = "read 0x70AF ai0 ai1 --rate 3000 --samples 4 --set ai0:4247=10083 --set 4865=falling "
                              "--set sampleClockDestinations=TXF3,TXF4 --show sampleClockRate --show 6379 "
                              "--show ai0:4247 --show sampleClockEdge --show 5731";
    const std::string shown = "sampleClockRate = 3000.30003\n6379 = 6666\nai0:4247 = groundReferenced (10083)\n"
                              "sampleClockEdge = falling (10171)\n5731 = /Dev1/TXF3,/Dev1/TXF4\n";
    const std::string output = run(words).output;
    EXPECT_TRUE(output.starts_with(shown + "4 scans")) << output;
    EXPECT_EQ(count(output, "0.0000      0.0000\n"), 4) << output;
    EXPECT_EQ(run(words + " --csv 2>&1 >/dev/null").output, shown);
    EXPECT_NE(run("read 0x70AF ai0 --rate 260000 2>/dev/null").output.find(" 263158 a second"), std::string::npos);
    EXPECT_NE(run("attributes 0x70B8 AItim").output.find("rising, falling\n"), std::string::npos);

    for (const auto& [option, complaint] : {std::pair{"--set speed=1", "'speed' is no attribute"},
                                            {"--set maximum=1", "expected: ai0:maximum"},
                                            {"--show ai0:sampleClockRate", "attribute of the task"},
                                            {"--set ai5:maximum=1", "'ai5' is no channel"},
                                            {"--set sampleClockDivisor=1.5", "expected: a whole number"},
                                            {"--set sampleClockEdge=up", "expected: rising, falling"},
                                            {"--set 4865=10214", "sampleClockEdge"},
                                            {"--show simultaneousUpdate", "(code -200197)"}}) {
        const tOutcome outcome = run(std::string("read 0x70AF ai0 ") + option + " 2>&1");
        EXPECT_EQ(outcome.exitCode, 1) << option;
        EXPECT_NE(outcome.output.find(complaint), std::string::npos) << outcome.output;
    }
}

// Presses Ctrl-C when the first line has come. A program that prints none is ended after a minute.
tOutcome interrupt(const std::string& words) {
    // The shell tells its process ID, and becomes the program.
    FILE* const program = popen(("timeout 60 sh -c 'echo $$; exec \"" HOST_PROGRAM "\" " + words + "'").c_str(), "r");
    int process = 0;
    EXPECT_EQ(std::fscanf(program, "%d ", &process), 1);
    std::string output;
    for (int unit; (unit = std::getc(program)) != EOF;) {
        output += static_cast<char>(unit);
        if (unit == '\n' && count(output, "\n") == 1) kill(process, SIGINT);
    }
    return {WEXITSTATUS(pclose(program)), output};
}

TEST(HostProgram, LosesNoOutput) {
    const std::string endless = "read 0x70AF ai0 --rate 1000 --samples 100000000 --csv";
    EXPECT_EQ(run(endless + " >/dev/full 2>/dev/null").exitCode, 1);
    EXPECT_EQ(run(endless + " 2>/dev/null | head -n 1").output, "time,ai0\n");

    const auto [exitCode, scans] = interrupt(endless);
    EXPECT_EQ(exitCode, 130);
    EXPECT_TRUE(scans.starts_with("time,ai0\n") && scans.ends_with(",0.000000\n")) << scans;
}

TEST(HostProgram, TellsWhatItWritesBeforeTheStartTriggerComes) {
    const auto [exitCode, output] = interrupt("write 0x70AF ao0 1 2 --rate 1000 --set startTriggerType=digitalEdge");
    EXPECT_EQ(exitCode, 130);
    EXPECT_EQ(output, "ao0 of a simulated PCI G16-2 puts out, on the sample clock:\n     seconds     ao0 [V]\n");
}

TEST(HostProgram, PrintsWhatAnOutputPutsOut) {
    const std::pair<const char*, const char*> cases[]{
        {"0x72DC ao0 2.5", "ao0 of a simulated USB G16-2 puts out 2.5 V\n"},
        {"0x70BD ao0 1.5 --limits -2,2 --show ao0:outputReferenceValue",
         "ao0:outputReferenceValue = 2\nao0 of a simulated PCI X16-2 puts out 1.5 V\n"},
        {"0x70BD ao1 1.5 --limits -3,3 --set ao1:outputReferenceSource=external "
         "--set ao1:outputReferenceValue=4 --set ao1:outputReferenceTerminal=ATXF0 --input ATXF0=2",
         "ao1 of a simulated PCI X16-2 puts out 0.75 V\n"},
        {"0x70AF ao0 0 2.5 5 --rate 1000 --samples 5 --csv",
         "time,ao0\n0.000000,0.000000\n0.001000,2.500000\n0.002000,5.000000\n0.003000,0.000000\n0.004000,2.500000\n"},
        {"0x70AF ao0 1 2 --rate 3000 --show sampleClockDivisor",
         "sampleClockDivisor = 6666\nao0 of a simulated PCI G16-2 puts out, on the sample clock:\n"
         "     seconds     ao0 [V]\n    0.000000      1.0001\n    0.000333      2.0001\n"},
    };
    for (const auto& [words, printed] : cases) EXPECT_EQ(run(std::string("write ") + words).output, printed);
    EXPECT_NE(run("write 0x70AF ao0 11 2>&1").output.find("(code -200077)"), std::string::npos);
}

TEST(HostProgram, ReadsAndWritesASimulatedBoard) {
    const std::string scans =
        run("read 0x70AF ai0 AI1 --samples 5 --input ai0=2.5 --input ai1=ao1 --output ao1=-1.25").output;
    EXPECT_EQ(count(scans, "      2.5000     -1.2500\n"), 5) << scans;

    const std::string clocked = run("read 0x70AF ai0 ai1 --rate 1000 --samples 100 --limits -10,10 --input ai0=2.5 "
                                    "--input ai1=sine:5,50 --csv")
                                    .output;
    EXPECT_TRUE(clocked.starts_with("time,ai0,ai1\n"
                                    "0.000000,2.500000,0.000000\n"
                                    "0.001000,2.500000,1.545105\n"))
        << clocked;
    EXPECT_NE(clocked.find("\n0.099000,2.5"), std::string::npos) << clocked;
    EXPECT_EQ(count(clocked, "\n"), 101);
    const std::string fast = run("read 0x70B8 ai0 --rate 1e6 --samples 3 --csv").output;
    EXPECT_EQ(fast, "time,ai0\n0.000000000,0.000000\n0.000001000,0.000000\n0.000002000,0.000000\n");
    EXPECT_EQ(run("write 0x70AF ao0 1.25").output, "ao0 of a simulated PCI G16-2 puts out 1.25 V\n");
    for (const char* refused :
         {"write 0x70AF ao0 11", "write 0x70AF ao0 nan", "write 0x70AF ao7 1", "read 0x70AF ai99",
          "read 0x70AF ai0 --rate 1e9", "read 0x70AF ai0 --input ai0", "read 0x70AF ai0 --samples 1.5",
          "read 0x1234 ai0", "read 0x70AF ai0 AI0", "write 0x70AF ao0 1 --samples 2"}) {
        const tOutcome outcome = run(std::string(refused) + " 2>/dev/null");
        EXPECT_EQ(outcome.exitCode, 1) << refused;
        EXPECT_EQ(outcome.output, "") << refused;
    }
    for (const char* counter : {"read 0x70AF ctr0 2>&1", "write 0x70AF CTR1 1 2>&1"})
        EXPECT_EQ(count(run(counter).output, "no task serves counters"), 1) << counter;
    EXPECT_EQ(count(run("read 0x70AF freqout 2>&1").output, "is no analog input"), 1);
}

}
