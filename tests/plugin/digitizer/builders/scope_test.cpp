// The settings that the builders make for the lab board's scope.

#include "plugin/digitizer/builders/sample_rate.h"
#include "tests/plugin/digitizer/builders/digitizer_fixture.h"

#include "tests/allocations.h"

namespace {

// Adds two views to the fixture: how many builders are due to run, and the trigger settings as one
// list that a case can state in a single line.
class Scope : public tDigitizerFixture<tModel::scope> {
  protected:
    // The builders that the next verification runs.
    std::size_t countDirty(const tDependency& root) {
        // Stored attributes have to be compared first, since a store shows in the dirty flags only
        // after this call.
        attributes.invalidateChangedAttributes(status);
        return std::ranges::count_if(root.getPrerequisites(), &tDependency::isDirty);
    }
    // The order has to match the lists of codes in TriggersOnSampleCodes and is compared as a
    // whole, so a setting that changes by accident fails there too.
    std::vector<u32> getTrigger() const {
        return {k.trigger.triggerTypeCode,   k.trigger.analogTriggerModeCode, k.trigger.triggerSlopeSetting,
                k.trigger.triggerSourceCode, k.trigger.lowThresholdDacCode,   k.trigger.highThresholdDacCode};
    }
};

TEST_F(Scope, RunsOnlyTheBuildersWhoseInputsHaveChanged) {
    configuration.dumpTopology(status);
    // The numbers are lower bounds, so a further builder needs no change here, while one that is
    // no longer a prerequisite of its root fails. Before the first verification all of them must
    // be dirty.
    for (const auto& [root, fewest] :
         {std::pair(&configuration.configurationRoot, 68u), {&configuration.fetchRoot, 16u}}) {
        EXPECT_GE(root->getPrerequisites().size(), fewest) << "a builder is not wired";
        EXPECT_EQ(countDirty(*root), root->getPrerequisites().size());
    }
    ASSERT_TRUE(accepts(limits(-2, 2) + edgeTrigger(-0.5)));
    EXPECT_EQ(countDirty(configuration.configurationRoot) + countDirty(configuration.fetchRoot), 0u);
    {
        // The very first allocation would fail, so this shows that verifying without changes
        // allocates nothing.
        const tFailingAllocation allocation(0);
        EXPECT_EQ(verify().getCode(), 0);
        EXPECT_FALSE(allocation.hasHappened());
    }
    // A new level alone may rerun three builders of the configuration and none of the fetch. A
    // larger count means that a builder depends on more than it uses.
    store({{kReferenceTriggerAnalogLevel, 0.5}});
    EXPECT_EQ(countDirty(configuration.configurationRoot), 3u);
    EXPECT_EQ(countDirty(configuration.fetchRoot), 0u);
}

TEST_F(Scope, StartsFromItsDefaults) {
    ASSERT_TRUE(accepts());
    EXPECT_EQ(k.clocking.clockScheme, tClockingSettings::tClockScheme::onboardClock);
    EXPECT_EQ(k.clocking.boardClockKilohertz, 100000u);
    EXPECT_EQ(k.acquisition.preTriggerSamples, 1u);
    // Together with the one sample before the trigger this gives the record of 1024.
    EXPECT_EQ(k.acquisition.postTriggerSamples, 1023u);
    // Both channels are on by default; with one channel the factor is 1, as
    // RunsAChannelThatOnlyTheTriggerWatches shows.
    EXPECT_EQ(k.acquisition.interleaveFactor, 2u);
    EXPECT_EQ(k.memory.recordLengthScaled, 1024u);
    EXPECT_EQ(k.trigger.triggerTypeCode, 5u);
    for (const u32 channel : {0, 1}) {
        EXPECT_EQ(k.channels[channel].inputRangeCode, 3u);
        EXPECT_EQ(k.channels[channel].offsetDacCode, 2048u);
        EXPECT_EQ(k.channels[channel].bandwidthCode, 6u);
        // This is 11.06 / 256, the measured width of the default range spread over 8-bit samples.
        EXPECT_NEAR(u.channels[channel].scaleGain, 0.0432031266, 1e-10);
    }
    EXPECT_EQ(sourceOf(tRoute::toStartTrigger), "ImmediateStart");
    EXPECT_EQ(sourceOf(tRoute::toReferenceTrigger), "ImmediateReference");
    EXPECT_EQ(sourceOf(tRoute::toSampleClock), "VCXO");
}

TEST_F(Scope, ChoosesTheRangeAroundTheMiddleOfTheLimits) {
    // The first case spans 0.8 around 0.3. The 1 V range fits and gives 0.3 ± 0.5, so -0.2 to 0.8.
    // In the second, the excess of 1e-13 must not push the choice to a wider range. The third
    // wants 0.25 ± 0.2, but code 0 reaches an offset of only 0.066, so the upper end drops from
    // 0.45 to 0.2838. The fourth is the first seen through an attenuation of 10: same codes, ten
    // times the volts.
    const struct {
        double lower, upper, attenuation;
        u32 rangeCode;
        double actualLower, actualUpper;
        // Codes below 2048 shift the window up and codes above it shift it down: 1116 gives about
        // +0.3 and 3592 about -5.
        u32 dacCode;
        double offset;
    } cases[]{
        {-0.1, 0.7, 1, 9, -0.2, 0.8, 1116, 0.3004689},
        {-1, 1 + 1e-13, 1, 8, -1, 1, 2048, 0},
        {0.25, 0.25, 1, 11, 0.05, 0.2838109, 0, 0.0660258}, // the DAC ends before the offset is reached
        {-1, 7, 10, 9, -2, 8, 1116, 3.0046894},
        {-25, 15, 1, 0, -25, 15, 3592, -5.0048772},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.lower);
        ASSERT_TRUE(accepts(limits(c.lower, c.upper, 1) + tStores{{1, kAttenuation, c.attenuation}}));
        EXPECT_EQ(k.channels[1].inputRangeCode, c.rangeCode);
        EXPECT_NEAR(get(1, kMinimum), c.actualLower, 1e-12);
        // Looser than for the minimum, because the third case expects a value rounded to seven
        // digits.
        EXPECT_NEAR(get(1, kMaximum), c.actualUpper, 1e-6);
        EXPECT_EQ(k.channels[1].offsetDacCode, c.dacCode);
        EXPECT_EQ(get(1, kOffsetDacCode), c.dacCode);
        EXPECT_NEAR(u.channels[1].inputOffset, c.offset, 1e-6);
        EXPECT_EQ(u.channels[1].scaleOffset, u.channels[1].inputOffset);
    }
    // Every case set channel 1 only, so channel 0 must still have its default range.
    EXPECT_EQ(k.channels[0].inputRangeCode, 3u);
}

TEST_F(Scope, TakesTheConstantsOfItsChannelBandwidthAndRange) {
    // The key has to match the text that the builders compose, down to the number format and the
    // order of its parts. It names the 1 V range, which the limits below select.
    const std::string key = "Bandwidth=5.000000e+007;Channel=1;Impedance=1.000000e+006;Range=1.000000e+000;";
    eeprom->setFloatValue("ActualRange;" + key, 1.25, status);
    eeprom->setFloatValue("ActualOffset;" + key, 0.0625, status);
    eeprom->setFloatValue("OffsetDacRange;" + key, 2000, status);
    eeprom->setUnsignedValue("OffsetDac;" + key, 2100, status);
    // The trim constant of the 1 V range is looked up under 2 V, hence a range other than in the
    // key above. The entry for 10 V comes into use with the limits of -3 to 3 at the end.
    eeprom->setUnsignedValue("TrimCap1;Channel=1;Range=2.000000e+000;", 7, status);
    eeprom->setUnsignedValue("TrimCap1;Channel=1;Range=1.000000e+001;", 9, status);
    // A cutoff of 3e7 is raised to the next bandwidth, 5e7, which is the one in the key. The
    // second trim code is set directly and is taken as it is.
    ASSERT_TRUE(accepts(limits(-0.1, 0.7, 1) + tStores{{1, kFilterCutoff, 3e7}, {1, kTrimCap2Code, 3}}));
    EXPECT_EQ(get(1, kFilterCutoff), 5e7);
    // The middle of the limits is 0.3. Less the offset of 0.0625 and divided by the range of 1.25
    // this is 0.19, times 2000 is 380 codes, and 2100 - 380 = 1720. No rounding is left, so the
    // input offset comes back as 0.3.
    EXPECT_EQ(k.channels[1].offsetDacCode, 1720u);
    EXPECT_NEAR(u.channels[1].inputOffset, 0.3, 1e-9);
    EXPECT_EQ(u.channels[1].scaleGain, 1.25 / 256);
    EXPECT_EQ(k.channels[1].trimCap1Code, 7u);
    EXPECT_EQ(k.channels[1].trimCap2Code, 3u);

    // The constants above belong to 5e7 only. At 2e7 the code is again 1116, as in the first case
    // of ChoosesTheRangeAroundTheMiddleOfTheLimits.
    ASSERT_TRUE(accepts({{1, kFilterCutoff, 2e7}}));
    EXPECT_EQ(k.channels[1].offsetDacCode, 1116u);
    ASSERT_TRUE(accepts(limits(-3, 3, 1)));
    EXPECT_EQ(k.channels[1].trimCap1Code, 9u);
}

// A code that the user has set wins over the one derived from the limits. The offset then follows
// the code: 2048 - 77 = 1971 steps of about 0.000322 V make 0.6354, not the middle of 0.5.
TEST_F(Scope, TakesAnOffsetCodeThatIsSetBeforeTheFirstVerification) {
    ASSERT_TRUE(accepts(limits(0, 1) + tStores{{0, kOffsetDacCode, 77}}));
    EXPECT_EQ(k.channels[0].offsetDacCode, 77u);
    EXPECT_NEAR(u.channels[0].scaleOffset, 0.6354, 1e-4);
}

// Quotients such as 1e8 / 3 are rounded in a double. A rate that is read back and set again must
// still lead to the same divisor, so the chooser has to tolerate that rounding for each divisor in
// the range.
TEST_F(Scope, KeepsEveryRateThatItHasReported) {
    for (u32 divisor = 1; divisor <= 65536; ++divisor)
        ASSERT_EQ(chooseTimebaseDivisor(1e8 / divisor, 1e8, 65536), divisor);
}

TEST_F(Scope, KnowsItsOnboardClockByTheFullName) {
    // The rate of 1e7 must have no effect, because the source names the board's own clock: the
    // divisor is 1e8 / 1e6 = 100 and not 10.
    ASSERT_TRUE(accepts({{kTimebaseSource, u"/Dev1/OnboardClock"}, {kTimebaseRate, 1e7}, {kSampleClockRate, 1e6}}));
    EXPECT_EQ(sourceOf(tRoute::toSampleClock), "VCXO");
    EXPECT_EQ(u.timing.boardClockFrequency, 1e8);
    EXPECT_EQ(k.acquisition.timebaseDivisor, 100u);
    EXPECT_EQ(u.timing.sampleRate, 1e6);
}

// The divisor is rounded down, so the actual rate is at least the requested one unless the limit
// of 65536 is hit: 1e8 / 3e7 = 3.33 becomes 3, and 1e8 / 7e6 = 14.3 becomes 14. A rate of 1000
// would need 100000 and stops at 65536; so does 1e-300, whose quotient fits no integer.
TEST_F(Scope, DividesItsTimebase) {
    for (const auto& [rate, divisor] :
         {std::pair{3e7, 3u}, {1e8, 1u}, {1e8 / 3, 3u}, {1000.0, 65536u}, {1e-300, 65536u}, {7e6, 14u}}) {
        ASSERT_TRUE(accepts({{kSampleClockRate, rate}}));
        EXPECT_EQ(k.acquisition.timebaseDivisor, divisor);
        EXPECT_EQ(k.clocking.sampleClockTimebaseDivisor, divisor);
        EXPECT_EQ(get(kSampleClockRate), 1e8 / divisor);
        EXPECT_DOUBLE_EQ(u.fetch.samplePeriod, divisor * 1e-8);
    }
    // The loop ended with divisor 14. The ratio of the sample clock to a 10 MHz reference is kept
    // as integers with a common factor of 4: 4 * 1e8 over 4 * 14 * 1e7.
    EXPECT_EQ(get(kSampleToReferenceNumerator), 400000000u);
    EXPECT_EQ(get(kSampleToReferenceDenominator), 560000000u);

    // The divisor takes precedence over the rate of 7e6 that is still stored from the loop, so the
    // sample rate is 1e7 / 4.
    ASSERT_TRUE(accepts(
        {{kTimebaseSource, u"TXF2"}, {kTimebaseRate, 1e7}, {kSampleClockDivisor, 4}, {kReferenceTriggerDelay, 1e-6}}));
    EXPECT_EQ(k.clocking.clockScheme, tClockingSettings::tClockScheme::externalTimebase);
    EXPECT_EQ(k.clocking.externalTimebaseRateMicrohertz, 10000000000000u);
    EXPECT_EQ(u.timing.sampleRate, 2.5e6);
    // The delay counts periods of the timebase, not samples: 1e-6 * 1e7 = 10.
    EXPECT_EQ(k.acquisition.userTriggerDelay.get(), 10);
    EXPECT_EQ(sourceOf(tRoute::toSampleClock), "TXF2");
}

TEST_F(Scope, TriggersOnSampleCodes) {
    // Thresholds are signed sample codes kept in unsigned fields, so negative ones wrap:
    // 4294967261 is -35 and 4294967267 is -29.
    const auto wrapped = [](i32 code) { return static_cast<u32>(code); };
    // The cases build on each other, because stores persist; their order matters. Without a given
    // hysteresis the band is 6 codes wide, below the level for a rising edge (-35 to -29) and
    // above it for a falling one (-29 to -23). At 2 V, the upper limit, the band closes to 116.
    // The digital and software cases expect the mode and thresholds of the last window case again.
    const struct {
        tStores stores;
        std::vector<u32> codes; // type, mode, slope, source, low, high
        const char* source;
        u32 condition;
    } cases[]{
        {edgeTrigger(-0.5), {2, 6, 1, 0, 4294967261, 4294967267}, "AnalogCh0", 1},
        {edgeTrigger(-0.5, tSlope::falling), {2, 5, 0, 0, wrapped(-29), wrapped(-23)}, "AnalogCh0", 2},
        {edgeTrigger(2, tSlope::falling), {2, 5, 0, 0, 116, 116}, "AnalogCh0", 2},
        {edgeTrigger(1, tSlope::rising, 0.5), {2, 1, 1, 0, 29, 58}, "AnalogCh0", 1},
        {edgeTrigger(1, tSlope::falling, 0.5), {2, 1, 0, 0, 58, 87}, "AnalogCh0", 2},
        {edgeTrigger(1) + tStores{{kEdgeTriggerCondition, tEdgeTriggerCondition::hysteresis}},
         {2, 2, 1, 0, 52, 58},
         "AnalogCh0",
         1},
        {windowTrigger(-1, 3), {2, 3, 0, 1, wrapped(-23), 69}, "AnalogCh1", 1},
        {{{kReferenceTriggerWindowCondition, tWindowTriggerCondition1::leaving}, {kLowThresholdDacCode, 5}},
         {2, 4, 0, 1, 5, 69},
         "AnalogCh1",
         1},
        {{{kReferenceTriggerType, tTriggerType::digitalEdge}, {kReferenceTriggerDigitalEdge, tEdge::falling}},
         {1, 4, 0, 0, 5, 69},
         "TXF1",
         2},
        {{{kReferenceTriggerType, tTriggerType::software}}, {4, 4, 0, 0, 5, 69}, "SoftwareReference", 2},
    };
    // This narrows channel 0 only. Channel 1 stays at its default gain of 0.0432, so the window of
    // -1 to 3 there becomes -23 to 69.
    store(limits(-2, 2));
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ASSERT_TRUE(accepts(c.stores));
        EXPECT_EQ(getTrigger(), c.codes);
        EXPECT_EQ(sourceOf(tRoute::toReferenceTrigger), c.source);
        EXPECT_EQ(k.routing.referenceTriggerInputCondition, c.condition);
        // Only the software trigger, type code 4, has input kind 0.
        EXPECT_EQ(k.routing.referenceTriggerInputKind, c.codes[0] == 4 ? 0u : 1u);
        EXPECT_EQ(k.acquisition.calibratedTriggerDelay.get(), 0);
    }
}

TEST_F(Scope, RoutesItsStartTrigger) {
    using enum tTriggerType;
    store({{kStartTriggerDigitalSource, u"TXF3"},
           {kStartTriggerDigitalEdge, tEdge::falling},
           {kStartTriggerLevelSource, u"/Dev1/TXF4"}});
    // The order matters here as well: the condition 2 belongs to the falling edge, and from the
    // level trigger on it is 3. With no trigger only the kind changes, while the route is still
    // that of the immediate start.
    for (const auto& [type, kind, condition, source] : {std::tuple{digitalEdge, 1u, 2u, "TXF3"},
                                                        {digitalLevel, 1, 3, "/Dev1/TXF4"},
                                                        {software, 0, 3, "SoftwareStart"},
                                                        {immediate, 1, 3, "ImmediateStart"},
                                                        {none, 2, 3, "ImmediateStart"}}) {
        ASSERT_TRUE(accepts({{kStartTriggerType, type}}));
        EXPECT_EQ(
            std::tuple(k.routing.triggerInputKind, k.routing.triggerInputCondition, sourceOf(tRoute::toStartTrigger)),
            std::tuple(kind, condition, source));
    }
}

TEST_F(Scope, RunsAChannelThatOnlyTheTriggerWatches) {
    // Any enable value other than 0 switches a channel on, here 2.
    ASSERT_TRUE(accepts({{0, kChannelEnabled, 0}, {1, kChannelEnabled, 2}}));
    EXPECT_EQ(k.channels[0].channelActive, 0u);
    EXPECT_EQ(k.acquisition.interleaveFactor, 1u);
    // The trigger source needs channel 0 to run although the user has switched it off. It becomes
    // active but not enabled, so the two fields must not be merged. The channel name is matched
    // without regard to case.
    ASSERT_TRUE(accepts(edgeTrigger(0) + tStores{{kReferenceTriggerAnalogSource, u"SCOPECH0"}}));
    EXPECT_EQ(k.channels[0].channelActive, 1u);
    EXPECT_EQ(u.channels[0].channelEnabled, 0u);
}

TEST_F(Scope, TriggersByItselfAfterATimeout) {
    ASSERT_TRUE(
        accepts({{kTriggerModifier, tModifier::autoTrigger}, {kSampleClockRate, 1e6}, {kSamplesPerChannel, 1000}}));
    EXPECT_EQ(u.timing.autoTriggerMode, 2u);
    EXPECT_EQ(u.timing.autoTriggerTimeoutMicroseconds, 193200u);
}

TEST_F(Scope, SwitchesItsCalibrationSignals) {
    const auto getCodes = [&] {
        return std::tuple(k.device.calSourceCode, k.device.calGainCode, k.channels[0].usesCalSignal);
    };
    ASSERT_TRUE(accepts({{kCalSignalWaveform, tHsdCalSignalWaveform::dc}, {kCalSignalGain, 3.75}}));
    EXPECT_EQ(getCodes(), std::tuple(0u, 4u, 1u));
    // The tone is divided down with whole numbers: 9999 Hz leads to a divisor of 1000, stored as
    // 999, with the signal high for half of it. The frequency read back is the one really made,
    // 10000.
    ASSERT_TRUE(accepts({{kCalSignalWaveform, tHsdCalSignalWaveform::squareWave}, {kTestToneFrequency, 9999}}));
    EXPECT_EQ(std::tuple(k.device.calSourceCode, k.device.testToneDivisorMinusOne, k.device.testToneHighCount),
              std::tuple(1u, 999u, 500u));
    EXPECT_EQ(get(kTestToneFrequency), 10000.0);
    // Grounding an input also goes through the calibration switch, so channel 1 uses it even
    // though no waveform is chosen.
    ASSERT_TRUE(accepts({{kCalSignalWaveform, tHsdCalSignalWaveform::none}, {1, kCoupling, tCoupling::ground}}));
    EXPECT_EQ(getCodes(), std::tuple(2u, 1u, 0u));
    EXPECT_EQ(k.channels[1].usesCalSignal, 1u);
}

TEST_F(Scope, DescribesAFetch) {
    // The float is widened on purpose. The comparisons below are exact, and the double 11.06
    // differs from it in the last digits.
    const double range = 11.06f;
    ASSERT_TRUE(accepts({{kFetchDataType, tHsdReadDataType::twoBytes},
                         {kFetchSampleCount, 100},
                         {kFetchOffset, -5},
                         {kFetchRelativeTo, tReadRelativeTo::referenceTrigger},
                         {kFetchRecordCount, -1},
                         {kReadWaitMode, tWaitMode::sleep},
                         {kReadSleepTime, 1e-5},
                         {0, kScalingDivisor, 2},
                         {0, kScalingOffset, 1}}));
    // 100 samples of two bytes take 200 bytes, and the record count of -1 comes out as 1.
    EXPECT_EQ(std::tuple(u.fetch.fetchBytes, u.fetch.relativeToCode, u.fetch.recordCount, u.fetch.waitModeCode),
              std::tuple(200u, 2u, 1u, 2u));
    // The sign is held apart from the magnitude, so -5 is not a two's complement value here.
    EXPECT_EQ(u.fetch.fetchOffset, (signedSampleCount{.negative = 1, .magnitude = 5}));
    EXPECT_EQ(u.fetch.waitDelayNanoseconds, 10000u);
    // The samples fill the upper part of the 16-bit word, so the range is divided by 65536, and by
    // the user's divisor of 2.
    EXPECT_EQ(std::pair(u.channels[0].readScaleGain, u.channels[0].readScaleOffset), std::pair(range / 2 / 65536, 1.0));
    ASSERT_TRUE(accepts({{kSampleJustification, tDataJustification{0}}}));
    // With the other justification the 8-bit code is read as it stands, hence 256. Channel 1 has
    // no user divisor.
    EXPECT_EQ(u.channels[1].readScaleGain, range / 256);
    ASSERT_TRUE(accepts({{kFetchDataType, tHsdReadDataType::eightBytes}}));
    // Eight-byte data arrives already scaled, so the gain for the reader is 1 and its offset 0.
    // The divisor of 2 moves into the gain that scales the samples: 11.06 / 2 / 256.
    EXPECT_EQ(std::tuple(u.channels[0].scaleGain, u.channels[0].readScaleGain, u.channels[0].readScaleOffset),
              std::tuple(range / 512, 1.0, 0.0));

    store({{kVerifyFetchOnCompile, 0}, {kFetchSampleCount, 7}});
    configuration.verifyFetch(status);
    EXPECT_EQ(u.fetch.fetchSampleCountA, 100u) << "changes have not been looked for";
}

// A route added from outside takes part in the commit too and comes after the built-in ones. It is
// compiled by hand, since the verification has already run.
TEST_F(Scope, CommitsItsRoutesInTheOrderOfRegistration) {
    ASSERT_TRUE(accepts({{kStartTriggerDestinations, {u"TXF2"}},
                         {kDoneEventDestinations, {u"TXF3", u"TXF4"}},
                         {kSampleClockDestinations, {u"TXF5"}},
                         {kReadyForStartDestinations, {u"TXF6"}}}));
    tRouteSpecifier added;
    configuration.routes.addRouteSpecifier(added, status);
    added.setSource(u"TXF0", status);
    added.setDestination(u"ArmTrigger", status);
    added.compile(status);

    std::vector<tControlOperation> commits, uncommits;
    using enum tRoute;
    auto& routes = configuration.routes;
    // This list is the expected order, so its sequence must not be tidied up.
    for (const tRouteSpecifier* route :
         {&routes[toStartTrigger], &routes[toReferenceTrigger], &routes[toSampleClock], &routes[fromReadyForStart],
          &routes[fromDone], &routes[fromStartTrigger], &routes[fromSampleClock], &added}) {
        commits.push_back(route->getCommitControlOperation(status));
        uncommits.push_back(route->getUncommitControlOperation(status));
    }
    nZVMEL200::tItemList<tControlOperation> committed, uncommitted;
    routes.collectCommitOperations(committed, status);
    routes.collectUncommitOperations(uncommitted, status);
    EXPECT_EQ(committed.list, commits);
    EXPECT_EQ(uncommitted.list, uncommits);

    // Once its destinations are emptied, a route must stop asking for operations.
    ASSERT_TRUE(accepts({{kSampleClockDestinations, {}}}));
    EXPECT_FALSE(routes[fromSampleClock].expectsControlOperations(status));
}

TEST_F(Scope, SendsNoClockBackToTheTerminalWhereItComesIn) {
    ASSERT_TRUE(accepts({{kSampleClockDestinations, {u"TXF5", u"TXF6"}}}));
    EXPECT_EQ(destinationsOf(tRoute::fromSampleClock), "TXF5 TXF6");
    // TXF5 now brings the timebase in and is dropped from the destinations, although it is still
    // stored there. TXF6 stays.
    ASSERT_TRUE(accepts({{kTimebaseSource, u"TXF5"}, {kTimebaseRate, 1e6}, {kSampleClockRate, 1e6}}));
    EXPECT_EQ(destinationsOf(tRoute::fromSampleClock), "TXF6");
}

TEST_F(Scope, HasEveryTerminalOfItsRouteTable) {
    for (std::size_t i = 0; i < tRouteSpecifiers::kRouteCount; ++i) {
        tRouteSpecifier& route = configuration.routes[static_cast<tRoute>(i)];
        // In a fresh configuration a route has one fixed end and one open end. The test fills the
        // open one with TXF0; compiling then shows whether the topography knows the fixed
        // terminal.
        ASSERT_NE(route.getSource().empty(), route.getDestinations().empty()) << i;
        route.getSource().empty() ? route.setSource(u"TXF0", status) : route.setDestination(u"TXF0", status);
        route.compile(status);
        EXPECT_TRUE(route.expectsControlOperations(status)) << i;
    }
}

TEST_F(Scope, ClaimsNoRouteWithoutHardware) {
    // The unknown destination proves that routes are not resolved in this mode: it would be
    // refused otherwise.
    tTestDigitizer withoutHardware(*this, true);
    EXPECT_EQ(withoutHardware.verify({{kDoneEventDestinations, {u"Nowhere"}}}).getCode(), 0);
    EXPECT_TRUE(withoutHardware.task.getPrimitives().empty());
}

TEST_F(Scope, SurvivesEveryAllocationFailingWhileItVerifies) {
    const tStores first = limits(-2, 2) + edgeTrigger(1), second = limits(0, 1) + windowTrigger(-1, 1);
    ASSERT_TRUE(accepts(first));
    const auto expected = getTrigger();
    // Each round lets the next allocation fail. The loop has no bound of its own and ends when a
    // verification finishes before it reaches that index.
    for (std::size_t index = 0;; ++index) {
        // Going to the second settings first gives the builders real work again; without it the
        // later rounds would have nothing to rebuild.
        ASSERT_TRUE(accepts(second));
        store(first);
        // Created after the store, so that only allocations of the verification are counted.
        const tFailingAllocation allocation(index);
        const i32 code = verify().getCode();
        if (!allocation.hasHappened()) break;
        ASSERT_EQ(code, kOutOfMemory) << index;
        // Nothing is stored again. The builders that the failure cut short must still be dirty, or
        // the old settings would remain unnoticed.
        ASSERT_TRUE(accepts());
        ASSERT_EQ(getTrigger(), expected) << index;
        ASSERT_EQ(sourceOf(tRoute::toReferenceTrigger), "AnalogCh0");
    }
}

TEST_F(Scope, IsOfNoUseAfterAWiringHasFailed) {
    // The scope's builders are wired already, so wiring them again gives an output a second
    // writer. The error is not forgotten: later verifications fail as well.
    EXPECT_EQ(CODE_OF(configuration.wire(wireScope, own)), kSecondWriter);
    EXPECT_EQ(verify().getCode(), kDigitizerInternal);
}

}
