// The configurations that a digitizer's builders refuse, with their codes and report items.

#include "tests/plugin/digitizer/builders/digitizer_fixture.h"
#include "tests/plugin/digitizer/builders/report_items.h"

namespace {

struct tRefusal {
    tStores stores;
    i32 code;
    const char* items;
};

// The error comes again until the values are corrected.
void checkRefusals(tModel model, std::initializer_list<tRefusal> refusals) {
    const tTestBoard board(model);
    tTestDigitizer digitizer(board);
    for (const auto& [stores, code, items] : refusals) {
        SCOPED_TRACE(std::to_string(code) + ' ' + items);
        const tStatus2 outcome = digitizer.verify(stores);
        EXPECT_EQ(outcome.getCode(), code);
        const std::size_t end = std::string_view(items).find("..."); // stands for the rest of a long list
        EXPECT_EQ(itemsOf(outcome).substr(0, end), std::string_view(items).substr(0, end));
        EXPECT_EQ(digitizer.verify().getCode(), code);
        digitizer.restoreDefaults(stores);
        ASSERT_EQ(digitizer.verify().getCode(), 0);
    }
}

const tStore tone{kCalSignalWaveform, tHsdCalSignalWaveform::squareWave}, external{kTimebaseSource, u"TXF2"},
    locked{kReferenceClockSource, u"ClkIn"}, digital{kReferenceTriggerType, tTriggerType::digitalEdge},
    differential{0, kTerminalConfiguration, tTerminalConfiguration::differential};

// clang-format off
TEST(Refusals, OfTheScope) {
    using enum tSlope;
    checkRefusals(tModel::scope, {
        // First, since the scope does not look for changes of an attribute that it has not registered.
        {{{0, kOnboardGain, 1.001}},                -214232, "device 43=6615 133=1.001"},
        {{locked},                                  -200197, "device 43=4886"},
        {{{kRecordCount, 2}},                       -200197, "device 43=4873"},
        {{{1, kBandwidthSwitch, 1}},                -200197, "device 0=scopeCh1 43=6658"},
        {{{1, kOption6666, 1}},                     -200197, "device 43=6666"},
        {{{kSampleSize, 16}},                       -200077, "device 43=5222 133=16 19=8"},
        {{{1, kDdcEnable, 1}},                      -214232, "device 43=6608 133=1"},
        {{{1, kTisEnable, 1}},                      -200077, "device 43=6639 133=1 19=0"},

        {limits(-30, 30),                           -200579, "device 0=scopeCh0 43=6110 83=-30 43=6109 83=30 115=40"},
        {limits(0.5, 0.52, 1),                      -200577, "device 0=scopeCh1"},
        {limits(-5, 35),                            -200577, "device 0=scopeCh0"},
        {limits(-27, -25),                          -200580, "device 0=scopeCh0"},
        {limits(1, -1),                             -200082, "device 0=scopeCh0 43=6110 83=1 43=6109 83=-1"},
        {limits(kNaN, 1),                           -200082, "device 0=scopeCh0 43=6110 83=nan 43=6109 83=1"},
        {{{0, kAttenuation, 0}},                    -200077, "device 0=scopeCh0 43=6145 133=0"},
        {{{0, kAttenuation, kInfinity}},            -200077, "device 0=scopeCh0 43=6145 133=inf"},
        {{{0, kOffsetDacCode, 4096}},               -200077, "device 0=scopeCh0 43=6509 133=4096 115=4095"},
        {{{0, kInputImpedance, 50}},                -200077, "device 0=scopeCh0 43=98 133=50 42=1e+06"},
        {{{0, kFilterCutoff, -2}},                  -200077, "device 0=scopeCh0 43=6147 133=-2 116=0 115=5e+07"},
        {{{0, kFilterCutoff, 6e7}},                 -200077, "device 0=scopeCh0 43=6147 133=6e+07 116=0 115=5e+07"},
        {{{0, kCoupling, tCoupling{1}}},            -200077, "device 0=scopeCh0 43=100 133=1 19=10045 19=10050 19=10066"},
        {{differential},                            -200077, "device 0=scopeCh0 43=4247 133=10106 19=10083"},

        {{{kSampleClockRate, 1e8 + 1}},             -200077, "device 43=4932 115=100000000 116=1525"},
        {{{kSampleClockRate, kNaN}},                -200077, "device 43=4932 115=100000000 116=1525"},
        {{external, {kSampleClockDivisor, 0}},      -200077, "device 43=6379 133=0 115=65536 116=1"},
        {{external, {kTimebaseRate, 1e5}},          -200077, "device 43=4867 133=100000 115=100000000 116=1000000"},
        {{external, {kTimebaseRate, 6e7}, {kOnboardTimebaseRate, 5e7}}, -200077, "device 43=4867 133=6e+07 115=5e+07"},
        {{external, locked},                        -200383, ""},
        {{{kSampleClockRate, 1e6}, {kSampleClockDestinations, {u"TXF1"}}}, -214245, ""},
        {{{kDigitizerAcquisitionType, tHsdAcquisitionType{1003}}}, -214209, ""},
        {{{kDigitizerAcquisitionType, tHsdAcquisitionType{1}}}, -200077, "device 43=6483 133=1 19= 25=10459"},
        {{{kPretriggerSamples, 2000}},              -200077, "device 43=5189 25=2000 115=1024 116=0 43=4880 25=1024"},
        {{{kSamplesPerChannel, 4194304}},           -200413, "device 43=4880 25=4194304 167=4194303"},
        {{{kSamplesPerChannel, 0x100000400}},       -200077, "device 43=4880 133=4294968320 115=4294967295"},

        {{{kStartTriggerType, tTriggerType::analogEdge}}, -200070, "device"},
        {{{kReferenceTriggerType, tTriggerType::digitalLevel}}, -200077,
         "device 43=5145 133=10152 19=10099 19=10103 19=10230 19=10401 19=10292 19=10150"},
        {{{kReferenceTriggerType, tTriggerType::analogEdge}}, -200077, "device 43=5156 133=0 19= 25=scopeCh0 25=scopeCh1"},
        {{digital, {kReferenceTriggerDigitalSource, u"trig"}}, -214204, "device 43=5172 133=trig"},
        {{digital, {kReferenceTriggerDigitalSource, u"scopeCh1"}}, -214204, "device 43=5172 133=scopeCh1"},
        {{digital, {kReferenceTriggerDigitalSource, u"TXF99"}}, -200077, "36=TXF99 42=..."},
        {{digital, {kReferenceTriggerDigitalEdge, tEdge{1}}}, -200077, "device 43=5168 133=1 19= 25=10280 25=10171"},
        {edgeTrigger(0, tSlope{1}),                 -200077, "device 43=5155 133=1 19= 25=10280 25=10171"},
        {edgeTrigger(5.1),                          -200422, "device 43=5154 133=5.1 115=5 116=-5"},
        {edgeTrigger(-5.1, falling),                -200422, "device 43=5154 133=-5.1 115=5 116=-5"},
        {edgeTrigger(6, rising, 1),                 -200422, "device 43=5154 133=6 115=5"},
        {edgeTrigger(kNaN, falling, 1),             -200422, "device 43=5154 133=nan 116=-5"},
        {edgeTrigger(-4, rising, 2),                -200421, "device 43=5153 133=2 115=1"},
        {edgeTrigger(4, falling, 2),                -200425, "device 43=5153 133=2 115=1 43=5154 25=4"},
        {edgeTrigger(0, rising, -1),                -200077, "device 43=5153 133=-1 116=0"},
        {windowTrigger(0, 6),                       -200423, "device 43=5161 133=6 115=5 116=-5"},
        {windowTrigger(6, 1),                       -200423, "device 43=5160 133=6 115=5 116=-5"},
        {windowTrigger(0, -kInfinity),              -200423, "device 43=5161 133=-inf 115=5 116=-5"},
        {windowTrigger(kNaN, 1),                    -200423, "device 43=5160 133=nan 115=5 116=-5"},
        {windowTrigger(0, 1) + tStores{{kReferenceTriggerWindowCondition, tWindowTriggerCondition1{1}}}, -200077,
         "device 43=5159 133=1 19= 25=10163 25=10208"},
        {edgeTrigger(0) + tStores{{kEdgeTriggerCondition, tEdgeTriggerCondition{1}}}, -224230, "device"},
        {{{kReferenceTriggerWindowCoupling, tCoupling::ac}}, -200548, "device 43=6231 133=10045 19=10050"},
        {{{kReferenceTriggerWindowCoupling, tCoupling::ground}}, -200077, "device 43=6231 133=10066 19=10050"},
        {{{kReferenceTriggerDelay, -1e-6}},         -200077, "device 43=5251 133=-1e-06 116=0"},
        {{{kReferenceTriggerDelay, 1e12}},          -200077, "device 43=5251 133=1e+12 116=0"},
        {{{kTriggerModifier, tModifier{1}}},        -200077, "device 43=6518 133=1 19= 25=10480 25=10481"},

        {{tone, {1, kCoupling, tCoupling::ground}}, -224231, "device 43=6505 133=10230"},
        {{{kCalSignalWaveform, tHsdCalSignalWaveform{1}}}, -200077,
         "device 43=6505 133=1 19=10230 19=10050 19=10472 19=10473 19=2 19=10474"},
        {{{kCalSignalWaveform, tHsdCalSignalWaveform::dc}, {kCalSignalGain, 1}}, -200077, "device 43=6506 133=1 19=0,3.75"},
        {{tone, {kTestToneFrequency, 6e6}},         -224220, ""},
        {{tone, {kTestToneFrequency, 0}},           -224221, ""},
        {{tone, {kTestToneDutyCycle, 101}},         -224222, ""},
        {{tone, {kTestToneDutyCycle, -1}},          -224223, ""},

        {{{kMaximumSamplesPerFetch, 4095}},         -200077, "device 43=6652 133=4095 116=4096"},
        {{{kFetchRecordMode, tFetchRecordMode{2}}}, -224200, "device 43=6605 133=2 19= 25=0 25=1"},
        {{{kReadWaitMode, tWaitMode{1}}},           -224200, "device 43=8754 133=1 19= 25=12523 25=12524 25=12525 25=12547"},
        {{{kReadSleepTime, 1.1e-5}},                -200077, "device 43=8880 133=1.1e-05 115=1e-05 116=0"},
        {{{kFetchRelativeTo, tReadRelativeTo::firstSample}}, -200077, "device 43=6410 133=10424 19=10427 19=10426 19=10425"},
        {{{kFetchDataType, tHsdReadDataType{tDataType::kComplexI16}}}, -224211, "device"},
        {{{kFetchFirstRecord, 1}},                  -200410, "device 43=4628 133=1 116=0 115=0"},
        {{{kFetchRecordCount, 2}},                  -200077, "device 43=4628 133=0 43=4627 133=2"},
        {{{1, kScalingDivisor, 0}},                 -200077, "device 0=scopeCh1 43=4609 133=0"},
    });
}

TEST(Refusals, OfTheCarrierBehindItsUnsupportedAttributes) {
    checkRefusals(tModel::scopeOfAllGroups, {
        {{locked},                                  -214247, "device"},
        {{{kRecordCount, 2}},                       -200413, "device 43=4873 25=2 168=1"},
        {{{kArmTriggerLevelSource, u"TXF1"}, {kUseTdc, 1}}, -200077, "device 43=6519"},
        {{{kAdvanceTriggerDigitalSource, u"TXF1"}}, -200077, "device 43=4962"},
    });
}

TEST(Refusals, OfASynchronizedDigitizer) {
    const tStore onInput{kReferenceTriggerAnalogSource, u"TRIG"};
    checkRefusals(tModel::synchronized, {
        {{external},                                -200414, "device"},
        {{{kTimebaseSource, u"ClkIn"}, {kExportedReferenceClockDestinations, {u"TXF1"}}}, -200383, ""},
        {{locked, {kReferenceClockRate, 1e7 + 0.5}}, -200427, "device 43=4885 133=1e+07 115=20000000 116=1000000 170=1000000 19=100000000"},
        {{{kPowerClockFrequency, 6e6}},             -224225, ""},
        {{{kPowerClockFrequency, -1}},              -224226, ""},
        {{{kPowerClockDutyCycle, 101}},             -224227, ""},
        {{{kPowerClockDutyCycle, -1}},              -224228, ""},
        {{locked, {kPhaseDelay, -1.1e-8}},          -200077, "device 43=6543 133=-1.1e-08 116=-1e-08 115=1e-08"},
        {{{kPhaseDelay, 1e-8}},                     -200581, "device 43=6543 133=1e-08"},
        {{{kVcxoPhaseDacCode, 257}},                -200077, "device 43=6538 133=257 115=256 116=0"},
        {{differential},                            -200077, "device 0=scopeCh1 43=6482 133=1 19= 25=0"},
        {{{1, kTerminalConfiguration, tTerminalConfiguration::differential}}, -200077, "device 0=scopeCh1 43=4247 133=10106 19=10083"},
        {{{0, kInputImpedance, 50}, {0, kCoupling, tCoupling::ac}}, -200411, "device 0=scopeCh0"},
        {limits(2.5, 5.5) + tStores{{0, kInputImpedance, 50}}, -200577, "device 0=scopeCh0"},
        {{{kExternalTriggerImpedance, 75}},         -200426, "device 43=6232 133=75 112=1000000 112=50"},
        {edgeTrigger(0) + tStores{onInput, {kReferenceTriggerWindowCoupling, tCoupling::ground}}, -200077,
         "device 43=6231 133=10066 19=10045 19=10050"},
        {edgeTrigger(0) + tStores{{kMaximumTriggerDelayDepth, 12}}, -224233, ""},
        {{{kRecordBoundSwitch, 1}, {kFetchRecordCount, -1}}, -200077, "device 43=6604 133=1 43=4627 133=-1"},
    });
}
// clang-format on

TEST(Refusals, OfAReferenceClockExportWithAnExternalTimebase) {
    checkRefusals(tModel::scopeOfAllGroups,
                  {{{external, {kExportedReferenceClockDestinations, {u"TXF1"}}}, -200374, "device"}});
}

TEST(Refusals, OfConstantsThatMakeNoSense) {
    const std::string range = "Bandwidth=2.000000e+007;Channel=0;Impedance=1.000000e+006;Range=1.000000e+001;";
    const tStores phase{locked, {kClockMultiplier, 4}, {kVcxoPhaseDacCode, 30}};
    const struct {
        std::string entry;
        double value;
        tStores stores;
        i32 code;
    } cases[]{
        {"ActualRange;" + range, 0, {}, -224229},
        {"OffsetDacRange;" + range, 0, {}, -224229},
        {"Trig;Channel=0;Dac=Range;Edge=Rising;Threshold=High;", -256, edgeTrigger(0), -224232},
        {"VCXOPhaseDacSlope;", 0, phase, -224200},
        {"VCXOPhaseDacSlope;", 3e18, phase, -224200},
    };
    for (const auto& c : cases) {
        tTestBoard board(tModel::synchronized);
        board.eeprom->setFloatValue(c.entry, c.value, board.status);
        EXPECT_EQ(tTestDigitizer(board).verify(c.stores).getCode(), c.code) << c.entry;
    }
}

TEST(Refusals, OfConstantsOfAnotherRevision) {
    const struct {
        std::string area;
        u32 stored, driver;
        tStores stores;
        i32 code;
    } cases[]{{"Self", 1, 0, {}, -201144},
              {"Self", 0, 1, {}, -201146},
              {"Self", 1, 0, {{kSelfCalibrationRuns, 1}}, 0},
              {"Ext", 0, 1, {}, -201145},
              {"Ext", 1, 0, {{kSelfCalibrationRuns, 1}}, -201143},
              {"Ext", 1, 0, {{kExternalCalibrationRuns, 1}}, 0}};
    for (const auto& c : cases) {
        tTestBoard board;
        for (const char* which : {"Current", "OldestCompatible"})
            board.eeprom->setUnsignedValue(which + c.area + "CalEEPROMMapRevision;", c.stored, board.status);
        tTestDigitizer scope(board);
        auto& driver = scope.attributes.capabilities;
        if (c.area == "Self") driver.selfCalMapRevision = driver.oldestSelfCalMapRevision = c.driver;
        if (c.area == "Ext") driver.extCalMapRevision = driver.oldestExtCalMapRevision = c.driver;
        EXPECT_EQ(scope.verify(c.stores).getCode(), c.code) << &c - cases;
    }
}

TEST(Refusals, ReadAsASentence) {
    const tTestBoard board;
    const tStatus2 outcome = tTestDigitizer(board).verify({{kReferenceTriggerType, tTriggerType::analogEdge}});
    EXPECT_TRUE(mentions(outcome, "= \"0\"; allowed: \"scopeCh0\", \"scopeCh1\" (code")) << toUtf8(describe(outcome));
}

}
