// Tasks on the channels of terminal blocks and cold-junction sensors.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "plugin/accessories/cjc_channel_expert.h"
#include "plugin/accessories/connection_channel_expert.h"
#include "plugin/accessories/connection_device_expert.h"
#include "tests/allocation_sweep.h"
#include "tests/board_fixture.h"

namespace nZVQLX100 {
namespace {

constexpr auto kGrounded = tTerminalConfiguration::groundReferenced;

class Accessories : public BoardFixture {
  protected:
    Accessories() {
        plug(0x70AA);
        for (u32 input = 0; input < 32; ++input) board->getAnalog().drive(input, nSimulation::constant(0.02 * input));
    }
    std::vector<double> read(u32 scans, tStatus2& outcome) {
        std::vector<double> volts(scans * task.getChannelNames().size());
        task.read(scans, 1000, volts, nullptr, outcome);
        return volts;
    }
    std::string show(tAttributeID<tText> id, std::u16string_view channel) {
        return toUtf8(task.get(id, channel, status));
    }
    void useClock() {
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kAcquisitionType, tAcquisitionType::continuous, status);
    }
    void clear() {
        task.uncommit(status);
        for (const auto& name : task.getChannelNames()) task.removeChannel(name, status);
    }

    tMeasurementTask task;
};

TEST_F(Accessories, LeaveTheVoltsAsTheyAre) {
    const auto measure = [&](bool isClocked) {
        for (const char16_t* channel : {u"ai20", u"_aignd_vs_aignd", u"ai3", u"ai17"}) add(task, channel, status);
        task.set(kTerminalConfiguration, u"ai20", kGrounded, status);
        if (isClocked) useClock();
        task.start(status);
        const auto volts = read(3, status);
        clear();
        return volts;
    };
    const auto onDemand = measure(false), clocked = measure(true);
    EXPECT_NEAR(clocked[0], 0.4, 0.001);
    computer.cable(*board, 0x493, 0);
    computer.cable(*board, 0x44A, 1);
    EXPECT_EQ(measure(false), onDemand);
    EXPECT_EQ(measure(true), clocked);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Accessories, PassOnARangeThatChangesWhileTheTaskRuns) {
    computer.cable(*board, 0x44A, 1);
    add(task, u"ai20", status);
    task.set(kTerminalConfiguration, u"ai20", kGrounded, status);
    useClock();
    task.start(status);
    clock.sleep(5'000'000);
    task.set(kRangeHigh, u"ai20", 1.0, status);
    task.set(kRangeLow, u"ai20", -1.0, status);
    for (const double volts : read(20, status)) EXPECT_NEAR(volts, 0.4, 0.001);
    EXPECT_EQ(task.get(kRangeHigh, u"ai20", status), 1.0);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Accessories, GoWithTheirLastChannelAndKeepTheTaskOnOneBoard) {
    computer.cable(*board, 0x44A, 1);
    for (const char16_t* channel : {u"ai20", u"ai3"}) add(task, channel, status);
    task.verify(status);
    task.removeChannel(u"ai20", status);
    task.start(status); // the board's expert has forgotten its child
    EXPECT_NEAR(read(1, status)[0], -0.16, 0.001);
    task.stop(status);
    add(task, u"ai21", status);
    task.removeChannel(u"ai3", status);

    plug(0x7252);
    tStatus2 secondBoard;
    add(task, u"ai0", secondBoard);
    EXPECT_EQ(secondBoard.getCode(), -200106);
    clear();
    EXPECT_TRUE(task.getPrimitives().empty());
    add(task, u"ai0", status);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Accessories, ShowTheColdJunctionOfEachKind) {
    const struct {
        u32 accessory, connector;
        const char16_t *junction, *other;
        tBuiltInSensor sensor;
        const char* sensorClass;
    } cases[]{
        {0x44A, 1, u"ai16", u"ai20", tBuiltInSensor::temperatureChip, "nZVQLX100::tTKB_68CJCSensorARI"},
        {0x71C8, 1, u"ai23", u"ai16", tBuiltInSensor::thermistor, "nZVQLX100::tTKC_68CJCSensorARI"},
        {0x4E7, 0, u"ai0", u"ai7", tBuiltInSensor::temperatureChip, "nZVQLX100::tBNC_1870CJCSensorARI"},
    };
    for (const auto& [accessory, connector, junction, other, sensor, sensorClass] : cases) {
        clear();
        plug(0x70AA);
        computer.cable(*board, accessory, connector);
        for (const char16_t* channel : {junction, other}) {
            const bool isJunction = channel == junction;
            add(task, channel, status);
            EXPECT_EQ(show(kColdJunctionChannel, channel), toUtf8(junction));
            EXPECT_EQ(task.get(kBuiltInSensor, channel, status), isJunction ? sensor : tBuiltInSensor::none);
            EXPECT_EQ(show(kSensorRangesClass, channel), isJunction ? sensorClass : "");
            EXPECT_EQ(task.get(kColdJunctionCapability, channel, status),
                      isJunction ? tCJCCapability::withoutJunction : tCJCCapability::withJunction);
            EXPECT_EQ(task.get(kAccessoryCoefficientMode, channel, status), tCoefficientMode::none);
            EXPECT_EQ(task.get(kAccessoryFirstCoefficients, channel, status), tNumbers());
            EXPECT_EQ(task.get(kAccessorySecondCoefficients, channel, status), tNumbers());

            nZVORB100::tByteWriter writer;
            task.getChannelExpert(channel, status)->exportChannelAttributes(writer, status);
            const std::vector<u32> ids{6432, 6385, 6436, 7506, 12218, 12220, 12219, kMinimum};
            EXPECT_EQ(listExportedIDs(writer, ids), ids);
        }
        castToAttribute<tAttribute<tText>>(task.getAttribute(kColdJunctionChannel, other, status), status)
            ->restoreDefault(status);
        task.verify(status);
        EXPECT_EQ(show(kColdJunctionChannel, other), toUtf8(junction));
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Accessories, ShowPinsThatFollowTheWiring) {
    computer.cable(*board, 0x454, 1);
    add(task, u"ai19", status);
    EXPECT_EQ(show(kWiringAccessoryName, u"ai19"), "Accessory454");
    EXPECT_EQ(show(kWiringConnector, u"ai19"), "Connector 1");
    EXPECT_EQ(show(kWiringPositiveInput, u"ai19"), "5");
    EXPECT_EQ(show(kWiringNegativeInput, u"ai19"), "13");
    task.set(kWiringAccessoryName, u"ai19", u"left box", status);
    task.set(kTerminalConfiguration, u"ai19", kGrounded, status);
    EXPECT_EQ(show(kWiringNegativeInput, u"ai19"), "64");
    EXPECT_EQ(show(kWiringAccessoryName, u"ai19"), "left box");

    for (const auto& [product, channel, name] : {std::tuple{0x732Fu, u"ai16", "128Terminals"}, {0x7339, u"ai1", ""}}) {
        clear();
        plug(product);
        add(task, channel, status);
        task.set(kTerminalConfiguration, channel, kGrounded, status);
        EXPECT_EQ(show(kWiringAccessoryName, channel), name);
        EXPECT_EQ(show(kWiringNegativeInput, channel), "") << "not documented";
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Accessories, UseCoefficientsAndTerminalNamesWhereARowHasThem) {
    add(task, u"ai1", status);
    iChannelExpert& parent = *task.getChannelExpert(u"ai1", status);
    const auto get = [&](iChannelExpert& expert, auto id) {
        return getActualValue(id, expert.queryChannelAttributePtr(id, status), status);
    };

    constexpr double first[]{1.0, 2.0}, second[]{3.0, 4.0};
    const tCoefficientRecord record{first, second};
    const tCJCChannelEntry entry{u"ai1", "nZVQLX100::tTKB_68AIChanARI", u"", &record}, bare{u"", "", u"", &record};
    tCJCAccessoryChannelExpert scaled(task, parent, u"ai1", &entry, u"ai0", status);
    EXPECT_EQ(get(scaled, kAccessoryCoefficientMode), tCoefficientMode::lists);
    EXPECT_EQ(get(scaled, kAccessoryFirstCoefficients), (tNumbers{1.0, 2.0}));
    EXPECT_EQ(get(scaled, kAccessorySecondCoefficients), (tNumbers{3.0, 4.0}));
    tCJCAccessoryChannelExpert plain(task, parent, u"ai1", &bare, u"ai0", status);
    EXPECT_EQ(get(plain, kAccessoryCoefficientMode), tCoefficientMode::none);
    EXPECT_EQ(get(plain, kColdJunctionChannel), u"");
    EXPECT_FALSE(static_cast<iChannelExpert&>(plain).queryChannelAttributePtr(kColdJunctionChannel, u"ai1", status))
        << "by name it has only what its parent has";
    EXPECT_FALSE(plain.getAttribute(kColdJunctionChannel, u"ai1", status));

    constexpr tTerminalNameEntry names[]{{3, "J1+"}, {11, "J1-"}};
    const tAccessoryDescription row{1, "Named", 0, true, 68, {}, nullptr, names};
    tConnectionChannelExpert named(task, parent, u"ai1", &row, status);
    EXPECT_EQ(get(named, kWiringPositiveInput), u"J1+");
    EXPECT_EQ(get(named, kWiringNegativeInput), u"J1-");
    task.set(kTerminalConfiguration, u"ai1", tTerminalConfiguration::senseReferenced, status);
    EXPECT_EQ(get(named, kWiringNegativeInput), u"");
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Accessories, NeedAParentThatHasWhatTheyPassOn) {
    tAccessoryChannelExpert bare;
    tStatus2 noInput, noPins, noBoard;
    tCJCAccessoryChannelExpert(task, bare, u"t", nullptr, u"", status).compile(noInput);
    EXPECT_EQ(noInput.getCode(), -89000);
    EXPECT_EQ(listTextItems(noInput), "0=t");
    tConnectionChannelExpert(task, bare, u"t", findAccessoryDescription(0x44A, nullptr), status)
        .queryChannelAttributePtr(kWiringConnector, noPins);
    EXPECT_EQ(noPins.getCode(), -89000);
    tConnectionDeviceExpert parent;
    tConnectionDeviceExpert().setParentExpert(parent, noBoard);
    EXPECT_EQ(noBoard.getCode(), -50004);
}

TEST_F(Accessories, PassOnTheBoardAndItsExportedAttributes) {
    const auto input = createInstanceOf<iDeviceExpert>("nZVQLX100::tAIDeviceExpert", status);
    input->initialize(task, {computer.configuration, board->getGUID()}, status);
    tConnectionDeviceExpert connection;
    connection.setParentExpert(*input, status);
    EXPECT_EQ(nZVMEL200::queryInterface<iCapsProvider>(connection, status)->getCaps().productID, 0x70AAu);
    nZVORB100::tByteWriter ofBoard, passedOn;
    input->exportDeviceAttributes(ofBoard, status);
    static_cast<iDeviceExpert&>(connection).exportDeviceAttributes(passedOn, status);
    EXPECT_EQ(passedOn.getBytes(), ofBoard.getBytes());
    EXPECT_EQ(status.getCode(), 0);
}

// Another channel keeps the board's expert alive, so one that is left behind there would show in the scan.
TEST_F(Accessories, LeaveNoChannelBehindAfterAnyFailure) {
    tConfiguredObject connection = computer.cable(*board, 0x44A, 1);
    connection.children = {{{1}}};
    computer.configuration.addObject({.guid = {{1}}, .numbers = {{tConnectionProperty::kEnablesColdJunction, 1}}});
    computer.configuration.addObject(connection);
    add(task, u"ai3", status);
    const auto flow = [&](tStatus2& outcome) { task.addChannel(u"Dev1/ai20", u"ai20", outcome); };
    const auto check = [&](bool hasSucceeded) {
        task.verify(status);
        EXPECT_EQ(task.getInputTerminal(status).rawDataWidth, hasSucceeded ? 4u : 2u);
        if (hasSucceeded) {
            EXPECT_EQ(show(kColdJunctionChannel, u"ai20"), "ai16");
            task.removeChannel(u"ai20", status);
        }
        task.verify(status);
        ASSERT_EQ(status.getCode(), 0);
    };
    useClock();

    std::size_t failing = 0;
    for (bool hasFailed = true; hasFailed && !HasFailure(); ++failing) {
        std::size_t reads = 0;
        computer.configuration.beforeRead = [&](tStatus2& reading) {
            if (reads++ == failing) raise(reading, kInjected);
        };
        tStatus2 outcome;
        flow(outcome);
        computer.configuration.beforeRead = nullptr;
        hasFailed = reads > failing;
        EXPECT_EQ(outcome.getCode(), hasFailed ? kInjected : 0) << "read " << failing;
        check(!hasFailed);
    }
    EXPECT_GT(failing, 15u);
    sweepAllocations(flow, check);
}

}
}
