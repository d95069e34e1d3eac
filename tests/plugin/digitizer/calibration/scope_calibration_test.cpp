// The calibrations of the lab board's scope, as tasks and the EEPROM show them afterwards.

#include "framework/calibration/procedure_values.h"
#include "framework/runtime/usb4471_driver_client.h"
#include "framework/status/describe.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

namespace {

using ScopeCalibration = CalibratedScope;
using nSimulation::tRequest;

// The tests give a simulated board chosen errors, run calibration steps on it and judge the
// outcome by later measurements, by single EEPROM entries or by the whole byte image. A session
// runs from openSession through its adjustments to closeExternalSession, where kCommit or kCancel
// decides whether its results are stored. apply drives the inputs and returns the voltage, so it
// can stand as the stated value of the same adjustment. Errors gather in the shared status until
// takeCode reads and clears it; CODE_OF uses a status of its own for a failure that is expected.
constexpr std::size_t kFactoryPasswordAddress = 50, kSelfCalChecksumAddress = 141;
// Tests damage the image at these addresses, so they have to follow its layout. Damage in the
// first table is reported as -200437, in the second as -200549.
constexpr std::size_t kExtCalTableAddress = 175, kSelfCalTableAddress = 447;

TEST_F(ScopeCalibration, ASelfCalibrationNullsTheOffsetOfEveryRange) {
    setErrors({0.05, -0.08});
    // The 0.8 V read as 0.8 - 0.08 = 0.72 V, which proves that the error is there before the
    // calibration has to remove it.
    EXPECT_NEAR(measure(1, 0.8), 0.72, 0.003);
    tMeasurementTask running;
    add(running, u"scopeCh0", status);
    running.start(status);
    // Emptied after the task has started, so that the counts below hold the requests of the
    // calibration and not those of the task.
    board->log.clear();
    createManager().selfCalibrate(status);
    // The calibration takes the scope from the running task, which falls back to verified, and it
    // must not keep anything on the board held afterwards.
    EXPECT_EQ(running.getState(), tTaskState::verified);
    EXPECT_EQ(board->getHeldCount(), 0u);

    // Three iterations for each of four ranges and two bandwidths, each with one run for both channels.
    const auto count = [&](u32 request) {
        return std::ranges::count(board->log.getRequests(), tRequest{tRequest::tReceiver::digitizer, request});
    };
    EXPECT_EQ(count(nZVHSDR4QLR100::nDigitizerRequest::kInitiate), 24);
    // One commit for each of the 24 runs, and two more that have no run of their own.
    EXPECT_EQ(count(nZVHSDR4QLR100::nDigitizerRequest::kCommit), 24 + 2);
    // A third of the range is off centre, so a wrong scale would show as well as a wrong offset.
    // In the range of 10 V the reading has to be 3.333 V within 0.039 V.
    for (const double range : kRanges)
        for (const u32 channel : {0, 1})
            EXPECT_NEAR(measure(channel, range / 3, range, 0, channel), range / 3, range / 256) << range;
    EXPECT_EQ(getStored("EEPROMMapRevision;"), 2);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, ASessionMakesEveryRangeRight) {
    setErrors({0.05, -0.03}, 1.03);
    errors().offsetDacSlope = 1.04;
    // The first index is the channel, the second tells whether the range is above 4 V. The codes
    // include both ends of the scale, 0 and 1023, which a search that stops one step early would
    // miss.
    errors().rightTrimCodes = {{{0x2D5, 0}, {1023, 300}}};
    createManager();
    openSession();
    manager->selfCalibrateInSession(token, status);
    adjustAllRanges();
    for (const double range : {2.0, 10.0}) manager->calAdjustCompensationAttenuator(token, kBoth, range, status);
    // The second self-calibration follows the adjustments, so the offsets that are committed were
    // found with the new constants and not with those that the session began with.
    manager->selfCalibrateInSession(token, status);
    manager->closeExternalSession(kCommit, token, status);
    ASSERT_EQ(takeCode(), 0);

    for (const double range : kRanges)
        for (const u32 channel : {0, 1}) {
            const double shift = range < 0.5 ? 0.05 : range < 5 ? 0.5 : 5.0; // 1550 codes of the offset DAC
            // With a range of 2 V and a centre of 0.5 V the input is 0.5 + 0.8 = 1.3 V. The
            // tolerance is two of 256 steps across the actual range, which is 1.1 times the
            // nominal one: 2 * 2.2 / 256 = 0.017 V.
            for (const double centre : {0.0, shift, -shift})
                EXPECT_NEAR(measure(channel, centre + 0.4 * range, range, centre, centre == 0), centre + 0.4 * range,
                            2 * 1.1 * range / 256)
                    << range << " around " << centre;
            // One trimmed range on each side of 4 V has to serve the others on that side, which is
            // why the session trims just 2 V and 10 V.
            EXPECT_EQ(programmedTrimCode, errors().rightTrimCodes[channel][range > 4]);
        }
    // The code 0x2D5 is 725 = 21 + 32 * 22: TrimCap1 keeps the lower five bits, TrimCap2 the upper
    // five.
    EXPECT_EQ(getStored("TrimCap1;Channel=0;Range=2.000000e+000;"), 21);
    EXPECT_EQ(getStored("TrimCap2;Channel=0;Range=2.000000e+000;"), 22);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, TheCapacitorsAreTrimmedWhateverCodesAreStored) {
    createManager();
    openSession();
    for (const u32 code : {21u, 15u}) { // the second one is the attributes' default
        // Both capacitors get the same value: 21 + 32 * 21 = 693 first, then 15 + 32 * 15 = 495.
        // The second search has to replace the 21 that the first one found; if a result equal to
        // the default were taken for no change, 21 would be stored at the end.
        errors().rightTrimCodes[0][0] = code + 32 * code;
        manager->calAdjustCompensationAttenuator(token, u"0", 2.0, status);
    }
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_EQ(takeCode(), 0);
    for (const char* const entry : {"TrimCap1;", "TrimCap2;"})
        EXPECT_EQ(getStored(std::string(entry) + "Channel=0;Range=2.000000e+000;"), 15) << entry;
}

TEST_F(ScopeCalibration, APairComesFromOneSessionAndHasToBeComplete) {
    const auto before = bytes();
    createManager();
    openSession();
    // This session gives the low voltages and is cancelled; the ones below give the high voltages.
    // If a low voltage outlived its session, it would complete a pair and the commit below would
    // wrongly succeed.
    manager->calAdjustRange(token, u"0", 10.0, apply(-4.5), status);
    manager->calAdjustOffsetRange(token, u"0", 2.0, apply(-0.45), status);
    manager->closeExternalSession(kCancel, token, status);
    for (const bool isOffset : {false, true}) {
        openSession();
        if (isOffset)
            manager->calAdjustOffsetRange(token, u"SCOPECH1", 2.0, apply(0.45), status);
        else
            manager->calAdjustRange(token, u"1", 10.0, apply(4.5), status);
        // A single voltage is no error yet, since the other may still follow. It is the commit
        // that finds the pair incomplete.
        EXPECT_EQ(takeCode(), 0);
        manager->closeExternalSession(kCommit, token, status);
        // The description has to be read before takeCode, which clears the status. The channel is
        // given as "1" or "SCOPECH1", but the message uses its proper name.
        EXPECT_EQ(toUtf8(describe(status)), "The adjustment of the " +
                                                std::string(isOffset ? "offsets in the range of 2" : "range of 10") +
                                                " V lacks a voltage: channel \"scopeCh1\" (code -200443).");
        EXPECT_EQ(takeCode(), -200443);
        EXPECT_EQ(bytes(), before);
    }
}

TEST_F(ScopeCalibration, AVoltageThatIsStatedAgainReplacesTheWrongOne) {
    struct tPoint {
        double applied, stated; // V
    };
    constexpr tPoint low{-0.45, -0.45}, high{0.45, 0.45}, wrongLow{-0.45, -0.4}, wrongHigh{0.45, 0.4},
        withoutSign{-0.45, 0.45}, dead{0, 0.45};
    // Each case lists the points in the order they are given, then the code of the commit for the
    // range and for the offsets. A voltage close to an earlier one replaces it instead of forming
    // a pair with it: 0.45 V and 0.458 V alone leave the low voltage lacking, hence -200443. Leads
    // that come off after a good pair spoil the range, whereas the good pair of offsets stands.
    const std::tuple<const char*, std::vector<tPoint>, std::array<i32, 2>> cases[]{
        {"the first", {wrongLow, high, low}, {0, 0}},
        {"the second", {low, wrongHigh, high}, {0, 0}},
        {"at once", {wrongLow, low, high}, {0, -200443}}, // a refused pair of offsets has to be repeated as a whole
        {"without its sign", {low, withoutSign, high}, {0, 0}},
        {"the leads were off", {low, dead, high}, {0, 0}},
        {"the leads were off at first", {{0, -0.45}, high, low}, {0, 0}},
        {"the source drifts", {low, high, {0.4501, 0.4501}, {0.4502, 0.4502}}, {0, 0}},
        {"the source drifts, and the other voltage is forgotten", {high, {0.458, 0.458}}, {-200443, -200443}},
        {"the leads come off after a good pair", {low, high, dead}, {-234127, 0}},
    };
    setErrors({0.0, 0.0}, 1.05);
    errors().offsetDacSlope = 0.96;
    const auto factoryImage = bytes();
    for (const bool isOffset : {false, true})
        for (const auto& [name, points, codes] : cases) {
            SCOPED_TRACE(std::string(isOffset ? "offset: " : "range: ") + name);
            // A case that commits changes the image, so the next one needs the factory image
            // again, and a new manager that holds no points of the last case.
            bytes() = factoryImage;
            createManager();
            openSession();
            for (const auto& [applied, stated] : points) {
                apply(applied);
                const auto adjust =
                    isOffset ? &tCalibrationManager::calAdjustOffsetRange : &tCalibrationManager::calAdjustRange;
                (*manager.*adjust)(token, kBoth, 1.0, stated, status);
                takeCode(); // the other point may still be a wrong one
            }
            // The codes of the single steps were dropped above, so this one tells whether the
            // points that finally count make a valid pair.
            manager->closeExternalSession(kCommit, token, status);
            const i32 code = takeCode();
            // The flag serves as the index: false is 0, the range, and true is 1, the offsets.
            EXPECT_EQ(code, codes[isOffset]);
            // A refused commit must not write anything. A good one has to show the simulated error
            // in the constant: 3412 / 0.96 = 3554 for the offset DAC, or 1.1 / 1.05 = 1.048 V for
            // the range.
            if (code != 0)
                EXPECT_EQ(bytes(), factoryImage);
            else if (isOffset)
                EXPECT_NEAR(getStored(entryOf("OffsetDacRange;", 1, 1.0)), 3412 / 0.96, 10);
            else
                EXPECT_NEAR(getStored(entryOf("ActualRange;", 1, 1.0)), 1.1 / 1.05, 0.002);
        }
}

TEST_F(ScopeCalibration, ARefusedPairOfTheSmallestRangeHasToBeRepeatedAsAWhole) {
    setErrors({0.0, 0.0}, 1.1);
    createManager();
    openSession();
    apply(0); // the leads are off
    manager->calAdjustRange(token, kBoth, 0.04, -0.015, status);
    // With 0 V at the input both stated voltages give the same reading, so the pair is refused and
    // neither half is kept. The good 0.015 V that follows is accepted, but at the commit the low
    // voltage is lacking.
    EXPECT_EQ(CODE_OF(manager->calAdjustRange(token, kBoth, 0.04, 0.015, own)), -224126);
    manager->calAdjustRange(token, kBoth, 0.04, apply(0.015), status);
    EXPECT_EQ(takeCode(), 0);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_EQ(takeCode(), -200443);
}

TEST_F(ScopeCalibration, OnlyTheChannelThatFailedHasToBeRepeated) {
    setErrors({0.0, 0.0}, 1.05);
    createManager();
    openSession();
    manager->calAdjustRange(token, kBoth, 2.0, apply(-0.9), status);
    apply(0.9);
    // This has to come after apply, which drives both channels. Channel 0 now reads 0 V where 0.9
    // V are stated, while channel 1 completes its pair.
    board->getAnalog().drive(nSimulation::kFirstScopeTerminal, nSimulation::constant(0)); // the lead is off
    EXPECT_EQ(CODE_OF(manager->calAdjustRange(token, kBoth, 2.0, 0.9, own)), -234127);
    // Channel 0 still has its good low voltage, so one step makes its pair whole. Channel 1 is
    // left out and must keep its result: both end at 2.2 / 1.05 = 2.095 V.
    manager->calAdjustRange(token, u"0", 2.0, apply(0.9), status);
    manager->closeExternalSession(kCommit, token, status);
    for (const u32 channel : {0, 1}) EXPECT_NEAR(getStored(entryOf("ActualRange;", channel, 2.0)), 2.2 / 1.05, 0.005);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, TheAdjustmentsMayComeInAnyOrder) {
    setErrors({0.05, -0.03}, 1.05);
    createManager();
    openSession();
    // The factor falsifies the stated voltage but not the applied one: with 0.8, the applied 4.5 V
    // are stated as 3.6 V.
    const auto adjustOffsets = [&](double range, double stated) {
        for (const double volts : {-4.5, 4.5})
            apply(volts), manager->calAdjustOffsetRange(token, kBoth, range, stated * volts, status);
    };
    adjustOffsets(20.0, 0.8); // both wrong, but another range with the same constant follows
    adjustOffsets(40.0, 1.0);
    for (const double range : {10.0, 20.0})
        for (const double part : {-0.4, 0.4}) manager->calAdjustRange(token, kBoth, range, apply(part * range), status);
    manager->selfCalibrateInSession(token, status);
    manager->closeExternalSession(kCommit, token, status);
    // The input lies 2 V above a centre of 10 V, so the reading depends on the offset DAC's
    // constant. It comes out right if the later pair has replaced the wrong one.
    for (const u32 channel : {0, 1}) EXPECT_NEAR(measure(channel, 12.0, 10.0, 10.0), 12.0, 0.1);

    openSession();
    manager->calAdjustRange(token, kBoth, 2.0, apply(-0.9), status);
    // The two voltages of the range are now read with different offsets and cannot be combined.
    // The low one is dropped, so the high one is accepted but the commit reports an incomplete
    // pair.
    manager->selfCalibrateInSession(token, status); // shifts the readings
    manager->calAdjustRange(token, kBoth, 2.0, apply(0.9), status);
    EXPECT_EQ(takeCode(), 0);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_EQ(takeCode(), -200443);
}

// The last step of the first session leaves the task with the very settings that the second one begins with.
TEST_F(ScopeCalibration, BothPointsOfARangeUseTheConstantsOfTheirSession) {
    setErrors({0.05, 0.05});
    createManager();
    openSession();
    manager->selfCalibrateInSession(token, status);
    manager->calAdjustCompensationAttenuator(token, kBoth, 10.0, status);
    manager->closeExternalSession(kCommit, token, status);
    openSession();
    // If the first point were measured without loading the settings again because they look
    // unchanged, the two points would be read with different constants and their span would miss
    // 11.06 V.
    for (const double volts : {-4.0, 4.0}) manager->calAdjustRange(token, kBoth, 10.0, apply(volts), status);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_NEAR(getStored(entryOf("ActualRange;", 0, 10.0)), 11.06, 0.01);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, AStepThatFailsLeavesNothingBehindAndTheSessionGoesOn) {
    // Builds a step that states the negative voltage first and then the positive one, whatever is
    // really applied. The step runs long after this call has returned, so it copies the arguments.
    const auto twice = [&](auto adjust, double range, std::array<double, 2> applied, double stated) {
        return [=, this] {
            for (const u32 i : {0, 1})
                apply(applied[i]), (*manager.*adjust)(token, kBoth, range, i ? stated : -stated, status);
        };
    };
    const auto range = &tCalibrationManager::calAdjustRange, offset = &tCalibrationManager::calAdjustOffsetRange;
    // Each case has a step, its code and a text expected in the log. The actual range is about 11
    // V times the stated span over the applied one. For 10 V, ±4 V stated as ±3 V give 11 * 6 / 8
    // = 8.25 V, below nominal; ±2 V stated as ±3 V give 16.5 V, above the limit of 15 V. The range
    // of 0.04 V may be up to twice as large, but 0.0425 * 2 = 0.085 V exceeds even that.
    const std::tuple<std::function<void()>, i32, const char*> cases[]{
        {twice(range, 5.0, {-1, 1}, 1), -200153, "** Err: Vertical range invalid!"},
        {twice(range, 10.0, {-6, 5}, 5), -200153, "** Err: Ch0: Stimulus saturates the input!"},
        {twice(range, 10.0, {-5, 6}, 5), -200153, "** Err: Ch0: Stimulus saturates the input!"},
        {twice(range, 10.0, {1, 1}, 1), -224126, "Second measurement Ch0: avgBin = 23.000"},
        {twice(range, 10.0, {-4, 4}, 3), -234121, "** Err: Ch0: Actual Range 8.258 is less than nominal range 10.000!"},
        {twice(range, 10.0, {-2, 2}, 3), -234127, "is more than 50 percent larger than nominal range 10.000!"},
        {twice(range, 0.04, {-0.005, 0.005}, 0.01), -234127, "is more than 100 percent larger"},
        {twice(offset, 100.0, {-1, 1}, 1), -200579, "Calibrate OffsetDAC Gain Ch1 -> range 100.000"},
        {twice(offset, 2.0, {-0.9, 0.9}, 0.9), -234101, "** Err: Offset DAC range outside limits."},
        {twice(offset, 2.0, {-5, 5}, 5), -234115, "** Err: Cannot adjust offset DAC to zero point."},
        {[&] {
             // The input is driven once and then stated as two different voltages, so the readings
             // are alike and give no slope.
             apply(0.1);
             for (const double stated : {0.1, 0.2}) manager->calAdjustOffsetRange(token, kBoth, 2.0, stated, status);
         },
         -224126, "** Ch1 status: Error code -224126"},
        {twice(offset, 2.0, {0.1, -0.1}, 0.1), -224126, "DAC Range -> -34"}, // the leads are swapped
        {twice(offset, 2.0, {-0.02, 0.02}, 0.1), -224126, "DAC Range -> 5"}, // or hardly carry the stimulus
        {[&] { manager->calAdjustRange(token, u"0,TRIG", 10.0, 1.0, status); }, -200444, ""},
        {[&] { manager->calAdjustCompensationAttenuator(token, u"2", 2.0, status); }, -200444, ""},
        {[&] { manager->calAdjustRange(token + 1, kBoth, 10.0, 1.0, status); }, -200112, ""},
        {[&] {
             // The largest code is 31 + 32 * 31 = 1023, so the search cannot reach 1030.
             errors().rightTrimCodes[0][0] = 1030;
             manager->calAdjustCompensationAttenuator(token, kBoth, 2.0, status);
         },
         -234104, "** Err: Attenuator capacitance calibration did not converge."},
        {[&] { // the low level of the square wave is clipped
             // The factor of 0.2 narrows the range to a fifth, so that the stimulus no longer
             // fits.
             errors().ofRange = [](u32, u32, u32) { return tOfRange{0.2, 0}; };
             errors().rightTrimCodes[0][0] = 600;
             manager->calAdjustCompensationAttenuator(token, kBoth, 2.0, status);
             // Has to be undone within the step, because the good adjustments that follow in the
             // same session use the same simulated errors.
             errors().ofRange = {};
         },
         -234104, "** Err: The record of the best trial saturates the ADC."},
    };
    const auto factoryImage = bytes();
    for (const auto& [step, code, line] : cases) {
        SCOPED_TRACE(line);
        bytes() = factoryImage;
        createManager();
        openSession();
        step();
        EXPECT_EQ(takeCode(), code);
        EXPECT_TRUE(isLogged(line)) << manager->getLogText();
        // The session stays open after the failure, and good points now have to lead to a commit.
        // The two voltages of a range are not given in succession, so each range must keep its own
        // pair. A refused step in an invalid range must not leave half a pair either, or the
        // commit would report it as incomplete.
        for (const double part : {-0.45, 0.45}) {
            for (const double volts : {0.04, 10.0}) {
                manager->calAdjustRange(token, kBoth, volts, apply(part * volts), status);
                takeCode(); // the other point may still be a wrong one
            }
            manager->calAdjustOffsetRange(token, kBoth, 2.0, apply(part), status);
        }
        manager->closeExternalSession(kCommit, token, status);
        EXPECT_EQ(takeCode(), 0);
        EXPECT_NEAR(getStored(entryOf("ActualRange;", 0, 0.04)), 0.0425, 0.0002);
        EXPECT_NEAR(getStored(entryOf("ActualRange;", 0, 10.0)), 11.06, 0.05);
        EXPECT_NEAR(getStored(entryOf("OffsetDacRange;", 0, 2.0)), 3412, 50);
    }
}

TEST_F(ScopeCalibration, ASearchThatNeverConvergesTakesItsBestIteration) {
    // Whatever the DAC does, the first channel reads -0.1 V and 0.1 V in turn, and once 0.05 V.
    u32 run = 0;
    // With a slope of 0 the DAC has no effect, so the search cannot converge and has to fall back
    // on the best reading it saw.
    errors().offsetDacSlope = 0;
    errors().ofRange = [&](u32 channel, u32, u32) {
        if (channel != 0) return tOfRange();
        // Counts the runs of channel 0 modulo 32, so that one run in a search of up to 32
        // iterations is better than the rest.
        const u32 iteration = run++ % 32;
        return tOfRange{1, iteration == 7 ? -0.05 : iteration % 2 ? -0.1 : 0.1};
    };
    createManager();
    openSession();
    manager->calAdjustOffsetRange(token, u"0", 2.0, apply(0.0), status);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_TRUE(isLogged("Never found good value for ch0, using: DACValue = "));
    // One step is 2.2 / 256 = 0.0086 V, so 0.05 V are 5.8 steps, rounded to 6. The other
    // iterations are about 12 steps off.
    EXPECT_TRUE(isLogged("leftover = 6.000000  from iteration 7\n"));

    // Now each reading lies far outside the range of 2 V. The best iteration is no use either, so
    // the search has to fail instead of storing it.
    errors().ofRange = [&](u32 channel, u32, u32) { return tOfRange{1, channel == 0 && run++ % 2 ? -5.0 : 5.0}; };
    manager->calAdjustOffsetRange(token, u"0", 2.0, apply(0.1), status);
    EXPECT_EQ(takeCode(), -234115);
    EXPECT_TRUE(isLogged("** Err: Large residual. Cannot adjust offset DAC to zero point."));
}

TEST_F(ScopeCalibration, ADeadInputIsNotNulledByItsNoise) {
    setErrors({0.05, 0.05});
    createManager().selfCalibrate(status);
    const auto before = bytes();
    // A range that is 1e9 times as wide makes the signal vanish, and just the noise is left. Its
    // readings lie around zero and could pass for a nulled offset.
    errors().ofRange = [](u32, u32, u32) { return tOfRange{1e9, 0}; };
    errors().noise = 2;
    // Eight different noise sequences, since a single one might be refused by chance.
    for (errors().seed = 1; errors().seed <= 8; ++errors().seed) {
        manager->selfCalibrate(status);
        EXPECT_EQ(takeCode(), -234115);
        EXPECT_EQ(bytes(), before);
    }
}

TEST_F(ScopeCalibration, WhatIsNotCommittedLeavesTheEepromAsItWas) {
    setErrors({0.05, 0.05});
    createManager().selfCalibrate(status);
    const auto before = bytes();
    // The 0.5 V of channel 1 are too much to null, while channel 0 is fine. The log must blame
    // channel 1 alone, and the good result of channel 0 must not be stored without the other.
    setErrors({-0.05, 0.5});
    manager->setTextLogEnabled(true, status);
    manager->selfCalibrate(status);
    EXPECT_EQ(takeCode(), -234115);
    EXPECT_TRUE(isLogged("** Ch1 status: Error code -234115 from line "));
    EXPECT_FALSE(isLogged("** Ch0 status"));

    // A value other than 0 shows that the refused call resets the token. The password is refused
    // because its case differs.
    token = 7;
    manager->openExternalSession(u"si", token, status);
    EXPECT_EQ(takeCode(), -200110);
    EXPECT_EQ(token, 0u);

    setErrors({-0.05, 0.02});
    openSession();
    manager->selfCalibrateInSession(token, status);
    manager->closeExternalSession(kCancel, token, status);
    // Storing a text writes the map, so results of the cancelled session that were still in it
    // would reach the EEPROM here and change the image.
    manager->setInformationText(u"", status); // a commit of what the map holds now
    EXPECT_EQ(bytes(), before);
    EXPECT_EQ(board->getHeldCount(), 0u);

    manager->selfCalibrate(status);
    EXPECT_NEAR(measure(1, 0.8), 0.8, 0.003);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, ASelfCalibrationRepairsItsChecksum) {
    createManager().selfCalibrate(status);
    // The comma expression ends in 0 because both calls serve their effects and withMap is given a
    // value to return.
    withMap([&](iEepromMap& map) { return map.resetAreaToDefaults("kSelfCal;", status), map.commit(status), 0; });
    bytes()[kSelfCalChecksumAddress] ^= 1;
    measure(0, 0.8);
    EXPECT_EQ(takeCode(), -200549);
    createManager().selfCalibrate(status);
    EXPECT_NEAR(measure(0, 0.8), 0.8, 0.01);

    bytes()[kSelfCalChecksumAddress] ^= 1;
    withMap([&](iEepromMap& map) { return map.resetAreaToDefaults("kSelfCal;", status), map.commit(status), 0; });
    bytes()[kSelfCalChecksumAddress] ^= 1;
    createManager();
    // No step runs between opening and commit, yet the checksum has to be right afterwards, or the
    // measurement would fail with -200549 as above. A commit that is skipped when no entry differs
    // would leave it damaged.
    openSession(); // which changes no entry
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_NEAR(measure(0, 0.8), 0.8, 0.01);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, ASessionRepairsDamagedConstants) {
    setErrors({0.05, -0.03}, 1.05);
    const auto intact = bytes();
    for (const u8 damage : {0x00, 0xFF}) {
        bytes() = intact;
        std::ranges::fill(std::span(bytes()).subspan(kExtCalTableAddress, 100), damage);
        measure(0, 0.8);
        EXPECT_EQ(takeCode(), -200437);
        // A self-calibration does not replace these constants, so it is refused like the
        // measurement. The session below adjusts all ranges and can therefore write a complete new
        // set.
        createManager().selfCalibrate(status);
        EXPECT_EQ(takeCode(), -200437);
        openSession();
        manager->selfCalibrateInSession(token, status);
        adjustAllRanges();
        manager->closeExternalSession(kCommit, token, status);
        EXPECT_EQ(takeCode(), 0);
        // With the error of 1.05 still in place, 0.8 V would read about 0.84 V, so default
        // constants with a valid checksum would not pass.
        for (const u32 channel : {0, 1}) EXPECT_NEAR(measure(channel, 0.8), 0.8, 0.01);
        EXPECT_EQ(takeCode(), 0);
    }
}

TEST_F(ScopeCalibration, StoringATextDoesNotMakeDamagedConstantsValid) {
    const auto intact = bytes();
    for (const auto& [address, code] : {std::pair{kExtCalTableAddress, -200437}, {kSelfCalTableAddress, -200549}}) {
        bytes() = intact;
        bytes()[address] ^= 1;
        const auto damaged = bytes();
        // Writing the text with a new checksum would make the damaged constants look valid. The
        // change is therefore refused with the code of the damaged area, and the image stays as it
        // is, even while a session is open.
        EXPECT_EQ(CODE_OF(createManager().setInformationText(u"mine", own)), code);
        openSession();
        EXPECT_EQ(CODE_OF(manager->changePassword(u"SI", u"NEW", own)), code);
        EXPECT_EQ(bytes(), damaged);
        manager->closeExternalSession(kCommit, token, status);
        // The same change goes through now, because the commit has repaired the area.
        manager->changePassword(u"SI", u"NEW", status);
        EXPECT_EQ(takeCode(), 0);
    }
}

TEST_F(ScopeCalibration, WhatAnotherManagerHasStoredStays) {
    setErrors({0.05, 0.05});
    createManager();
    const std::string trimCap = "TrimCap1;Channel=0;Range=2.000000e+000;";
    // Written behind the manager's back, after it was created. A manager that wrote back an older
    // copy of the map would undo the 7.
    store(trimCap, 7);
    manager->selfCalibrate(status);
    EXPECT_EQ(getStored(trimCap), 7);

    // A second manager on the same board. The two write in turn, so each has to take in what the
    // other has stored before it checks a password or writes.
    tLanvexCalibrationManager other;
    other.setDriver(proxyOf(*board), status);
    other.changePassword(u"SI", u"ONE", status);
    manager->setInformationText(u"mine", status);
    other.changePassword(u"ONE", u"TWO", status);
    EXPECT_EQ(CODE_OF(manager->changePassword(u"ONE", u"X", own)), -200110);
    other.changePassword(u"TWO", u"LAST", status);
    EXPECT_EQ(CODE_OF(manager->openExternalSession(u"TWO", token, own)), -200110);
    EXPECT_EQ(other.getInformationText(status), u"mine");
    // The offsets of the self-calibration have survived the writes of both managers.
    EXPECT_NEAR(measure(0, 0.8), 0.8, 0.003);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, ASessionKeepsTheFactoryDataUnlessTheyAreDamaged) {
    store("ProductSerialNumber;", 4711);
    setErrors({0.05, 0.05});
    createManager().setInformationText(u"mine", status);
    openSession();
    manager->selfCalibrateInSession(token, status);
    manager->changePassword(u"SI", u"NEW", status); // at once, and without the session's work
    // The password is stored at once, but the offset found in the open session is not: the entry
    // still has its default of 2048 until the commit.
    EXPECT_EQ(getStored(entryOf("OffsetDac;", 0, 2.0)), 2048);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_NE(getStored(entryOf("OffsetDac;", 0, 2.0)), 2048);
    EXPECT_EQ(getStored("ProductSerialNumber;"), 4711);
    EXPECT_EQ(createManager().getInformationText(status), u"mine");
    EXPECT_EQ(CODE_OF(manager->changePassword(u"SI", u"X", own)), -200110);
    // Five characters are one too many; passwords of four are accepted elsewhere in these tests.
    EXPECT_EQ(CODE_OF(manager->changePassword(u"NEW", u"FIVE5", own)), -200109);
    manager->openExternalSession(u"NEW", token, status);
    manager->setInformationText(u"kept", status);
    // The text was stored at once like the password, so cancelling the session does not take it
    // back.
    manager->closeExternalSession(kCancel, token, status);
    EXPECT_EQ(manager->getInformationText(status), u"kept");

    // After this damage the changed password no longer opens a session, but the default does. The
    // commit then repairs the area with defaults, which costs the serial number: it reads 0
    // instead of 4711.
    bytes()[kFactoryPasswordAddress] ^= 1;
    EXPECT_EQ(CODE_OF(createManager().openExternalSession(u"NEW", token, own)), -200110);
    manager->openExternalSession(u"QZ", token, status); // the default of this machine
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_EQ(getStored("ProductSerialNumber;"), 0);
    measure(0, 0.0);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScopeCalibration, TheStoredItemsAreGivenInTheFrameworksUnits) {
    // A month is a twelfth of 365 days, 2,628,000 s, and fractions are dropped: 63,072,000 s are
    // 24 months, but one second less than a year is 11. The largest 32-bit value gives 1634.
    for (const auto& [seconds, months] : {std::pair{63'072'000u, 24u}, {31'535'999, 11}, {4'294'967'295, 1634}}) {
        store("RecommendedCalInterval;", seconds);
        EXPECT_EQ(createManager().getCalibrationRecordValue(status), months);
    }
    store("DateTime;CalType=Ext;", 86'401);
    store("DateTime;CalType=Self;", ~u64{0});
    // The framework counts from 1904, the EEPROM from 1970, and 2,082,844,800 s lie between them.
    // One day and one second after the start of 1970 is 2 January, 00:00:01.
    EXPECT_EQ(createManager().getLastCalibrationDate(1, status), tFixedTime{2'082'844'800 + 86'401});
    EXPECT_EQ(manager->getCalibrationDateFields(1, status), (nZVHSDR4QLR100::tCalendarTime{1970, 1, 2, 0, 0, 1}));
    EXPECT_EQ(manager->getLastCalibrationTemperature(0, status), 25.0);
    EXPECT_TRUE(manager->isSelfCalibrationSupported(status));
    EXPECT_EQ(manager->getInformationTextMaximumLength(status), 4u);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_EQ(CODE_OF(manager->getLastCalibrationDate(0, own)), -234113);
    EXPECT_EQ(CODE_OF(manager->getLastCalibrationTemperature(2, own)), -200438);
    EXPECT_EQ(CODE_OF(manager->setInformationText(u"fives", own)), 200013);
    EXPECT_EQ(CODE_OF(manager->restoreCalibration(own)), -200445);
}

TEST_F(CalibratedLab, ASessionOfTheWholeBoardRepairsTheScopesDamagedConstants) {
    plugLab(kLabWithDigitizer);
    // Creates a new task each time, so that the second start reads the repaired constants instead
    // of reusing what the first task loaded.
    const auto startScope = [&] {
        tMeasurementTask task;
        task.addChannel(nameOf("scopeCh0"), u"input", status);
        task.start(status);
        return takeCode();
    };
    std::ranges::fill(std::span(board->digitizerEEPROM->bytes).subspan(kExtCalTableAddress, 100), u8{0xFF});
    EXPECT_EQ(startScope(), -200437);
    replaceManager();
    EXPECT_EQ(codeOf([&](tStatus2& own) { manager->selfCalibrate(own); }), -200437);
    u32 token = open(status);
    // The step is chosen by attributes here, not by a method of its own, and acquire then runs it.
    // Numbers are passed as double, hence the casts.
    setUp({{kPhysicalChannel, u"scopeCh0"},
           {kCalibrationItem, double{kSelfCalibrationSetUp}},
           {kScopeStep, static_cast<double>(tScopeStep::selfCalibration)}},
          status);
    acquire({{kCalibrationReference, 0}}, status);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_EQ(startScope(), 0);
}

// Runs a calibration once without faults to learn its requests, then repeats it with one of them
// failing. Each time the error has to be reported unless it may be dropped, nothing may stay held,
// and the EEPROM must have either its old image or a usable new one.
class ScopeCalibrationSweep : public CalibratedScope {
  protected:
    // These report no error, and neither does the reset at the end.
    static constexpr tRequest kStop{tRequest::tReceiver::digitizer, nZVHSDR4QLR100::nDigitizerRequest::kStop},
        kDetach{tRequest::tReceiver::digitizerPhase, nZVMRL100::tPhase::kDetach};

    // The first two requests of each kind fail, and then every 97th, and all from the commit of the map on.
    template <class Flow> void sweep(Flow flow) {
        setErrors({0.05, -0.02});
        const auto before = bytes();
        createManager();
        board->log.clear();
        flow(status);
        ASSERT_EQ(takeCode(), 0);
        const auto after = bytes();
        const auto requests = board->log.getRequests();
        const auto commit =
            std::ranges::find(requests, tRequest{tRequest::tReceiver::driver, nDriverRequest::kWriteDigitizerEEPROM});
        // Stops at the first failed expectation, since the remaining requests would mostly repeat
        // it.
        for (auto request = requests.begin(); request != requests.end() && !HasFailure(); ++request) {
            const auto index = request - requests.begin();
            if (std::count(requests.begin(), request, *request) > 1 && index % 97 != 0 && request < commit) continue;
            SCOPED_TRACE(std::to_string(index) + ' ' + request->toString());
            // The same image and a new manager make the flow issue the same requests again, so the
            // index meets the request it was taken from.
            bytes() = before;
            createManager();
            board->log.failRequest(index, kInjected);
            flow(status);
            // Once the map is written the result stands, so errors of the clean-up are dropped,
            // except that of the very last request, which is reported although the new image is in
            // place.
            const bool mayBeDropped =
                (request > commit && request + 1 != requests.end()) || *request == kStop || *request == kDetach;
            EXPECT_EQ(takeCode(), mayBeDropped ? 0 : kInjected);
            EXPECT_EQ(board->getHeldCount(), 0u);
            EXPECT_EQ(bytes() != before, mayBeDropped || request > commit);
            if (bytes() != before) { EXPECT_NEAR(measure(1, 0.8), 0.8, 0.005); }
            // The same manager has to recover without being created again.
            flow(status);
            EXPECT_EQ(takeCode(), 0);
            EXPECT_NEAR(measure(0, 0.8), 0.8, 0.005);
        }
        // Guards the sweep itself: a flow that left the EEPROM unchanged could not show whether a
        // fault kept it from being written.
        EXPECT_NE(after, before);
    }
};

TEST_F(ScopeCalibrationSweep, OfASelfCalibration) {
    sweep([&](tStatus2& outcome) { manager->selfCalibrate(outcome); });
}

TEST_F(ScopeCalibrationSweep, OfASession) {
    sweep([&](tStatus2& outcome) {
        manager->openExternalSession(u"SI", token, outcome);
        for (const double volts : {-0.5, 0.5}) {
            manager->calAdjustRange(token, kBoth, 2.0, apply(volts), outcome);
            // States the voltage that the call above has applied to both channels, so one stimulus
            // serves both adjustments.
            manager->calAdjustOffsetRange(token, u"1", 2.0, volts, outcome);
        }
        manager->calAdjustCompensationAttenuator(token, u"0", 2.0, outcome);
        manager->selfCalibrateInSession(token, outcome);
        manager->closeExternalSession(kCommit, token, outcome);
    });
}

}
