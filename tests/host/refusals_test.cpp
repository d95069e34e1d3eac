// Wrong input to the host program: each refusal says what is wrong, with which value, and what is allowed.

#include "tests/host/program.h"

#include <gtest/gtest.h>
#include <vector>

namespace {

struct tRefusal {
    std::string words;
    std::vector<std::string> parts; // of the first line
    int exitCode = 1;               // 0 for a warning
};

void check(const std::vector<tRefusal>& refusals) {
    for (const auto& [words, parts, exitCode] : refusals) {
        const tOutcome outcome = run(words + " 2>&1 >/dev/null");
        const std::string message = outcome.output.substr(0, outcome.output.find('\n'));
        EXPECT_EQ(outcome.exitCode, exitCode) << words;
        for (const std::string& part : parts)
            EXPECT_NE(count(message, part), 0) << words << '\n' << message << '\n' << part;
    }
}

// clang-format off
TEST(Refusals, OfTheWords) {
    check({
        {"read 70AF ai0",                           {"'70AF' is no product", "./run boards"}},
        {"attributes 0x1234 AIch",                  {"'0x1234' is no product"}},
        {"attributes 70AF AIch",                    {"'70AF' is no product"}},
        {"graph 28847",                             {"PCI G16-2 has no digitizer"}},
        {"attributes 0x7171 CDch",                  {"PCI B16-2 has no expert of the kind CDch"}},
        {"read 0x73E7 scopeCh2",                    {"'scopeCh2'", "it has ai0 to ai15, dmm, scopeCh0 to scopeCh1."}},
        {"write 0x73A6 ao7 1",                      {"'ao7'", "it has ao0 to ao1, fgen, "}},
        {"write 0x716B port7 1",                    {"'port7'", "it has port0/line0:5, port1/line0:3."}},
        {"read 0x70AF ai0 --input ai0=2.5V",        {"'2.5V' is no signal for ai0", "a number of volts"}},
        {"read 0x70AF ai0 --input ai0=sin:5,50",    {"'sin:5,50' is no signal", "sine:VOLTS,HERTZ", "ao0 to ao1"}},
        {"read 0x73A6 dmm --input dmm=ohms:-5",     {"'ohms:-5'", "0 ohms or more"}},
        {"read 0x70AF port0 --input port0=256",     {"'256'", "from 0 to 255, or square:HERTZ"}},
        {"read 0x70AF ai0 --limits 5",              {"'5'", "LOWEST,HIGHEST"}},
        {"read 0x70AF ai0 --rate 1 --rate 2",       {"'--rate' may be given only once"}},
        {"read 0x70AF ai0 ai3 --set ai5:maximum=1", {"'ai5'", "expected: ai0, ai3."}},
        {"eeprom 0x70AF --write 1023=01,02",        {"value 1024; at most 1023"}},
        {"eeprom 0x73E7 --scope --store VendorID=5", {"\"VendorID\"", "--store 'VendorID;=5'"}},
        {"describe 0x7269 --input ATXF0=2",         {"'ATXF0' is no analog input of a USB carrier"}},
        {"describe 0x70AF --input ATXF1=2",         {"'ATXF1' is no analog input of a PCI G16-2"}},
        {"read 0x70AF ai0 --set readTimeout=3",     {"readTimeout has no effect here"}},
        {"read 0x70AF ai0 --set channelsToRead=ai0", {"channelsToRead has no effect here"}},
        {"read 0x70AF ai0 --set speed=1",           {"'speed' is no attribute", "framework/attributes/catalogue"}},
    });
}

TEST(Refusals, OfAccessories) {
    check({
        {"describe 0x70AF --accessory 0x999",   {"'0x999' is no accessory for a PCI G16-2; expected: ", "0x44A, ", "0x45F, "}},
        {"describe 0x70AF --accessory 0",       {"'0' is no accessory"}},
        {"describe 0x716B --accessory 0x44A",   {"'0x44A' is no accessory", "expected: ", "0x7184, "}}, // it has other pins
        {"describe 0x70AF --accessory 0x44A@1", {"'1' is no connector", "expected: 0."}},
        {"describe 0x70AA --accessory 0x44A@2", {"'2' is no connector", "expected: 0, 1."}},
        {"describe 0x70AA --accessory 0x44A --accessory 0x71C8@0", {"Connector 0", "'0x71C8@0'", "free connectors: 1."}},
        {"describe 0x7269 --accessory 0x44A",   {"has no connector"}},
    });
}

TEST(Refusals, OfTasks) {
    const std::string
        ohms = "read 0x73A6 dmm --limits 0,10000 --set dmm:measurementType=resistance",
        once = " 1 2 --rate 1000 --samples 5000 --set regenerationMode=forbidden",
        changes = "read 0x70AF port0 --set timingType=changeDetection --set changeDetectionRisingLines=Dev1/port0";
    check({
        {"write 0x70AF freqout 1",  {"= 1; at most 10000000; at least 6250;", "-200736"}},
        {"write 0x70AF freqout -1", {"= -1; at most 10000000; at least 6250 (code -200077)"}},
        {"write 0x70AF port0 1.5",  {"value 1.5; at most 255; at least 0; in steps of 1"}},
        {ohms,                                      {"excitationValue", "more than 0; not set: attribute excitationSource"}},
        {ohms + " --set dmm:excitationValue=1e-4",  {"attribute excitationSource", "= none; allowed: internal"}},
        {"read 0x70AF ai0 --rate 100 --set sampleClockSource=TXF16", {"= \"TXF16\"; allowed: ", "\"TXF15\""}},
        {"read 0x73E7 scopeCh0 --limits -25,25",                     {"= -25", "= 25; at most 40 (code -200579)"}},
        {"read 0x7252 ai0 --set ai0:aiUsbRequestCount=4",            {"aiUsbRequestCount", "-200455"}}, // the default
        {"read 0x73E7 scopeCh0 --set scopeCh0:coupling=1",           {"Raised in plugin/digitizer/builders/builder.h"}},
        {"read 0x70B8 ai0 --rate 1250000",                           {"= 1250000", "time to settle 1000000 (code 200012)"}, 0},
        // Inputs and outputs share these codes.
        {"read 0x70AF port0 --set readWaitMode=sleep",               {"only for a task with a buffer", "-200923"}},
        {"read 0x70AF ai0 --rate 100 --set readWaitMode=block",      {"A task with a buffer", "-200691"}},
        {changes + " --set acquisitionType=singlePoint --set port0:diTransferMechanism=dma", {"Single-point timing", "-200996"}},
        {"write 0x70AF port0" + once + " --set port0:doTransferMechanism=interrupts", {"= 2; smallest buffer size 2047 (code -200294)"}},
        {"write 0x70AF ao0" + once + " --set ao0:aoTransferMechanism=interrupts --set ao0:aoTransferCondition=notFull",
                                                                                      {"= 2;", "smallest buffer size 8191 (code -200294)"}},
    });
}
// clang-format on

}
