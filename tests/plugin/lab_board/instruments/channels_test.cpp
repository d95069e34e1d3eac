// Which channels a task of a lab board takes, and what it says of the others.
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/describe.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/plugin/lab_board/instruments/lab_fixture.h"

#include <numbers>

namespace {

using LabChannels = LabFixture;

// Setting the physical channel again is accepted as long as it names the same terminal, and the
// device name may differ in case: "dev1/dmm" is still "Dev1/dmm". Each pair gets a new task, so
// one refusal cannot affect the next.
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
    // The describing text has to contain both fragments: the reason in says, and the quoted
    // channel or device in names.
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
    // Each case plugs one more board. The fixture has already plugged Dev1, so the five cases get
    // Dev2 to Dev6, and the last one expects "Dev6". A case put in before it changes that name.
    for (const auto& [device, channels, code, says, names] : cases) {
        tStatus2 outcome;
        board = &computer.plug(device);
        tDriverBroker::startDevice(proxyOf(*board), outcome);
        tMeasurementTask task;
        // Adding and committing share one status, so a case passes whether the channel is refused
        // at once or when the task is committed.
        for (const std::u16string& channel : channels) add(task, channel, outcome);
        task.commit(outcome);
        const std::string text = toUtf8(describe(outcome));
        EXPECT_EQ(outcome.getCode(), code) << text;
        for (const char* part : {says, names}) EXPECT_NE(text.find(part), text.npos) << text;
    }
}

// The signal lies between 0.5 and 1.5 V, so without its mean it is never below the level.
TEST_F(LabChannels, ACCouplingTakesTheMeanOffSamplesAndTriggers) {
    // Both products have to behave alike, though the fixture has plugged only the first kind; the
    // second pass replaces the board.
    for (const u32 productID : {0x73A6, 0x7362}) {
        plug(productID);
        // A sine of 100 Hz around 1 V with an amplitude of 0.5 V. With the mean taken off it runs
        // from -0.5 to 0.5 V.
        board->getAnalog().drive(nSimulation::kFirstScopeTerminal,
                                 [](double time) { return 1.0 + 0.5 * std::sin(2 * std::numbers::pi * 100 * time); });
        tMeasurementTask task;
        add(task, u"scopeCh0", status);
        task.set(kCoupling, u"scopeCh0", tCoupling::ac, status);
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kSampleClockRate, 1e5, status);
        // 1000 samples at 100 kHz last 10 ms, one full period of the sine, so both peaks lie
        // within the record wherever it starts.
        task.set(kSamplesPerChannel, u64{1000}, status);
        task.set(kStartTriggerType, tTriggerType::analogEdge, status);
        task.set(kStartTriggerAnalogSource, u"scopeCh0", status);
        // The coupled signal crosses 0.25 V in each period. A trigger that still saw the mean
        // would wait for an edge that does not come, and the read would fail.
        task.set(kStartTriggerAnalogLevel, 0.25, status);
        task.start(status);
        std::vector<double> volts(1000);
        task.read(1000, 1000, volts, nullptr, status);
        // Stops here on an error, since the volts would then still be the zeros they were created
        // with.
        ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
        // The record starts at the trigger. Near 0.25 V the sine moves by about 2.7 mV from one
        // sample to the next, so 0.02 V leaves room for some seven samples.
        EXPECT_NEAR(volts.front(), 0.25, 0.02);
        EXPECT_NEAR(std::ranges::max(volts), 0.5, 0.01);
        EXPECT_NEAR(std::ranges::min(volts), -0.5, 0.01);
    }
}

}
