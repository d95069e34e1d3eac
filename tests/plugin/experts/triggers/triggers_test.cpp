// The three triggers of an analog input on a simulated board, compiled together as its timing expert does it.

#include "framework/attributes/catalogue/analog_input.h"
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
    kStartTriggerType, kStartTriggerDestinations, kStartTriggerDigitalSource, kStartTriggerDigitalEdge,
    kStartTriggerAnalogSource, kStartTriggerAnalogSlope, kStartTriggerAnalogLevel, kStartTriggerAnalogHysteresis,
    kStartTriggerAnalogCoupling, kStartTriggerWindowSource, kStartTriggerWindowCondition, kStartTriggerWindowTop,
    kStartTriggerWindowBottom, kStartTriggerWindowCoupling, kStartTriggerTerminal, kStartDelay, kStartDelayUnits,
    kReferenceTriggerType, kReferenceTriggerDestinations, kReferenceTriggerDigitalSource,
    kReferenceTriggerDigitalEdge, kReferenceTriggerAnalogSource, kReferenceTriggerAnalogSlope,
    kReferenceTriggerAnalogLevel, kReferenceTriggerAnalogHysteresis, kReferenceTriggerAnalogCoupling,
    kReferenceTriggerWindowSource, kReferenceTriggerWindowCondition, kReferenceTriggerWindowTop,
    kReferenceTriggerWindowBottom, kReferenceTriggerWindowCoupling, kReferenceTriggerTerminal, kPretriggerSamples,
    kPauseTriggerType, kPauseTriggerDestinations, kPauseTriggerDigitalSource, kPauseTriggerDigitalLevel,
    kPauseTriggerAnalogSource, kPauseTriggerAnalogCondition, kPauseTriggerAnalogLevel, kPauseTriggerAnalogHysteresis,
    kPauseTriggerAnalogCoupling, kPauseTriggerWindowSource, kPauseTriggerWindowCondition, kPauseTriggerWindowTop,
    kPauseTriggerWindowBottom, kPauseTriggerWindowCoupling, kPauseTriggerTerminal, kAcquisitionType, kTimingType});
// clang-format on

using enum tTriggerType;

constexpr u32 kWithAnalogTrigger = 0x70B8, kWithoutAnalogTrigger = 0x70AF;

// The order of the members counts: board needs the options of on, context refers to on, terminals,
// parameterBlock and attributes, and comparator needs context and board. The three experts are
// optionals so that the constructor's body can build them after the attribute map has been filled.
// All three get the same comparator, which is what lets them disagree about it.
struct tTriggers {
    explicit tTriggers(u32 productID = kWithAnalogTrigger) : on(productID) {
        attributes.initialize(&on.task, kAttributes);
        start.emplace(context, nTerminals::kAIStartTrigger, comparator, status);
        reference.emplace(context, comparator, status);
        pause.emplace(context, nTerminals::kAIPauseTrigger, comparator, status);
        // The map gets the addresses of these two members, so a setting made by ID through set
        // reaches the same objects that compile hands to the experts.
        attributes.addAttributes({&acquisition, &timing}, status);
        getAITimingInitializer(board, status)(attributes, status);
        set({{kTimingType, tSampleTimingType::sampleClock}, {kAcquisitionType, tAcquisitionType::finite}});
        // EXPECT and not ASSERT, because gtest's ASSERT macros return from the function, which a
        // constructor does not allow.
        EXPECT_EQ(status.getCode(), 0);
    }

    void set(const tUserSettings& settings) {
        setAsUser(attributes, settings, status);
        // A failed ASSERT leaves only this function; the test that called it goes on.
        ASSERT_EQ(status.getCode(), 0);
    }
    double get(u32 id) {
        // The actual value can differ from what the user asked for, because compiling rounds it to
        // what the board can do.
        return castToAttribute<tAttribute<double>>(attributes.getAttribute(id, status), status)->getActualValue();
    }

    tStatus2 compile(const tTriggerSource* channel = nullptr) {
        // Failures land in a status of their own, so a test can expect one and go on with
        // task.status still at 0.
        tStatus2 outcome;
        // Several tests compile the same task more than once with other levels or types, so the
        // shared comparator starts over before the triggers make their demands.
        comparator._restoreDefaults();
        // The order decides who is named in a conflict: start asks first, and reference and pause
        // are the newcomers. The comparator compiles last, when all three have asked. The empty
        // braces leave out the rates for the start delay, which GiveTheTimingItsNumbers passes
        // itself.
        start->compile(timing, channel, {}, nullptr, outcome);
        reference->compile(timing, acquisition, channel, outcome);
        pause->compile(timing, channel, outcome);
        comparator.compile(outcome);
        return outcome;
    }

    tOperations getCommitOperations() {
        tOperations operations;
        // Commit goes through the triggers in the order of getTriggers and ends with the
        // comparator; getUncommitOperations has to mirror this, so a change to one order needs the
        // same change to the other.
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
        // An empty vector says that nothing has configured the comparator, or that an uncommit has
        // released it.
        if (!on.board.comparator) return {};
        const auto& is = *on.board.comparator;
        // In the expectations below, selector 1 is a channel, 2 is ATXF0 and 3 is ATXF1. Modes 0
        // and 1 are falling and rising without hysteresis, 2 is a window, 3 is rising and 4
        // falling with hysteresis. The first level is the upper one, or equal to the second.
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
    tAttributeEnum<nZVTLXA100::tAcquisitionType> acquisition{kAcquisitionType};
    tAttributeEnum<nZVTLXA100::tSampleTimingType> timing{kTimingType};
};

TEST(Triggers, StartATaskWhenASignalRisesAboveALevel) {
    tTriggers task;
    task.set(
        {{kStartTriggerType, analogEdge}, {kStartTriggerAnalogLevel, -1.25}, {kStartTriggerAnalogHysteresis, 0.5}});
    ASSERT_EQ(task.compile().getCode(), 0);
    // Levels become 10-bit codes over -10 to 10 V, so a step is 20 / 1024 = 0.01953125 V and 0 V
    // is code 512. A hysteresis of 0.5 V is 25.6 steps, rounded to 26, and 26 steps are 0.5078125
    // V.
    EXPECT_EQ(task.get(kStartTriggerAnalogHysteresis), 0.5078125);

    const tOperations commit = task.getCommitOperations(), uncommit = task.getUncommitOperations();
    task.on.run(commit, task.status);
    // -1.25 V lies 64 steps below 0 V, hence 512 - 64 = 448. For a rising edge the hysteresis
    // reaches downwards: 448 - 26 = 422.
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{2, 3, 448, 422, 0, 0}));
    EXPECT_EQ(task.on.signalAt(u"ai/StartTrigger"), u"AnalogComparisonEvent");
    EXPECT_EQ(task.on.signalAt(u"ai/ReferenceTrigger"), u"Software");
    // The exclamation mark stands for an inverted route. Triggers without a type are routed too,
    // which is why all three terminals have a signal here.
    EXPECT_EQ(task.on.signalAt(u"ai/PauseTrigger"), u"!High");

    // One operation for each trigger and one for the comparator.
    ASSERT_EQ(commit.list.size(), 4u);
    ASSERT_EQ(uncommit.list.size(), 4u);
    // The last primitive to be committed is the first to be uncommitted.
    for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(uncommit.list[3 - i].primitiveID, commit.list[i].primitiveID);
    task.on.run(uncommit, task.status);
    EXPECT_EQ(task.on.board.router.getConnectionCount(), 0u);
    EXPECT_EQ(task.getComparator(), std::vector<i64>());
    EXPECT_EQ(task.status.getCode(), 0);

    task.set({{kStartTriggerType, none}});
    ASSERT_EQ(task.compile().getCode(), 0);
    EXPECT_EQ(task.getCommitOperations().list.size(), 3u) << "the comparator is not needed any more";
}

TEST(Triggers, BringEverySourceToTheirTerminal) {
    const struct {
        tUserSettings settings;
        const char16_t *start, *reference, *pause;
        // Stays empty in the cases without an analog trigger, and then getComparator must come
        // back empty too.
        std::vector<i64> comparator = {};
    } cases[]{
        // clang-format off
        {{}, u"Software", u"Software", u"!High"},
        {{{kStartTriggerType, digitalEdge}, {kStartTriggerDigitalSource, u"TXF3"},
          {kStartTriggerDigitalEdge, tEdge::falling}},
         u"!TXF3", u"Software", u"!High"},
        {{{kReferenceTriggerType, digitalEdge}, {kReferenceTriggerDigitalSource, u"/dev1/TXF4"}},
         u"Software", u"TXF4", u"!High"},
        {{{kPauseTriggerType, digitalLevel}, {kPauseTriggerDigitalSource, u"TXF5"}},
         u"Software", u"Software", u"!TXF5"},
        {{{kPauseTriggerType, digitalLevel}, {kPauseTriggerDigitalLevel, tLevel::low}},
         u"Software", u"Software", u"TXF1"},
        {{{kStartTriggerType, analogEdge}, {kStartTriggerAnalogSlope, tSlope::falling},
          {kStartTriggerAnalogSource, u"ATXF1"}},
         u"AnalogComparisonEvent", u"Software", u"!High", {3, 0, 512, 512, 0, 0}},
        {{{kReferenceTriggerType, analogWindow}, {kReferenceTriggerWindowTop, 5.0},
          {kReferenceTriggerWindowBottom, -5.0}},
         u"Software", u"AnalogComparisonEvent", u"!High", {2, 2, 768, 256, 0, 0}},
        {{{kReferenceTriggerType, analogWindow}, {kReferenceTriggerWindowTop, 5.0},
          {kReferenceTriggerWindowBottom, -5.0}, {kReferenceTriggerWindowCondition, tWindowTriggerCondition1::leaving}},
         u"Software", u"!AnalogComparisonEvent", u"!High", {2, 2, 768, 256, 0, 0}},
        {{{kPauseTriggerType, analogLevel}, {kPauseTriggerAnalogCondition, tActiveLevel::below},
          {kPauseTriggerAnalogHysteresis, 1.0}},
         u"Software", u"Software", u"!AnalogComparisonEvent", {2, 4, 563, 512, 0, 0}},
        {{{kPauseTriggerType, analogWindow}, {kPauseTriggerWindowTop, 5.0}},
         u"Software", u"Software", u"!AnalogComparisonEvent", {2, 2, 768, 512, 0, 0}},
        {{{kPauseTriggerType, analogWindow}, {kPauseTriggerWindowTop, 5.0},
          {kPauseTriggerWindowCondition, tWindowTriggerCondition2::outside}},
         u"Software", u"Software", u"AnalogComparisonEvent", {2, 2, 768, 512, 0, 0}},
        // clang-format on
    };
    // Each case starts from a new task, so whatever it does not set has its default: the window
    // bottom left out of the last two is 0 V, code 512. 5 V is 256 steps, hence 768 and 256 for
    // the window from 5 to -5 V. A hysteresis of 1 V is 51.2 steps, rounded to 51, and reaches
    // upwards for a level watched from below: 512 + 51 = 563.
    for (const auto& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        tTriggers task;
        task.set(expected.settings);
        ASSERT_EQ(task.compile().getCode(), 0);
        task.on.run(task.getCommitOperations(), task.status);
        EXPECT_EQ(task.status.getCode(), 0);
        EXPECT_EQ(task.on.signalAt(u"ai/StartTrigger"), expected.start);
        EXPECT_EQ(task.on.signalAt(u"ai/ReferenceTrigger"), expected.reference);
        // A pause on a high level arrives inverted and one on a low level does not. Windows have a
        // single comparator mode, so inside and outside, or entering and leaving, differ only in
        // the inversion of the route, with the same codes.
        EXPECT_EQ(task.on.signalAt(u"ai/PauseTrigger"), expected.pause);
        EXPECT_EQ(task.getComparator(), expected.comparator);
    }
}

TEST(Triggers, ShareTheComparatorOrSayWhoDisagrees) {
    // Edge triggers do not use the window top. It is set for the case that turns the reference
    // trigger into a window: with top and bottom both at 0 V, that would fail for an empty window
    // and not for the disagreement.
    const tUserSettings agreed{{kStartTriggerType, analogEdge},
                               {kReferenceTriggerType, analogEdge},
                               {kPauseTriggerType, analogLevel},
                               {kReferenceTriggerWindowTop, 1.0}};
    const struct {
        tUserSetting change;
        std::vector<u32> named; // the newcomer's attribute first
    } cases[]{
        {{kReferenceTriggerAnalogSource, u"ATXF1"}, {kReferenceTriggerAnalogSource, kStartTriggerAnalogSource}},
        {{kReferenceTriggerAnalogSlope, tSlope::falling}, {kReferenceTriggerAnalogSlope, kStartTriggerAnalogSlope}},
        {{kReferenceTriggerAnalogLevel, 2.0}, {kReferenceTriggerAnalogLevel, kStartTriggerAnalogLevel}},
        {{kReferenceTriggerAnalogHysteresis, 1.0}, {kReferenceTriggerAnalogHysteresis, kStartTriggerAnalogHysteresis}},
        {{kReferenceTriggerType, analogWindow}, {kReferenceTriggerType, kStartTriggerType}},
        {{kPauseTriggerAnalogLevel, 2.0}, {kPauseTriggerAnalogLevel, kStartTriggerAnalogLevel}},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.change.id);
        tTriggers task;
        task.set(agreed);
        task.set({expected.change});
        const tStatus2 conflict = task.compile();
        // Each change makes one trigger differ from the start trigger in one respect. A pause
        // trigger that differs is also reported against start, the first to ask, and not against
        // reference.
        EXPECT_EQ(conflict.getCode(), -200261);
        EXPECT_EQ(getAttributesNamedIn(conflict), expected.named);

        // This brings back the types but not the level, slope, hysteresis or source that a case
        // has changed, so the settings in the loop put those right one by one.
        task.set(agreed);
        // Two rounds on the same task show that a new level replaces the committed one: 5 V is 512
        // + 256 = 768 and -5 V is 512 - 256 = 256.
        for (const auto& [level, code] : {std::pair(5.0, 768), std::pair(-5.0, 256)}) {
            task.set({{kStartTriggerAnalogLevel, level},
                      {kReferenceTriggerAnalogLevel, level},
                      {kPauseTriggerAnalogLevel, level},
                      {kReferenceTriggerAnalogHysteresis, 0.0},
                      {kReferenceTriggerAnalogSlope, tSlope::rising},
                      {kReferenceTriggerAnalogSource, u"ATXF0"}});
            ASSERT_EQ(task.compile().getCode(), 0);
            task.on.run(task.getCommitOperations(), task.status);
            // Without hysteresis both levels hold the same code, and the mode is the plain rising
            // one.
            EXPECT_EQ(task.getComparator(), (std::vector<i64>{2, 1, code, code, 0, 0}));
        }
    }
}

// Falls with the voltage, and ends at 8.
struct tFallingScale final : nZVORB100::tInterface<tFallingScale, nZVMEL200::iChannelExpertScaler> {
    // One direction multiplies by -2 and takes volts to the user's unit; the other divides by -2
    // and takes a user's 2.0 to -1 V. Only the second can fail, for values above 8. Since
    // isReversed is set, high and low change places between the two units.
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
    // The channel's range is half as wide as that of the ATXF terminals, so a step here is 10 /
    // 1024 = 0.009765625 V.
    const tTriggerSource channel{
        .range = {-5.0, 5.0}, .scaler = &scale, .channelName = u"ai4", .channelIndex = 3, .coupling = tCoupling::ac};
    tTriggers task;
    task.set({{kStartTriggerType, analogEdge},
              {kStartTriggerAnalogSource, u"ai4"},
              {kStartTriggerAnalogLevel, 2.0},
              {kStartTriggerAnalogHysteresis, 1.0}});
    // For an analog edge the attribute in question is the source. The reference trigger has no
    // type yet, so it answers with null.
    EXPECT_EQ(task.start->_attributeForTriggerType(task.status),
              task.attributes.getAttribute(kStartTriggerAnalogSource, task.status));
    EXPECT_EQ(task.reference->_attributeForTriggerType(task.status), nullptr);
    ASSERT_EQ(task.compile(&channel).getCode(), 0);
    task.on.run(task.getCommitOperations(), task.status);
    // The user's 2.0 is -1 V, or -102.4 steps, rounded to -102: 512 - 102 = 410. The hysteresis of
    // 1.0 is 0.5 V, 51.2 steps rounded to 51, and lies above the level because the edge falls in
    // volts: 410 + 51 = 461.
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{1, 4, 461, 410, 3, 1})) << "above for the user is below in volts";
    // The rounded level goes back through the scale: -102 steps are -0.99609375 V, and times -2
    // that is 1.9921875. Likewise 51 steps of hysteresis come back as 0.99609375.
    EXPECT_EQ(task.get(kStartTriggerAnalogLevel), 1.9921875);
    EXPECT_EQ(task.get(kStartTriggerAnalogHysteresis), 0.99609375);

    // 8.5 would be -4.25 V, inside the channel's range, but the scale refuses it. -10.1 would be
    // 5.05 V, beyond the range. NaN fails every comparison, so a check that only looks for values
    // too high or too low would let it through.
    for (const double outside : {8.5, -10.1, std::numeric_limits<double>::quiet_NaN()}) {
        castTo<tAttribute<double>>(task.attributes.getAttribute(kStartTriggerAnalogLevel, task.status))
            ->setDefaultValue(outside, task.status);
        const tStatus2 refused = task.compile(&channel);
        EXPECT_EQ(refused.getCode(), kValueNotAllowed);
        // The limits are the ends of the range in the user's unit: -5 V gives 10, and the highest
        // code, 1023, is 4.990234375 V and gives -9.98046875. The message is the same for 8.5,
        // although the scale ends before 10.
        EXPECT_NE(describe(refused).find(u"at most 10; at least -9.98046875; channel \"ai4\""), std::u16string::npos);
    }

    task.set({{kStartTriggerType, analogWindow},
              {kStartTriggerWindowSource, u"ai4"},
              {kStartTriggerWindowTop, 4.0},
              {kStartTriggerWindowBottom, -2.0}});
    ASSERT_EQ(task.compile(&channel).getCode(), 0);
    task.on.run(task.getCommitOperations(), task.status);
    // The user's top of 4.0 is -2 V, code 512 - 205 = 307, and the bottom of -2.0 is 1 V, code 512
    // + 102 = 614. The falling scale swaps them, so the user's bottom becomes the first level.
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{1, 2, 614, 307, 3, 1}));
    EXPECT_EQ(task.status.getCode(), 0);

    task.set({{kStartTriggerWindowCoupling, tCoupling::dc}});
    const tStatus2 conflict = task.compile(&channel);
    EXPECT_EQ(conflict.getCode(), -200261);
    // The channel is coupled AC and the trigger now asks for DC, so the second attribute named is
    // the channel's coupling and not one of another trigger.
    EXPECT_EQ(getAttributesNamedIn(conflict), (std::vector<u32>{kStartTriggerWindowCoupling, kCoupling}));
    // Away from the channel the same numbers are plain volts over -10 to 10: 4.0 is code 512 + 205
    // = 717 and -2.0 is 512 - 102 = 410. The DC coupling that clashed before is accepted here.
    task.set({{kStartTriggerWindowSource, u"ATXF0"}});
    ASSERT_EQ(task.compile().getCode(), 0);
    task.on.run(task.getCommitOperations(), task.status);
    EXPECT_EQ(task.getComparator(), (std::vector<i64>{2, 2, 717, 410, 0, 0}));
}

TEST(Triggers, RefuseWhatTheBoardCannotDo) {
    const tUserSetting onEdge{kStartTriggerType, analogEdge}, inWindow{kStartTriggerType, analogWindow};
    const struct {
        u32 board;
        tUserSettings settings;
        i32 code;
        std::vector<u32> named;
    } cases[]{
        // clang-format off
        {kWithAnalogTrigger, {{kStartTriggerType, digitalEdge}, {kStartTriggerDigitalSource, u""}},
         -200797, {kStartTriggerDigitalSource}},
        {kWithAnalogTrigger, {{kPauseTriggerType, digitalLevel}, {kTimingType, tSampleTimingType::onDemand}},
         -200262, {kPauseTriggerType, kTimingType}},
        {kWithAnalogTrigger, {{kReferenceTriggerType, digitalEdge}, {kAcquisitionType, tAcquisitionType::continuous}},
         -200358, {kReferenceTriggerType, kAcquisitionType}},
        {kWithAnalogTrigger, {onEdge, {kStartTriggerAnalogSource, u"ai0"}}, -200265, {kStartTriggerAnalogSource}},
        {kWithAnalogTrigger, {onEdge, {kStartTriggerAnalogLevel, -10.000002}},
         kValueNotAllowed, {kStartTriggerAnalogLevel}},
        {kWithAnalogTrigger, {onEdge, {kStartTriggerAnalogLevel, -10.0000005}}, 0, {}},
        {kWithAnalogTrigger, {onEdge, {kStartTriggerAnalogLevel, 9.99}}, kValueNotAllowed, {kStartTriggerAnalogLevel}},
        {kWithAnalogTrigger, {onEdge, {kStartTriggerAnalogHysteresis, 11.0}},
         kValueNotAllowed, {kStartTriggerAnalogHysteresis}},
        {kWithAnalogTrigger, {onEdge, {kStartTriggerAnalogHysteresis, -1.0}}, 0, {}},
        {kWithAnalogTrigger, {inWindow}, -200082, {kStartTriggerWindowTop, kStartTriggerWindowBottom}},
        {kWithAnalogTrigger, {inWindow, {kStartTriggerWindowTop, 11.0}}, kValueNotAllowed, {kStartTriggerWindowTop}},
        {kWithAnalogTrigger, {inWindow, {kStartTriggerWindowBottom, -10.0000005}},
         kValueNotAllowed, {kStartTriggerWindowBottom}},
        {kWithAnalogTrigger, {{kStartDelay, 1.0}}, -200333, {kStartDelay}},
        {kWithAnalogTrigger, {{kStartDelay, 5e9}}, -200334, {kStartDelay}},
        {kWithoutAnalogTrigger, {{kStartTriggerType, digitalEdge}, {kStartTriggerAnalogLevel, 1.0},
                                 {kStartTriggerWindowCoupling, tCoupling::dc}},
         -200214, {kStartTriggerAnalogLevel, kStartTriggerWindowCoupling}},
        {kWithoutAnalogTrigger, {{kStartTriggerType, digitalEdge}}, 0, {}},
        // clang-format on
    };
    // A level may pass the lower limit by a tiny amount: -10.0000005 is accepted and -10.000002 is
    // not, while a window's bottom has no such margin. 9.99 is too high because the highest code
    // stands for 9.98046875 V. A window left at its defaults is refused because top and bottom are
    // equal. On the board without an analog trigger, a digital edge works until an analog
    // attribute is set.
    for (const auto& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        tTriggers task(expected.board);
        task.set(expected.settings);
        // No channel is passed, so a source such as ai0 has nothing to match.
        const tStatus2 outcome = task.compile();
        EXPECT_EQ(outcome.getCode(), expected.code);
        EXPECT_EQ(getAttributesNamedIn(outcome), expected.named);
    }
}

// Ranges keep these types from users.
TEST(Triggers, IgnoreTheAnalogTypeOfTheOtherKindAndRefuseItsDigitalOne) {
    const struct {
        tTriggerType start, pause;
        i32 code;
    } cases[]{{analogLevel, analogEdge, 0}, {digitalLevel, none, kUndefined}, {none, digitalEdge, kUndefined}};
    for (const auto& expected : cases) {
        tTriggers task;
        // Both triggers compile with valid digital types first, so what follows is due to the new
        // types alone.
        task.set({{kStartTriggerType, digitalEdge}, {kPauseTriggerType, digitalLevel}});
        ASSERT_EQ(task.compile().getCode(), 0);
        task.start->getTriggerType().setDefaultValue(i32(expected.start), task.status);
        task.pause->getTriggerType().setDefaultValue(i32(expected.pause), task.status);
        EXPECT_EQ(task.compile().getCode(), expected.code);
        // Only the case that compiles is committed. Neither trigger is routed in it, and the
        // comparator stays untouched.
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
    // Calls the start trigger directly, because tTriggers::compile drops the ticks it returns and
    // passes neither rates nor an external clock.
    const auto compileStart = [&](nZVMEL200::tAttributeBase* externalClock) {
        tStatus2 outcome;
        const u32 ticks = task.start->compile(task.timing, nullptr, {1e3, 1e8}, externalClock, outcome);
        return std::pair(outcome.getCode(), ticks);
    };
    tAttribute<tCaseInsensitiveBasicString> clock{kSampleClockSource};
    // Without a delay an external clock is accepted, and the result is 2 ticks.
    EXPECT_EQ(compileStart(&clock), std::pair(0, 2u));
    EXPECT_FALSE(task.start->_convertWidthUnits(1e3, task.status).isKnown());
    task.set({{kStartDelay, 2.5e-8}, {kStartDelayUnits, tDigitalWidthUnits::seconds}});
    EXPECT_EQ(compileStart(nullptr), std::pair(0, 3u));
    // 2.5e-8 s at 1e8 ticks a second is 2.5 ticks, rounded to 3, and the attribute then reads 3e-8
    // s.
    EXPECT_DOUBLE_EQ(task.get(kStartDelay), 3e-8);
    // A delay in seconds cannot be combined with an external sample clock.
    EXPECT_EQ(compileStart(&clock).first, -200436);
    // The conversion gives the rate whose period is the delay. It starts from the 2.5e-8 s asked
    // for, 1 / 2.5e-8 = 4e7, and not from the rounded 3e-8. Below, 4 sample periods at 1e3 give
    // 1e3 / 4 = 250.
    EXPECT_DOUBLE_EQ(task.start->_convertWidthUnits(1e3, task.status).getValue(task.status), 4e7);
    task.set({{kStartDelay, 4.0}, {kStartDelayUnits, tDigitalWidthUnits::samplePeriods}});
    EXPECT_EQ(task.start->_convertWidthUnits(1e3, task.status).getValue(task.status), 250.0);

    task.set({{kPretriggerSamples, 1000u}});
    // Pretrigger samples count only with a reference trigger: the 1000 are set already, but the
    // result stays 0 until the trigger has a type.
    EXPECT_EQ(task.reference->compile(task.timing, task.acquisition, nullptr, task.status), 0u);
    task.set({{kReferenceTriggerType, digitalEdge}});
    EXPECT_EQ(task.reference->compile(task.timing, task.acquisition, nullptr, task.status), 1000u);
    EXPECT_EQ(task.status.getCode(), 0);
}

}
}
