// What the driver client answers about generator and supplies, without a task.
#include "framework/devices/device_attributes.h"
#include "framework/status/catalogue/lab_board.h"
#include "plugin/boards/instrument_items.h"
#include "plugin/lab_board/device_attributes/limit_codes.h"
#include "plugin/module/driver_client.h"
#include "tests/plugin/lab_board/instruments/lab_fixture.h"

namespace {

using nSimulation::tSupply;
using nZVQLR100::tLimitCodes;

// A code is the limit less the offset, divided by the gain. For 0 to 12.5 V with offset -1.9 and
// gain 1 that is 1.9 and 14.4, cut to 1 and 14. Below zero it stays at 0. The upper code ends at
// 1023, the lower one at 32767: with offset -5 and gain 1e-4 the quotients are 50000 and 175000.
TEST(LimitCodes, TruncateAndSaturate) {
    const std::tuple<tLimits, tCoefficientPair, tLimitCodes> cases[]{{{0, 12.5}, {0, 0.01}, {0, 1023}},
                                                                     {{-12.5, 0}, {0, 1}, {0, 0}},
                                                                     {{0, 12.5}, {-1.9, 1}, {1, 14}},
                                                                     {{-12.5, 12.5}, {0, 1e-4}, {0, 1023}},
                                                                     {{0, 12.5}, {-5, 1e-4}, {32767, 1023}}};
    for (const auto& [volts, pair, codes] : cases) EXPECT_EQ(nZVQLR100::computeLimitCodes(volts, pair), codes);
}

class LabAttributes : public LabFixture {
  protected:
    // The client is set up on the board directly, with no task between. What the query returns is
    // not kept; an error would show in the status that the tests check.
    LabAttributes() {
        client.initialize(proxyOf(*board), status);
        nZVMRL120::queryInterface<nZVORB100::tObject>(client, "nZVDCL100::iReadableDeviceAttributes", status);
    }
    // The value starts at -1, so a 0 that comes back was put there by the client and is not a
    // leftover.
    double get(u32 id, const char16_t* channel, tStatus2& outcome) {
        tValue<double> value(-1.0);
        client.getAttribute(id, channel, value, outcome);
        return value.get();
    }
    static std::tuple<int, int, int> getState(const nSimulation::tInstrumentOutput& output) {
        return {output.state, output.lowestCode, output.highestCode};
    }

    nZVQLR100::tDriverClient client;
};

TEST_F(LabAttributes, TellWhatRunsWithoutDisturbingIt) {
    // Stored before the generator starts, because tasks take the constants that are there when
    // they are made. Just the square wave gets this pair, so the last level in this test depends
    // on the client choosing the constants by the running function.
    storePair(u"fgen", nInstrumentItem::kSquareAmplitude, 100.0f, 100.0f);
    tMeasurementTask generator, supply;
    add(generator, u"fgen", status);
    generator.set(kGeneratorAmplitude, u"fgen", 2.0, status);
    generator.start(status);
    addSupply(supply, u"vpsNeg", status);
    supply.write(std::array{-6.0}, 0, status);
    // Put straight into the simulated generator, past the driver, so that reading 77 shows the
    // value comes from the device.
    lab().generator.word = 77;

    EXPECT_NEAR(get(kInstrumentLevel, u"fgen", status), 2.0, 1e-6);
    // The generator answers to "fgenBNC" as well as to "fgen", and the supply below to its name in
    // another case.
    EXPECT_DOUBLE_EQ(get(kInstrumentFrequency, u"fgenBNC", status), 999.8679161071777);
    EXPECT_EQ(get(kOption11971, u"fgen", status), 77);
    EXPECT_NEAR(get(kInstrumentLevel, u"VPSneg", status), -6.0, 1e-6);
    // No task runs this supply, which reads as 0 and is no error.
    EXPECT_EQ(get(kInstrumentLevel, u"vpsPos", status), 0.0);
    // After all the reads the waveform is still there with its amplitude, so asking did not stop
    // or reload the generator.
    ASSERT_TRUE(lab().generator.getWaveform());
    EXPECT_EQ(lab().generator.getSettings().amplitude, 340);

    generator.stop(status);
    generator.set(kGeneratorFunction, u"fgen", tFunctionType::square, status);
    generator.start(status);
    EXPECT_NEAR(get(kInstrumentLevel, u"fgen", status), 2.0, 1e-6) << "by the constants of the square wave";
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(LabAttributes, WriteTheStateWithItsLimitCodes) {
    // With this pair the limits 0 and 12.5 V become (0 + 0.0625) / 0.015625 = 4 and (12.5 +
    // 0.0625) / 0.015625 = 804, which is 0x324. Both binary fractions are exact in a float, so
    // truncating cannot lose a code.
    storePair(u"vpsPos", nInstrumentItem::kSupplyVoltage, -0.0625f, 0.015625f);
    client.setAttribute(kInstrumentState, u"vpsPos", tValue<u32>(1), status);
    // Of 0x102 just the 2 arrives as the state.
    client.setAttribute(kInstrumentState, u"vpsNeg", tValue<u32>(0x102), status);
    client.setAttribute(kInstrumentState, u"fgen", tValue<u32>(3), status);
    EXPECT_EQ(getState(lab().supplies[tSupply::kPositive]), std::tuple(1, 4, 0x324));
    EXPECT_EQ(std::get<0>(getState(lab().supplies[tSupply::kNegative])), 2);
    EXPECT_EQ(getState(lab().generator), std::tuple(3, 20, 819));
    EXPECT_EQ(get(kInstrumentState, u"vpsPos", status), 1);
    client.resetAttribute(kInstrumentState, u"vpsPos", status);
    EXPECT_EQ(get(kInstrumentState, u"vpsPos", status), 0);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(LabAttributes, RefuseWhatTheyCannotAnswer) {
    EXPECT_EQ(CODE_OF(get(kInstrumentFrequency, u"vpsPos", own)), -200197);
    EXPECT_EQ(CODE_OF(get(kInstrumentState, u"ai0", own)), -200197);
    EXPECT_EQ(CODE_OF(client.setAttribute(kInstrumentState, u"ai0", tValue<u32>(1), own)), -200197);
    // The state is a u32; the same number as an i32 is refused for its type, with a code other
    // than that for an unknown attribute.
    EXPECT_EQ(CODE_OF(client.setAttribute(kInstrumentState, u"fgen", tValue<i32>(1), own)), -89000);
    EXPECT_EQ(CODE_OF(client.resetAttribute(kInstrumentLevel, u"fgen", own)), -200197);
    // Volts and codes cannot be converted with such a gain. Reading the level and writing the
    // state, which needs the limit codes, both give the error for bad constants.
    for (const float gain : {0.0f, NAN}) {
        storePair(u"vpsPos", nInstrumentItem::kSupplyVoltage, 0.0f, gain);
        // The inner check looks at the value and the outer one at the code: the level is set to 0
        // even though the call fails.
        EXPECT_EQ(CODE_OF(EXPECT_EQ(get(kInstrumentLevel, u"vpsPos", own), 0.0)), -50150);
        EXPECT_EQ(CODE_OF(client.setAttribute(kInstrumentState, u"vpsPos", tValue<u32>(1), own)), -50150);
    }

    // This object is created by name and not initialized, so it has no device to ask.
    const auto unbound =
        createInstanceOf<nZVDCL100::iReadableDeviceAttributes>("nZVQLR100::tHarlo2WriteableDeviceAttributes", status);
    tValue<double> level;
    EXPECT_EQ(CODE_OF(unbound->getAttribute(kInstrumentLevel, u"fgen", level, own)), -50004);

    lab().generator.word = 77;
    // This one code means that the instrument gave no answer. The client turns it into a value of
    // 0 without an error, although the word is 77.
    board->log.failRequest(3, kNoInstrumentAnswer);
    EXPECT_EQ(get(kOption11971, u"fgen", status), 0);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(LabAttributes, SurviveEachFailure) {
    // Reads and a write share one status, so a failure in any of the four calls has to come out at
    // the end.
    sweepRequests(45, [&](tStatus2& outcome) {
        get(kInstrumentLevel, u"fgen", outcome);
        get(kInstrumentFrequency, u"fgen", outcome);
        client.setAttribute(kInstrumentState, u"vpsNeg", tValue<u32>(1), outcome);
        get(kInstrumentState, u"vpsNeg", outcome);
    });
}

}
