// The timing expert of analog input on simulated boards: what a user's settings become in the runtime, on the board and
// in the attributes.

#include "plugin/analog_input/timing/timing_expert.h"

#include "framework/broker/byte_stream.h"
#include "framework/experts/supported_sync_strategies.h"
#include "framework/platform/process.h"
#include "framework/routing/route_settings.h"
#include "plugin/settings/fields/ai_timing.h"
#include "tests/plugin/experts/user_settings.h"
#include "tests/simulation/task_on_board.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <map>
#include <random>

namespace nZVQLX100 {
namespace {

constexpr u32 kPlain = 0x70AF, kWithAnalogTrigger = 0x70B8, kOnUSB = 0x72DC, kSmallUSB = 0x726F, kLabBoard = 0x73A6;

const tUserSettings kClocked{{4935, 10388}}, kFinite{{4935, 10388}, {4864, 10178}, {4880, u64(100)}};

struct tTimedInput {
    explicit tTimedInput(u32 product = kPlain, const tUserSettings& settings = {},
                         const tDeviceDescriptor* betterBoard = nullptr)
        : on(product) {
        const tDeviceDescriptor* board = betterBoard ? betterBoard : findDeviceDescriptor(product, status);
        const IwqsObjectEZPtr configuration(on.computer.configuration, on.board.getGUID());
        expert = createInstanceOf<tAITimingExpert>(board->getInputSupervisors().timingExpert, status);
        expert->initializeForDevice(on.task, configuration, *terminals, on.board.getGUID(), *board, status);
        set(settings);
    }

    void set(const tUserSettings& settings) {
        setAsUser(*expert, settings, status);
        EXPECT_EQ(status.getCode(), 0);
    }
    void restoreDefault(u32 id) { castTo<tAttribute<u32>>(expert->getAttribute(id, status))->restoreDefault(status); }
    template <class T> T get(u32 id) {
        return castToAttribute<tAttribute<T>>(expert->getAttribute(id, status), status)->getActualValue();
    }

    tStatus2 compile(const tScan& scan = {2}) {
        tStatus2 outcome;
        timing = expert->computeTiming(scan, outcome);
        expert->updateTimingSettings(false, false, outcome);
        return outcome;
    }
    template <class Fields> Fields getSettings(u32 primitive) {
        tPlainSettings<Fields> settings;
        const auto* found = on.task.findPrimitive(primitive);
        if (found && found->settings) {
            nZVORB100::tByteReader reader(found->settings->bytes);
            settings.readExternal(reader, status.plain());
        }
        return settings.fields();
    }
    nZVQLR100::tAITimingControllerFields getController() {
        return getSettings<nZVQLR100::tAITimingControllerFields>(expert->getTimingPrimitiveHandle());
    }
    void commit() {
        tOperations operations;
        expert->addCommitControlOperations(operations, status);
        on.run(operations, status);
        EXPECT_EQ(status.getCode(), 0);
    }

    tStatus2 status;
    tTaskOnBoard on;
    std::unique_ptr<iTerminalUtilities> terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    tOwned<tAITimingExpert> expert;
    tScanTiming timing;
};

TEST(AITimingExpert, TellsTheRuntimeHowToAcquireAHundredScans) {
    tTimedInput input(kPlain, kFinite);
    EXPECT_EQ(input.compile().getCode(), 0);

    const auto controller = input.getController();
    const auto& settings = controller.configuration;
    EXPECT_EQ(settings.timingMode, 3);
    EXPECT_EQ(settings.sampleDivisor, 20000u);
    EXPECT_EQ(settings.convertDivisor, 280u);
    EXPECT_EQ(settings.convertDelay, 3u);
    EXPECT_EQ(settings.startDelay, 2u);
    EXPECT_EQ(settings.acquisitionSize, 2);
    EXPECT_EQ(settings.posttriggerSamples, 100u);
    EXPECT_EQ(settings.pretriggerSamples, 0u);
    EXPECT_EQ(settings.encodedTime, 0x80000000);
    EXPECT_EQ(controller.identifier.device, input.on.board.getGUID());
    EXPECT_EQ(controller.pulseSelector, kNoPulse);

    EXPECT_EQ(input.timing.sampleRate, f64k(1000.0));
    EXPECT_EQ(input.timing.samples, 100u);
    EXPECT_FALSE(input.timing.isContinuous);
    EXPECT_TRUE(input.expert->hasSampleClockWithoutStartTrigger(input.status));
    EXPECT_DOUBLE_EQ(input.get<double>(6216), 2e7 / 280);
    EXPECT_EQ(input.get<double>(8904), 125e3);
    EXPECT_EQ(input.get<double>(8905), 250e3);

    input.commit();
    const struct {
        const char16_t *terminal, *signal;
    } routes[]{
        {u"ai/ConvertClockTimebase", u"20MHzTimebase"},
        {u"ai/ConvertClock", u"ai/ConvertClockTimebase"},
        {u"ai/SampleClockTimebase", u"20MHzTimebase"},
        {u"ai/SampleClock", u"ai/SampleClockTimebase"},
        {u"ai/SampleStop", u"ai/SampleEnd"},
        {u"ai/SamplePulse", u"ai/SampleStart"},
        {u"ai/StartTrigger", u"Software"},
    };
    for (const auto& route : routes) EXPECT_EQ(input.on.signalAt(route.terminal), route.signal);
}

TEST(AITimingExpert, TellsTheSampleRateBeforehandWhereTheConverterHasAChoice) {
    tStatus2 status;
    tDeviceDescriptor board = *findDeviceDescriptor(kPlain, status);
    nBoards::tAnalogInput converter = *board.analogInput;
    constexpr nBoards::tTimingMode modes[]{{1, 1000}, {2, 100}};
    converter.conditioning.timingModes = modes;
    board.analogInput = &converter;
    tTimedInput input(kPlain, {}, &board);
    EXPECT_FALSE(input.expert->estimateSampleClockRate(2, status).isKnown()) << "without a sample clock";
    input.set(kClocked);
    EXPECT_EQ(input.expert->estimateSampleClockRate(2, status), f64k(1000.0));
    input.set({{4932, 5000.0}});
    EXPECT_EQ(input.expert->estimateSampleClockRate(2, status), f64k(5000.0));
    EXPECT_EQ(status.getCode(), 0);
}

TEST(AITimingExpert, TimesTheInputsOfEveryBoard) {
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors()) {
        if (!board.analogInput) continue;
        SCOPED_TRACE(board.getDisplayName());
        tTimedInput input(board.productID, kFinite);
        EXPECT_EQ(input.compile().getCode(), 0);
        EXPECT_EQ(input.getController().configuration.sampleDivisor, 20000u);
        EXPECT_EQ(input.getController().configuration.convertDivisor, board.analogInput->nextChannelTicks + 200);
        input.commit();
        EXPECT_EQ(input.on.signalAt(u"ai/SampleClock"), u"ai/SampleClockTimebase");
    }
}

TEST(AITimingExpert, LeavesTheSampleClockOutWhenTheSoftwareAsksForEachScan) {
    tTimedInput input(kPlain, {{4864, 10178}, {8784, 7u}, {9556, 1.5}});
    EXPECT_EQ(input.compile({.channels = 4, .groupingPeriod = 4}).getCode(), 0);
    const auto controller = input.getController();
    EXPECT_EQ(controller.configuration.timingMode, 2);
    EXPECT_EQ(controller.configuration.softwareTimed, 1u);
    EXPECT_EQ(controller.configuration.convertDivisor, 280u);
    EXPECT_EQ(controller.configuration.groupingPeriod, 4u);
    EXPECT_EQ(controller.configuration.encodedTime, 0x80000000 + 1500);
    EXPECT_EQ(controller.configuration.pulseCode, kConvertPulse);
    EXPECT_EQ(controller.configuration.pulseWidth, 14u);
    EXPECT_EQ(controller.pulseSelector, 7u);
    input.commit();
    EXPECT_EQ(input.on.signalAt(u"ai/SampleClock"), u"Software");

    input.expert->updateTimingSettings(true, true, input.status);
    EXPECT_EQ(input.getController().configuration.processID, getCurrentProcessId());
    EXPECT_EQ(input.getController().configuration.pulseCode, 0);
    EXPECT_EQ(input.getController().pulseSelector, kNoPulse);
}

TEST(AITimingExpert, RefusesWhatCannotBe) {
    const tUserSettings unknownTimebase{{4935, 10388}, {4872, u"TXF3"}, {4921, 10284}, {6379, 1000u}};
    const auto with = [](tUserSettings settings, const tUserSettings& more) {
        settings.insert(settings.end(), more.begin(), more.end());
        return settings;
    };
    const tUserSettings triggered = with(kFinite, {{5145, 10150}, {5189, 100u}});
    const struct {
        tUserSettings settings;
        i32 code;
        std::vector<u32> named;
    } cases[]{
        {{{4864, 12522}}, -200997, {4935, 4864}},
        {with(kClocked, {{4864, 12522}}), 0, {}},
        {with(kFinite, {{4880, u64(1)}}), kValueNotAllowed, {4880}},
        {with(kFinite, {{4880, u64(1) << 33}}), kValueNotAllowed, {4880}},
        {with(kFinite, {{4880, u64(1) << 32}}), -200306, {4880}},
        {with(triggered, {{4880, u64(101)}}), -200213, {5189, 4880}},
        {with(triggered, {{4880, u64(102)}}), 0, {}},
        {with(triggered, {{4880, (u64(1) << 32) + 100}}), -200575, {5189, 4880}},
        {with(kClocked, {{4887, 1.0}}), -200336, {4887}},
        {with(kClocked, {{4887, 1e10}}), -200337, {4887}},
        {with(kClocked, {{6216, 1e5}, {4921, 10284}, {4872, u"100kHzTimebase"}}), -200335, {6216}},
        {with(kClocked, {{6216, 500.0}, {4932, 1000.0}}), -200081, {4868, 4887}},
        {with(kClocked, {{6216, 500.0}}), 200012, {6216, 4932}},
        {with(kClocked, {{4932, 2e5}}), 200012, {6216, 4932}},
        {unknownTimebase, -200132, {4921, 4867}},
        {with(unknownTimebase, {{4868, 10364}}), -200149, {4921, 4867, 4868}},
        {with(unknownTimebase, {{4917, 100u}}), 0, {}},
        {with(unknownTimebase, {{4917, 100u}, {8784, 7u}}), -201096, {4921, 4867}},
        {with(kClocked, {{5378, u"TXF3"}}), 0, {}},
        {with(kClocked, {{5378, u"TXF3"}, {6216, 100.0}}), -200081, {4868, 4887}},
        {with(kClocked, {{5378, u"TXF3"}, {4887, 4.0}}), -200435, {4887, 4868}},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        tTimedInput input(kPlain, expected.settings);
        const tStatus2 outcome = input.compile();
        EXPECT_EQ(outcome.getCode(), expected.code);
        EXPECT_EQ(getAttributesNamedIn(outcome), expected.named);
    }
}

TEST(AITimingExpert, NamesTheHighestRateThatAccessoriesAllow) {
    tTimedInput input(kPlain, {{4935, 10388}, {4932, 3e4}});
    const tScan scan{.channels = 4, .accessory = {tAccessoryTiming::scanning, 1e-5}};
    const tStatus2 outcome = input.compile(scan);
    EXPECT_EQ(outcome.getCode(), -200332);
    EXPECT_EQ(getAttributesNamedIn(outcome), std::vector<u32>{4932});
}

TEST(AITimingExpert, DependsOnWhatTheUserHasSetAlone) {
    tTimedInput input(kPlain, kClocked);
    const auto compile = [&](u32 channels) {
        EXPECT_GE(input.compile({channels}).getCode(), 0);
        return input.on.task.findPrimitive(input.expert->getTimingPrimitiveHandle())->settings->bytes;
    };
    const std::vector<u8> before = compile(2);

    input.set({{4917, 4000000u}}); // 0.2 s from channel to channel
    compile(2);
    EXPECT_LT(input.get<double>(4932), 5.0) << "a default rate gives way";
    EXPECT_GT(input.get<double>(4932), 4.9);
    input.set({{4872, u"100kHzTimebase"}});
    compile(2);
    EXPECT_LT(input.get<double>(4932), 5.0) << "whatever it is divided from";
    input.restoreDefault(4917);
    compile(2);
    EXPECT_EQ(input.get<double>(4932), 1000.0);
    input.set({{4872, u"20MHzTimebase"}});
    EXPECT_EQ(compile(2), before);

    input.set({{4868, 10364}});
    compile(2);
    EXPECT_DOUBLE_EQ(input.get<double>(4887), 1.5e-7);
    EXPECT_EQ(compile(2), before);

    input.set({{4932, 15625.0}});
    EXPECT_EQ(input.compile({16}).getCode(), 0) << "exactly the highest rate";
    EXPECT_EQ(input.getController().configuration.convertDivisor, 80u);
}

TEST(AITimingExpert, LetsAnExternalClockStartTheScans) {
    tTimedInput input(kPlain, {{4935, 10388}, {6226, u"TXF7"}, {5731, tTexts{u"TXF7", u"TXF1"}}, {6251, 10210}});
    EXPECT_EQ(input.compile().getCode(), 0);
    EXPECT_FALSE(input.timing.sampleRate.isKnown());
    input.commit();
    EXPECT_EQ(input.on.signalAt(u"ai/SampleClock"), u"TXF7");
    EXPECT_EQ(input.on.signalAt(u"ai/SamplePulse"), u"ai/ScanInProgress");
    EXPECT_EQ(input.on.signalAt(u"TXF1"), u"ai/SampleClock");
    EXPECT_EQ(input.on.signalAt(u"TXF7"), u"") << "only switched to an output";

    input.set({{4932, 12345.0}});
    EXPECT_EQ(input.compile().getCode(), 0);
    EXPECT_EQ(input.timing.sampleRate, f64k(12345.0));
}

TEST(AITimingExpert, CommitsInOrderAndTakesBackInReverse) {
    tTimedInput input(kWithAnalogTrigger, {{4935, 10388},
                                           {5011, 10099},
                                           {6381, tTexts{u"TXF1"}},
                                           {5767, tTexts{u"TXF2"}},
                                           {5731, tTexts{u"TXF3"}},
                                           {1412, tTexts{u"TXF4"}},
                                           {8814, tTexts{u"TXF5"}}});
    ASSERT_EQ(input.compile().getCode(), 0);
    tOperations commits, uncommits, starts;
    input.expert->addCommitControlOperations(commits, input.status);
    input.expert->addUncommitControlOperations(uncommits, input.status);
    input.expert->addStartControlOperations(starts, input.status);

    std::vector<std::u16string> terminals;
    u32 comparator = kNoPrimitive;
    for (const auto& operation : commits.list) {
        const bool isRoute =
            input.on.task.findPrimitive(operation.primitiveID)->supervisorClass == nZVMRU220::kRouteSupervisorClass;
        if (!isRoute) comparator = operation.primitiveID;
        terminals.push_back(
            isRoute ? input.getSettings<nZVMRU220::tRouteFields>(operation.primitiveID).destinations.at(0).name
                    : u"comparator");
    }
    EXPECT_EQ(terminals,
              (std::vector<std::u16string>{u"ai/ConvertClockTimebase", u"ai/ConvertClock", u"TXF1", u"TXF2",
                                           u"ai/SampleStop", u"ai/SamplePulse", u"TXF3", u"ai/StartTrigger", u"TXF4",
                                           u"ai/ReferenceTrigger", u"ai/PauseTrigger", u"comparator", u"TXF5",
                                           u"RefClock", u"ai/SampleClockTimebase", u"ai/SampleClock"}));
    EXPECT_EQ(starts.list, (std::vector<tControlOperation>{{comparator, tControlOperation::kPrepareStart}}));

    input.on.run(commits, input.status);
    input.on.run(uncommits, input.status);
    EXPECT_EQ(input.status.getCode(), 0);
    EXPECT_EQ(input.on.board.router.getConnectionCount(), 0u);
    std::vector<u32> there, back;
    for (const auto& operation : commits.list) there.push_back(operation.primitiveID);
    for (const auto& operation : uncommits.list) back.push_back(operation.primitiveID);
    std::ranges::reverse(back);
    std::swap(back[5], back[6]); // the pulse and what is exported of it go in the same order both times
    EXPECT_EQ(back, there);
}

TEST(AITimingExpert, OffersWhatItsBoardHas) {
    struct tNames final : iItemAdder<std::string> {
        std::vector<std::string> list;
        void add(const std::string& name, tStatus2&) override { list.push_back(name); }
    };
    const struct {
        u32 board;
        bool hasPulseKind, hasWaitMode, isSynchronized;
    } cases[]{{kPlain, true, true, false},
              {kOnUSB, true, false, false},
              {kSmallUSB, false, false, false},
              {kLabBoard, true, false, true}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.board);
        tTimedInput input(expected.board);
        EXPECT_EQ(input.expert->getAttribute(8783, input.status) != nullptr, expected.hasPulseKind);
        for (const u32 id : {8941, 8942, 8943})
            EXPECT_EQ(input.expert->getAttribute(id, input.status) != nullptr, expected.hasWaitMode);
        tNames names;
        castTo<nZVMEL200::iSupportedSyncStrategies>(input.expert.get())
            ->getSupportedSyncStrategies(names, input.status);
        EXPECT_EQ(names.list, expected.isSynchronized ? std::vector<std::string>{"nZVMAS100::tHarlo2SyncStrategy"}
                                                      : std::vector<std::string>());
    }
}

TEST(AITimingExpert, CannotBeUsedAfterAFailedInitialization) {
    tTimedInput input;
    tDeviceDescriptor withoutInput = *findDeviceDescriptor(kPlain, input.status);
    withoutInput.analogInput = nullptr;
    const IwqsObjectEZPtr configuration(input.on.computer.configuration, input.on.board.getGUID());
    const nZVORB100::tGUID unknownDevice{1, 2, 3, {}};
    const struct {
        const tDeviceDescriptor& board;
        nZVORB100::tGUID device;
        i32 code;
    } cases[]{{withoutInput, input.on.board.getGUID(), kUndefined},
              {*findDeviceDescriptor(kPlain, input.status), unknownDevice, -50401}};
    for (const auto& expected : cases) {
        const auto expert =
            createInstanceOf<tAITimingExpert>("nZVQLX100::tAIConversionLevelTimingExpert", input.status);
        tStatus2 refused, tooEarly;
        expert->initializeForDevice(input.on.task, configuration, *input.terminals, expected.device, expected.board,
                                    refused);
        EXPECT_EQ(refused.getCode(), expected.code);
        EXPECT_EQ(expert->getAttribute(5011, input.status), nullptr);
        expert->computeTiming({}, tooEarly);
        EXPECT_EQ(tooEarly.getCode(), kInternal);
    }
}

// What a task comes to: its outcome, or the numbers of its clocks and triggers, as the board and the user see them, and
// the signals at its terminals.
std::pair<std::vector<i64>, std::vector<std::u16string>> run(tTimedInput& input) {
    const tStatus2 outcome = input.compile();
    if (outcome.isFatal()) return {{outcome.getCode()}, {}};
    input.commit();
    const auto clocks = input.getController().configuration;
    std::vector<i64> numbers{
        outcome.getCode(),      clocks.timingMode,    clocks.sampleDivisor,     clocks.convertDivisor,
        clocks.convertDelay,    clocks.startDelay,    clocks.pretriggerSamples, clocks.posttriggerSamples,
        clocks.acquisitionSize, input.get<u32>(6379), input.get<u32>(4917),     std::llround(input.get<double>(4885))};
    if (const auto& trigger = input.on.board.comparator)
        numbers.insert(numbers.end(), {trigger->sourceSelector, trigger->comparatorMode, trigger->firstLevel,
                                       trigger->secondLevel, trigger->acCoupling});
    std::vector<std::u16string> signals;
    for (const char16_t* terminal :
         {u"ai/StartTrigger", u"ai/ReferenceTrigger", u"ai/PauseTrigger", u"ai/SampleClock", u"ai/SampleClockTimebase",
          u"ai/ConvertClock", u"ai/ConvertClockTimebase", u"RefClock", u"RefClockRate", u"TXF6"})
        signals.push_back(input.on.signalAt(terminal));
    return {numbers, signals};
}

// A user tries this and that, and some of it fails. The task then is the one that would have got the last settings at
// once.
TEST(AITimingExpert, KeepsNothingOfWhatWasTriedBefore) {
    const tUserSettings tries{
        {4935, 10388},    {4935, 10390},
        {4864, 10178},    {4864, 10123},
        {4932, 1e3},      {4932, 1e9},
        {4932, 100.0},    {6379, 1000u},
        {4867, 1e5},      {4872, u"OnboardClock"},
        {4872, u"TXF3"},  {4872, u""},
        {6226, u"TXF7"},  {6226, u""},
        {4865, 10171},    {4886, u"None"},
        {4886, u"TXF2"},  {4885, 2e7},
        {5011, 10230},    {5011, 10150},
        {5011, 10099},    {5011, 10103},
        {5127, u"TXF1"},  {5016, u"ATXF1"},
        {5014, -1.25},    {5013, 0.5},
        {5123, 5.0},      {5145, 10150},
        {5145, 10099},    {5154, -1.25},
        {5189, 10u},      {4966, 10230},
        {4966, 10152},    {4966, 10101},
        {4969, -1.25},    {6230, 5.0},
        {6344, 10364},    {5378, u"TXF10"},
        {5378, u""},      {6216, 1e5},
        {4917, 400u},     {4921, 10284},
        {4868, 10364},    {1412, tTexts{u"TXF6"}},
        {1412, tTexts()},
    };
    std::mt19937 random(1);
    for (int user = 0; user < 100; ++user) {
        tTimedInput input(kWithAnalogTrigger, kFinite);
        std::map<u32, tUserSetting> last;
        for (const auto& setting : kFinite) last.insert({setting.first, setting});
        for (int attempt = 0; attempt < 10; ++attempt) {
            for (int change = 0; change < 2; ++change) {
                const tUserSetting& setting = tries[random() % tries.size()];
                tStatus2 refused;
                setAsUser(*input.expert, {setting}, refused);
                if (refused.isNotFatal()) last.insert_or_assign(setting.first, setting);
            }
            const auto outcome = run(input);
            tTimedInput fresh(kWithAnalogTrigger);
            for (const auto& [id, setting] : last) fresh.set({setting});
            ASSERT_EQ(outcome, run(fresh)) << "user " << user << ", attempt " << attempt;
        }
    }
}

}
}
