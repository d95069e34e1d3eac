// The settings of the lab board's scope: which values a task accepts, and what they change.

#include "framework/attributes/attribute_info.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/board_fixture.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"
#include "tests/plugin/experts/user_settings.h"

namespace {

using nZVMEL200::iAttribute;

constexpr u32 kScope = nSimulation::kProductWithDigitizer;

class ScopeSettings : public BoardFixture {
  protected:
    ScopeSettings() {
        plug(kScope);
        add(task, u"scopeCh0", status);
    }
    void TearDown() override { EXPECT_EQ(status.getCode(), 0); }

    iAttribute* find(u32 id, bool isOfChannel) {
        return isOfChannel ? task.getAttribute(id, u"scopeCh0", status) : task.getAttribute(id, status);
    }

    tMeasurementTask task;
};

// Whether the attribute takes another value than its default.
struct tCanChange {
    iAttribute* attribute;

    template <class T> static T makeOther(const T& value) {
        if constexpr (std::is_arithmetic_v<T>)
            return value + 1;
        else if constexpr (std::is_same_v<T, tText>)
            return u"TXF0";
        else
            return {{}};
    }
    template <class T> bool accepts() const {
        auto* const typed = castTo<tAttribute<T>>(attribute);
        if (!typed) return false;
        tStatus2 changing, restoring;
        typed->setValue(tAttributeState::byUser, makeOther(typed->getDefaultValue()), changing);
        EXPECT_TRUE(changing.isNotFatal() || changing.getCode() == -200077) << typed->getID();
        EXPECT_EQ(typed->getRequestedValue() == typed->getDefaultValue(), changing.isFatal()) << typed->getID();
        typed->restoreDefault(restoring);
        return changing.isNotFatal();
    }
    bool operator()() const {
        return accepts<i32>() || accepts<u32>() || accepts<u64>() || accepts<double>() || accepts<tText>() ||
               accepts<tTexts>() || accepts<tNumbers>();
    }
};

TEST_F(ScopeSettings, FactsOfTheHardwareKeepTheirDefaults) {
    for (const u32 id : std::initializer_list<u32>{kOnboardTimebaseRate, kMinimumTimebaseRate, kMaximumTimebaseDivisor,
                                                   kDividerBaseFrequency})
        EXPECT_FALSE(tCanChange{find(id, false)}()) << id;
    task.set(kOnboardTimebaseRate, 1e8, status);
    task.set(kStartedEventDestinations, tTexts(), status);
    task.verify(status);
}

TEST_F(ScopeSettings, OfTheDigitizerFollowTheLabBoardsOwn) {
    EXPECT_FALSE(tCanChange{find(kTriggerModifier, false)}());
    EXPECT_FALSE(tCanChange{find(kAttenuation, true)}());
    task.set(kAttenuation, u"scopeCh0", 1.0, status);
    task.set(kProbeAttenuation, u"scopeCh0", 10.0, status);
    task.verify(status);
    EXPECT_EQ(task.get(kAttenuation, u"scopeCh0", status), 10.0);
}

TEST_F(ScopeSettings, SoftwareOfOtherDigitizersMaySetWhatTheBoardDoesNotHave) {
    task.set(kPhaseDelay, 1e-9, status);
    task.set(kStartedEventDestinations, tTexts{u"TXF5"}, status);
    task.verify(status);
}

// Sets the default in a user's place. False when there is nothing to set.
struct tSetDefault {
    iAttribute* attribute;
    tStatus2& status;

    template <class T> bool set() const {
        auto* const typed = castTo<tAttribute<T>>(attribute);
        if (!typed || typed->getState() == tAttributeState::byUser) return false;
        typed->setValue(tAttributeState::byUser, T(typed->getDefaultValue()), status);
        return true;
    }
    bool operator()() const {
        return set<i32>() || set<u32>() || set<u64>() || set<double>() || set<tText>() || set<tTexts>() ||
               set<tNumbers>();
    }
};

// The codes are left out: they count whenever the user sets them.
TEST_F(ScopeSettings, ADefaultThatIsSetChangesNothing) {
    const std::set<u32> codes{kOffsetDacCode.number,       kTrimCap1Code.number,         kTrimCap2Code.number,
                              kLowThresholdDacCode.number, kHighThresholdDacCode.number, kEdgeTriggerCondition.number};
    const auto getSettings = [&](tMeasurementTask& wanted) {
        wanted.verify(status);
        std::vector<std::vector<u8>> all;
        for (const auto& primitive : wanted.getPrimitives()) all.push_back(primitive.settings.value().bytes);
        return all;
    };
    const tUserSettings kinds[]{
        {},
        {{kReferenceTriggerType, tTriggerType::analogEdge}, {kReferenceTriggerAnalogSource, u"scopeCh0"}},
        {{kReferenceTriggerType, tTriggerType::analogEdge},
         {kReferenceTriggerAnalogSource, u"scopeCh0"},
         {kReferenceTriggerAnalogSlope, tSlope::falling}},
        {{kReferenceTriggerType, tTriggerType::analogWindow},
         {kReferenceTriggerWindowSource, u"scopeCh0"},
         {kReferenceTriggerWindowTop, 0.5}},
        {{kReferenceTriggerType, tTriggerType::digitalEdge}},
        {{kTimebaseSource, u"TXF0"}, {kTimebaseRate, 5e6}},
    };
    for (const tUserSettings& kind : kinds) {
        SCOPED_TRACE(&kind - kinds);
        tMeasurementTask changed;
        add(changed, u"scopeCh0", status);
        setAsUser(changed, kind, status);
        const auto expected = getSettings(changed);
        for (const nZVTLXA100::tAttributeInfo& info : nZVTLXA100::getAllAttributes())
            for (const bool isOfChannel : {false, true}) {
                iAttribute* const attribute = isOfChannel ? changed.getAttribute(info.number, u"scopeCh0", status)
                                                          : changed.getAttribute(info.number, status);
                if (codes.contains(info.number) || !tSetDefault{attribute, status}()) continue;
                EXPECT_TRUE(getSettings(changed) == expected) << info.name;
                ASSERT_EQ(status.getCode(), 0) << info.name << ": " << toUtf8(describe(status));
            }
    }
}

TEST_F(ScopeSettings, ACodeThatIsSetIsSentAlsoWhenItIsTheDefault) {
    // On a factory EEPROM the trim codes are the defaults.
    tMemoryEeprom eeprom;
    eeprom.bytes = board->digitizerEEPROM->bytes;
    nZVHSDR4QLR100::tLanvexEepromMap map(kScope, status);
    open(map, eeprom, status);
    for (const char* const entry :
         {"TrimCap1;Channel=0;Range=1.000000e+001;", "TrimCap2;Channel=0;Range=1.000000e+001;"})
        map.setUnsignedValue(entry, 21, status);
    map.commit(status);
    board->digitizerEEPROM->bytes = eeprom.bytes;

    tMeasurementTask coded;
    add(coded, u"scopeCh0", status);
    setAsUser(coded,
              {{kReferenceTriggerType, tTriggerType::analogEdge},
               {kReferenceTriggerAnalogSource, u"scopeCh0"},
               {kReferenceTriggerAnalogSlope, tSlope::falling},
               {kReferenceTriggerAnalogLevel, 2.0}},
              status);
    coded.set(kEdgeTriggerCondition, tEdgeTriggerCondition::highThreshold, status);
    coded.set(kLowThresholdDacCode, 0u, status);
    coded.set(kOffsetDacCode, u"scopeCh0", 0u, status);
    for (const auto id : {kTrimCap1Code, kTrimCap2Code}) coded.set(id, u"scopeCh0", 15u, status);
    coded.start(status);
    const auto sent = board->digitizer->getSettings().value();
    EXPECT_EQ(sent.trigger.analogTriggerModeCode, nZVHSDR4QLR100::nAnalogTriggerMode::kHighThreshold);
    EXPECT_EQ(sent.trigger.lowThresholdDacCode, 0u);
    EXPECT_EQ(sent.channels[0].offsetDacCode, 0u);
    EXPECT_EQ(sent.channels[0].trimCap1Code, 15u);
    EXPECT_EQ(sent.channels[0].trimCap2Code, 15u);
}

TEST_F(ScopeSettings, AnOffsetCodeMovesTheLimitsButNotTheVoltages) {
    const auto measure = [&](double volts) {
        board->digitizer->getInputs().drive(nSimulation::kFirstScopeTerminal, nSimulation::constant(volts));
        std::array<double, 1> values{};
        task.start(status);
        task.read(1, 100, values, nullptr, status);
        task.stop(status);
        return values[0];
    };
    task.set(kMinimum, u"scopeCh0", -1.0, status);
    task.set(kMaximum, u"scopeCh0", 1.0, status);
    for (const u32 code : {0u, 1000u, 3000u}) {
        task.set(kOffsetDacCode, u"scopeCh0", code, status);
        EXPECT_NEAR(measure(0.5), 0.5, 0.01) << code;
        for (const auto limit : {kMinimum, kMaximum}) {
            const double volts = task.get(limit, u"scopeCh0", status);
            EXPECT_NEAR(measure(volts), volts, 0.01) << code;
        }
    }
}

TEST_F(ScopeSettings, TheRunningScopeGoesBackToItsOwnThresholdWhenTheUsersIsTakenBack) {
    const auto getThreshold = [&] { return board->digitizer->getSettings()->trigger.highThresholdDacCode; };
    task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
    task.set(kReferenceTriggerAnalogSource, u"scopeCh0", status);
    task.set(kReferenceTriggerAnalogLevel, 2.0, status);
    task.start(status);
    const u32 chosen = getThreshold();
    task.set(kHighThresholdDacCode, 10u, status);
    EXPECT_EQ(getThreshold(), 10u);
    task.set(kHighThresholdDacCode, 0u, status);
    EXPECT_EQ(getThreshold(), 0u);
    const auto takeBack = [&](tStatus2& outcome) {
        castTo<nZVMEL200::tAttribute<u32>>(find(kHighThresholdDacCode, false))->restoreDefault(outcome);
    };
    takeBack(status);
    EXPECT_EQ(getThreshold(), chosen);
    EXPECT_EQ(task.get(kHighThresholdDacCode, status), chosen);
    task.stop(status);

    task.set(kHighThresholdDacCode, 10u, status);
    task.start(status);
    board->log.failRequest(0, kInjected);
    EXPECT_EQ(CODE_OF(takeBack(own)), kInjected);
    task.stop(status);
    task.set(kSamplesPerChannel, u64{100}, status); // so that the next start compiles
    task.start(status);
    EXPECT_EQ(getThreshold(), 10u);
}

TEST_F(ScopeSettings, SourcesHaveToExist) {
    const auto expectRefused = [&](const char* text) {
        tStatus2 outcome;
        task.verify(outcome);
        EXPECT_EQ(outcome.getCode(), -200077);
        EXPECT_TRUE(mentions(outcome, text)) << toUtf8(describe(outcome));
    };
    for (const char16_t* const nothing : {u"", u"None"}) {
        task.set(kTimebaseSource, nothing, status);
        expectRefused("timebaseSource");
    }
    task.set(kTimebaseSource, u"OnboardClock", status);
    task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
    task.set(kReferenceTriggerAnalogSource, u"", status); // as the input that the task does not have is named
    expectRefused("= \"\"; allowed: \"scopeCh0\" (");
}

TEST_F(ScopeSettings, AReadNamesTheOneThatKeepsAChannelFromIt) {
    add(task, u"scopeCh1", status);
    task.set(kInterleaveChannels, 0u, status);
    task.start(status);
    std::array<double, 2> values{};
    tStatus2 outcome;
    task.read(1, 100, values, nullptr, outcome);
    EXPECT_EQ(outcome.getCode(), -223400);
    EXPECT_TRUE(mentions(outcome, "interleaveChannels (6633")) << toUtf8(describe(outcome));
}

}
