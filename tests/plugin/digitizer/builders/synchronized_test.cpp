// The settings and routes that the builders make for a digitizer that shares clocks and triggers.

#include "tests/plugin/digitizer/builders/digitizer_fixture.h"

namespace {

using Synchronized = tDigitizerFixture<tModel::synchronized>;

TEST_F(Synchronized, TakesTheReferenceClockThatItExportsBackFromTheBackplane) {
    configuration.dumpTopology(status);
    // Exporting to a trigger line of the backplane turns that line into the reference: the
    // oscillator drives it, and the board locks to what comes back, as its neighbours on the line
    // do. The remaining destination gets the reference clock.
    ASSERT_TRUE(accepts({{kExportedReferenceClockDestinations, {u"/Dev1/PXI_Trig7", u"TXF1"}}}));
    EXPECT_EQ(get(kReferenceClockSource), u"PXI_Trig7");
    EXPECT_EQ(k.clocking.referenceClockFrequency, 10'000'000u);
    EXPECT_EQ(k.clocking.clockScheme, tClockingSettings::tClockScheme::lockedToReference);
    EXPECT_EQ(sourceOf(tRoute::toSampleClock), "PLL");
    EXPECT_EQ(sourceOf(tRoute::toReferenceClock), "PXI_Trig7");
    EXPECT_EQ(destinationsOf(tRoute::fromOscillator), "PXI_Trig7");
    EXPECT_EQ(destinationsOf(tRoute::fromReferenceClock), "TXF1");

    // Without a backplane line there is nothing to take back, and the oscillator feeds the
    // reference directly.
    ASSERT_TRUE(accepts({{kExportedReferenceClockDestinations, {u"TXF1"}}}));
    EXPECT_EQ(sourceOf(tRoute::toReferenceClock), "Internal10MHzOsc");
    EXPECT_EQ(destinationsOf(tRoute::fromOscillator), "");
    // Here the user names the line as the source. It is then an input and must not be driven as
    // well.
    ASSERT_TRUE(accepts(
        {{kReferenceClockSource, u"PXI_Trig7"}, {kExportedReferenceClockDestinations, {u"/Dev1/PXI_Trig7", u"TXF1"}}}));
    EXPECT_EQ(destinationsOf(tRoute::fromReferenceClock), "TXF1") << "it comes from the other terminal";
    // Without a reference the sample clock falls back to the free-running oscillator.
    ASSERT_TRUE(accepts({{kReferenceClockSource, u"none"}, {kExportedReferenceClockDestinations, {}}}));
    EXPECT_EQ(sourceOf(tRoute::toSampleClock), "VCXO");
    EXPECT_EQ(sourceOf(tRoute::toReferenceClock), "");
}

TEST_F(Synchronized, LocksToItsReferenceClock) {
    // At ClkIn the requested rate counts, whatever the case of the name. The backplane clocks have
    // fixed rates, so requests of 5e6 and 1e7 still give 10 and 100 MHz. The table value of
    // 250'000 appears only where 1e8 is requested.
    const struct {
        const char16_t* source;
        double requested;
        u32 code;
        u64 frequency, tableValue;
    } cases[]{{u"ClkIn", 5e6, 0, 5'000'000, 200'000},
              {u"clkin", 1e8, 0, 100'000'000, 250'000},
              {u"/Dev1/PXI_Clk10", 5e6, 1, 10'000'000, 200'000},
              {u"PXI_Clk100", 1e7, 5, 100'000'000, 200'000}};
    for (const auto& c : cases) {
        ASSERT_TRUE(accepts({{kReferenceClockSource, c.source}, {kReferenceClockRate, c.requested}}));
        EXPECT_EQ(std::tuple(k.clocking.referenceClockSourceCode, k.clocking.referenceClockFrequency,
                             k.clocking.referenceTableValue),
                  std::tuple(c.code, c.frequency, c.tableValue));
        // The sample clock divisor is 1 here, which leaves the common factor of 4.
        EXPECT_EQ(get(kSampleToReferenceDenominator), 4 * c.frequency);
    }
    ASSERT_TRUE(accepts({{kReferenceClockSource, u"None"}, {kTimebaseSource, u"PXI_Star"}}));
    EXPECT_EQ(k.clocking.sampleClockSourceCode, 3u);
    EXPECT_EQ(get(kReferenceClockRate), 1e7);
}

TEST_F(Synchronized, DividesItsPowerClock) {
    ASSERT_TRUE(accepts());
    // The divisor is 4, stored less one, and the output is high for half of it.
    EXPECT_EQ(
        std::tuple(k.clocking.powerClockEnabled, k.clocking.powerClockDivisorMinusOne, k.clocking.powerClockHighCount),
        std::tuple(1u, 3u, 2u));
    ASSERT_TRUE(accepts({{kPowerClockFrequency, 0}}));
    EXPECT_EQ(k.clocking.powerClockEnabled, 0u);
}

TEST_F(Synchronized, ShiftsItsPhaseOnce) {
    ASSERT_TRUE(accepts({{kReferenceClockSource, u"PXI_Clk10"}}));
    EXPECT_EQ(std::pair(k.clocking.vcxoPhaseDacEnabled, k.clocking.vcxoPhaseDacCode), (std::pair<u32, u16>(0, 65535)));
    store({{kClockMultiplier, 4}, {kVcxoPhaseDacCode, 30}});
    // The delay wraps at 4 ns and moves in steps of 1 ns, at 100 codes each, from the stored code
    // of 30. So 5.4 ns acts like 1 ns and gives 130, while -1 ns acts like 3 ns and gives 330. The
    // results do not add up from one round to the next.
    for (const auto& [delay, code] : {std::pair{1e-9, 130}, {5.4e-9, 130}, {-1e-9, 330}}) {
        ASSERT_TRUE(accepts({{kPhaseDelay, delay}}));
        EXPECT_EQ(k.clocking.vcxoPhaseDacCode, code);
        EXPECT_EQ(k.clocking.phaseDelayAttoseconds, std::llround(delay * 1e18));
        // A verification uses the delay up. If it stayed, the next one would shift the phase
        // again.
        EXPECT_EQ(get(kPhaseDelay), 0.0);
    }
    ASSERT_TRUE(accepts());
    EXPECT_EQ(k.clocking.phaseDelayAttoseconds, 0);
    // With the link switched off, the delay leaves the stored code alone.
    ASSERT_TRUE(accepts({{kPhaseDelay, 1e-9}, {kPhaseDacFollowsDelay, 0}}));
    EXPECT_EQ(k.clocking.vcxoPhaseDacCode, 30);
}

TEST_F(Synchronized, TakesItsConnectorDelayFromTheAlignmentText) {
    tTestDigitizer plain(*this, true);
    EXPECT_EQ(plain.verify().getCode(), 0);
    EXPECT_EQ(plain.get(kConnectorDelay), 1.5e-8);
    // 1 ns plus three pipeline stages of 10 ns make 31 ns. The entry that is no number adds
    // nothing.
    ASSERT_TRUE(accepts({{kAlignmentConstants, u"IOConnectorAnalogDelayInSec= 1e-9;numberOfJClkPipelineStages=3;"
                                               "analogDelaysForBandwidths0=x;analogDelaysForBandwidths1=2e-9;"}}));
    EXPECT_DOUBLE_EQ(get(kConnectorDelay), 31e-9);
    ASSERT_TRUE(accepts({{0, kChannelEnabled, 0}, {1, kFilterCutoff, 0}}));
    // With channel 0 off and the cutoff of channel 1 at 0, the delay of 2 ns from the second entry
    // is added.
    EXPECT_DOUBLE_EQ(get(kConnectorDelay), 33e-9);
}

TEST_F(Synchronized, SetsItsComparatorsAndDelaysItsSamples) {
    // Higher levels have lower codes. The middle is 128, so 104 is 24 steps up, and 24 / 256 *
    // 11.06 = 1.036875 is the level read back. A threshold that an edge does not need is parked at
    // 255 or 0. The trigger input has its middle at 124 and a range of 10: 24 / 256 * 10 = 0.9375.
    const struct {
        tStores stores;
        u32 low, high;
        double level;
        // Channel 0 has 20 + 2 periods, so 22 - 14 = 8. A hysteresis adds 4, giving 12. The window
        // on channel 1 has 30 + 2 + 4 and gives 22, and the trigger input has 40 + 2 and gives 28.
        i64 delay; // the constants of the input, less 14 periods
        u32 depth;
    } cases[]{
        {edgeTrigger(1), 255, 104, 1.036875, 8, 16},
        {edgeTrigger(1, tSlope::falling), 104, 0, 1.036875, 8, 16},
        {edgeTrigger(1, tSlope::rising, 2), 152, 104, 1.036875, 12, 20},
        {limits(-2, 2) + edgeTrigger(1), 255, 72, 0.9625, 8, 16},
        {limits(-5, 5), 255, 104, 1.036875, 8, 16},
        {windowTrigger(-1, 2), 152, 84, 1, 22, 36},
        {edgeTrigger(1) + tStores{{kReferenceTriggerAnalogSource, u"trig"}}, 255, 100, 0.9375, 28, 44},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ASSERT_TRUE(accepts(c.stores));
        EXPECT_EQ(std::pair(k.trigger.lowThresholdDacCode, k.trigger.highThresholdDacCode), std::pair(c.low, c.high));
        EXPECT_NEAR(get(kReferenceTriggerAnalogLevel), c.level, 1e-6);
        EXPECT_EQ(k.acquisition.calibratedTriggerDelay.get(), c.delay);
        EXPECT_EQ(get(kTriggerDelayDepth), c.depth);
    }
    // The last case has left the external input as the source, at its high impedance.
    EXPECT_EQ(
        std::tuple(k.trigger.triggerSourceCode, k.trigger.externalTriggerInUse, k.trigger.externalTriggerImpedanceCode),
        std::tuple(8u, 1u, 2u));
    EXPECT_EQ(sourceOf(tRoute::toReferenceTrigger), "");
    // A value this close to 50 must still find the entry for 50 ohms.
    ASSERT_TRUE(accepts({{kExternalTriggerImpedance, 50.0000000000001}}));
    EXPECT_EQ(k.trigger.externalTriggerImpedanceCode, 1u);
}

TEST_F(Synchronized, LetsADifferentialChannelClaimItsPartner) {
    // Channel 1 is switched off and has a filter setting of its own, yet it has to run with the
    // impedance of channel 0, because it carries the other half of the signal.
    ASSERT_TRUE(accepts({{0, kTerminalConfiguration, tTerminalConfiguration::differential},
                         {0, kInputImpedance, 50},
                         {1, kChannelEnabled, 0},
                         {1, kFilterCutoff, -1}}));
    EXPECT_EQ(k.channels[0].terminalConfigurationCode, 2u);
    const auto& partner = k.channels[1];
    EXPECT_EQ(std::tuple(partner.terminalConfigurationCode, partner.channelActive, partner.impedanceCode,
                         partner.bandwidthCode),
              std::tuple(1u, 1u, 50u, 10u));
    // Later changes of channel 0 must reach the partner too.
    ASSERT_TRUE(accepts({{0, kInputImpedance, 1e6}, {0, kCoupling, tCoupling::ac}}));
    EXPECT_EQ(partner.couplingCode, 1u);
}

TEST_F(Synchronized, SynchronizesItsTriggersAndEvents) {
    // Nodes and capabilities are set before the first verification, so the builders see them when
    // they first run.
    attributes.memoryGroupNode.preset(1);
    attributes.capabilities.sampleClockDestinationFlag = true;
    ASSERT_TRUE(accepts({{kClk10Source, u"NONE"},
                         {kTimebaseSource, u"ClkIn"},
                         {kTimebaseRate, 5e7},
                         {kSampleClockDivisor, 2},
                         {kSampleClockDestinations, {u"TXF2"}},
                         {kStartedEventDestinations, {u"TXF3"}}}));
    EXPECT_EQ(sourceOf(tRoute::toStartTrigger), "RawReadyForStartEventNoBypass");
    EXPECT_EQ(std::tuple(k.routing.jclkSyncEnabledA, k.routing.jclkSyncEnabledB, k.routing.jclkSyncSameEdgeB),
              std::tuple(0u, 1u, 1u));
    EXPECT_EQ(k.routing.lines[7].pulseWidthTicks, 8u);
    EXPECT_EQ(get(kClk10Source), u"");
    // Joining both texts checks that exactly one of the two routes carries the clock, without
    // fixing which.
    EXPECT_EQ(destinationsOf(tRoute::fromDividedSampleClock) + destinationsOf(tRoute::fromSampleClock), "TXF2");
    EXPECT_EQ(destinationsOf(tRoute::fromStarted), "TXF3");
    ASSERT_TRUE(accepts({{kSyncEdgeB, 1}, {kSampleClockDivisor, 1}}));
    EXPECT_EQ(k.routing.jclkSyncSameEdgeB, 0u);
    // With a divisor of 1 there is no divided clock to export.
    EXPECT_EQ(destinationsOf(tRoute::fromDividedSampleClock), "");
}

TEST_F(Synchronized, FollowsOnboardProcessing) {
    // The nodes are preset by hand to put the digitizer into the state of onboard processing.
    for (auto* node : {&attributes.onboardProcessingMode, &attributes.ospInUse, &attributes.ospTriggerEnable,
                       &attributes.ospTriggerMode, &attributes.ospTriggerActive})
        node->preset(1);
    attributes.dataComponents.preset(2);
    attributes.ospTimebaseRate.preset(8e7);
    ASSERT_TRUE(accepts(edgeTrigger(10) + limits(-20, 20) +
                        tStores{{0, kAttenuation, 10},
                                {0, kChannelProcessingEnable, 1},
                                {kTimebaseSource, u"ClkIn"},
                                {kFetchDataType, tHsdReadDataType{tDataType::kComplexF64}}}));
    // Two components of 8 bits make one sample of 16.
    EXPECT_EQ(get(kSampleSize), 16u);
    // The timebase comes from the processing and not from ClkIn.
    EXPECT_EQ(get(kTimebaseRate), 8e7);
    EXPECT_EQ(get(kFetchInterleavedIQ), 1u);
    EXPECT_EQ(u.fetch.rawDataType.code, tDataType::kComplexI8);
    // The limits span 40 V, and the nominal range is used here in place of the measured one.
    EXPECT_EQ(u.channels[0].scaleGain, 40.0 / 256);
    EXPECT_EQ(k.trigger.highThresholdDacCode, 64u) << "a quarter of the nominal range";
    // The processing has its own trigger constant: 4e-7 s at 8e7 Hz are 32 periods, with no
    // correction added.
    EXPECT_EQ(k.acquisition.calibratedTriggerDelay.get(), 32 - 14);

    attributes.ospMagnitudeMode.preset(1);
    ASSERT_TRUE(accepts(edgeTrigger(25)));
    // In magnitude mode the code follows the square of the level: (25 / 40)² * 256 = 100, where a
    // linear code would be 160.
    EXPECT_EQ(k.trigger.highThresholdDacCode, 100u);
    // A magnitude cannot be negative, so such a level is refused.
    EXPECT_EQ(verify(edgeTrigger(-1)).getCode(), -200422);
    EXPECT_EQ(verify(edgeTrigger(1) + tStores{{kSampleClockDestinations, {u"TXF2"}}}).getCode(), -214238);
    EXPECT_EQ(verify({{kSampleSize, 8}}).getCode(), -200077);
}

}
