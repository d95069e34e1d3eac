// What the managers offer to their families and clients, as far as the scope's own calibration does not reach it.

#include "simulation/digitizer/temperature_sensors.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"
#include "tests/plugin/digitizer/calibration/recording_logger.h"
#include "tests/plugin/digitizer/experts/test_devices.h"

namespace {

using ManagerFrame = CalibratedScope;

// Shows what is a family's own.
template <class Base> struct tOpened : Base {
    using Base::auxTask, Base::channelAttrs, Base::eepromMap, Base::hwsLogger, Base::failuresAreErrors;
    using Base::findTriggerCrossing, Base::getMegaPrimitive, Base::restartTask, Base::stopTask, Base::ofChannel;
    using Base::logBanner, Base::logStatus, Base::logText;

    // Answers each selector with the Lanvex constants, so that families built on the bare base get
    // past setDriver too.
    std::optional<tCalConstants> createConstants(u32 selector) const override {
        return getLanvexCalConstants(selector);
    }
};
using tOpenedScope = tOpened<tLanvexCalibrationManager>;

// Notes its hooks, and has the base's forms of them.
struct tNotingManager final : tOpened<tCalibrationManager> {
    // A sum of 0 is left out and any other is cut to a whole number: "single" with 5 becomes
    // "single5 ", "run" becomes "run ".
    void note(const char* hook, double sum = 0) { hooks += hook + (sum == 0 ? " " : std::to_string(int(sum)) + ' '); }

    tFactoryChecksums getFactoryChecksums() const override {
        return {{"ChecksumPrefix1;", "ChecksumCalTable1;"}, "ChecksumCalTable1;"};
    }
    void onExternalSessionOpened(tStatus2&) override { note("opened"); }
    void doCalAdjustSingleValue(double value, tStatus2&) override { note("single", value); }
    void doCalAdjustChannelValue(u32 channel, double value, tStatus2&) override { note("value", channel + value); }
    void doCalAdjustChannelValues(u32 channel, double a, double b, double c, tStatus2&) override {
        // Each argument gets a decimal digit of its own, so that a swapped pair shows: channel 1
        // with 2, 3, 4 gives 1234.
        note("values", channel * 1000 + a * 100 + b * 10 + c);
    }
    void doCalAdjustChannelValuesB(u32 channel, double a, double b, double c, tStatus2&) override {
        note("valuesB", channel * 1000 + a * 100 + b * 10 + c);
    }
    void doCalAdjustWithData(std::span<const double> data, tStatus2&) override { note("data", data.back()); }
    void onEepromReset(tStatus2&) override { note("reset"); }
    void beforeExternalCommit(tStatus2&) override { note("commit"); }
    void prepareSelfCalibration(tStatus2&) override { note("prepare"); }
    void afterRuntimeAcquired(tStatus2&) override { note("acquired"); }
    void runSelfCalibration(tStatus2&) override { note("run"); }
    void onAreaComplete(u32 area, tStatus2&) override { note(area == 0 ? "self" : "external"); }
    void beforeRuntimeReacquired(tStatus2&) override { note("restore"); }

    std::string hooks;
};

// Calls that must fail report into `own`, which keeps their codes out of `status`; that one must
// still hold 0 at the end.
TEST_F(ManagerFrame, OperationsNeedTheirState) {
    for (const char* name : {"nZVHSDC4QLR100::tCalibrationManager", "nZVHSDC4QLR100::tYurnCalibrationManager"}) {
        const auto bare = createInstanceOf<tCalibrationManager>(name, status);
        EXPECT_EQ(CODE_OF(bare->createCalibrationTask(own)), -224108);
        EXPECT_EQ(CODE_OF(bare->setDriver(proxyOf(*board), own)), -224108); // it has no constants
        // The driver counts as set although the first call failed: the second gets the code that
        // also answers the opening of a second session.
        EXPECT_EQ(CODE_OF(bare->setDriver(proxyOf(*board), own)), -224107);
        EXPECT_EQ(CODE_OF(bare->selfCalibrate(own)), -224108);
        EXPECT_EQ(CODE_OF(bare->openExternalSession(u"SI", token, own)), -224108);
        EXPECT_EQ(CODE_OF(bare->getLastCalibrationDate(0, own)), -224108);
        EXPECT_EQ(CODE_OF(bare->getCalibrationRecordValue(own)), -224108);
        EXPECT_EQ(CODE_OF(bare->acquireRuntime(own)), -224103);
    }
    auto& scope = createManager<tOpenedScope>();
    EXPECT_EQ(CODE_OF(scope._measureAverage(10, 0, own)), -224111);
    scope.acquireRuntime(status);
    EXPECT_TRUE(scope.getMegaPrimitive(status));
    // With the runtime acquired the primitive is available, but a changed attribute brings back
    // the code of a measurement made before the acquisition.
    scope.channelAttrs.set(kOfTiming, kSampleClockRate, 1e6, status);
    EXPECT_EQ(CODE_OF(scope.getMegaPrimitive(own)), -224111);
    EXPECT_EQ(CODE_OF(scope.channelAttrs.get({tScope{3}}, kMaximum, own)), -224104);
    EXPECT_EQ(CODE_OF(scope.channelAttrs.get(kOfTiming, tAttributeID<u32>{kSampleClockRate.number}, own)), -89000);
    EXPECT_EQ(
        CODE_OF(scope._configureAcquisition({2, 1, 2, 0, 2e7, 1e6, 1e-5, tCoupling::dc, tTriggerType::immediate}, own)),
        -224100);

    // The manager falls back to the state of one without a driver: the code is that of the bare
    // managers above, until the task is created again.
    scope.destroyCalibrationTask(status);
    EXPECT_EQ(CODE_OF(scope.getInformationText(own)), -224108);
    scope.createCalibrationTask(status);
    scope.openSessionWithoutPassword(token, status);
    // A wrong token is refused without ending the session, as the refusals of a second session and
    // of a self-calibration below show.
    u32 other = token + 1;
    EXPECT_EQ(CODE_OF(scope.closeExternalSession(kCommit, other, own)), -200112);
    EXPECT_EQ(CODE_OF(scope.openExternalSession(u"SI", other, own)), -224107);
    EXPECT_EQ(CODE_OF(scope.selfCalibrate(own)), -224107);
    // 2 is neither kCommit nor kCancel. The refusal leaves the session open, so the next line can
    // close it; after that the same token is refused like a wrong one.
    EXPECT_EQ(CODE_OF(scope.closeExternalSession(2, token, own)), -200440);
    scope.closeExternalSession(kCommit, token, status);
    EXPECT_EQ(CODE_OF(scope.closeExternalSession(kCommit, token, own)), -200112);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ManagerFrame, HooksRunInTheirOrder) {
    store(entryOf("OffsetDac;", 0, 2.0), 7);
    store("ProductSerialNumber;", 4711);
    tNotingManager noting;
    noting.setDriver(proxyOf(*board), status);
    // Outside a session the reset notes no hook, and the EEPROM keeps 4711 until the
    // self-calibration stores the 0.
    noting.resetEepromToNominal(status);
    EXPECT_EQ(getStored("ProductSerialNumber;"), 4711);
    noting.selfCalibrate(status);
    EXPECT_EQ(getStored("ProductSerialNumber;"), 0);
    EXPECT_EQ(std::exchange(noting.hooks, {}), "prepare acquired run self ");

    noting.openExternalSession(u"QZ", token, status);
    noting.calAdjustSingleValue(token, 5, status);
    noting.calAdjustChannelValue(token, 1, 5, status);
    noting.calAdjustChannelValues(token, 1, 2, 3, 4, status);
    noting.calAdjustChannelValuesB(token, 1, 4, 3, 2, status);
    noting.calAdjustWithData(token, std::vector{1.0, 9.0}, status);
    noting.calAdjustRange(token, u"0", 2, 1, status);
    // Within a session just "run" and "self" follow; "prepare" and "acquired" belong to a
    // self-calibration on its own.
    noting.selfCalibrateInSession(token, status);
    noting.resetEepromToNominal(status);
    noting.closeExternalSession(kCommit, token, status);
    noting.openExternalSession(u"QZ", token, status);
    noting.closeExternalSession(kCancel, token, status);
    EXPECT_EQ(noting.hooks,
              "opened single5 value6 values1234 valuesB1432 data9 run self reset commit external opened restore ");
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ManagerFrame, AFamilyWithoutStepsAcceptsEveryAdjustmentAndCalibratesNothing) {
    struct tFamily final : tOpened<tCalibrationManager> {
        tFactoryChecksums getFactoryChecksums() const override { return tNotingManager().getFactoryChecksums(); }
    } family;
    family.setDriver(proxyOf(*board), status);
    const auto before = bytes();
    family.openExternalSession(u"SI", token, status);
    family.calAdjustRange(token, u"0", 2, 1, status);
    family.calAdjustOffsetRange(token, u"0", 2, 1, status);
    family.calAdjustCompensationAttenuator(token, u"0", 2, status);
    family.calAdjustSingleValue(token, 5, status);
    family.calAdjustChannelValue(token, 1, 5, status);
    family.calAdjustChannelValues(token, 1, 2, 3, 4, status);
    family.calAdjustChannelValuesB(token, 1, 4, 3, 2, status);
    family.calAdjustWithData(token, std::vector{1.0, 9.0}, status);
    // The results of this and of the reset must go with the cancelled session, since the bytes are
    // then compared with those from before it.
    family.selfCalibrateInSession(token, status);
    family.resetEepromToNominal(status);
    family.closeExternalSession(kCancel, token, status);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_EQ(bytes(), before);

    family.openExternalSession(u"SI", token, status);
    family.closeExternalSession(kCommit, token, status);
    family.selfCalibrate(status);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_NE(bytes(), before) << "the dates are stored all the same";
}

TEST_F(ManagerFrame, OnlyACompleteSessionReplacesAnotherRevision) {
    // 3 differs from the 0 that a complete session stores, so the sessions below meet another
    // revision than their own.
    store("OldestCompatibleExtCalEEPROMMapRevision;", 3);
    struct tFamily final : tOpened<tYurnCalibrationManager> {
        using tYurnCalibrationManager::rangeAdjustBegun, tYurnCalibrationManager::rangeAdjusted;
        using tYurnCalibrationManager::vcxoAdjusted;
    };
    // The steps add up: 1 sets rangeAdjustBegun, 2 also rangeAdjusted, 3 also vcxoAdjusted. A
    // range adjustment that was begun but not finished has a code of its own. The complete session
    // comes last because it overwrites the 3 that the others depend on.
    for (const auto& [steps, code] : {std::pair{0, -201147}, {1, -200443}, {2, -201147}, {3, 0}}) {
        tFamily family;
        family.setDriver(proxyOf(*board), status);
        family.openSessionWithoutPassword(token, status);
        family.rangeAdjustBegun |= steps >= 1;
        family.rangeAdjusted |= steps >= 2;
        family.vcxoAdjusted |= steps >= 3;
        family.closeExternalSession(kCommit, token, status);
        EXPECT_EQ(takeCode(), code);
        EXPECT_EQ(getStored("OldestCompatibleExtCalEEPROMMapRevision;"), code == 0 ? 0 : 3);
        const auto* const phaseDac = family.channelAttrs.find(kOfTiming, kVcxoPhaseDacCode, status);
        // Both sides are conditions: the code 169 has to be there after a failure and must not be
        // there after the success.
        EXPECT_EQ(phaseDac->getRequestedValue() == 169, code != 0); // restored after a failure
    }
}

TEST_F(ManagerFrame, ThePolicyDecidesWhatBecomesOfAFailedSection) {
    const std::string failed = "TrimCap1;Channel=1;Range=2.000000e+000;",
                      good = "TrimCap1;Channel=0;Range=2.000000e+000;";
    // The EEPROM holds 7 and the manager's map gets 9 below, so the final value tells what was
    // done: 9 is the new value kept, 7 the stored one brought back, and 15 is what clearing
    // leaves.
    store(failed, 7);
    const std::tuple<u32, i32, u32, const char*> cases[]{
        {0, kInjected, 9, "** Ch1: Error code -4711 from line 0 in .\n\n-- Cal Status"},
        {1, kInjected, 9, "-\n** Error code -4711"},
        {2, 234101, 15, "** Failure. Clearing section!"},
        {3, 234101, 7, "** Failure. Skipping section."}};
    for (const auto& [policy, code, entry, line] : cases) {
        // Replaces the manager along with its open session; nothing was committed, so the EEPROM
        // still holds 7.
        auto& scope = createManager<tOpenedScope>();
        scope.setSectionFailurePolicy(tSectionFailurePolicy{policy}, status);
        EXPECT_EQ(CODE_OF(scope.setSectionFailurePolicy(tSectionFailurePolicy{4}, own)), -224116);
        EXPECT_EQ(scope.failuresAreErrors, policy == 0);
        openSession();
        scope.acquireRuntime(status);
        for (const std::string& name : {failed, good}) scope.eepromMap->setUnsignedValue(name, 9, status);
        // The index is the channel, so the error at 1 belongs to the entry in `failed`.
        std::vector<tStatus2> statuses{{}, tStatus2(kInjected), {}};
        // The short span must leave the injected error in place, since the full call below still
        // has to handle it.
        scope._calibrateFrontConnectorGainOffset(10.0, std::span(statuses).first(2), status); // one too few
        EXPECT_EQ(takeCode(), 0);
        board->log.clear();
        scope._calibrateFrontConnectorGainOffset(10.0, statuses, status);
        EXPECT_EQ(takeCode(), code);
        // The minimum is the error itself for policies 0 and 1, so all three statuses carry it,
        // even those passed in without one. For 234101 it is 0, so all three are cleared.
        for (const tStatus2& next : statuses) EXPECT_EQ(next.getCode(), std::min(code, 0));
        EXPECT_EQ(scope.eepromMap->getU32Value(failed, status), entry);
        EXPECT_EQ(scope.eepromMap->getU32Value(good, status), 9u);
        EXPECT_TRUE(isLogged(line)) << scope.getLogText();
        EXPECT_EQ(std::ranges::count(driverRequests(*board), 1u), policy >= 2); // the reset

        apply(1.0); // after a recovery the inputs are grounded
        scope.restartTask(status);
        EXPECT_EQ(scope._measureAverage(100, 0, status), policy >= 2 ? 0 : 23);
        EXPECT_EQ(takeCode(), 0);
    }

    createManager().setTextLogEnabled(true, status);
    // Two calls fail, but the heading "-- Cal Status" may appear just once: find and rfind must
    // meet at the same place.
    for (int step = 0; step < 2; ++step) {
        std::vector<tStatus2> statuses(3);
        EXPECT_EQ(CODE_OF(manager->_calibrateFrontConnectorGainOffset(5.0, statuses, own)), -200153);
    }
    const std::string& log = manager->getLogText();
    EXPECT_TRUE(isLogged("** Err: Vertical range must be 10.000!\n\n-- Cal Status"));
    EXPECT_EQ(log.find("-- Cal Status"), log.rfind("-- Cal Status"));
}

TEST_F(ManagerFrame, ATriggerCrossingLiesOnTheLineThroughTwoSamples) {
    auto& scope = createManager<tOpenedScope>();
    scope.setTextLogEnabled(true, status);
    // Samples start at -10 and lie 2 apart; the level is 1.0 and the hysteresis 0.5, as the log
    // text below repeats. The four results are packed together for one comparison.
    const auto find = [&](std::vector<double> volts, bool isRising) {
        const auto [crossing, nearest, value, armed] =
            scope.findTriggerCrossing(-10, 2, volts, 1.0, 0.5, isRising, 3, status);
        return std::vector{crossing, nearest, value, armed};
    };
    // The step from 0.8 to 1.2 passes the level too, but 0.8 is still within the hysteresis. The
    // search takes the rise from 0.0, whose sample 1.5 has index 4 and so lies at -10 + 4 * 2 =
    // -2.
    EXPECT_EQ(find({1.2, 0.8, 1.2, 0.0, 1.5, 2.5}, true), (std::vector{-3.0, -2.0, 1.5, -2.0}));
    EXPECT_EQ(find({2.0, 0.5, 0.5}, false), (std::vector{-7.0, -6.0, 0.5, -8.0}));
    find({5.0}, true);
    EXPECT_EQ(takeCode(), 0);
    find({1.0, 1.0, 1.0}, true);
    EXPECT_EQ(takeCode(), -234107);
    EXPECT_EQ(scope.getLogText(), "\n** Err: Trigger crossing not found in data (rec=3, lv=1.00V, hy=0.50V, #=3).\n"
                                  "\n** Searching for rising edge; found falling edge.\n");
}

TEST_F(ManagerFrame, TheTemperatureComesFromATaskOfTheFamily) {
    auto& scope = createManager<tOpenedScope>();
    EXPECT_EQ(CODE_OF(scope.getTemperature(own)), -200092);
    nSimulation::tTemperatureSensors sensors(plugTestDevice(computer, {}, status), status);
    sensors.setTemperature(sensors.kQXMCore, 41);
    scope.auxTask = std::make_unique<tMeasurementTask>();
    scope.auxTask->addChannel(u"Dev2/TemperatureSensor", u"t", status);
    EXPECT_EQ(scope.getTemperature(status), 41.0);
    // Reading must release the sensor again, although the manager's task still exists at this
    // point.
    EXPECT_FALSE(sensors.isReserved(sensors.kQXMCore));
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ManagerFrame, TheTextLogTakesLinesOfUpTo2048Characters) {
    auto& scope = createManager<tOpenedScope>();
    // A log that is off, a failed status and an overlong text each return 0.
    EXPECT_EQ(scope.logText(status, "off"), 0u);
    scope.setTextLogEnabled(true, status);
    EXPECT_EQ(scope.logText(tStatus2(kInjected), "after an error"), 0u);
    // 2049 characters are one too many for the text, but the banner's two rules are written all
    // the same, hence `dashes` twice below.
    EXPECT_EQ(scope.logBanner(status, "%2049d", 1), 0u);
    scope.logStatus({});
    scope.logStatus(tStatus2(5));
    const std::string dashes = '\n' + std::string(61, '-') + '\n';
    EXPECT_EQ(scope.getLogText(), dashes + dashes + "\nSuccess!\nWarning code +5 from line 0 in .\n");
    EXPECT_EQ(scope.logText(status, "%2048d", 1), 2048u);
    EXPECT_EQ(scope.getLogText().back(), ' ');
    scope.logEepromMap(status);
    EXPECT_TRUE(isLogged("=\n          EEPROM map after calibration\n="));
    EXPECT_TRUE(isLogged("Id: TrimCap1;Channel=0;"));
}

TEST_F(ManagerFrame, RecordsGoToTheLoggingServiceAndTheTextToAFile) {
    tRecordingLogger logger;
    // A name with a path in it must not lead out of the log folder: the file name expected below
    // has an underscore in place of the backslash.
    tConfiguredDevice renamed = computer.configuration.getDevices().back();
    renamed.name = u"..\\Lab";
    computer.configuration.addDevice(renamed);
    auto& scope = createManager<tOpenedScope>();
    openSession();
    scope.calAdjustCompensationAttenuator(token, u"1", 2.0, status);
    auto calls = logger.takeCalls();
    ASSERT_EQ(calls.size(), 10u);
    EXPECT_EQ(calls[5],
              "4||calibrateVaricapBad|Channel 1, Bitnum 4|5000|\nCoerced Voltage = 0.000000\nVaricap Dac = 16\n"
              "\nTrigger Type = 10099\nPre Trigger Samples = 1\nRef Trigger Delay = 0.000001\n");

    scope._configureAcquisition({1, 0, 2, 0, 2e7, 1e6, 1e-5, tCoupling::ac, tTriggerType::immediate}, status);
    scope.restartTask(status);
    scope.hwsLogger.setStepName("step");
    // The first round has no source text and must leave no record. In the second, the first
    // measurement uses up the sub-step name, so the other goes unrecorded: one record from four
    // measurements.
    for (const bool hasSource : {false, true}) {
        if (hasSource) scope.hwsLogger.setSourceText("source");
        scope.hwsLogger.setSubStepName("sub");
        scope._measureAverage(100, 0, status);
        scope._measureAverage(100, 0, status); // without a sub-step
    }
    calls = logger.takeCalls();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_TRUE(calls[0].starts_with("1|source|step|sub|100|AiMin = -1.000000\nAiMax = 1.000000\nImpedence = "
                                     "1000000.000000\nCoupling = 10045\nBandwidth = 20000000.000000\nSample Rate = 1"));
    EXPECT_TRUE(calls[0].ends_with("|0.008594|0.000000")) << calls[0];

    scope.hwsLogger.setSubStepName("sub");
    scope.hwsLogger.captureSettings(scope.channelAttrs, u"scopeCh0", 0, status);
    // Both calls carry an error and share one sub-step name: a single record results, with the
    // names but no value.
    scope.hwsLogger.logScaledValue(tCalLogger::tKind::oneByte, {}, 1, 0, tStatus2(kInjected));
    scope.hwsLogger.logValue(tCalLogger::tKind::twoBytes, {}, tStatus2(kInjected));
    EXPECT_EQ(logger.takeCalls(), std::vector<std::string>{"2|source|step|sub|0|"});

    // Read before createManager, which destroys the manager that `scope` refers to.
    const auto size = scope.getLogText().size();
    createManager(); // this one logs nothing
    manager.reset();
    const std::vector<std::filesystem::directory_entry> files(std::filesystem::directory_iterator(logger.folder), {});
    ASSERT_EQ(files.size(), 1u);
    EXPECT_TRUE(files[0].path().filename().string().starts_with("zvhsdc_.._Lab_01A20001_19")) << files[0];
    EXPECT_EQ(files[0].file_size(), size);
    EXPECT_EQ(takeCode(), 0);
}

// Its sweeps of allocations are short.
struct tWithOneSearch final : tLanvexCalibrationManager {
    std::optional<tCalConstants> createConstants(u32 selector) const override {
        // One bandwidth, one offset range and 20 samples keep a run small, which counts because
        // the sweep repeats the whole calibration.
        tCalConstants constants = getLanvexCalConstants(selector);
        constants.bandwidths = {2e7};
        constants.offsetRanges = {0.04};
        constants.offsetSampleCount = 20;
        return constants;
    }
};

TEST_F(ManagerFrame, ASelfCalibrationSurvivesEveryFailedAllocation) {
    setErrors({0.05, 0.05});
    errors().noise = 0; // so that every run stores the same
    const auto before = bytes();
    // A first run without failures gives the bytes that a success must reproduce; the exchange
    // then puts the old ones back.
    createManager<tWithOneSearch>().selfCalibrate(status);
    const auto after = std::exchange(bytes(), before);
    sweepAllocations([&](tStatus2& outcome) { manager->selfCalibrate(outcome); },
                     [&](bool hasSucceeded) {
                         // A failed run may have stored everything or nothing, but no mixture of
                         // old and new constants.
                         EXPECT_TRUE(bytes() == after || (!hasSucceeded && bytes() == before));
                         EXPECT_EQ(board->getHeldCount(), 0u);
                         bytes() = before;
                         board->log.clear();
                     });
}

TEST_F(ManagerFrame, ASessionSurvivesEveryFailedAllocation) {
    createManager<tWithOneSearch>();
    sweepAllocations(
        [&](tStatus2& outcome) {
            // No step checks the outcome of the one before, so the close also runs after a failure
            // and must then end the session all the same.
            manager->openExternalSession(u"SI", token, outcome);
            manager->setTextLogEnabled(false, outcome); // it would grow
            for (const double volts : {-0.5, 0.5}) manager->calAdjustRange(token, u"1", 2.0, apply(volts), outcome);
            manager->closeExternalSession(kCommit, token, outcome);
        },
        [&](bool) {
            // Checked whether the run succeeded or not: the token has to be back at 0 in either
            // case.
            EXPECT_EQ(token, 0u);
            EXPECT_EQ(board->getHeldCount(), 0u);
            board->log.clear();
        });
}

}
