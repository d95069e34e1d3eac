// The three triggers of an analog input on a simulated board, compiled together as its timing expert does it.

#include "framework/attributes/catalogue/common_values.h"
#include "framework/status/describe.h"
#include "plugin/boards/attributes/initializers.h"
#include "plugin/experts/triggers/pause_trigger_expert.h"
#include "plugin/experts/triggers/reference_trigger_expert.h"
#include "plugin/experts/triggers/start_trigger_expert.h"
#include "tests/plugin/experts/user_settings.h"
#include "tests/simulation/task_on_board.h"

#include <gtest/gtest.h>

#include <ranges>

namespace nZVQLX100 {
namespace {

// clang-format off
constexpr tAttributeList kAttributes({
    5011, 1412, 5127, 5124, 5016, 5015, 5014, 5013, 8755, 5120, 5121, 5123, 5122, 8756, 12062, 6230, 6344,
    5145, 1424, 5172, 5168, 5156, 5155, 5154, 5153, 8757, 5158, 5159, 5161, 5160, 6231, 12063, 5189,
    4966, 5653, 4985, 4992, 4976, 4977, 4969, 4968, 8758, 4979, 4980, 4982, 4981, 8759, 12064, 4864, 4935});
// clang-format on

constexpr u32 kWithAnalogTrigger = 0x70B8, kWithoutAnalogTrigger = 0x70AF;

struct tTriggers {
    explicit tTriggers(u32 productID = kWithAnalogTrigger) : on(productID) {
        attributes.initialize(&on.task, kAttributes);
        start.emplace(context, nTerminals::kAIStartTrigger, comparator, status);
        reference.emplace(context, comparator, status);
        pause.emplace(context, nTerminals::kAIPauseTrigger, comparator, status);
        attributes.addAttributes({&acquisition, &timing}, status);
        getAITimingInitializer(board, status)(attributes, status);
        set({{4935, 10388}, {4864, 10178}});
        EXPECT_EQ(status.getCode(), 0);
    }

    void set(const tUserSettings& settings) {
        setAsUser(attributes, settings, status);
        ASSERT_EQ(status.getCode(), 0);
    }
    double get(u32 id) {
        return castToAttribute<tAttribute<double>>(attributes.getAttribute(id, status), status)->getActualValue();
    }

    tStatus2 compile(const tTriggerSource* channel = nullptr) {
        tStatus2 outcome;
        comparator._restoreDefaults();
        start->compile(timing, channel, {}, nullptr, outcome);
        reference->compile(timing, acquisition, channel, outcome);
        pause->compile(timing, channel, outcome);
        comparator.compile(outcome);
        return outcome;
    }

    tOperations getCommitOperations() {
        tOperations operations;
        for (tTriggerExpert* trigger : getTriggers()) trigger->addCommitControlOperations(operations, status);
        comparator.addCommitControlOperations(operations, status);
        return operations;
    }
    tOperations getUncommitOperations() {
        tOperations operations;
        comparator.addUncommitControlOperations(operations, status);
        for (tTriggerExpert* trigger : getTriggers() | std::views::reverse)
            trigger->addUncommitControlOperations(operations, status);
        return operations;
    }
    std::array<tTriggerExpert*, 3> getTriggers() { return {&*start, &*reference, &*pause}; }

    // What the board's comparator does: selector, mode, levels, channel and coupling.
    std::vector<i64> getComparator() const {
        if (!on.board.comparator) return {};
        const auto& is = *on.board.comparator;
        return {is.sourceSelector, is.comparatorMode, is.firstLevel, is.secondLevel, is.channelIndex, is.acCoupling};
    }

    tStatus2 status;
    tTaskOnBoard on;
    const tDeviceDescriptor& board = *findDeviceDescriptor(on.board.getOptions().productID, status);
    std::unique_ptr<iTerminalUtilities> terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    tMRURouteSpecifierStrategyParamBlock parameterBlock;
    tQIOAttributeMap attributes;
    const tRouteContext context{&on.task, *terminals, on.board.getGUID(), &parameterBlock, attributes};
    tAnalogTriggerSubExpert comparator{context, board, status};
    std::optional<tStartTriggerExpert> start;
    std::optional<tReferenceTriggerExpert> reference;
    std::optional<tPauseTriggerExpert> pause;
    tAttributeEnum<nZVTLXA100::tAcquisitionType> acquisition{4864};
    tAttributeEnum<nZVTLXA100::tSampleTimingType> timing{4935};
};

TEST(Triggers, StartATaskWhenASignalRisesAboveALevel) {
    tTriggers task;
    task.set({{5011, 10099}, {5014, -1.25}, {5013, 0.5}});
    ASSERT_EQ(task.compile().getCode(), 0);
    EXPECT_EQ(task.get(5013), 0.5078125);

    const tOperations commit = task.getCommitOperations(), uncommit = task.getUncommitOperations();
    task.on.run(commit, task.status);
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{2, 3, 448, 422, 0, 0}));
    EXPECT_EQ(task.on.signalAt(u"ai/StartTrigger"), u"AnalogComparisonEvent");
    EXPECT_EQ(task.on.signalAt(u"ai/ReferenceTrigger"), u"Software");
    EXPECT_EQ(task.on.signalAt(u"ai/PauseTrigger"), u"!High");

    ASSERT_EQ(commit.list.size(), 4u);
    ASSERT_EQ(uncommit.list.size(), 4u);
    for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(uncommit.list[3 - i].primitiveID, commit.list[i].primitiveID);
    task.on.run(uncommit, task.status);
    EXPECT_EQ(task.on.board.router.getConnectionCount(), 0u);
    EXPECT_EQ(task.getComparator(), std::vector<i64>());
    EXPECT_EQ(task.status.getCode(), 0);

    task.set({{5011, 10230}});
    ASSERT_EQ(task.compile().getCode(), 0);
    EXPECT_EQ(task.getCommitOperations().list.size(), 3u) << "the comparator is not needed any more";
}

TEST(Triggers, BringEverySourceToTheirTerminal) {
    const struct {
        tUserSettings settings;
        const char16_t *start, *reference, *pause;
        std::vector<i64> comparator = {};
    } cases[]{
        {{}, u"Software", u"Software", u"!High"},
        {{{5011, 10150}, {5127, u"TXF3"}, {5124, 10171}}, u"!TXF3", u"Software", u"!High"},
        {{{5145, 10150}, {5172, u"/dev1/TXF4"}}, u"Software", u"TXF4", u"!High"},
        {{{4966, 10152}, {4985, u"TXF5"}}, u"Software", u"Software", u"!TXF5"},
        {{{4966, 10152}, {4992, 10214}}, u"Software", u"Software", u"TXF1"},
        {{{5011, 10099}, {5015, 10171}, {5016, u"ATXF1"}},
         u"AnalogComparisonEvent",
         u"Software",
         u"!High",
         {3, 0, 512, 512, 0, 0}},
        {{{5145, 10103}, {5161, 5.0}, {5160, -5.0}},
         u"Software",
         u"AnalogComparisonEvent",
         u"!High",
         {2, 2, 768, 256, 0, 0}},
        {{{5145, 10103}, {5161, 5.0}, {5160, -5.0}, {5159, 10208}},
         u"Software",
         u"!AnalogComparisonEvent",
         u"!High",
         {2, 2, 768, 256, 0, 0}},
        {{{4966, 10101}, {4977, 10107}, {4968, 1.0}},
         u"Software",
         u"Software",
         u"!AnalogComparisonEvent",
         {2, 4, 563, 512, 0, 0}},
        {{{4966, 10103}, {4982, 5.0}}, u"Software", u"Software", u"!AnalogComparisonEvent", {2, 2, 768, 512, 0, 0}},
        {{{4966, 10103}, {4982, 5.0}, {4980, 10251}},
         u"Software",
         u"Software",
         u"AnalogComparisonEvent",
         {2, 2, 768, 512, 0, 0}},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        tTriggers task;
        task.set(expected.settings);
        ASSERT_EQ(task.compile().getCode(), 0);
        task.on.run(task.getCommitOperations(), task.status);
        EXPECT_EQ(task.status.getCode(), 0);
        EXPECT_EQ(task.on.signalAt(u"ai/StartTrigger"), expected.start);
        EXPECT_EQ(task.on.signalAt(u"ai/ReferenceTrigger"), expected.reference);
        EXPECT_EQ(task.on.signalAt(u"ai/PauseTrigger"), expected.pause);
        EXPECT_EQ(task.getComparator(), expected.comparator);
    }
}

TEST(Triggers, ShareTheComparatorOrSayWhoDisagrees) {
    const tUserSettings agreed{{5011, 10099}, {5145, 10099}, {4966, 10101}, {5161, 1.0}};
    const struct {
        tUserSetting change;
        std::vector<u32> named; // the newcomer's attribute first
    } cases[]{
        {{5156, u"ATXF1"}, {5156, 5016}}, {{5155, 10171}, {5155, 5015}}, {{5154, 2.0}, {5154, 5014}},
        {{5153, 1.0}, {5153, 5013}},      {{5145, 10103}, {5145, 5011}}, {{4969, 2.0}, {4969, 5014}},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.change.first);
        tTriggers task;
        task.set(agreed);
        task.set({expected.change});
        const tStatus2 conflict = task.compile();
        EXPECT_EQ(conflict.getCode(), -200261);
        EXPECT_EQ(getAttributesNamedIn(conflict), expected.named);

        task.set(agreed);
        for (const auto& [level, code] : {std::pair(5.0, 768), std::pair(-5.0, 256)}) {
            task.set({{5014, level}, {5154, level}, {4969, level}, {5153, 0.0}, {5155, 10280}, {5156, u"ATXF0"}});
            ASSERT_EQ(task.compile().getCode(), 0);
            task.on.run(task.getCommitOperations(), task.status);
            EXPECT_EQ(task.getComparator(), (std::vector<i64>{2, 1, code, code, 0, 0}));
        }
    }
}

// Falls with the voltage, and ends at 8.
struct tFallingScale final : nZVORB100::tInterface<tFallingScale, nZVMEL200::iChannelExpertScaler> {
    double scale(double value, u32, nZVMEL200::tScaling scaling, u32, u32* isReversed, tStatus2& status) override {
        *isReversed = 1;
        if (scaling == nZVMEL200::tScaling::fromHereToLastChild) return value * -2.0;
        if (value > 8.0) raise(status, kOutOfRange);
        return value / -2.0;
    }
};

TEST(Triggers, WatchAChannelInTheUnitOfItsUser) {
    using nZVTLXA100::tCoupling;
    tFallingScale scale;
    const tTriggerSource channel{
        .range = {-5.0, 5.0}, .scaler = &scale, .channelName = u"ai4", .channelIndex = 3, .coupling = tCoupling::ac};
    tTriggers task;
    task.set({{5011, 10099}, {5016, u"ai4"}, {5014, 2.0}, {5013, 1.0}});
    EXPECT_EQ(task.start->_attributeForTriggerType(task.status), task.attributes.getAttribute(5016, task.status));
    EXPECT_EQ(task.reference->_attributeForTriggerType(task.status), nullptr);
    ASSERT_EQ(task.compile(&channel).getCode(), 0);
    task.on.run(task.getCommitOperations(), task.status);
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{1, 4, 461, 410, 3, 1})) << "above for the user is below in volts";
    EXPECT_EQ(task.get(5014), 1.9921875);
    EXPECT_EQ(task.get(5013), 0.99609375);

    for (const double outside : {8.5, -10.1, std::numeric_limits<double>::quiet_NaN()}) {
        castTo<tAttribute<double>>(task.attributes.getAttribute(5014, task.status))
            ->setDefaultValue(outside, task.status);
        const tStatus2 refused = task.compile(&channel);
        EXPECT_EQ(refused.getCode(), kValueNotAllowed);
        EXPECT_NE(describe(refused).find(u"at most 10; at least -9.98046875; channel \"ai4\""), std::u16string::npos);
    }

    task.set({{5011, 10103}, {5120, u"ai4"}, {5123, 4.0}, {5122, -2.0}});
    ASSERT_EQ(task.compile(&channel).getCode(), 0);
    task.on.run(task.getCommitOperations(), task.status);
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{1, 2, 614, 307, 3, 1}));
    EXPECT_EQ(task.status.getCode(), 0);

    task.set({{8756, 10050}});
    const tStatus2 conflict = task.compile(&channel);
    EXPECT_EQ(conflict.getCode(), -200261);
    EXPECT_EQ(getAttributesNamedIn(conflict), (std::vector<u32>{8756, 100}));
    task.set({{5120, u"ATXF0"}});
    ASSERT_EQ(task.compile().getCode(), 0);
    task.on.run(task.getCommitOperations(), task.status);
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{2, 2, 717, 410, 0, 0}));
}

TEST(Triggers, RefuseWhatTheBoardCannotDo) {
    const struct {
        u32 board;
        tUserSettings settings;
        i32 code;
        std::vector<u32> named;
    } cases[]{
        {kWithAnalogTrigger, {{5011, 10150}, {5127, u""}}, -200797, {5127}},
        {kWithAnalogTrigger, {{4966, 10152}, {4935, 10390}}, -200262, {4966, 4935}},
        {kWithAnalogTrigger, {{5145, 10150}, {4864, 10123}}, -200358, {5145, 4864}},
        {kWithAnalogTrigger, {{5011, 10099}, {5016, u"ai0"}}, -200265, {5016}},
        {kWithAnalogTrigger, {{5011, 10099}, {5014, -10.000002}}, kValueNotAllowed, {5014}},
        {kWithAnalogTrigger, {{5011, 10099}, {5014, -10.0000005}}, 0, {}},
        {kWithAnalogTrigger, {{5011, 10099}, {5014, 9.99}}, kValueNotAllowed, {5014}},
        {kWithAnalogTrigger, {{5011, 10099}, {5013, 11.0}}, kValueNotAllowed, {5013}},
        {kWithAnalogTrigger, {{5011, 10099}, {5013, -1.0}}, 0, {}},
        {kWithAnalogTrigger, {{5011, 10103}}, -200082, {5123, 5122}},
        {kWithAnalogTrigger, {{5011, 10103}, {5123, 11.0}}, kValueNotAllowed, {5123}},
        {kWithAnalogTrigger, {{5011, 10103}, {5122, -10.0000005}}, kValueNotAllowed, {5122}},
        {kWithAnalogTrigger, {{6230, 1.0}}, -200333, {6230}},
        {kWithAnalogTrigger, {{6230, 5e9}}, -200334, {6230}},
        {kWithoutAnalogTrigger, {{5011, 10150}, {5014, 1.0}, {8756, 10050}}, -200214, {5014, 8756}},
        {kWithoutAnalogTrigger, {{5011, 10150}}, 0, {}},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        tTriggers task(expected.board);
        task.set(expected.settings);
        const tStatus2 outcome = task.compile();
        EXPECT_EQ(outcome.getCode(), expected.code);
        EXPECT_EQ(getAttributesNamedIn(outcome), expected.named);
    }
}

// Ranges keep these types from users.
TEST(Triggers, IgnoreTheAnalogTypeOfTheOtherKindAndRefuseItsDigitalOne) {
    const struct {
        i32 start, pause, code;
    } cases[]{{10101, 10099, 0}, {10152, 10230, kUndefined}, {10230, 10150, kUndefined}};
    for (const auto& expected : cases) {
        tTriggers task;
        task.set({{5011, 10150}, {4966, 10152}});
        ASSERT_EQ(task.compile().getCode(), 0);
        task.start->getTriggerType().setDefaultValue(expected.start, task.status);
        task.pause->getTriggerType().setDefaultValue(expected.pause, task.status);
        EXPECT_EQ(task.compile().getCode(), expected.code);
        if (expected.code != 0) continue;
        task.on.run(task.getCommitOperations(), task.status);
        EXPECT_EQ(task.on.signalAt(u"ai/StartTrigger"), u"-");
        EXPECT_EQ(task.on.signalAt(u"ai/PauseTrigger"), u"-");
        EXPECT_EQ(task.getComparator(), std::vector<i64>());
        EXPECT_EQ(task.status.getCode(), 0);
    }
}

TEST(Triggers, GiveTheTimingItsNumbers) {
    tTriggers task;
    const auto compileStart = [&](nZVMEL200::tAttributeBase* externalClock) {
        tStatus2 outcome;
        const u32 ticks = task.start->compile(task.timing, nullptr, {1e3, 1e8}, externalClock, outcome);
        return std::pair(outcome.getCode(), ticks);
    };
    tAttribute<tCaseInsensitiveBasicString> clock{6226};
    EXPECT_EQ(compileStart(&clock), std::pair(0, 2u));
    EXPECT_FALSE(task.start->_convertWidthUnits(1e3, task.status).isKnown());
    task.set({{6230, 2.5e-8}, {6344, 10364}});
    EXPECT_EQ(compileStart(nullptr), std::pair(0, 3u));
    EXPECT_DOUBLE_EQ(task.get(6230), 3e-8);
    EXPECT_EQ(compileStart(&clock).first, -200436);
    EXPECT_DOUBLE_EQ(task.start->_convertWidthUnits(1e3, task.status).getValue(task.status), 4e7);
    task.set({{6230, 4.0}, {6344, 10286}});
    EXPECT_EQ(task.start->_convertWidthUnits(1e3, task.status).getValue(task.status), 250.0);

    task.set({{5189, 1000u}});
    EXPECT_EQ(task.reference->compile(task.timing, task.acquisition, nullptr, task.status), 0u);
    task.set({{5145, 10150}});
    EXPECT_EQ(task.reference->compile(task.timing, task.acquisition, nullptr, task.status), 1000u);
    EXPECT_EQ(task.status.getCode(), 0);
}

}
}
