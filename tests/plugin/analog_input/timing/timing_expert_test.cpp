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

// What the timing expert offers differs between these products; OffersWhatItsBoardHas lists the
// differences. kWithAnalogTrigger serves the tests that need a comparator.
constexpr u32 kPlain = 0x70AF, kWithAnalogTrigger = 0x70B8, kOnUSB = 0x72DC, kSmallUSB = 0x726F, kLabBoard = 0x73A6;

constexpr auto kOfSampleClock = tQIOAIConvertTimebaseSource::sampleClockTimebase;
// Leaves the rate open, so the default of 1000 Hz applies.
const tUserSettings kClocked{{kTimingType, tSampleTimingType::sampleClock}};
// No rate here either: a hundred scans at the default of 1000 Hz, which makes a sample divisor of
// 20,000 from 20 MHz.
const tUserSettings kFinite{{kTimingType, tSampleTimingType::sampleClock},
                            {kAcquisitionType, tAcquisitionType::finite},
                            {kSamplesPerChannel, 100}};

// A timing expert with all it needs around it: a simulated computer and board, a task and the
// terminals. A test sets attributes, calls compile to work out the clocks, looks at the settings
// meant for the runtime, and calls commit to see signals on the board. Settings changed after
// compile show up in the runtime settings with the next compile, and on the board with the next
// commit.
struct tTimedInput {
    explicit tTimedInput(u32 product = kPlain, const tUserSettings& settings = {},
                         const tDeviceDescriptor* betterBoard = nullptr)
        : on(product) {
        // A better board replaces the description given to the expert, while the simulated
        // hardware is still the product's own.
        const tDeviceDescriptor* board = betterBoard ? betterBoard : findDeviceDescriptor(product, status);
        const IwqsObjectEZPtr configuration(on.computer.configuration, on.board.getGUID());
        // The descriptor names the class to create, so each board is tested with the expert that
        // it asks for itself.
        expert = createInstanceOf<tAITimingExpert>(board->getInputSupervisors().timingExpert, status);
        // Has to come before the settings: an expert that isn't initialized has no attributes to
        // set.
        expert->initializeForDevice(on.task, configuration, *terminals, on.board.getGUID(), *board, status);
        set(settings);
    }

    // For settings that must be accepted. The status is shared by the helpers and reset by none of
    // them, so a test that expects a refusal calls setAsUser with a status of its own.
    void set(const tUserSettings& settings) {
        setAsUser(*expert, settings, status);
        EXPECT_EQ(status.getCode(), 0);
    }
    // Takes back a choice of the user, which differs from setting the default value explicitly.
    // The cast limits it to attributes that hold a u32.
    void restoreDefault(u32 id) { castTo<tAttribute<u32>>(expert->getAttribute(id, status))->restoreDefault(status); }
    template <class T> T get(u32 id) {
        // T has to be the type that the attribute holds. The actual value is the one in effect, so
        // after compile a rate shows what the divisors really give.
        return castToAttribute<tAttribute<T>>(expert->getAttribute(id, status), status)->getActualValue();
    }

    // Works out the clocks for a scan, two channels unless told otherwise, and writes them into
    // the settings of the task. The outcome has a status of its own, so a test can expect a
    // failure without spoiling the shared one. The second step gets the same status and thus knows
    // if the first has failed.
    tStatus2 compile(const tScan& scan = {2}) {
        tStatus2 outcome;
        timing = expert->computeTiming(scan, outcome);
        expert->updateTimingSettings(false, false, outcome);
        return outcome;
    }
    // Reads the settings of a primitive back from their bytes, the form in which the task holds
    // them, so that the writing is tested too. Fields must be the type that was written, as the
    // reader is told nothing else about the bytes.
    template <class Fields> Fields getSettings(u32 primitive) {
        tPlainSettings<Fields> settings;
        const auto* found = on.task.findPrimitive(primitive);
        // Without a primitive or settings the result is default fields, so a test fails on a
        // comparison instead of a null pointer.
        if (found && found->settings) {
            nZVORB100::tByteReader reader(found->settings->bytes);
            settings.readExternal(reader, status.plain());
        }
        return settings.fields();
    }
    nZVQLR100::tAITimingControllerFields getController() {
        return getSettings<nZVQLR100::tAITimingControllerFields>(expert->getTimingPrimitiveHandle());
    }
    // Brings the compiled settings onto the simulated board: the expert lists its operations and
    // the board runs them. Signals at the terminals are worth looking at only afterwards.
    void commit() {
        tOperations operations;
        expert->addCommitControlOperations(operations, status);
        on.run(operations, status);
        EXPECT_EQ(status.getCode(), 0);
    }

    tStatus2 status;
    tTaskOnBoard on;
    std::unique_ptr<iTerminalUtilities> terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    // Declared after the task and the terminals, which it was given at initialization. Members are
    // destroyed in reverse order, so the expert goes before them; moving it up would turn that
    // round.
    tOwned<tAITimingExpert> expert;
    tScanTiming timing;
};

// Follows one task all the way: the settings for the runtime, the timing handed back, the
// attributes and finally the routes.
TEST(AITimingExpert, TellsTheRuntimeHowToAcquireAHundredScans) {
    tTimedInput input(kPlain, kFinite);
    EXPECT_EQ(input.compile().getCode(), 0);

    const auto controller = input.getController();
    const auto& settings = controller.configuration;
    EXPECT_EQ(settings.timingMode, 3);
    // 20 MHz divided by the default rate of 1000 Hz.
    EXPECT_EQ(settings.sampleDivisor, 20000u);
    // The 80 ticks that this converter needs plus 200 to spare, as two channels leave plenty of
    // time in 20,000 ticks.
    EXPECT_EQ(settings.convertDivisor, 280u);
    EXPECT_EQ(settings.convertDelay, 3u);
    EXPECT_EQ(settings.startDelay, 2u);
    EXPECT_EQ(settings.acquisitionSize, 2);
    EXPECT_EQ(settings.posttriggerSamples, 100u);
    EXPECT_EQ(settings.pretriggerSamples, 0u);
    // The top bit alone, because no time has been set.
    // LeavesTheSampleClockOutWhenTheSoftwareAsksForEachScan shows what a time adds to it.
    EXPECT_EQ(settings.encodedTime, 0x80000000);
    EXPECT_EQ(controller.identifier.device, input.on.board.getGUID());
    EXPECT_EQ(controller.pulseSelector, kNoPulse);

    EXPECT_EQ(input.timing.sampleRate, f64k(1000.0));
    EXPECT_EQ(input.timing.samples, 100u);
    EXPECT_FALSE(input.timing.isContinuous);
    EXPECT_TRUE(input.expert->hasSampleClockWithoutStartTrigger(input.status));
    // The user sees the rate that the divisor really gives, about 71,429 Hz.
    EXPECT_DOUBLE_EQ(input.get<double>(kConvertClockRate), 2e7 / 280);
    // Two channels share the highest convert rate of 250 kHz.
    EXPECT_EQ(input.get<double>(kMaximumSampleRate), 125e3);
    EXPECT_EQ(input.get<double>(kMaximumConvertRate), 250e3);

    input.commit();
    // Each clock is fed from its timebase, and both timebases from the 20 MHz one, so a missing
    // link shows up at its own terminal.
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
    // The input is copied apart from the descriptor, which just points to it. Modes, converter and
    // board are declared before the timed input and therefore outlive it.
    nBoards::tAnalogInput converter = *board.analogInput;
    constexpr nBoards::tTimingMode modes[]{{1, 1000}, {2, 100}};
    converter.conditioning.timingModes = modes;
    board.analogInput = &converter;
    tTimedInput input(kPlain, {}, &board);
    // An estimate needs a sample clock. Under software timing there is no rate to tell, and that
    // isn't an error: the status is still 0 at the end.
    EXPECT_FALSE(input.expert->estimateSampleClockRate(2, status).isKnown()) << "without a sample clock";
    input.set(kClocked);
    // The default rate. Nothing has been compiled here, so the estimate comes from the settings
    // alone.
    EXPECT_EQ(input.expert->estimateSampleClockRate(2, status), f64k(1000.0));
    input.set({{kSampleClockRate, 5000.0}});
    EXPECT_EQ(input.expert->estimateSampleClockRate(2, status), f64k(5000.0));
    EXPECT_EQ(status.getCode(), 0);
}

// Goes through all known descriptors, so a board added to them is tested without a change here,
// provided that it has an analog input.
TEST(AITimingExpert, TimesTheInputsOfEveryBoard) {
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors()) {
        if (!board.analogInput) continue;
        SCOPED_TRACE(board.getDisplayName());
        tTimedInput input(board.productID, kFinite);
        EXPECT_EQ(input.compile().getCode(), 0);
        EXPECT_EQ(input.getController().configuration.sampleDivisor, 20000u);
        // The time that the board needs between channels plus 200 ticks, for instance 80 + 200 =
        // 280 on kPlain. This holds as long as two channels fit well into the 20,000 ticks of a
        // scan.
        EXPECT_EQ(input.getController().configuration.convertDivisor, board.analogInput->nextChannelTicks + 200);
        input.commit();
        EXPECT_EQ(input.on.signalAt(u"ai/SampleClock"), u"ai/SampleClockTimebase");
    }
}

TEST(AITimingExpert, LeavesTheSampleClockOutWhenTheSoftwareAsksForEachScan) {
    // No timing type is set, which leaves the task on demand although the acquisition is finite.
    tTimedInput input(kPlain,
                      {{kAcquisitionType, tAcquisitionType::finite}, {kLinkedPulse, 7u}, {kTimingControllerTime, 1.5}});
    EXPECT_EQ(input.compile({.channels = 4, .groupingPeriod = 4}).getCode(), 0);
    const auto controller = input.getController();
    EXPECT_EQ(controller.configuration.timingMode, 2);
    EXPECT_EQ(controller.configuration.softwareTimed, 1u);
    // The channels within a scan are still clocked by the board, with the same 280 ticks as under
    // a sample clock.
    EXPECT_EQ(controller.configuration.convertDivisor, 280u);
    EXPECT_EQ(controller.configuration.groupingPeriod, 4u);
    // The time is counted in thousandths below the top bit: 1.5 becomes 1500.
    EXPECT_EQ(controller.configuration.encodedTime, 0x80000000 + 1500);
    // Linking pulse 7 makes the controller put out a pulse with the conversions, and the selector
    // names the one that is linked.
    EXPECT_EQ(controller.configuration.pulseCode, kConvertPulse);
    EXPECT_EQ(controller.configuration.pulseWidth, 14u);
    EXPECT_EQ(controller.pulseSelector, 7u);
    input.commit();
    EXPECT_EQ(input.on.signalAt(u"ai/SampleClock"), u"Software");

    // With both flags set the settings carry the ID of this process, and the pulse is gone
    // although the user's link to it still stands. compile passes false for both.
    input.expert->updateTimingSettings(true, true, input.status);
    EXPECT_EQ(input.getController().configuration.processID, getCurrentProcessId());
    EXPECT_EQ(input.getController().configuration.pulseCode, 0);
    EXPECT_EQ(input.getController().pulseSelector, kNoPulse);
}

TEST(AITimingExpert, RefusesWhatCannotBe) {
    // A timebase from a terminal whose rate nobody has told, and a convert clock that is derived
    // from it. Any wish that needs ticks per second must fail: the default convert rate with
    // -200132, a delay in seconds with -200149. Given a convert divisor of 100, no rate is needed
    // and the task compiles.
    const tUserSettings unknownTimebase{{kTimingType, tSampleTimingType::sampleClock},
                                        {kTimebaseSource, u"TXF3"},
                                        {kConvertClockTimebase, kOfSampleClock},
                                        {kSampleClockDivisor, 1000u}};
    // Takes the first list by value, so the shared lists stay as they are. The additions go to the
    // end and are set last, which lets them replace an earlier value of the same attribute.
    const auto with = [](tUserSettings settings, const tUserSettings& more) {
        settings.insert(settings.end(), more.begin(), more.end());
        return settings;
    };
    // Wants 100 samples before the trigger. A total of 101 would leave one after it and is
    // refused, 102 leaves two and is accepted, and 2^32 + 100 leaves 2^32, which is too many
    // again.
    const tUserSettings triggered =
        with(kFinite, {{kReferenceTriggerType, tTriggerType::digitalEdge}, {kPretriggerSamples, 100u}});
    // Zero stands for success with nothing named. The rows with a convert rate of 500 Hz show
    // whose wish counts: against a sample rate of the user it is an error, against the default
    // rate just warning 200012, because the default can give way.
    const struct {
        tUserSettings settings;
        i32 code;
        std::vector<u32> named;
    } cases[]{
        // clang-format off
        {{{kAcquisitionType, tAcquisitionType::singlePoint}}, -200997, {kTimingType, kAcquisitionType}},
        {with(kClocked, {{kAcquisitionType, tAcquisitionType::singlePoint}}), 0, {}},
        {with(kFinite, {{kSamplesPerChannel, 1}}), kValueNotAllowed, {kSamplesPerChannel}},
        {with(kFinite, {{kSamplesPerChannel, u64(1) << 33}}), kValueNotAllowed, {kSamplesPerChannel}},
        {with(kFinite, {{kSamplesPerChannel, u64(1) << 32}}), -200306, {kSamplesPerChannel}},
        {with(triggered, {{kSamplesPerChannel, 101}}), -200213, {kPretriggerSamples, kSamplesPerChannel}},
        {with(triggered, {{kSamplesPerChannel, 102}}), 0, {}},
        {with(triggered, {{kSamplesPerChannel, (u64(1) << 32) + 100}}),
         -200575, {kPretriggerSamples, kSamplesPerChannel}},
        {with(kClocked, {{kConvertDelay, 1.0}}), -200336, {kConvertDelay}},
        {with(kClocked, {{kConvertDelay, 1e10}}), -200337, {kConvertDelay}},
        {with(kClocked, {{kConvertClockRate, 1e5}, {kConvertClockTimebase, kOfSampleClock},
         {kTimebaseSource, u"100kHzTimebase"}}), -200335, {kConvertClockRate}},
        {with(kClocked, {{kConvertClockRate, 500.0}, {kSampleClockRate, 1000.0}}),
         -200081, {kConvertDelayUnits, kConvertDelay}},
        {with(kClocked, {{kConvertClockRate, 500.0}}), 200012, {kConvertClockRate, kSampleClockRate}},
        {with(kClocked, {{kSampleClockRate, 2e5}}), 200012, {kConvertClockRate, kSampleClockRate}},
        {unknownTimebase, -200132, {kConvertClockTimebase, kTimebaseRate}},
        {with(unknownTimebase, {{kConvertDelayUnits, tDigitalWidthUnits::seconds}}),
         -200149, {kConvertClockTimebase, kTimebaseRate, kConvertDelayUnits}},
        {with(unknownTimebase, {{kConvertClockDivisor, 100u}}), 0, {}},
        {with(unknownTimebase, {{kConvertClockDivisor, 100u}, {kLinkedPulse, 7u}}),
         -201096, {kConvertClockTimebase, kTimebaseRate}},
        {with(kClocked, {{kConvertClockSource, u"TXF3"}}), 0, {}},
        {with(kClocked, {{kConvertClockSource, u"TXF3"}, {kConvertClockRate, 100.0}}),
         -200081, {kConvertDelayUnits, kConvertDelay}},
        {with(kClocked, {{kConvertClockSource, u"TXF3"}, {kConvertDelay, 4.0}}),
         -200435, {kConvertDelay, kConvertDelayUnits}},
        // clang-format on
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        // The constructor expects each setting to be accepted, so the codes in the table come from
        // compile, where the settings meet each other.
        tTimedInput input(kPlain, expected.settings);
        const tStatus2 outcome = input.compile();
        EXPECT_EQ(outcome.getCode(), expected.code);
        // The order of the names counts as well as their choice.
        EXPECT_EQ(getAttributesNamedIn(outcome), expected.named);
    }
}

TEST(AITimingExpert, NamesTheHighestRateThatAccessoriesAllow) {
    tTimedInput input(kPlain, {{kTimingType, tSampleTimingType::sampleClock}, {kSampleClockRate, 3e4}});
    // Four channels at 1e-5 s each take 40 us, while a scan at 30 kHz has about 33 us.
    const tScan scan{.channels = 4, .accessory = {tAccessoryTiming::scanning, 1e-5}};
    const tStatus2 outcome = input.compile(scan);
    EXPECT_EQ(outcome.getCode(), -200332);
    EXPECT_EQ(getAttributesNamedIn(outcome), std::vector<u32>{kSampleClockRate});
}

// Walks one expert through several settings and back. If anything of an earlier compile were kept,
// the bytes at the end would differ from those at the start.
TEST(AITimingExpert, DependsOnWhatTheUserHasSetAlone) {
    tTimedInput input(kPlain, kClocked);
    const auto compile = [&](u32 channels) {
        // Warnings are allowed here, errors are not.
        EXPECT_GE(input.compile({channels}).getCode(), 0);
        // Returned as a copy, so the bytes in before are not touched when a later compile rewrites
        // the settings.
        return input.on.task.findPrimitive(input.expert->getTimingPrimitiveHandle())->settings->bytes;
    };
    const std::vector<u8> before = compile(2);

    input.set({{kConvertClockDivisor, 4000000u}}); // 0.2 s from channel to channel
    compile(2);
    // From the first channel to the second it takes 4,000,000 / 20 MHz = 0.2 s, so a scan can't be
    // repeated five times a second. The default of 1000 Hz drops to just under 5 Hz, because the
    // user hasn't asked for it.
    EXPECT_LT(input.get<double>(kSampleClockRate), 5.0) << "a default rate gives way";
    EXPECT_GT(input.get<double>(kSampleClockRate), 4.9);
    input.set({{kTimebaseSource, u"100kHzTimebase"}});
    compile(2);
    EXPECT_LT(input.get<double>(kSampleClockRate), 5.0) << "whatever it is divided from";
    // Once the user's divisor is gone, the default rate has to return; the lowered one must not
    // have been stored as a choice.
    input.restoreDefault(kConvertClockDivisor);
    compile(2);
    EXPECT_EQ(input.get<double>(kSampleClockRate), 1000.0);
    input.set({{kTimebaseSource, u"20MHzTimebase"}});
    // A timebase named by the user that equals the default gives the same bytes as none named.
    EXPECT_EQ(compile(2), before);

    input.set({{kConvertDelayUnits, tDigitalWidthUnits::seconds}});
    compile(2);
    // The same 3 ticks in other units: 3 / 20 MHz. The board gets the same bytes, as the units
    // concern just what the user sees.
    EXPECT_DOUBLE_EQ(input.get<double>(kConvertDelay), 1.5e-7);
    EXPECT_EQ(compile(2), before);

    input.set({{kSampleClockRate, 15625.0}});
    // 16 channels at 15,625 Hz need 250 kHz, or 80 ticks each. The limit itself must pass without
    // the warning that a little more would bring.
    EXPECT_EQ(input.compile({16}).getCode(), 0) << "exactly the highest rate";
    EXPECT_EQ(input.getController().configuration.convertDivisor, 80u);
}

TEST(AITimingExpert, LetsAnExternalClockStartTheScans) {
    // TXF7 is both the source of the sample clock and one of its destinations, next to TXF1.
    tTimedInput input(kPlain, {{kTimingType, tSampleTimingType::sampleClock},
                               {kSampleClockSource, u"TXF7"},
                               {kSampleClockDestinations, tTexts{u"TXF7", u"TXF1"}},
                               {kSampleClockExportAction, tExportAction::level}});
    EXPECT_EQ(input.compile().getCode(), 0);
    // The rate of an external clock is unknown until the user tells it; the default must not pass
    // for a fact.
    EXPECT_FALSE(input.timing.sampleRate.isKnown());
    input.commit();
    EXPECT_EQ(input.on.signalAt(u"ai/SampleClock"), u"TXF7");
    // Exported as a level, the sample clock is taken from the time that a scan lasts, not from
    // ai/SampleStart as in the test of a hundred scans.
    EXPECT_EQ(input.on.signalAt(u"ai/SamplePulse"), u"ai/ScanInProgress");
    EXPECT_EQ(input.on.signalAt(u"TXF1"), u"ai/SampleClock");
    EXPECT_EQ(input.on.signalAt(u"TXF7"), u"") << "only switched to an output";

    input.set({{kSampleClockRate, 12345.0}});
    EXPECT_EQ(input.compile().getCode(), 0);
    // Taken over exactly as told. A clock divided from 20 MHz could not give 12,345 Hz exactly.
    EXPECT_EQ(input.timing.sampleRate, f64k(12345.0));
}

TEST(AITimingExpert, CommitsInOrderAndTakesBackInReverse) {
    // Asks for an analog trigger and many exported signals, so that the list holds the comparator
    // beside the routes.
    tTimedInput input(kWithAnalogTrigger, {{kTimingType, tSampleTimingType::sampleClock},
                                           {kStartTriggerType, tTriggerType::analogEdge},
                                           {kHoldCompleteDestinations, tTexts{u"TXF1"}},
                                           {kConvertClockDestinations, tTexts{u"TXF2"}},
                                           {kSampleClockDestinations, tTexts{u"TXF3"}},
                                           {kStartTriggerDestinations, tTexts{u"TXF4"}},
                                           {kReferenceClockDestinations, tTexts{u"TXF5"}}});
    // Stops the test on failure, as everything below relies on the operations of a compiled task.
    ASSERT_EQ(input.compile().getCode(), 0);
    tOperations commits, uncommits, starts;
    input.expert->addCommitControlOperations(commits, input.status);
    input.expert->addUncommitControlOperations(uncommits, input.status);
    input.expert->addStartControlOperations(starts, input.status);

    std::vector<std::u16string> terminals;
    // Keeps the one primitive that is no route, to find it again among the start operations.
    u32 comparator = kNoPrimitive;
    for (const auto& operation : commits.list) {
        const bool isRoute =
            input.on.task.findPrimitive(operation.primitiveID)->supervisorClass == nZVMRU220::kRouteSupervisorClass;
        if (!isRoute) comparator = operation.primitiveID;
        terminals.push_back(
            isRoute ? input.getSettings<nZVMRU220::tRouteFields>(operation.primitiveID).destinations.at(0).name
                    : u"comparator");
    }
    // The whole order is fixed here. The sample clock comes last, right after its timebase, when
    // the triggers, the comparator and the convert clock are in place already.
    EXPECT_EQ(terminals,
              (std::vector<std::u16string>{u"ai/ConvertClockTimebase", u"ai/ConvertClock", u"TXF1", u"TXF2",
                                           u"ai/SampleStop", u"ai/SamplePulse", u"TXF3", u"ai/StartTrigger", u"TXF4",
                                           u"ai/ReferenceTrigger", u"ai/PauseTrigger", u"comparator", u"TXF5",
                                           u"RefClock", u"ai/SampleClockTimebase", u"ai/SampleClock"}));
    // Routes need nothing more at the start; just the comparator has to be prepared.
    EXPECT_EQ(starts.list, (std::vector<tControlOperation>{{comparator, tControlOperation::kPrepareStart}}));

    input.on.run(commits, input.status);
    input.on.run(uncommits, input.status);
    EXPECT_EQ(input.status.getCode(), 0);
    // Taking back must undo every connection, those for exported signals included.
    EXPECT_EQ(input.on.board.router.getConnectionCount(), 0u);
    std::vector<u32> there, back;
    for (const auto& operation : commits.list) there.push_back(operation.primitiveID);
    for (const auto& operation : uncommits.list) back.push_back(operation.primitiveID);
    // Reversed, the list should match the commits but for one pair. Its places, 5 and 6, are those
    // of ai/SamplePulse and TXF3 above, so a new operation before them moves the indices.
    std::ranges::reverse(back);
    std::swap(back[5], back[6]); // the pulse and what is exported of it go in the same order both times
    EXPECT_EQ(back, there);
}

TEST(AITimingExpert, OffersWhatItsBoardHas) {
    // Collects the names in the order in which the expert adds them.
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
        // An attribute that the board doesn't support is missing altogether: asking for it gives a
        // null pointer and not an attribute that refuses values.
        EXPECT_EQ(input.expert->getAttribute(kLinkedPulseKind, input.status) != nullptr, expected.hasPulseKind);
        for (const u32 id :
             std::initializer_list<u32>{kNextSampleWaitCount, kNextSampleWaitOption, kNextSampleWaitMode})
            EXPECT_EQ(input.expert->getAttribute(id, input.status) != nullptr, expected.hasWaitMode);
        tNames names;
        // The strategies are offered through another interface of the same object. A board without
        // synchronization still has the interface but adds no names.
        castTo<nZVMEL200::iSupportedSyncStrategies>(input.expert.get())
            ->getSupportedSyncStrategies(names, input.status);
        EXPECT_EQ(names.list, expected.isSynchronized ? std::vector<std::string>{"nZVMAS100::tHarlo2SyncStrategy"}
                                                      : std::vector<std::string>());
    }
}

TEST(AITimingExpert, CannotBeUsedAfterAFailedInitialization) {
    // Supplies a working task, configuration and terminals, so that a failure below is due to the
    // one argument that is wrong.
    tTimedInput input;
    tDeviceDescriptor withoutInput = *findDeviceDescriptor(kPlain, input.status);
    withoutInput.analogInput = nullptr;
    const IwqsObjectEZPtr configuration(input.on.computer.configuration, input.on.board.getGUID());
    const nZVORB100::tGUID unknownDevice{1, 2, 3, {}};
    // One row has a board without analog input, the other a device that the configuration doesn't
    // know.
    const struct {
        const tDeviceDescriptor& board;
        nZVORB100::tGUID device;
        i32 code;
    } cases[]{{withoutInput, input.on.board.getGUID(), kUndefined},
              {*findDeviceDescriptor(kPlain, input.status), unknownDevice, -50401}};
    for (const auto& expected : cases) {
        const auto expert =
            createInstanceOf<tAITimingExpert>("nZVQLX100::tAIConversionLevelTimingExpert", input.status);
        // Two statuses, so that the refusal of the initialization can't hide what computeTiming
        // reports by itself.
        tStatus2 refused, tooEarly;
        expert->initializeForDevice(input.on.task, configuration, *input.terminals, expected.device, expected.board,
                                    refused);
        EXPECT_EQ(refused.getCode(), expected.code);
        // No attributes are left behind by the failed attempt.
        EXPECT_EQ(expert->getAttribute(kStartTriggerType, input.status), nullptr);
        expert->computeTiming({}, tooEarly);
        EXPECT_EQ(tooEarly.getCode(), kInternal);
    }
}

// What a task comes to: its outcome, or the numbers of its clocks and triggers, as the board and the user see them, and
// the signals at its terminals.
std::pair<std::vector<i64>, std::vector<std::u16string>> run(tTimedInput& input) {
    const tStatus2 outcome = input.compile();
    // After an error there is nothing to commit, so the code stands for the whole task. A warning
    // goes on and becomes the first of the numbers.
    if (outcome.isFatal()) return {{outcome.getCode()}, {}};
    input.commit();
    const auto clocks = input.getController().configuration;
    std::vector<i64> numbers{outcome.getCode(),
                             clocks.timingMode,
                             clocks.sampleDivisor,
                             clocks.convertDivisor,
                             clocks.convertDelay,
                             clocks.startDelay,
                             clocks.pretriggerSamples,
                             clocks.posttriggerSamples,
                             clocks.acquisitionSize,
                             input.get<u32>(kSampleClockDivisor),
                             input.get<u32>(kConvertClockDivisor),
                             std::llround(input.get<double>(kReferenceClockRate))};
    // The comparator adds its numbers only where the board has one set up. A comparator left over
    // from an earlier attempt makes the list longer than that of a fresh task, and the comparison
    // fails.
    if (const auto& trigger = input.on.board.comparator)
        numbers.insert(numbers.end(), {trigger->sourceSelector, trigger->comparatorMode, trigger->firstLevel,
                                       trigger->secondLevel, trigger->acCoupling});
    std::vector<std::u16string> signals;
    // Terminals without a connection count too: a route that should be gone shows up here.
    for (const char16_t* terminal :
         {u"ai/StartTrigger", u"ai/ReferenceTrigger", u"ai/PauseTrigger", u"ai/SampleClock", u"ai/SampleClockTimebase",
          u"ai/ConvertClock", u"ai/ConvertClockTimebase", u"RefClock", u"RefClockRate", u"TXF6"})
        signals.push_back(input.on.signalAt(terminal));
    return {numbers, signals};
}

// A user tries this and that, and some of it fails. The task then is the one that would have got the last settings at
// once.
TEST(AITimingExpert, KeepsNothingOfWhatWasTriedBefore) {
    // clang-format off
    const tUserSettings tries{
        {kTimingType, tSampleTimingType::sampleClock},     {kTimingType, tSampleTimingType::onDemand},
        {kAcquisitionType, tAcquisitionType::finite},      {kAcquisitionType, tAcquisitionType::continuous},
        {kSampleClockRate, 1e3},                           {kSampleClockRate, 1e9},
        {kSampleClockRate, 100.0},                         {kSampleClockDivisor, 1000u},
        {kTimebaseRate, 1e5},                              {kTimebaseSource, u"OnboardClock"},
        {kTimebaseSource, u"TXF3"},                        {kTimebaseSource, u""},
        {kSampleClockSource, u"TXF7"},                     {kSampleClockSource, u""},
        {kSampleClockEdge, tEdge::falling},                {kReferenceClockSource, u"None"},
        {kReferenceClockSource, u"TXF2"},                  {kReferenceClockRate, 2e7},
        {kStartTriggerType, tTriggerType::none},           {kStartTriggerType, tTriggerType::digitalEdge},
        {kStartTriggerType, tTriggerType::analogEdge},     {kStartTriggerType, tTriggerType::analogWindow},
        {kStartTriggerDigitalSource, u"TXF1"},             {kStartTriggerAnalogSource, u"ATXF1"},
        {kStartTriggerAnalogLevel, -1.25},                 {kStartTriggerAnalogHysteresis, 0.5},
        {kStartTriggerWindowTop, 5.0},                     {kReferenceTriggerType, tTriggerType::digitalEdge},
        {kReferenceTriggerType, tTriggerType::analogEdge}, {kReferenceTriggerAnalogLevel, -1.25},
        {kPretriggerSamples, 10u},                         {kPauseTriggerType, tTriggerType::none},
        {kPauseTriggerType, tTriggerType::digitalLevel},   {kPauseTriggerType, tTriggerType::analogLevel},
        {kPauseTriggerAnalogLevel, -1.25},                 {kStartDelay, 5.0},
        {kStartDelayUnits, tDigitalWidthUnits::seconds},   {kConvertClockSource, u"TXF10"},
        {kConvertClockSource, u""},                        {kConvertClockRate, 1e5},
        {kConvertClockDivisor, 400u},                      {kConvertClockTimebase, kOfSampleClock},
        {kConvertDelayUnits, tDigitalWidthUnits::seconds}, {kStartTriggerDestinations, tTexts{u"TXF6"}},
        {kStartTriggerDestinations, tTexts()},
    };
    // clang-format on
    std::mt19937 random(1);
    // The fixed seed and the plain remainder give the same choices on each run, so a failure can
    // be repeated from the user and attempt in its message. Adding to the list of tries changes
    // all the sequences.
    for (int user = 0; user < 100; ++user) {
        tTimedInput input(kWithAnalogTrigger, kFinite);
        // The last accepted value of each attribute. The map is sorted by ID, so the fresh task
        // gets its settings in another order than the user chose them, and the result must not
        // depend on that.
        std::map<u32, tUserSetting> last;
        // The input starts with these settings, so the record has to as well.
        for (const auto& setting : kFinite) last.insert({setting.id, setting});
        for (int attempt = 0; attempt < 10; ++attempt) {
            for (int change = 0; change < 2; ++change) {
                const tUserSetting& setting = tries[random() % tries.size()];
                tStatus2 refused;
                setAsUser(*input.expert, {setting}, refused);
                // A refused value must leave the previous one in force, so it is not recorded.
                if (refused.isNotFatal()) last.insert_or_assign(setting.id, setting);
            }
            // Commits on top of earlier attempts without taking them back, which is where old
            // routes could stay behind.
            const auto outcome = run(input);
            // Starts with nothing set; all it gets, kFinite included, comes from the record.
            tTimedInput fresh(kWithAnalogTrigger);
            for (const auto& [id, setting] : last) fresh.set({setting});
            // Ends the test at the first difference, because later attempts build on the same
            // input and would differ for the same reason.
            ASSERT_EQ(outcome, run(fresh)) << "user " << user << ", attempt " << attempt;
        }
    }
}

}
}
