// The steps of the first digitizer family find the hidden constants of a simulated digitizer.

#include "tests/allocations.h"
#include "tests/plugin/digitizer/calibration/recording_logger.h"
#include "tests/plugin/digitizer/calibration/steps/family_client.h"

namespace {

// Joins the client, which runs the steps, with comparisons of the entries against
// digitizer.hidden. The tests change the model or the hidden constants before begin when the
// session has to see them from its start.
struct FamilySteps : testing::Test, tFamilyClient {
    // A failed ASSERT leaves only this helper, and the calling test goes on.
    void begin() {
        connect();
        open();
        ASSERT_EQ(takeCode(), 0);
    }
    // The delay of an immediate trigger differs for the jClk step, so that an entry written by the
    // wrong step shows up as 11 in place of 7 or the reverse.
    i32 runOne(tStep step) {
        digitizer.hidden.immediateSamples = step == tStep::jClk ? 11 : 7;
        return runAndReport(step);
    }
    // Stops at the first step that fails and adds the log to the message.
    void runAll() {
        for (const tStep step : listSteps())
            ASSERT_EQ(runOne(step), 0) << "step " << static_cast<int>(step) << manager->getLogText();
    }

    void expectVerticalConstants(const tEntries& stored) {
        const tHiddenConstants& hidden = digitizer.hidden;
        EXPECT_NEAR(stored.at("CalSourceCorrection;"), hidden.sourceScale, 0.002);
        EXPECT_NEAR(stored.at("ExtMeasuredRefVoltage;"), 7.5 / hidden.sourceScale, 0.015);
        for (const tInputPath& path : listFamilyPaths()) {
            SCOPED_TRACE(ofPath("", path));
            const auto& channel = hidden.channels[path.channel];
            const double range = hidden.getActualRange(path), code = stored.at(ofPath("OffsetDac;", path));
            // The DAC takes whole codes, so a part of the offset remains and has to be stored as
            // volts. With a code 0.4 above the true zero, a DAC range of 790 and a range of 1.08
            // V, 0.4 / 790 * 1.08 = 0.00055 V are left.
            const double remaining = channel.dacPolarity * (code - hidden.getZeroCode(path)) / channel.dacRange * range;
            EXPECT_NEAR(code, hidden.getZeroCode(path), 1);
            EXPECT_NEAR(stored.at(ofPath("ActualRange;", path)), range, 0.002 * range);
            // The tolerance is a twentieth of one code: 1.08 V at 8 bits gives 1.08 / 256 * 0.05 =
            // 0.0002 V.
            EXPECT_NEAR(stored.at(ofPath("ActualOffset;", path)), remaining,
                        0.05 * std::ldexp(range, -static_cast<int>(digitizer.model.resolution)));
            EXPECT_NEAR(stored.at("OffsetDacRange;" + ofSource(path.channel)), channel.dacRange, 1.5);
            EXPECT_EQ(stored.at(std::string(kVaricapEntries[path.channel])), channel.varicapCode);
            EXPECT_NEAR(stored.at(std::string(kMatchingEntries[path.channel])), channel.matchingCode, 1);
        }
    }
    void expectTriggerConstants(const tEntries& stored) {
        const tHiddenConstants& hidden = digitizer.hidden;
        // The longer interval is one sample at the model's maximum rate of 1e8; the tolerances
        // below are given in these intervals.
        constexpr double kInterleavedInterval = 0.5e-9, kInterval = 1e-8;
        for (const tSlope slope : kSlopes) {
            for (u32 source = 0; source <= kTrigSource; ++source)
                for (const auto threshold : kThresholds) {
                    SCOPED_TRACE(getTriggerEntry(source, "", slope, threshold));
                    const auto [mid, range, delay] = hidden.getSource(source, slope, threshold);
                    EXPECT_NEAR(stored.at(getTriggerEntry(source, "Mid", slope, threshold)), mid, 1);
                    EXPECT_NEAR(stored.at(getTriggerEntry(source, "Range", slope, threshold)), range, 0.02 * range);
                    // The name of this entry has no threshold, so one stored time has to fit the
                    // delays of both thresholds.
                    EXPECT_NEAR(stored.at("AnalogTrigTime;" + ofSource(source) + ofEdge(slope)), delay,
                                kInterleavedInterval);
                }
            // For a falling edge ofEdge turns 3 ns into -2.25 ns, and the 48 ns below into -36 ns.
            // A step that measured one slope for both would fail.
            EXPECT_NEAR(stored.at("AnalogTrigTimeHystCorrection;" + ofEdge(slope)),
                        hidden.ofEdge(hidden.hysteresisDelay, slope), kInterleavedInterval);
            EXPECT_NEAR(stored.at("AnalogTrigTimeNoTDCCorrection;" + ofEdge(slope)),
                        hidden.ofEdge(hidden.noTdcDelay, slope), kInterval / 5);
        }
        // Expects 130 ns + 5 ns = 135 ns, within 2 ns.
        EXPECT_NEAR(stored.at("OspAnalogTrigTime;"), hidden.processingDelay + kInterval / 2, kInterval / 5);
        EXPECT_EQ(stored.at("TDCMin;"), hidden.lowestTdc);
        EXPECT_EQ(stored.at("TDCMax;"), hidden.highestTdc);
        EXPECT_EQ(stored.at("ImmediateTrigTimeInSamples;"), 7);
        EXPECT_EQ(stored.at("ImmediateJClkTrigTimeInSamples;"), 11);
    }
    // Checks the trigger constants twice, in the map of the open session and after the commit in
    // the stored bytes. In between three steps run again while their constants are in place, so a
    // step that added its result to the earlier one would be noticed.
    void expectWholeCalibration() {
        begin();
        runAll();
        expectTriggerConstants(listEntries(*inside().eepromMap));
        for (const tStep again : {tStep::triggerTimes, tStep::immediate, tStep::processing}) runOne(again);
        commit();
        ASSERT_EQ(takeCode(), 0);
        const tEntries stored = readStored();
        // The whole code nearest to the hidden 156.3.
        EXPECT_EQ(stored.at("10MhzVCXODac;"), 156);
        expectVerticalConstants(stored);
        expectTriggerConstants(stored);
    }

    // What follows this text in the log, each time.
    std::string listLogged(std::string_view text, std::size_t length) const {
        const std::string& log = manager->getLogText();
        std::string found;
        // The search goes on one character behind the start of the last match, and the cut text
        // has a fixed length. It may thus reach into what follows a short number.
        for (auto at = log.find(text); at != log.npos; at = log.find(text, at + 1))
            found += log.substr(at + text.size(), length);
        return found;
    }
};

TEST_F(FamilySteps, CalibrateAnEightBitDevice) {
    expectWholeCalibration();
    EXPECT_NEAR(searchTime, 4 * 2.0, 0.1); // only the four paths of high impedance settle
    // These lines pin down the format as well as the numbers. In the trigger line the middle code
    // 129 lies halfway between 216 and 42.
    for (const char* line :
         {"OffsetDacRange ch0 vertical range 10.000 -> DAC of 1741 reads 98; DAC of 2355 reads -100; ",
          "Range & Offset--> Impedance:       50 Bandwidth :50000000 Range:  1.000\n",
          "TrigLevel Source 2 Slope - Thresh lo-> Mid=  129   -4.0V:  216 4.0V:   42 Range=  217\n",
          "TDC range-> min= 37 max= 1012 \n", "Falling-edge no-TDC correction using source 0-> (lev=2.44V)-3."})
        EXPECT_TRUE(isLogged(line)) << line;
}

TEST_F(FamilySteps, CalibrateATwelveBitDeviceWithLeftJustifiedSamples) {
    // Justification keeps its default, left, so the lowest 4 of the 16 bits carry no part of the
    // 12-bit code.
    digitizer.model = {.resolution = 12, .sampleBits = 16};
    expectWholeCalibration();
}

TEST_F(FamilySteps, CalibrateRightJustifiedSamplesAndAnInvertedOffsetDac) {
    digitizer.model = {.resolution = 14, .sampleBits = 32, .isLeftJustified = false};
    // With -1 the reading rises with the code, and makeChannel shifts the offset code the other
    // way. The settings of the client below have to change together with it.
    for (auto& channel : digitizer.hidden.channels) channel.dacPolarity = -1;
    isInverted = true;
    dacSteps = {-1.0, -1.0};
    expectWholeCalibration();
}

// No step depends on the attributes that another one has left.
TEST_F(FamilySteps, EachStepFindsItsConstantsAgainAfterEveryOtherOne) {
    digitizer.model = {.resolution = 12, .sampleBits = 16, .longestRecord = 10'000};
    begin();
    runAll();
    // The pairs include a step with itself. Three steps A, B and C would run as AA, AB, AC, BB,
    // BC, CC. All constants are compared after each single run, so a step that spoils the entry of
    // another one is caught at once.
    for (const tStep first : listSteps())
        for (const tStep second : listSteps()) {
            if (second < first) continue; // `second` is followed by the next `first`, so both orders occur
            for (const tStep step : {first, second}) {
                SCOPED_TRACE(testing::Message() << static_cast<int>(first) << " and " << static_cast<int>(second));
                ASSERT_EQ(runOne(step), 0) << "step " << static_cast<int>(step);
                const tEntries entries = listEntries(*inside().eepromMap);
                expectVerticalConstants(entries);
                expectTriggerConstants(entries);
            }
        }
}

TEST_F(FamilySteps, AStepWhoseLimitsWereRefusedCanBeRepeated) {
    begin();
    tdcRange = 100;
    EXPECT_EQ(runAndReport(tStep::tdc), kValueNotAllowed);
    // Takes the error out of the status, so that the second run is judged by its own result.
    takeCode();
    tdcRange = 4;
    EXPECT_EQ(runAndReport(tStep::tdc), 0);
}

TEST_F(FamilySteps, TheSearchesReuseTheirSampleBuffers) {
    begin();
    for (int run = 0; run < 2; ++run) {
        // The mark is cleared before each run, so the limit below applies to the second run alone.
        // The first one may allocate the buffers.
        largestAllocation = 0;
        for (const tStep step : {tStep::vcxo, tStep::matching}) EXPECT_EQ(runAndReport(step), 0);
    }
    EXPECT_LT(largestAllocation, 100'000u);
}

TEST_F(FamilySteps, TheVcxoSearchTakesTheBestTrialAndKeepsTheStoredSourceSection) {
    begin();
    runAndReport(tStep::source);
    commit();
    const tEntries before = readStored();
    // Only the source step has run, so the VCXO entry still has its declared default, while the
    // correction has left its default of 1.
    EXPECT_EQ(before.at("10MhzVCXODac;"), 128);
    EXPECT_NE(before.at("CalSourceCorrection;"), 1);

    open();
    digitizer.model.longestRecord = 1'000'000;
    runAndReport(tStep::vcxo);
    commit();
    EXPECT_EQ(takeCode(), 0);
    // The search halves its step from 64 to 1: 128, 192, 160, 144, 152, 156, 158, 157. The last
    // trial is not the best one: 156 is 0.3 from the hidden code and 157 is 0.7 away, so the
    // result has to be the sixth trial.
    EXPECT_EQ(listLogged("VCXO--> Try DAC: 0x", 3), "80 c0 a0 90 98 9c 9e 9d ");
    const tEntries after = readStored();
    EXPECT_EQ(after.at("10MhzVCXODac;"), 156);
    // A commit after the VCXO step alone must not touch the entries of the source step, although
    // they lie in the same area.
    for (const char* name : {"CalSourceCorrection;", "ExtMeasuredRefVoltage;"})
        EXPECT_EQ(after.at(name), before.at(name));
}

TEST_F(FamilySteps, TheSearchesOfCapacitanceApplyNoCodeBelowTheLowestOne) {
    digitizer.hidden.channels[0].matchingCode = 400;
    digitizer.hidden.channels[0].varicapCode = 6;
    digitizer.hidden.channels[1].zeroCode = 2048; // or the low level would be clipped in this range
    digitizer.hidden.squareHeight = 2.5;
    begin();
    // Raises the lowest allowed code to 6, which is also the hidden optimum of channel 0.
    inside().calConstants->varicapReserved = 6;
    varicapRange = 1.0;
    runAndReport(tStep::varicap);
    EXPECT_EQ(digitizer.setup.channels[0].path.impedance, 50); // while channel 1 is measured
    // Two characters are cut per trial, so the codes 10, 8 and 6 in hexadecimal appear as "10", "8
    // " and "6 ". Halving would go from 8 to 4, but the trial is held at 6.
    EXPECT_EQ(listLogged("Varicap 1.0V ch0-> Try DAC: x", 2).substr(0, 6), "108 6 ");
    EXPECT_EQ(runAndReport(tStep::matching), 0);
    const tEntries entries = listEntries(*inside().eepromMap);
    EXPECT_EQ(entries.at("Varicap;Channel=0;"), 6);
    // The hidden optimum of 400 lies below the lowest code of this search, so the result stays at
    // 0x200, or 512.
    EXPECT_EQ(entries.at("Matching;Channel=0;"), 0x200);
}

TEST_F(FamilySteps, ATriggerSearchEndsBelowTheFirstCodeThatTriggers) {
    // Puts the limit between two codes: 130 is the first that triggers, and the search has to
    // return 129.
    digitizer.hidden.sources[0].midCode = 129.5;
    begin();
    EXPECT_EQ(manager->_searchTriggerLevelDac({u"scopeCh0", tSlope::rising, tEdgeTriggerCondition::highThreshold,
                                               tHsdCalSignalWaveform::ground, 0.0, 8, 10.0, 0.0},
                                              status),
              129u);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(FamilySteps, TheOffsetSearchNullsALevelOfTheSource) {
    begin();
    // Starts from values that no good search leaves behind, to show which channels were written.
    std::array<double, 2> residuals{5, 5};
    std::array<u32, 2> codes{};
    const tYurnCalibrationManager::tMeasurement wanted{1000, 10.0, 2e7, 1e6, 1, 1};
    manager->_findOffsetDacMid(wanted, 2.0, 1.0, residuals, codes, sourceStatuses, status);
    const tHiddenConstants& hidden = digitizer.hidden;
    // Moves the expected code by the share of the range that the source level takes up. The factor
    // 825 is the DAC range of channel 1; with an actual range of 11.2 V the shift would be 2.016 /
    // 11.2 * 825 = 148.5 codes.
    const double shift = 2.0 * hidden.sourceScale / hidden.getActualRange(wanted.getPath(1)) * 825;
    EXPECT_NEAR(codes[1], hidden.getZeroCode(wanted.getPath(1)) + shift, 1);
    EXPECT_NEAR(residuals[1], 0, 0.3);
    // The measurement covers channel 1 alone, so the element of channel 0 keeps its start value.
    EXPECT_EQ(residuals[0], 5);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(FamilySteps, ARangeAdjustmentNeedsTwoReferencesThatWereMeasured) {
    begin();
    const auto before = bytes();
    // A single reference gives no distance to compare, so the commit is refused and the EEPROM
    // keeps every byte.
    references = {{3.0, 3.0}};
    runAndReport(tStep::source);
    commit();
    EXPECT_EQ(takeCode(), -200443);
    EXPECT_EQ(bytes(), before);

    open();
    // Commits and fetches share this count: the commit passes and the next request fails.
    digitizer.requestsUntilFailure = 1; // the fetch
    EXPECT_EQ(runAndReport(tStep::source), tFamilyDigitizer::kInjected);
    takeCode();
    references = {{1.0, -2.0}, {-2.0, -2.0}, {2.0, 2.0}}; // the second one replaces the first
    runAndReport(tStep::source);
    commit();
    EXPECT_EQ(takeCode(), 0);
    // The entry holds the distance between the two valid references over the error of the source:
    // 2.0 V and -2.0 V give 4.0 / 1.008 = 3.97 V. The repeat below expects 6.0 / 1.008 = 5.95 V.
    EXPECT_NEAR(readStored().at("ExtMeasuredRefVoltage;"), 4.0 / 1.008, 0.01);

    open();
    references = {{-3.0, -2.9}, {3.0, 3.0}, {-3.0, -3.0}}; // the third one replaces the first
    runAndReport(tStep::source);
    commit();
    EXPECT_EQ(takeCode(), 0);
    EXPECT_NEAR(readStored().at("ExtMeasuredRefVoltage;"), 6.0 / 1.008, 0.01);

    open();
    references = {{3.0, 3.0}, {-3.0, -3.0}, {0.0, -3.0}}; // the leads have come off
    EXPECT_EQ(runAndReport(tStep::source), -200446);
    takeCode();
    // Two good references came before the failed one, and yet the commit is refused with the same
    // code as after a single reference.
    commit();
    EXPECT_EQ(takeCode(), -200443);
}

TEST_F(FamilySteps, ADeviceWithoutOnboardProcessingSkipsThatStep) {
    digitizer.model.hasProcessing = false;
    begin();
    // With a count of 0 the first commit or fetch would fail, so a result of 0 shows that the step
    // made no request at all.
    digitizer.requestsUntilFailure = 0;
    EXPECT_EQ(runAndReport(tStep::processing), 0);
    EXPECT_EQ(manager->getLogText(), "");
}

TEST_F(FamilySteps, TheStoredItemsOfTheBaseWorkOnTheFamilysMap) {
    connect();
    manager->changePassword(u"SI", u"new", status);
    manager->setInformationText(u"lab2", status);
    EXPECT_EQ(manager->getInformationText(status), u"lab2");
    EXPECT_EQ(manager->getCalibrationRecordValue(status), 24u);
    EXPECT_EQ(takeCode(), 0);
    // The client opens with the password from before the change, so this has to fail.
    open();
    EXPECT_EQ(takeCode(), -200110);

    const tCalendarTime date{2021, 3, 14, 15, 9, 26};
    manager->openExternalSession(u"new", token, status);
    inside().eepromMap->setCalibrationDateTime(tCalType::external, date, status);
    commit();
    EXPECT_EQ(readStored().at("Minute;CalType=Ext;"), 9);
    EXPECT_EQ(manager->getCalibrationDateFields(nZVCAL100::kOfExternalCalibration, status), date);
    // The first number is the count of seconds from 1904 to 1970, and the second is the date above
    // in UTC since 1970.
    EXPECT_EQ(manager->getLastCalibrationDate(nZVCAL100::kOfExternalCalibration, status),
              tFixedTime{2082844800 + 1615734566ll});
    EXPECT_EQ(takeCode(), 0);

    // A damaged image of the factory counts as the nominal one afterwards.
    bytes()[8] ^= 1;
    // Creating the task again makes a new map read the damaged bytes; the old one had read them
    // before the change.
    manager->destroyCalibrationTask(status);
    manager->createCalibrationTask(status);
    manager->acquireRuntime(status);
    EXPECT_EQ(takeCode(), -200152);
    // The first password is valid again, because the changed one went with the damaged image.
    manager->openExternalSession(u"SI", token, status);
    manager->resetEepromToNominal(status);
    commit();
    EXPECT_EQ(takeCode(), 0);
    EXPECT_EQ(readStored().at(getRangeScaleEntry(0)), 1);
    EXPECT_EQ(manager->getInformationText(status), u"");
}

TEST_F(FamilySteps, TheLoggerGetsTheRecordsUnderTheNamesOfStepAndSubStep) {
    tRecordingLogger logger;
    digitizer.model.longestRecord = 10'000;
    begin();
    inside().hwsLogger.setSourceText("bench");
    runAll();
    const auto calls = logger.takeCalls();
    // Each text is compared as the start of a call, so one row counts all the calls that share it.
    // The numbers at the end depend on the record length set above.
    const std::pair<const char*, int> kExpected[]{
        {"4|bench|_calAdjustVCXOImplementationBad|Freq 10000000.000000, Range 1.000000, Offset 0.100000|10000|", 16},
        {"1|bench|AdjustRangeImplementation|Stimulus Voltage -3500|", 1},
        {"1|bench|AdjustRangeImplementation|Stimulus Voltage 3750|", 1},
        {"4||calibrateVaricapBad|Channel 1, Bitnum 4|5000|", 1},
        {"4||_matchVaricapBad|Channel 0, Bitnum 11|", 1},
        {"1|bench|OffsetDacRange|Range 1, Channel 0|4000|", 2},
        {"1|bench|ActualRangeandOffset|Iterations 4, Channel 1|", 5},
        {"1|bench|ActualRangeandOffset|Channel 1|", 12},
        {"4|bench|_calibrateTriggerTimeBad|Source 1, Edge 1, Type 0|4000|", 1},
        {"4|bench|_calibrateTriggerTimeBad|Source 0, Edge 0, Type 2|200|", 20},
        {"4|bench|_calibrateImmediateTriggerTimeBad|Imm 1, Act 11, Theo 0|1000|\nTrigger Type = 10401", 1}};
    // A call with further text behind the prefix still counts, so a shorter prefix raises the
    // expected number.
    for (const auto& [start, count] : kExpected)
        EXPECT_EQ(std::ranges::count_if(calls, [&](const std::string& call) { return call.starts_with(start); }), count)
            << start;
    session.reset(); // it writes its log while the folder is there
}

}
