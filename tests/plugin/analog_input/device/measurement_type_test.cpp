// What an input measures: volts, unless its channel has an expert that makes something else of them.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/status/describe.h"
#include "tests/board_fixture.h"

namespace {

using enum tUsageTypeAI;

TEST_F(BoardFixture, ChannelsRefuseToMeasureWhatTheyCannotConvertTo) {
    const struct {
        nSimulation::tBoardOptions board;
        u32 accessory;
        const char16_t* channel;
        std::vector<tUsageTypeAI> accepted, refused;
    } cases[]{
        {{.productID = 0x70AF},
         0,
         u"ai0",
         {voltage, thermocoupleVoltage},
         {current, resistance, resistance10301, bridge10300, bridge10323, builtInTemperatureSensor}},
        {{.productID = 0x70AF, .withoutHardware = true}, 0, u"ai0", {voltage}, {current}},
        {{.productID = 0x70AF}, 0, u"_boardTempSensor_vs_aignd", {voltage, builtInTemperatureSensor}, {}},
        {{.productID = 0x70AA}, 0x44A, u"ai20", {voltage}, {resistance, builtInTemperatureSensor}},
        {{.productID = 0x70AA}, 0x44A, u"ai16", {voltage, builtInTemperatureSensor}, {current}}, // the cold junction
        {{.productID = 0x7270}, 0, u"ai0", {voltage}, {current}},
        {{.productID = 0x73A6}, 0, u"ai0", {voltage}, {current}},
        {{.productID = 0x7281}, 0, u"ai0", {current}, {}},
    };
    for (const auto& [setup, accessory, channel, accepted, refused] : cases) {
        SCOPED_TRACE(toUtf8(channel) + " of " + std::to_string(setup.productID));
        board = &computer.plug(setup);
        if (!setup.withoutHardware) tDriverBroker::startDevice(proxyOf(*board), status);
        if (accessory) computer.cable(*board, accessory, 1);
        tMeasurementTask task;
        add(task, channel, status);
        for (const auto& [types, code] : {std::pair(accepted, 0), std::pair(refused, -200077)})
            for (const tUsageTypeAI type : types) {
                tStatus2 outcome;
                task.set(kMeasurementType, channel, type, outcome);
                task.verify(outcome);
                EXPECT_EQ(outcome.getCode(), code) << i32(type);
                const std::u16string text = describe(outcome);
                if (code != 0) {
                    EXPECT_NE(text.find(u"allowed: voltage, thermocoupleVoltage"), text.npos) << toUtf8(text);
                }
            }
        EXPECT_EQ(status.getCode(), 0);
    }
}

}
