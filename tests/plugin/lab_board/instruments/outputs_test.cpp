// Tasks on the function generator and on the supplies.
#include "plugin/boards/instrument_items.h"
#include "plugin/lab_board/generator/calibrated_code.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/experts/user_settings.h"
#include "tests/plugin/lab_board/instruments/lab_fixture.h"

namespace {

using nSimulation::tSupply;

// The code is offset plus gain times value, rounded and then kept within the 10 bits, 0 to 1023.
// Rounding comes first: -0.4 becomes 0 without a warning, while -0.5 becomes -1 and is cut to 0
// with warning 200042. Likewise 5 * 205 = 1025 is cut to 1023. The products of 1e30 fit no integer
// type, so they have to be cut before they are converted.
TEST(CalibratedCode, RoundsStopsAtTheEndsAndWarns) {
    const struct {
        double value;
        tCoefficientPair pair;
        u32 code;
        i32 warning;
    } cases[]{{5.0, {0, 204.6}, 1023, 0},  {5.0, {0, 205}, 1023, 200042}, {1.0, {0.5, 2}, 3, 0},
              {0.0, {-0.4, 100}, 0, 0},    {0.0, {-0.5, 100}, 0, 200042}, {1.0, {0, 1e30}, 1023, 200042},
              {1.0, {0, -1e30}, 0, 200042}};
    for (const auto& [value, pair, code, warning] : cases) {
        tStatus2 status;
        EXPECT_EQ(nZVQLX100::calibratedCode(value, {10, 0.0, 5.0}, pair, status), code) << pair.gain;
        EXPECT_EQ(status.getCode(), warning) << pair.gain;
    }
}

class Generator : public LabFixture {
  protected:
    // At "_ai20", so far into a period of the running generator.
    double getVolts(double share) {
        // Uses the frequency that the simulated generator really runs at, not the one asked for.
        // The waveform is empty unless the generator runs, so callers have to make sure that the
        // start succeeded.
        const double seconds = started + share / lab().generator.getWaveform()->frequency;
        return board->getAnalog().getVolts(20, 28, nSimulation::toBoardTime(seconds));
    }
    // Notes the board time directly after the start, because getVolts() counts its share of a
    // period from there. Starting the task without this would leave an old time in place.
    void restart() {
        task.start(status);
        started = board->getTime();
    }

    tMeasurementTask task;
    double started = 0.0;
};

TEST_F(Generator, PutsOutEachWaveformFromStartToStop) {
    add(task, u"fgen", status);
    task.set(kGeneratorAmplitude, u"fgen", 2.0, status);
    task.set(kGeneratorOffset, u"fgen", 0.5, status);
    task.set(kGeneratorDutyCycle, u"fgen", 0.3, status);
    // Expected volts at 1/8, 1/4 and 5/8 of a period, with amplitude 2 around 0.5. The sine begins
    // with 0.5 + 2 * 0.7071 = 1.9142 and the triangle with 0.5 + 1. The square is high for the
    // first 0.3 of the period, so it is low only at 5/8.
    const std::pair<tFunctionType, std::array<double, 3>> cases[]{{tFunctionType::sine, {1.9142, 2.5, -0.9142}},
                                                                  {tFunctionType::triangle, {1.5, 2.5, -0.5}},
                                                                  {tFunctionType::square, {2.5, 2.5, -1.5}}};
    for (const auto& [function, volts] : cases) {
        task.set(kGeneratorFunction, u"fgen", function, status);
        task.commit(status);
        // A commit sets the generator up but does not let it run.
        EXPECT_FALSE(lab().generator.getWaveform());
        restart();
        ASSERT_EQ(status.getCode(), 0);
        EXPECT_NEAR(getVolts(0.125), volts[0], 1e-3);
        EXPECT_NEAR(getVolts(0.25), volts[1], 1e-3);
        EXPECT_NEAR(getVolts(0.625), volts[2], 1e-3);
        // The frequency is locked while the generator runs.
        EXPECT_EQ(CODE_OF(task.set(kGeneratorFrequency, u"fgen", 50.0, own)), -200557);
        task.stop(status);
        // The output falls to 0 V after the stop, not to the offset of 0.5 V.
        EXPECT_EQ(board->getAnalog().getVolts(20, 28, board->terminals.clock.getNow()), 0.0);
    }
    // The frequency is set in whole steps, so the task reports what the hardware makes: 999.868 Hz
    // / 5368 is about 0.18626 Hz a step.
    EXPECT_EQ(lab().generator.getSettings().frequency, 5368u);
    // The code runs against the share: 1023 * (1 - 0.3) = 716.1, rounded to 716.
    EXPECT_EQ(lab().generator.getSettings().dutyCycle, 716u);
    EXPECT_DOUBLE_EQ(task.get(kGeneratorFrequency, u"fgen", status), 999.8679161071777);
}

TEST_F(Generator, RoutesItsChannelAndHasOnlyOne) {
    // Three names lead to the one generator, so a second channel is refused whichever of them the
    // task holds.
    for (const auto& [channel, terminal] : {std::pair{u"fgen", u"Harlo2/ao0_and_fgen"},
                                            {u"FGENbnc", u"Harlo2/fgenBNC"},
                                            {u"_fgenImpedance", u"Harlo2/_fgenImpedance"}}) {
        add(task, channel, status);
        EXPECT_EQ(CODE_OF(task.addChannel(u"Dev1/fgen", u"again", own)), -200072);
        // The request list below covers start to uncommit, in exact order, so what came before has
        // to go.
        board->log.clear();
        task.start(status);
        ASSERT_EQ(status.getCode(), 0);
        // Looked up while the task still runs; the routed source must be the terminal of the
        // chosen name.
        EXPECT_EQ(board->router.find(u"Harlo2/ao0_and_fgen_internal")->source.name, terminal);
        task.uncommit(status);
        EXPECT_EQ(getRequests(tReceiver::instrument), (std::vector<u32>{1, 4100, 2, 3, 4101, 4}));
        // The next round can add its channel only once this one is gone.
        task.removeChannel(channel, status);
    }
}

TEST_F(Generator, LimitsTheFrequencyByWaveform) {
    add(task, u"fgen", status);
    // The same frequency can be fine for one waveform and too high for another: 5 MHz passes as a
    // sine but not as a triangle. At the low end 0.18 Hz is refused and 0.19 Hz accepted, which
    // fits a smallest step of about 0.186 Hz.
    const std::tuple<tFunctionType, double, i32> cases[]{
        {tFunctionType::triangle, 5e6, -200077}, {tFunctionType::sine, 5e6, 0},
        {tFunctionType::square, 1.1e6, -200077}, {tFunctionType::square, 1e6, 0},
        {tFunctionType::sine, 0.18, -200077},    {tFunctionType::sine, 0.19, 0}};
    for (const auto& [function, hertz, code] : cases) {
        tStatus2 outcome;
        task.set(kGeneratorFunction, u"fgen", function, outcome);
        task.set(kGeneratorFrequency, u"fgen", hertz, outcome);
        task.start(outcome);
        EXPECT_EQ(outcome.getCode(), code) << hertz;
        EXPECT_EQ(getNamedAttribute(outcome), code ? 10777u : 0u);
        // A refused start must not leave a waveform running.
        EXPECT_EQ(lab().generator.getWaveform().has_value(), code == 0);
        task.stop(status);
    }
}

TEST_F(Generator, KeepsToTheLimitsThatTheUserHasSet) {
    // Offset plus and minus amplitude is held against a limit only if the user has set that limit.
    // The amplitude is 5 V unless changed, so a maximum of 1 alone is refused. With amplitude 1
    // and offset 0.5 the peak of 1.5 is too high, while offset -4 passes because no minimum was
    // set. An amplitude given as a code counts too. A square wave with a share of 1 never goes
    // low, so its minimum no longer matters.
    const struct {
        tUserSettings settings;
        u32 refused; // the limit; 0 for none
    } cases[]{
        {{{kGeneratorOffset, 3.0}}, 0}, // up to 8 V, past limits that nobody has set
        {{{kOutputMaximum, 1.0}}, kOutputMaximum},
        {{{kOutputMaximum, 1.0}, {kGeneratorAmplitude, 1.0}}, 0},
        {{{kOutputMaximum, 1.0}, {kGeneratorAmplitude, 1.0}, {kGeneratorOffset, 0.5}}, kOutputMaximum},
        {{{kOutputMaximum, 1.0}, {kGeneratorAmplitude, 1.0}, {kGeneratorOffset, -4.0}}, 0},
        {{{kOutputMinimum, -1.0}, {kGeneratorAmplitude, 1.0}, {kGeneratorOffset, -0.5}}, kOutputMinimum},
        {{{kOutputMaximum, 1.0}, {kGeneratorAmplitudeCode, 1000u}}, kOutputMaximum},
        {{{kOutputMaximum, 1.0}, {kGeneratorAmplitudeCode, 100u}}, 0},
        {{{kOutputMinimum, 0.0}, {kGeneratorFunction, tFunctionType::square}}, kOutputMinimum},
        {{{kOutputMinimum, 0.0}, {kGeneratorFunction, tFunctionType::square}, {kGeneratorDutyCycle, 1.0}}, 0},
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        SCOPED_TRACE(i);
        // A new task for each row, because a limit set in an earlier row would go on counting as
        // set by the user.
        tMeasurementTask generator;
        add(generator, u"fgen", status);
        for (const tUserSetting& setting : cases[i].settings)
            setting.change(generator.getAttribute(setting.id, u"fgen", status), false, status);
        tStatus2 outcome;
        generator.start(outcome);
        EXPECT_EQ(outcome.getCode(), cases[i].refused ? -200077 : 0);
        EXPECT_EQ(getNamedAttribute(outcome), cases[i].refused);
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Generator, UsesTheConstantsOfItsWaveformUnlessACodeIsGiven) {
    // Each quantity of the square wave gets a pair of its own, and the codes below follow from
    // them: amplitude 0 + 200 * 5 = 1000, offset 500 - 90 * 1 = 410.
    storePair(u"fgen", nInstrumentItem::kSquareAmplitude, 0.0f, 200.0f);
    storePair(u"fgen", nInstrumentItem::kSquareOffset, 500.0f, -90.0f);
    storePair(u"fgen", nInstrumentItem::kDutyCycle, 1000.0f, -900.0f);
    add(task, u"fgen", status);
    task.set(kGeneratorFunction, u"fgen", tFunctionType::square, status);
    task.set(kGeneratorOffset, u"fgen", 1.0, status);
    task.set(kGeneratorModulation, u"fgen", tModulationType{14757}, status);
    // A reference, so that it shows the settings of the latest commit each time it is read.
    const auto& codes = lab().generator.getSettings();
    // Half gives 1000 - 900 * 0.5 = 550. By the same constants 0 and 1 would give 1000 and 100,
    // but the two ends go to the outermost codes, 1023 and 0, whatever is stored.
    for (const auto& [share, code] : {std::pair{0.0, 1023}, {1.0, 0}, {0.5, 550}}) {
        task.set(kGeneratorDutyCycle, u"fgen", share, status);
        task.commit(status);
        EXPECT_EQ(codes.dutyCycle, code);
    }
    EXPECT_EQ(std::tuple(codes.amplitude, codes.offset, codes.modulationType), std::tuple(1000, 410, 2u));

    // A code goes to the generator as it is, and the amplitude is worked back from it: 500 / 200 =
    // 2.5.
    task.set(kGeneratorAmplitudeCode, u"fgen", 500u, status);
    task.commit(status);
    EXPECT_EQ(codes.amplitude, 500);
    EXPECT_EQ(task.get(kGeneratorAmplitude, u"fgen", status), 2.5);
    EXPECT_EQ(status.getCode(), 0);

    auto* const scaler = castTo<nZVMEL200::iChannelExpertScaler>(task.getChannelExpert(u"fgen", status));
    // The generator's channel has no scaling of single values, so both directions are refused.
    for (const auto way : {nZVMEL200::tScaling::fromFirstParentToHere, nZVMEL200::tScaling::fromHereToFirstParent})
        EXPECT_EQ(CODE_OF(scaler->scale(1.0, 0, way, 0, nullptr, own)), -50150);
}

TEST_F(Generator, RefusesErasedConstants) {
    // All bits set make a NaN when read as a float. It must be refused at verify, before it can
    // reach a code.
    storePair(u"fgen", nInstrumentItem::kOffset, 512.0f, std::bit_cast<float>(0xFFFFFFFF));
    add(task, u"fgen", status);
    EXPECT_EQ(CODE_OF(task.verify(own)), -50150);
}

TEST_F(Generator, RefusesConstantsThatAreCutOff) {
    // Shortens the constants in the configuration, not in the EEPROM.
    computer.configuration.setProperty(board->getGUID(), kCalibrationCapability, kCalibrationConstants,
                                       std::span(board->eeprom.bytes).first(1887), status); // one byte too few
    add(task, u"fgen", status);
    EXPECT_EQ(CODE_OF(task.verify(own)), -50010);
    EXPECT_EQ(status.getCode(), 0);
}

using Supplies = LabFixture;

TEST_F(Supplies, TakeAFrameInTheOrderOfTheirChannels) {
    tMeasurementTask task, loopback;
    addSupply(task, u"vpsPos", status);
    addSupply(task, u"vpsNeg", status);
    task.start(status);
    EXPECT_EQ(getSupply(tSupply::kNegative), 0.0);
    task.write(std::array{6.0, -2.5}, 0, status);
    // One value out of limits refuses the whole frame: the positive supply is still at 6 V
    // afterwards, not at 1.
    EXPECT_EQ(CODE_OF(task.write(std::array{1.0, -13.0}, 0, own)), -200077);
    // The voltages are checked after the uncommit, so the supplies have to keep them when the task
    // lets go.
    task.uncommit(status);
    EXPECT_NEAR(getSupply(tSupply::kPositive), 6.0, 1e-9);
    EXPECT_NEAR(getSupply(tSupply::kNegative), -2.5, 1e-9);

    // Removing and adding again puts vpsPos behind vpsNeg. The four values are then two frames,
    // (0, 12) and (-7, 3), of which the last one stays on the outputs.
    task.removeChannel(u"vpsPos", status);
    addSupply(task, u"vpsPos", status);
    EXPECT_EQ(task.write(std::array{0.0, 12.0, -7.0, 3.0}, 0, status), 2u);
    add(loopback, u"_vpsPos_vs_gnd", status);
    add(loopback, u"_vpsNeg_vs_gnd", status);
    std::array<double, 2> volts{};
    loopback.start(status);
    loopback.read(1, 1000, volts, nullptr, status);
    EXPECT_NEAR(volts[0], 3.0, 1e-3);
    EXPECT_NEAR(volts[1], -7.0, 1e-3);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Supplies, KeepToTheirLimitsAndTheirCodes) {
    storePair(u"vpsPos", nInstrumentItem::kSupplyVoltage, 0.5f, 0.01f); // reaches from 0.5 to 10.73 V
    tMeasurementTask task;
    add(task, u"vpsPos", status);
    EXPECT_EQ(CODE_OF(task.write(std::array{1.0}, 0, own)), -200077) << "the limits are 0 and 0 at first";
    // 0 V is within the limits but below the 0.5 V that the constants reach, so the code stops at
    // 0 without an error.
    task.write(std::array{0.0}, 0, status);
    EXPECT_EQ(lab().supplies[tSupply::kPositive].getCode(), 0);
    // Just past 12 V is refused, while 12 V itself is accepted and stops at code 1023, although
    // that gives only 10.73 V.
    task.set(kOutputMaximum, u"vpsPos", 12.0000002, status);
    EXPECT_EQ(CODE_OF(task.verify(own)), -200077);
    task.set(kOutputMaximum, u"vpsPos", 12.0, status);
    task.write(std::array{12.0}, 0, status);
    EXPECT_EQ(lab().supplies[tSupply::kPositive].getCode(), 1023);
    EXPECT_EQ(status.getCode(), 0);

    // With a gain of 0 no code can be worked out from a voltage, so the write fails.
    storePair(u"vpsNeg", nInstrumentItem::kSupplyVoltage, 0.0f, 0.0f);
    add(task, u"vpsNeg", status);
    EXPECT_EQ(CODE_OF(task.write(std::array{0.0, 0.0}, 0, own)), -50150);
    auto* const scaler = castTo<nZVMEL200::iChannelExpertScaler>(task.getChannelExpert(u"vpsNeg", status));
    // Works although the stored constants are unusable, as the scaler goes by the nominal 12 V
    // over 1024 codes: 6 V is 512, and 1023 is 12 * 1023 / 1024.
    EXPECT_EQ(scaler->scale(6.0, 0, nZVMEL200::tScaling::fromHereToFirstParent, 0, nullptr, status), 512.0);
    EXPECT_EQ(scaler->scale(1023, 0, nZVMEL200::tScaling::fromFirstParentToHere, 0, nullptr, status), 11.98828125);
}

using Outputs = LabFixture;

TEST_F(Outputs, SurviveEachFailure) {
    const std::u16string positive = u"vpsPos";
    const auto flow = [&](tStatus2& outcome) {
        tMeasurementTask generator, supplies;
        generator.addChannel(u"Dev1/fgen", u"fgen", outcome);
        supplies.addChannel(u"Dev1/vpsPos", positive, outcome);
        supplies.addChannel(u"Dev1/vpsNeg", u"vpsNeg", outcome);
        // Only the positive supply gets a wider limit. The negative one stays at its initial 0 and
        // 0, which is why the frame below holds 0.0 for it.
        supplies.set(kOutputMaximum, positive, 12.0, outcome);
        generator.start(outcome);
        supplies.start(outcome);
        supplies.write(std::array{6.0, 0.0}, 0, outcome);
        supplies.uncommit(outcome);
        generator.uncommit(outcome);
        // Must hold in failed rounds too, so uncommit() has to silence the generator even when
        // outcome already carries an error.
        EXPECT_FALSE(lab().generator.getWaveform());
    };
    sweepRequests(30, flow);
    sweepAllocations(flow, [&](bool) {
        EXPECT_EQ(board->getHeldCount(), 0u);
        board->log.clear();
    });
}

}
