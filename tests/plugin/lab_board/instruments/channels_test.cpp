// Which channels a task of a lab board takes, and what it says of the others.
#include "framework/status/describe.h"
#include "tests/plugin/lab_board/instruments/lab_fixture.h"

namespace {

using LabChannels = LabFixture;

TEST_F(LabChannels, AnInstrumentOrAnOutputCannotBeMovedToAnother) {
    const std::pair<std::u16string, std::u16string> cases[]{
        {u"dmm", u"ai0"}, {u"fgen", u"fgenBNC"}, {u"vpsPos", u"vpsNeg"}, {u"ao0", u"ao1"}};
    for (const auto& each : cases) {
        tMeasurementTask task;
        add(task, each.first, status);
        EXPECT_EQ(CODE_OF(task.set(kPhysicalChannel, each.first, u"Dev1/" + each.second, own)), -200077);
        EXPECT_EQ(CODE_OF(task.set(kPhysicalChannel, each.first, u"dev1/" + each.first, own)), 0);
    }
}

TEST_F(LabChannels, RefusalsSayWhatIsWrongAndNameChannelOrDevice) {
    const struct {
        nSimulation::tBoardOptions device;
        std::vector<std::u16string> channels;
        i32 code;
        const char *says, *names;
    } cases[]{
        {{.productID = 0x73E7},
         {u"scopeCh0", u"ai0"},
         -200106,
         "different instruments",
         R"("scopeCh0"; channel "ai0")"},
        {{.productID = 0x73A6}, {u"dmm", u"ai0"}, -200106, "different instruments", R"("dmm"; channel "ai0")"},
        {{.productID = 0x73A6}, {u"vpsPos", u"fgen"}, -200106, "takes no samples", R"(channel "fgen")"},
        {{.productID = 0x73A6}, {u"ctr0"}, -200170, "No task serves counters", R"(channel "ctr0")"},
        {{.productID = 0x73A6, .withoutHardware = true}, {u"ao0"}, -50002, "without hardware", R"(device "Dev6")"}};
    for (const auto& [device, channels, code, says, names] : cases) {
        tStatus2 outcome;
        board = &computer.plug(device);
        tDriverBroker::startDevice(proxyOf(*board), outcome);
        tMeasurementTask task;
        for (const std::u16string& channel : channels) add(task, channel, outcome);
        task.commit(outcome);
        const std::string text = toUtf8(describe(outcome));
        EXPECT_EQ(outcome.getCode(), code) << text;
        for (const char* part : {says, names}) EXPECT_NE(text.find(part), text.npos) << text;
    }
}

}
