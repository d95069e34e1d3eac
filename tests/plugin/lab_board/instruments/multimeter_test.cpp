// Tasks on the multimeter, and on the current inputs that share its sensor expert.
#include "framework/status/describe.h"
#include "plugin/lab_board/multimeter/lab_channel_expert.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/lab_board/instruments/lab_fixture.h"

#include <numbers>

namespace {

using enum tUsageTypeAI;

// Each test on this fixture gets a task of its own that already holds the multimeter channel at
// its default settings. measure() writes settings and apply() changes the simulated inputs; a test
// sees what both lead to once it calls readOne(), verify() or commit().
class Multimeter : public LabFixture {
  protected:
    Multimeter() { add(task, u"dmm", status); }

    // Writes the settings of one measurement without verifying or committing them, so the caller
    // decides which step is to meet a bad combination. The task is a parameter because some tests
    // need a fresh one.
    static void measure(tMeasurementTask& on, tUsageTypeAI type, double low, double high, double excitation,
                        tStatus2& outcome) {
        on.set(kMeasurementType, u"dmm", type, outcome);
        on.set(kMinimum, u"dmm", low, outcome);
        on.set(kMaximum, u"dmm", high, outcome);
        // The source follows from the value: 0 means no excitation, anything else the internal
        // source. The case tables therefore need only one number.
        on.set(kExcitationSource, u"dmm", excitation == 0 ? tExcitationSource::none : tExcitationSource::internal,
               outcome);
        on.set(kExcitationValue, u"dmm", excitation, outcome);
    }

    // Sets all three simulated inputs on each call, with value in volts, amperes or ohms by type.
    // The inputs that are not meant go back to zero or to no resistor; otherwise a signal from an
    // earlier case would still be there for the next.
    void apply(tUsageTypeAI type, double value) {
        const nSimulation::tSignal sine = [=](double time) {
            // value is the RMS of the sine, hence the factor of root two. The offset of 0.05 must
            // not show in an AC reading: with it, 0.15 would read as sqrt(0.0225 + 0.0025), about
            // 0.158.
            return 0.05 + value * std::numbers::sqrt2 * std::sin(2 * std::numbers::pi * 50 * time);
        };
        const auto signal = type == acVoltage || type == acCurrent ? sine : nSimulation::constant(value);
        const bool isCurrent = type == current || type == acCurrent;
        lab().multimeter.resistor = type == resistance ? std::optional(value) : std::nullopt;
        lab().multimeter.current = isCurrent ? signal : nSimulation::constant(0.0);
        board->getAnalog().drive(kDMMTerminal, isCurrent || type == resistance ? nSimulation::constant(0.0) : signal);
    }

    tMeasurementTask task;
};

// One task goes through all of them, so nothing may be left of the range before.
TEST_F(Multimeter, MeasuresInEachRange) {
    // clang-format off
    const struct {
        tUsageTypeAI type;
        // What the task asks for. The smallest range that covers the limits is expected, so 0.5 V
        // lands in the 1 V range, while 11 V is too much for the 10 V range and takes the 60 V
        // one.
        double low, high, excitation;
        u32 code;
        // The range end that the task must report, and the input that it must read back. The input
        // may exceed the limits asked for as long as the range holds it: -42.5 V is read in full
        // although the limits were -11 and 11.
        double rangeHigh, applied;
    } cases[]{
        {voltage,    -11,  11,  0,    0xA020, 60,  -42.5},
        {voltage,    -10,  10,  0,    0xC120, 10,  3.3},
        {voltage,    -10,  10,  1e-4, 0xD520, 10,  -7.25},
        {voltage,    0,    0.5, 0,    0xC140, 1,   0.4},
        {voltage,    -1,   1,   1e-3, 0xD740, 1,   0.6},
        {voltage,    -.05, .05, 0,    0xC180, 0.1, -0.03},
        {acVoltage,  0,    10,  0,    0xE041, 20,  7.0},
        {acVoltage,  0,    1.5, 0,    0xE046, 2,   1.2},
        {acVoltage,  0,    0.2, 0,    0xE042, 0.2, 0.15},
        {current,    -1,   1,   0,    0x0040, 2,   -0.25},
        {acCurrent,  0,    1,   0,    0xE047, 2,   0.9},
        {acCurrent,  0,    0.5, 0,    0xE043, 0.5, 0.3},
        {resistance, 0,    1e8, 5e-7, 0xD920, 1e8, 2.2e7},
        {resistance, 0,    1e6, 5e-6, 0xDB20, 1e6, 8.2e5},
        {resistance, 0,    1e5, 1e-5, 0xDF40, 1e5, 4.7e4},
        {resistance, 0,    1e4, 1e-4, 0xD540, 1e4, 4700},
        {resistance, 0,    1e3, 1e-3, 0xD740, 1e3, 680},
        {resistance, 0,    100, 1e-3, 0xD780, 100, 47}};
    // clang-format on
    for (const auto& [type, low, high, excitation, code, rangeHigh, applied] : cases) {
        // Two rows share 0xD740, the 1 V range with 1 mA and the 1 kOhm range, which fit together
        // as 1 mA through 1 kOhm gives 1 V. The limits tell them apart when a trace shows this
        // code.
        SCOPED_TRACE(code);
        measure(task, type, low, high, excitation, status);
        apply(type, applied);
        EXPECT_NEAR(readOne(task, status), applied, 1e-5 * rangeHigh);
        // Has to end the test on an error, because the next line reaches through getRange() for
        // the range that a working read has set.
        ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
        EXPECT_EQ(lab().multimeter.getRange()->code, code);
        EXPECT_DOUBLE_EQ(task.get(kRangeHigh, u"dmm", status), rangeHigh);
        // The limit is coerced to the end of the range: a maximum of 0.5 V reads back as 1.
        EXPECT_DOUBLE_EQ(task.get(kMaximum, u"dmm", status), rangeHigh);
        EXPECT_EQ(task.get(kCoupling, u"dmm", status),
                  type == acVoltage || type == acCurrent ? tCoupling::ac : tCoupling::dc);
        // Compares two truth values, so it checks both directions: no scaling coefficients for
        // resistance, and some for the other types.
        EXPECT_EQ(task.getAttribute(kScalingCoefficients, u"dmm", status) == nullptr, type == resistance);
    }
}

TEST_F(Multimeter, GivesOhmsForEveryKindOfResistance) {
    // apply() sets a resistor only for plain resistance, so that type is passed for all three,
    // while the task measures with each type in turn.
    for (const tUsageTypeAI type : {resistance, resistance10301, resistance10302}) {
        measure(task, type, 0, 1e3, 1e-3, status);
        apply(resistance, 680);
        EXPECT_NEAR(readOne(task, status), 680, 0.01) << i32(type);
        EXPECT_EQ(status.getCode(), 0) << toUtf8(describe(status));
    }
}

// Without it, the highest ranges would read up to ten times too low.
TEST_F(Multimeter, GivesNoOhmsWithoutItsInputResistance) {
    // Zero, a negative value and NaN are each tried, since a test against zero alone would let the
    // other two through.
    for (const float ohms : {0.0f, -1e7f, NAN}) {
        storePair(u"dmm", nInstrumentItem::kInputResistance, ohms, ohms); // both have one address
        // A new task in each round, made after the pair is stored, so that nothing an earlier task
        // took over can hide the stored value.
        tMeasurementTask fresh;
        add(fresh, u"dmm", status);
        measure(fresh, resistance, 0, 1e6, 5e-6, status);
        apply(resistance, 9e5);
        EXPECT_EQ(CODE_OF(readOne(fresh, own)), -50150) << ohms;
        // The same task then measures volts. This shows that the bad constant stops only the
        // function that needs it, and that the refusal leaves the task usable.
        measure(fresh, voltage, -10, 10, 0, status);
        apply(voltage, 3.3);
        EXPECT_NEAR(readOne(fresh, status), 3.3, 1e-4);
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Multimeter, RefusesWhatNoRangeDoesAndThenRuns) {
    // clang-format off
    const struct {
        // Each row breaks one rule and names the attribute that must be blamed. Limits of 70 V
        // both ways are blamed on the minimum, and equal limits have a code of their own.
        // Resistance is refused without excitation as well as with 2 mA.
        tUsageTypeAI type;
        double low, high, excitation;
        i32 code;
        u32 attribute;
    } cases[]{
        {voltage,               -70, 70,  0,    -200077, kMinimum},
        {voltage,               1,   1,   0,    -200082, kMinimum},
        {voltage,               -1,  1,   1e-4, -200077, kExcitationValue},
        {acVoltage,             -1,  1,   0,    -200077, kMinimum},
        {acVoltage,             0,   1,   1e-3, -200077, kExcitationValue},
        {current,               0,   3,   0,    -200077, kMaximum},
        {resistance,            0,   100, 2e-3, -200077, kExcitationValue},
        {resistance,            0,   100, 0,    -200077, kExcitationValue},
        {resistance10301,       -1,  1,   0,    -200077, kExcitationValue}};
    // clang-format on
    apply(voltage, 3.3);
    // Setting the bad values must succeed, as it reports into status, which has to be 0 at the
    // end. Only verify() refuses them, into a status that is new for each row. The good
    // measurement after it proves that the same task recovers.
    for (const auto& [type, low, high, excitation, code, attribute] : cases) {
        tStatus2 refused;
        measure(task, type, low, high, excitation, status);
        task.verify(refused);
        EXPECT_EQ(refused.getCode(), code) << toUtf8(describe(refused));
        EXPECT_EQ(getNamedAttribute(refused), attribute) << toUtf8(describe(refused));
        measure(task, voltage, -10, 10, 0, status);
        EXPECT_NEAR(readOne(task, status), 3.3, 1e-4);
    }
    EXPECT_EQ(status.getCode(), 0);

    measure(task, current, 0, 3, 0, status);
    task.verify(status);
    EXPECT_NE(toUtf8(describe(status)).find("-2"), std::string::npos) << "the limits are reported in amperes";
}

TEST_F(Multimeter, ChecksRangeEndsAndCouplingOfTheUser) {
    // 200 is beyond the largest range, and the message has to offer the range ends that exist,
    // largest first.
    task.set(kRangeHigh, u"dmm", 200.0, status);
    tStatus2 refused;
    task.verify(refused);
    EXPECT_EQ(getNamedAttribute(refused), 6165u);
    EXPECT_NE(toUtf8(describe(refused)).find("60, 10, 1, 0.1"), std::string::npos) << toUtf8(describe(refused));

    // A range end between two ranges takes the next larger one: 20 leads to the 60 V range, whose
    // code is 0xA020.
    task.set(kRangeHigh, u"dmm", 20.0, status);
    task.commit(status);
    EXPECT_EQ(lab().multimeter.getRange()->code, 0xA020u);
    task.set(kCoupling, u"dmm", tCoupling::ac, status);
    task.verify(status);
    EXPECT_EQ(status.getCode(), -200077);
    EXPECT_EQ(getNamedAttribute(status), 100u);
}

TEST_F(Multimeter, ShowsItsErrorsSaturatesAndSeesOpenLeads) {
    // The simulated gain error is 1.01 and the offset counts as a share of the 10 V range: 5 *
    // 1.01 + 0.002 * 10 = 5.07.
    lab().multimeter.errors.common = {1.01, 0.002};
    apply(voltage, 5.0);
    EXPECT_NEAR(readOne(task, status), 5.07, 1e-4);
    // Past the end of the range the reading stops at 10 V, and no error is reported.
    apply(voltage, 15.0);
    EXPECT_NEAR(readOne(task, status), 10.0, 1e-4);

    measure(task, resistance, 0, 1e8, 5e-7, status);
    apply(resistance, INFINITY);
    EXPECT_EQ(readOne(task, status), INFINITY);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Multimeter, OpenLeadsReadTheEndOfTheRangeAndDrivenOnesTheirVolts) {
    measure(task, resistance, 0, 1e4, 1e-4, status);
    const double open = readOne(task, status);
    // 1e9 ohms at 1e-4 A would need 100 kV, so this reading stops at the same end as the one with
    // open leads.
    lab().multimeter.resistor = 1e9;
    EXPECT_GT(open, 1e4);
    EXPECT_EQ(open, readOne(task, status));
    // With the resistor gone, the driven volts count: 0.5 V / 1e-4 A = 5000 ohms.
    lab().multimeter.resistor.reset();
    board->getAnalog().drive(kDMMTerminal, nSimulation::constant(0.5));
    EXPECT_NEAR(readOne(task, status), 5000, 5);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Multimeter, DCFunctionsMeasureTheMean) {
    // The phase of 0.2 periods moves the start away from the mean. A single sample at time 0 would
    // give 0.5 + 0.4 * sin(0.4 pi), about 0.88, so only an average over time can come to 0.5.
    const auto signal = [](double time) { return 0.5 + 0.4 * std::sin(2 * std::numbers::pi * (50 * time + 0.2)); };
    board->getAnalog().drive(kDMMTerminal, signal);
    lab().multimeter.current = signal;
    for (const tUsageTypeAI type : {voltage, current}) {
        measure(task, type, -1, 1, 0, status);
        EXPECT_NEAR(readOne(task, status), 0.5, 1e-4);
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Multimeter, HasOneChannelAndOneUser) {
    tStatus2 second;
    task.addChannel(u"Dev1/dmm", u"again", second);
    EXPECT_EQ(second.getCode(), -200072);
    EXPECT_EQ(listTextItems(second).substr(0, 22), "0=dmm 31=again 108=dmm");

    // Cleared so that only the requests of start and stop are counted. None of them may go to the
    // EEPROM.
    board->log.clear();
    task.start(status);
    task.stop(status);
    EXPECT_EQ(getRequests(tReceiver::instrument), (std::vector<u32>{1, 1, 1, 1}));
    EXPECT_TRUE(getRequests(tReceiver::eeprom).empty());

    tMeasurementTask other;
    add(other, u"dmm", status);
    // The first task is stopped but still committed, and so keeps the instrument. Only its
    // uncommit() lets the other task have it.
    EXPECT_EQ(CODE_OF(other.commit(own)), -50006);
    task.uncommit(status);
    other.commit(status);
    EXPECT_EQ(status.getCode(), 0);

    const auto expert = createInstanceOf<iDeviceExpert>("nZVQLX100::tHarloDMMDeviceExpert", status);
    expert->initialize(task, {computer.configuration, board->getGUID()}, status);
    EXPECT_EQ(CODE_OF(expert->compile(own)), -50004);
}

TEST_F(Multimeter, ScalesBetweenCodesAndItsRange) {
    using nZVMEL200::iChannelExpertScaler, nZVMEL200::tScaling;
    // The scaler is fetched once and used again after the limits have changed, so it has to follow
    // the settings of the task.
    auto* const scaler = castTo<iChannelExpertScaler>(task.getChannelExpert(u"dmm", status));
    const auto fromCodes = [&](double code, u32 coerces, tStatus2& own) {
        return scaler->scale(code, 0, tScaling::fromFirstParentToHere, coerces, nullptr, own);
    };
    // 2^23 is the code at the end of the range, here 10 V. Twice that code is either coerced to
    // the end or refused, depending on the flag.
    EXPECT_EQ(fromCodes(0x1p23, 0, status), 10.0);
    EXPECT_EQ(fromCodes(0x1p24, 1, status), 10.0);
    EXPECT_EQ(CODE_OF(fromCodes(0x1p24, 0, own)), -200077);
    task.set(kMinimum, u"dmm", -1.0, status);
    task.set(kMaximum, u"dmm", 1.0, status);
    // With limits of -1 and 1, half of the range is half of 2^23, so -0.5 gives -2^22. The -5.0
    // below is first coerced to -1.
    EXPECT_EQ(scaler->scale(-0.5, 0, tScaling::fromHereToFirstParent, 0, nullptr, status), -0x1p22);
    EXPECT_EQ(scaler->scale(-5.0, 0, tScaling::fromHereToFirstParent, 1, nullptr, status), -0x1p23);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Multimeter, HasIdentityCoefficientsWithoutHardware) {
    board = &computer.plug({.productID = 0x73A6, .withoutHardware = true});
    tDriverBroker::startDevice(proxyOf(*board), status);
    tMeasurementTask madeUp, supply;
    add(madeUp, u"dmm", status);
    EXPECT_EQ(readOne(madeUp, status), 0.0);
    // Offset 0 and gain 1, which hand codes through unchanged.
    EXPECT_EQ(madeUp.get(kScalingCoefficients, u"dmm", status), (tNumbers{0.0, 1.0}));
    addSupply(supply, u"vpsNeg", status);
    supply.write(std::array{-3.0}, 0, status);
    EXPECT_EQ(supply.get(kOutputCoefficients, u"vpsNeg", status), (tNumbers{0.0, 1.0}));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Multimeter, SurvivesEachFailure) {
    apply(resistance, 4700);
    double ohms = 0.0;
    // Builds and drops its own task, so that each round starts from nothing. The steps go on with
    // outcome even after one has failed, as uncommit() has to run in that case too.
    const auto flow = [&](tStatus2& outcome) {
        tMeasurementTask own;
        own.addChannel(u"Dev1/dmm", u"dmm", outcome);
        measure(own, resistance, 0, 1e4, 1e-4, outcome);
        ohms = readOne(own, outcome);
        own.uncommit(outcome);
    };
    sweepRequests(28, flow);
    sweepAllocations(flow, [&](bool hasSucceeded) {
        // The value counts only if the round succeeded, but nothing may stay held on the board in
        // either case.
        if (hasSucceeded) { EXPECT_NEAR(ohms, 4700, 0.1); }
        EXPECT_EQ(board->getHeldCount(), 0u);
        board->log.clear();
    });
}

using CurrentInputs = LabFixture;

TEST_F(CurrentInputs, TakeLimitsAndGiveReadingsInAmperes) {
    plug(0x7281);
    // The input sees the voltage across the shunt: 0.012 A through 50 ohms is 0.6 V.
    board->getAnalog().drive(0, nSimulation::constant(0.012 * 50));
    tMeasurementTask task;
    add(task, u"ai0", status);
    EXPECT_NEAR(readOne(task, status), 0.012, 1e-5);

    task.set(kMinimum, u"ai0", 0.0, status);
    // 0.015 A picks the 0.02 A range, whose reading is held to a tolerance ten times tighter than
    // the one before.
    task.set(kMaximum, u"ai0", 0.015, status);
    EXPECT_NEAR(readOne(task, status), 0.012, 1e-6);
    EXPECT_DOUBLE_EQ(task.get(kMaximum, u"ai0", status), 0.02);
    // The voltage stays at 0.6 V, so a shunt of 60 ohms turns the same input into 0.01 A.
    task.set(kCurrentShuntResistance, u"ai0", 60.0, status);
    EXPECT_NEAR(readOne(task, status), 0.01, 1e-6);
    EXPECT_EQ(status.getCode(), 0);

    task.set(kMaximum, u"ai0", 1.0, status);
    EXPECT_EQ(CODE_OF(task.verify(own)), -200077);
}

}
