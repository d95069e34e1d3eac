// A configuration with any history equals a fresh one with the same values.

#include "tests/plugin/digitizer/builders/digitizer_fixture.h"

#include <map>
#include <random>

namespace {

template <class T>
void offer(tStores& choices, i32 channel, tAttributeID<T> id, std::initializer_list<std::type_identity_t<T>> values) {
    for (const T& value : values) choices.emplace_back(channel, id, value);
}

// Good and bad ones, and defaults that mean something else when the user sets them.
tStores listChoices(tModel model) {
    using enum tTriggerType;
    constexpr i32 device = tStore::kDevice;
    tStores choices;
    for (const i32 channel : {0, 1}) {
        offer(choices, channel, kMinimum, {-5, -2, -0.1, 0, -40});
        offer(choices, channel, kMaximum, {5, 2, 0.7, 12, kNaN});
        offer(choices, channel, kAttenuation, {1, 10, 0});
        offer(choices, channel, kCoupling, {tCoupling::ac, tCoupling::dc, tCoupling::ground});
        offer(choices, channel, kFilterCutoff, {1e6, 0, 9e7});
        offer(choices, channel, kChannelEnabled, {0, 1});
        offer(choices, channel, kOffsetDacCode, {1000, 0});
        offer(choices, channel, kTrimCap1Code, {3, 2048});
        offer(choices, channel, kScalingDivisor, {1, 4});
    }
    offer(choices, device, kSampleClockRate, {1e8, 7e6, 10, 2e8});
    offer(choices, device, kTimebaseSource, {u"OnboardClock", u"/Dev1/OnboardClock", u"TXF2", u"ClkIn"});
    offer(choices, device, kTimebaseRate, {1e7, 1e8, 1});
    offer(choices, device, kSampleClockDivisor, {1, 8, 0});
    offer(choices, device, kSampleClockDestinations, {{}, {u"TXF3"}});
    offer(choices, device, kSamplesPerChannel, {100, 5000, 1u << 30});
    offer(choices, device, kPretriggerSamples, {0, 50, 1000});
    offer(choices, device, kStartTriggerType, {none, software, digitalEdge, analogEdge});
    offer(choices, device, kStartTriggerDigitalSource, {u"TXF0", u"Nowhere"});
    offer(choices, device, kReferenceTriggerType,
          {none, software, digitalEdge, analogEdge, analogEdge, analogWindow, analogWindow});
    offer(choices, device, kReferenceTriggerAnalogSource, {u"scopeCh0", u"scopeCh1", u"TRIG"});
    offer(choices, device, kReferenceTriggerWindowSource, {u"scopeCh0", u"scopeCh1"});
    offer(choices, device, kReferenceTriggerAnalogLevel, {-0.05, 0.3, 1.9, 20});
    offer(choices, device, kReferenceTriggerAnalogSlope, {tSlope::rising, tSlope::falling});
    offer(choices, device, kReferenceTriggerAnalogHysteresis, {0, 0.1, 4});
    offer(choices, device, kReferenceTriggerWindowTop, {0.5, 4});
    offer(choices, device, kEdgeTriggerCondition,
          {tEdgeTriggerCondition::lowThreshold, tEdgeTriggerCondition::highThreshold});
    offer(choices, device, kHighThresholdDacCode, {17, 0});
    offer(choices, device, kReferenceTriggerDelay, {0, 1e-5, -1});
    offer(choices, device, kTriggerModifier, {tModifier::none, tModifier::autoTrigger});
    offer(choices, device, kCalSignalWaveform,
          {tHsdCalSignalWaveform::none, tHsdCalSignalWaveform::dc, tHsdCalSignalWaveform::squareWave});
    offer(choices, device, kTestToneFrequency, {1234, 0});
    offer(choices, device, kFetchDataType,
          {tHsdReadDataType::eightBytes, tHsdReadDataType::asStored, tHsdReadDataType{3}});
    offer(choices, device, kFetchRecordCount, {-1, 2});
    offer(choices, device, kReferenceClockSource, {u"none", u"ClkIn", u"PXI_Clk100"});
    if (model == tModel::synchronized) {
        offer(choices, device, kReferenceClockRate, {5e6, 1e8, 123});
        offer(choices, device, kExportedReferenceClockDestinations, {{}, {u"TXF1"}, {u"PXI_Trig7"}});
        offer(choices, 0, kTerminalConfiguration, {tTerminalConfiguration::differential});
        offer(choices, 0, kInputImpedance, {50, 1e6});
    }
    return choices;
}

// The settings and routes, without the fields that the mode in force leaves unwritten.
std::vector<std::string> takePicture(tTestDigitizer& digitizer) {
    tGroupedKFields k = digitizer.k;
    tGroupedUFields u = digitizer.u;
    if (k.trigger.triggerTypeCode != nTriggerType::kAnalog)
        k.trigger.analogTriggerModeCode = k.trigger.lowThresholdDacCode = k.trigger.highThresholdDacCode = 0;
    if (k.routing.referenceTriggerInputKind != nTriggerInput::kRouted) k.routing.referenceTriggerInputCondition = 0;
    if (digitizer.get(kStartTriggerType) != tTriggerType::digitalEdge) k.routing.triggerInputCondition = 0;
    if (k.clocking.clockScheme != tClockingSettings::tClockScheme::externalTimebase)
        k.clocking.externalTimebaseRateMicrohertz = 0;
    if (k.clocking.clockScheme != tClockingSettings::tClockScheme::lockedToReference)
        k.clocking.referenceClockFrequency = 0;
    if (k.device.calSourceCode == nCalSource::kTone)
        k.device.calGainCode = 0;
    else
        k.device.testToneDivisorMinusOne = k.device.testToneHighCount = 0;
    if (u.timing.autoTriggerMode == 1) u.timing.autoTriggerTimeoutMicroseconds = 0;

    std::vector<std::string> picture;
    [&](const auto&... blocks) {
        (picture.emplace_back(reinterpret_cast<const char*>(&blocks), sizeof blocks), ...);
    }(k.device, k.memory, k.routing, k.acquisition, k.clocking, k.trigger, k.channels[0], k.channels[1], u.timing,
      u.fetch, u.channels[0], u.channels[1]);
    for (std::size_t i = 0; i < tRouteSpecifiers::kRouteCount; ++i)
        picture.push_back(digitizer.sourceOf(static_cast<tRoute>(i)) + '>' +
                          digitizer.destinationsOf(static_cast<tRoute>(i)));
    return picture;
}

void checkRandomStores(tModel model, u32 seed) {
    const tTestBoard board(model);
    const tStores choices = listChoices(model);
    SCOPED_TRACE(seed);
    tTestDigitizer used(board);
    tStores stored; // in their order
    const auto takeBack = [&](tStore last) {
        used.restoreDefaults({last});
        std::erase_if(stored,
                      [&](const tStore& other) { return other.id == last.id && other.channel == last.channel; });
    };
    std::mt19937 random(seed);
    std::map<i32, u32> outcomes;
    for (i32 stores = 0, step = 0, code = 0; stores < 1000; ++step) {
        // Most errors are soon corrected, so that many verifications succeed.
        if (code != 0 && random() % 4 != 0) {
            takeBack(random() % 2 ? stored.back() : stored[random() % stored.size()]);
        } else {
            stored.push_back(choices[random() % choices.size()]);
            used.store({stored.back()});
            ++stores;
        }
        tTestDigitizer fresh(board);
        const i32 expected = fresh.verify(stored).getCode();
        code = used.verify().getCode();
        ASSERT_EQ(code, expected) << "step " << step;
        if (code == 0) { ASSERT_EQ(takePicture(used), takePicture(fresh)) << "step " << step; }
        ++outcomes[expected];
    }
    EXPECT_GT(outcomes[0], 400u);
    EXPECT_GT(outcomes.size(), 10u);
}

TEST(History, LeavesNoTraceInTheScope) {
    for (const u32 seed : {1, 2, 3}) checkRandomStores(tModel::scope, seed);
}
TEST(History, LeavesNoTraceInASynchronizedDigitizer) {
    for (const u32 seed : {1, 2, 3}) checkRandomStores(tModel::synchronized, seed);
}

}
