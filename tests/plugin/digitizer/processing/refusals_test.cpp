// Values and files that onboard processing refuses.

#include "tests/plugin/digitizer/builders/report_items.h"
#include "tests/plugin/digitizer/processing/osp_fixture.h"
#include "tests/plugin/experts/user_settings.h"

namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

struct tSetting : tUserSetting {
    template <class T> tSetting(const char16_t* channelName, tAttributeID<T> attribute, std::type_identity_t<T> stored)
        : tUserSetting(attribute, stored), channel(channelName) {}
    template <class T> tSetting(tAttributeID<T> attribute, std::type_identity_t<T> stored)
        : tSetting(nullptr, attribute, stored) {}

    const char16_t* channel;
};

class Refusals : public OspFixture {
  protected:
    void apply(const std::vector<tSetting>& settings, bool restores) {
        for (const tSetting& setting : settings) {
            iAttribute* const found = setting.channel ? task.getAttribute(setting.id, setting.channel, status)
                                                      : task.getAttribute(setting.id, status);
            setting.change(found, restores, status);
        }
    }
    tStatus2 verify() {
        tStatus2 outcome = status;
        task.verify(outcome);
        return outcome;
    }
};

TEST_F(Refusals, ComeUntilTheValueIsCorrected) {
    const tSetting ddc{u"0", kDdcEnable, 1}, second{u"1", kDdcEnable, 1}, alone{u"1", kChannelEnabled, 0};
    const tSetting equalizes{u"0", kEqualizationSelection, 1}, resamples{kResamplingEnable, 1},
        may{kResamplingPermitted, 1};
    const tSetting external{kTimebaseSource, u"TXF2"};
    const tSetting onData{kTriggerDetectorLocation, tTrigDectorLocation::processedData};
    const tSetting edge{kReferenceTriggerType, tTriggerType::analogEdge}, level{kReferenceTriggerAnalogLevel, 0.5};
    // clang-format off
    const struct { std::vector<tSetting> settings; i32 code; const char* items; } refusals[]{
        {{{kDdcCount, 3}},                                 -214233, "device"},
        {{ddc, second},                                    -214233, "device"},
        {{second},                                         -214235, "device"},
        {{second, {kOspFeatureFlags, 4}},                  0,       ""},
        {{ddc, second, {kDdcCount, 2}},                    0,       ""},
        {{equalizes},                                      -214234, "device 43=6642 133=1 43=6642 133=0"},
        {{equalizes, {u"1", kEqualizationSelection, 1}},   -214235, "device 43=6642 133=1"},
        {{equalizes, alone, {kDdcCount, 2}},               -214232, "device"},
        {{ddc, alone, {u"0", kDdcQSource, u"1"}},          -224234, "device 43=6482 133=0 19=1"},
        {{ddc, {u"1", kChannelFetchRequest, 1}},           -214236, "device"},
        {{ddc, {u"0", kChannelFetchRequest, 1}},           0,       ""},
        {{ddc, {u"0", kDdcQSource, u"5"}},                 -200077, "device 43=6618 133=5 19= 25=0 25=1"},
        {{ddc, {u"0", kFrequencyTranslation, 0}},          -214234, "device 43=6609 133=0 43=6610 25=1 43=6618 133=0"},
        {{ddc, {u"0", kChannelProcessingEnable, 0}},       -224235, ""},
        {{ddc, {u"0", kDdcQSource, u"1"}, {u"1", kMaximum, 1.2}}, -214234,
         "device 43=6618 133=1 1001=I and Q have one scale, so their inputs need the same range, and without the mixer the same limits and gain"},
        {{ddc, {u"0", kDdcQSource, u""}},                  -200077, "device 43=6618 133= 19= 25=0 25=1"},

        {{ddc, {u"0", kNcoFrequency, 4.1e8}},              -200077, "device 43=6607 133=4.1e+08 115=4e+08"},
        {{ddc, {u"0", kNcoFrequency, kNaN}},               -200077, "device 43=6607 133=nan 115=4e+08"},
        {{ddc, {u"0", kNcoFrequency, -1.0}},               -200077, "device 43=6607 133=-1 116=0"},
        {{ddc, {u"0", kNcoPhaseI, 361.0}},                 -200077, "device 43=6611 133=361 115=360"},
        {{ddc, {u"0", kNcoPhaseQ, -361.0}},                -200077, "device 43=6612 133=-361 116=-360"},
        {{ddc, {kIQRate, 2e8}},                            -200077, "device 43=6606 133=2e+08 115=1e+08"},
        {{ddc, {kIQRate, kNaN}},                           -200077, "device 43=6606 133=nan 115=1e+08"},
        {{ddc, {kIQRate, 0.0}},                            -200077, "device 43=6606 133=0 116=6103.52"},
        {{ddc, {kIQRate, 5e7 * (1 + 5e-13)}},              -224200, ""},
        {{ddc, external, {kIQRate, kNaN}},                 -200077, "device 43=6606 133=nan 115=1e+08"},
        {{ddc, external, {kIQRate, 0.0}},                  -200077, "device 43=6606 133=0 116=6103.52"},
        {{ddc, external, {kTimebaseRate, 0.0}},            -224200, ""},
        {{ddc, {kMinimumTimebaseRate, 6e7}},               -224200, ""},
        {{ddc, {kOspDataDelay, -1e-9}},                    -200077, "device 43=6626 133=-1e-09 116=0"},
        {{ddc, {kOspDataDelay, 4295.0}},                   -200077, "device 43=6626 133=4295 115=4294.97"},
        {{ddc, {kOspDataDelay, kNaN}},                     -200077, "device 43=6626 133=nan 115=4294.97"},
        {{resamples},                                      -224238, "device 43=6659 133=1"},
        {{ddc, resamples},                                 -214232, "device 43=6659 133=1"},
        {{ddc, resamples, may, {kIQRate, 6e7}},            -224239, "device 43=6659 133=1 81=6e+07 136=1e+08"},
        {{ddc, resamples, may, {kIQRate, 1e7 * (1 + 5e-14)}}, 0,    ""},

        {{{u"0", kOnboardGain, 1.6}},                      -200077, "device 43=6615 133=1.6 115=1.5"},
        {{{u"1", kOnboardGain, kNaN}},                     -200077, "device 43=6615 133=nan 116=-1.5"},
        {{{u"0", kOnboardOffset, -0.9}},                   -200077, "device 43=6616 133=-0.9 116=-0.8"},
        {{equalizes, alone},                               -200077, "device 43=6640 133=0"},
        {{equalizes, alone, {u"0", kEqualizationCoefficients, tNumbers(36)}},     -200077, "device 43=6640 133=36"},
        {{equalizes, alone, {u"0", kEqualizationCoefficients, tNumbers{1, 1.5}}}, -224240, "device 133=1.5 213=1 116=-1 115=1"},
        {{equalizes, alone, {u"0", kEqualizationCoefficients, tNumbers{kNaN}}},   -224240, "device 133=nan 213=0 116=-1 115=1"},

        {{onData},                                         0,       ""},
        {{onData, edge},                                   -214234, "device 43=6644 133=1 19=0 43=5145 133=10099"},
        {{onData, edge, ddc, {kDataProcessingMode, {}}},   -214234, "device 43=6644 133=1 19=0 43=5145 133=10099 43=6610 133=0 19=1"},
        {{onData, edge, ddc, {kDdcCount, 2}},              -214232, "device"},
        {{onData, ddc, {kReferenceTriggerType, tTriggerType::software}},       -200077, "device 43=5145 133=10292 19=10099 19=10230 19=10401"},
        {{onData, edge, level, ddc, {kReferenceTriggerAnalogSource, u"1"}},    -214235, "device 43=5156"},
        {{{kBurstTriggerTime, 1e-3}},                                          -200077, "device 43=6645 133=0.001 115=0"},
        {{onData, edge, level, ddc, {kBurstTriggerTime, 1.05}},                -200077, "device 43=6645 133=1.05 115=1.04858 116=0"},
        {{onData, edge, level, ddc, {kBurstTriggerTime, kNaN}},                -200077, "device 43=6645 133=nan 115=1.04858 116=0"},
    };
    // clang-format on
    for (const auto& [settings, code, items] : refusals) {
        SCOPED_TRACE(std::to_string(code) + ' ' + items);
        apply(settings, false);
        const tStatus2 outcome = verify();
        EXPECT_EQ(outcome.getCode(), code);
        EXPECT_EQ(itemsOf(outcome), items);
        EXPECT_EQ(verify().getCode(), code);
        apply(settings, true);
        ASSERT_EQ(verify().getCode(), 0);
    }
}

TEST_F(Refusals, OfRecordsLastUntilTheFileIsRepaired) {
    const auto sound = folder.files;
    const char *const ddc = folder.kDdcFile, *const resampler = folder.kResamplerFile;
    // clang-format off
    const struct { const char *file, *key; std::optional<std::string> record; i32 code; } damages[]{
        {resampler, nullptr,        {},                                                   -24501},
        {ddc,       "2;0;0;0;",     {},                                                   folder.kNoSuchRecord},
        {ddc,       "2;0;0;0;",     "12345",                                              -224200},
        {ddc,       "2;0;0;0;",     std::string("\14\0\2\0", 4),                          -224200}, // 12, 2
        {ddc,       "2;0;0;0;",     std::string("\0\0\14\0", 4),                          -224200}, // 0, 12
        {ddc,       "1;2;3;0;",     {},                                                   folder.kNoSuchRecord},
        {ddc,       "0;2;3;0;",     "short",                                              -224200},
        {ddc,       "1;2;3;0;",     makeFilterRecord(2, false, 5, {0.5, 0.5}),            -224200},
        {ddc,       "0;2;3;0;",     makeFilterRecord(2, false, 201, tNumbers(101)),       -224200},
        {ddc,       "0;2;3;0;",     makeFilterRecord(2, false, 0xFFFFFFFF, {}),           -224200},
        {ddc,       "0;2;3;0;",     makeFilterRecord(2, false, 0, {}),                    -224200},
        {ddc,       "0;2;3;0;",     makeFilterRecord(2, false, 1, {kNaN}),                -224200},
        {ddc,       "0;2;3;0;",     makeFilterRecord(2, false, 200, tNumbers(100)),       0},
        {resampler, "0;118;100;0;", {},                                                   folder.kNoSuchRecord},
        {resampler, "0;118;100;0;", makeRecord({0, 2001, 1}, {0.5}),                      -224200},
        {resampler, "0;118;100;0;", makeRecord({0, 1, 2}, {0.5}),                         -224200},
        {resampler, "0;118;100;0;", makeRecord({0, 1, 701}, tNumbers(701)),               -224200},
    };
    // clang-format on
    for (const auto& [file, key, record, code] : damages) {
        SCOPED_TRACE(key ? key : file);
        if (!key)
            folder.files.erase(file);
        else if (!record)
            folder.files[file].erase(key);
        else
            folder.files[file][key] = *record;
        folder.write();
        tMeasurementTask other;
        addOspChannels(other, status);
        enableDownConversion(other, status);
        other.verify(status);
        EXPECT_EQ(takeCode(), code);
        folder.files = sound;
        folder.write();
        other.commit(status);
        ASSERT_EQ(takeCode(), 0);
    }
}

TEST_F(Refusals, OfTheFileThatADeviceNames) {
    const std::pair<const char16_t*, i32> names[]{{u"", -50401},
                                                  {u"missing.ind", -24501},
                                                  {u"/osp/ddc.ind", -50003},
                                                  {uR"(\osp\ddc.ind)", -50003},
                                                  {u"C:ddc.ind", -50003},
                                                  {uR"(osp\..\osp\ddc.ind)", -50003}};
    for (const auto& [name, code] : names) {
        const auto& other = plugOspDevice(computer, status, name);
        tMeasurementTask refused;
        addOspChannels(refused, status, computer.configuration.getDeviceName(other.getGUID(), status));
        EXPECT_EQ(takeCode(), code) << toUtf8(name);
    }
}

}
