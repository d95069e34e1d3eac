// The terminals of simulated boards: one driver and one level at a time, for everybody who looks.

#include "framework/routing/topography.h"
#include "plugin/boards/device_descriptor.h"
#include "tests/plugin/experts/user_settings.h"
#include "tests/simulation/tasks_on_board.h"

#include <thread>

namespace {

using namespace nSimulation;

class Terminals : public TasksOnBoard {
  protected:
    Terminals() { plug(kNarrow); }

    void pulse(const char16_t* terminal, int count) {
        while (count-- > 0) board->terminals.pulse(terminal), pass(1);
    }
};

TEST_F(Terminals, ARunningTaskSeesARouteFromItsConnectionToItsDisconnection) {
    for (const char16_t* leaderChannel : {u"port0/line7", u"ao0"})
        for (const char16_t* followerChannel : {u"port0/line0", u"ai0"}) {
            SCOPED_TRACE(toUtf8(leaderChannel) + " clocks " + toUtf8(followerChannel));
            const auto follower = makeClocked({followerChannel}, 1000.0, u"TXF5");
            follower->start(status);
            auto leader = makeClocked({leaderChannel}, 1000.0, u"TXF0", leaderChannel[0] == u'p');
            leader->set(kSampleClockDestinations, tTexts{u"TXF5"}, status);
            write(*leader, {0, 1});
            leader->start(status);
            ASSERT_OK(status);
            pulse(u"TXF0", 3), pulse(u"TXF5", 5);
            EXPECT_EQ(readAvailable(*follower).size(), 3u);

            pulse(u"TXF0", 1);
            leader.reset();
            pulse(u"TXF0", 3), pulse(u"TXF5", 5);
            EXPECT_EQ(readAvailable(*follower).size(), 1u + 5u);
        }
}

TEST_F(Terminals, ATaskFollowsTheClockInputOfAnotherOneOnlyWhileThatIsCommitted) {
    const auto follower = makeClocked({u"ai0"}, 1000.0, u"di/SampleClock");
    follower->start(status);
    auto leader = makeClocked({u"port0"}, 1000.0, u"TXF0");
    leader->start(status);
    pulse(u"TXF0", 3);
    leader.reset();
    pulse(u"TXF0", 2);
    EXPECT_EQ(readAvailable(*follower).size(), 3u);
    ASSERT_OK(status);
}

TEST_F(Terminals, AReferenceTriggerComesByARouteThatIsYoungerThanItsTask) {
    const auto input = makeClocked({u"ai0"}, 1000.0), leader = makeClocked({u"port0"}, 1000.0, u"TXF0");
    limit(*input, 4);
    input->set(kReferenceTriggerType, tTriggerType::digitalEdge, status);
    input->set(kReferenceTriggerDigitalSource, u"TXF5", status);
    input->set(kPretriggerSamples, 2u, status);
    leader->set(kSampleClockDestinations, tTexts{u"TXF5"}, status);
    driveRamps(100.0);
    input->start(status);
    leader->start(status);
    pass(10.5);
    pulse(u"TXF0", 3);
    const tValues volts = read(*input, 4, 10);
    ASSERT_OK(status);
    EXPECT_NEAR(volts.front(), 0.9, 0.01);
}

TEST_F(Terminals, ARouteAndAnOutputTaskEachHoldTheirTerminal) {
    constexpr u32 txf14 = 0x40; // in port 2
    const auto hasFrequency = [&] {
        return board->terminals.findEdge({u"TXF14"}, board->terminals.clock.getNow()) != kNever;
    };
    auto generator = makeFrequencyOutput(1e4), output = makeOutput({u"port2"});
    generator->start(status);
    write(*output, {0xFF});
    EXPECT_TRUE(describe(status).find(u"terminal \"TXF14\"") != std::u16string::npos) << toUtf8(describe(status));
    EXPECT_EQ(takeCode(), -50006);
    EXPECT_TRUE(hasFrequency());
    EXPECT_EQ(look(2, ~txf14 & 0xFF), 0u);
    write(*makeOutput({u"port2/line0:5"}), {0x15});
    auto input = makeInput({u"port2/line6"});
    input->start(status);
    pass(0.075); // into the first pulse
    EXPECT_EQ(read(*input, 1), tValues{1});
    input.reset();
    ASSERT_OK(status);

    generator->uncommit(status);
    write(*output, {txf14});
    generator->start(status);
    EXPECT_EQ(takeCode(), -50006);
    EXPECT_EQ(read(*output, 1), tValues{txf14});

    output.reset();
    generator->start(status);
    EXPECT_TRUE(hasFrequency()) << "a level that was left yields";
    generator.reset();
    EXPECT_EQ(look(2), txf14) << "and is still there afterwards";
    ASSERT_OK(status);
}

TEST_F(Terminals, ARefusedExportShowsAtNoOtherTerminal) {
    const auto listener = makeClocked({u"ai0"}, 1000.0, u"TXF5"), output = makeOutput({u"port1/line6"});
    const auto exporter = makeClocked({u"ao0"}, 1000.0);
    exporter->set(kSampleClockDestinations, tTexts{u"TXF6"}, status);
    const auto refused = makeClocked({u"port0"}, 1000.0, u"TXF0");
    refused->set(kSampleClockDestinations, tTexts{u"TXF5", u"TXF6"}, status);
    board->terminals.setLevel(u"TXF0", true);
    listener->start(status);
    for (tMeasurementTask* holder : {output.get(), exporter.get()}) {
        holder->commit(status);
        ASSERT_OK(status);
        refused->commit(status);
        EXPECT_TRUE(describe(status).find(u"terminal \"TXF6\"") != std::u16string::npos) << toUtf8(describe(status));
        EXPECT_EQ(takeCode(), -50006);
        pass(1);
        EXPECT_EQ(readAvailable(*listener), tValues());
        holder->uncommit(status);
    }
}

TEST_F(Terminals, ATaskThatFindsItsSubsystemTakenExportsNothing) {
    const auto listener = makeClocked({u"port0"}, 1000.0, u"TXF5");
    listener->start(status);
    for (const std::u16string channel : {u"ai0", u"ao0", u"freqout"}) {
        SCOPED_TRACE(toUtf8(channel));
        const auto make = [&] { return channel[0] == u'f' ? makeFrequencyOutput(1e4) : makeClocked({channel}, 1e3); };
        const auto holder = make(), refused = make();
        refused->set(kReferenceClockDestinations, tTexts{u"TXF5"}, status);
        holder->commit(status);
        ASSERT_OK(status);
        for (int i = 0; i < 3; ++i) { // at different phases of the clock
            refused->commit(status);
            EXPECT_EQ(takeCode(), -50006);
            clock.sleep(30);
        }
        EXPECT_EQ(readAvailable(*listener), tValues());
    }
}

TEST_F(Terminals, APortReadsWhatIsRoutedToItsTerminals) {
    const auto analog = makeClocked({u"ai0"}, 1000.0), input = makeInput({u"port1/line3:4"});
    analog->set(kReferenceClockDestinations, tTexts{u"TXF3"}, status);
    analog->set(kSampleClockDestinations, tTexts{u"TXF4"}, status);
    apply(1, 0x18);
    analog->start(status);
    input->start(status);
    std::set<double> seen;
    for (int i = 0; i < 100; ++i) seen.insert(read(*input, 1).at(0)), clock.sleep(10);
    EXPECT_EQ(seen, (std::set{0.0, 1.0}));
    analog->uncommit(status);
    EXPECT_EQ(read(*input, 1), tValues{3});
    ASSERT_OK(status);
}

TEST_F(Terminals, WhoeverLooksAtThemSeesThePresent) {
    const auto output = makeClocked({u"port0"}, 1000.0, u"TXF0", true), input = makeClocked({u"ai0"}, 1000.0);
    input->set(kSampleClockDestinations, tTexts{u"TXF5"}, status);
    write(*output, {0, 0xFF});
    runClock(1000.0);
    output->start(status);
    input->start(status);
    pass(1.5);
    const auto now = [&] { return board->terminals.clock.getNow(); };
    EXPECT_TRUE(board->terminals.isHigh(lines().getLine(0, 0), now()));
    pass(1);
    EXPECT_EQ(lines().read(0, 0xFF, now()), 0u);
    EXPECT_LT(board->terminals.findEdge({u"TXF5"}, now() - toBoardTime(1e-3)), now());
    ASSERT_OK(status);
}

TEST_F(Terminals, TheExportedConvertClockPulsesOnceForEachConversion) {
    const auto analog = makeClocked({u"ai0", u"ai1", u"ai2"}, 1000.0), counter = makeClocked({u"port0"}, 1e5, u"TXF5");
    analog->set(kConvertClockDestinations, tTexts{u"TXF5"}, status);
    limit(*analog, 4);
    counter->start(status);
    analog->start(status);
    pass(10);
    EXPECT_EQ(readAvailable(*counter).size(), 12u);
    ASSERT_OK(status);
}

// The terminal is then an output, and its signal comes from where it came before.
TEST_F(Terminals, ASignalStillArrivesWhenItIsExportedToTheTerminalWhereItComesIn) {
    const auto startAt = [](tEdge edge) {
        return tUserSettings{{kStartTriggerType, tTriggerType::digitalEdge},
                             {kStartTriggerDigitalSource, u"TXF0"},
                             {kStartTriggerDigitalEdge, edge}};
    };
    const auto pauseAt = [](tLevel level) {
        return tUserSettings{{kPauseTriggerType, tTriggerType::digitalLevel},
                             {kPauseTriggerDigitalSource, u"TXF0"},
                             {kPauseTriggerDigitalLevel, level}};
    };
    const tUserSettings reference{{kReferenceTriggerType, tTriggerType::digitalEdge},
                                  {kReferenceTriggerDigitalSource, u"TXF0"},
                                  {kAcquisitionType, tAcquisitionType::finite},
                                  {kSamplesPerChannel, 4u},
                                  {kPretriggerSamples, 2u}};
    const tUserSettings sampleClock{{kSampleClockSource, u"TXF0"}};
    const struct {
        const char16_t* channel;
        tUserSettings settings;
        tAttributeID<tTexts> destinations;
        std::size_t samples; // in 40 ms with a clock of 50 Hz
    } cases[]{
        {u"ai0", sampleClock, kSampleClockDestinations, 2},
        {u"port0", sampleClock, kSampleClockDestinations, 2},
        {u"port0", {{kSampleClockSource, u"TXF0"}, {kSampleClockEdge, tEdge::falling}}, kSampleClockDestinations, 2},
        {u"ai0", startAt(tEdge::rising), kStartTriggerDestinations, 40},
        {u"ai0", startAt(tEdge::falling), kStartTriggerDestinations, 30},
        {u"ai0", pauseAt(tLevel::high), kPauseTriggerDestinations, 20},
        {u"ai0", pauseAt(tLevel::low), kPauseTriggerDestinations, 20},
        {u"ai0", reference, kReferenceTriggerDestinations, 4},
        {u"ai0", {{kConvertClockSource, u"TXF0"}, {kSampleClockRate, 10.0}}, kConvertClockDestinations, 1},
        {u"ai0", {{kReferenceClockSource, u"TXF0"}, {kReferenceClockRate, 1e7}}, kReferenceClockDestinations, 40},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(toUtf8(expected.channel) + " exports by attribute " + std::to_string(expected.destinations));
        const auto task = makeClocked({expected.channel}, 1000.0);
        setAsUser(*task, expected.settings, status);
        task->set(expected.destinations, tTexts{u"TXF0"}, status);
        board->terminals.setLevel(u"TXF0", false);
        task->start(status);
        runClock(50.0);
        pass(40);
        ASSERT_OK(status);
        EXPECT_NEAR(readAvailable(*task).size(), expected.samples, 1);
        const tConnection* const connection = board->router.find(u"TXF0");
        ASSERT_TRUE(connection);
        EXPECT_EQ(connection->source.name, u"");
    }
}

TEST_F(Terminals, AnExportedSignalArrivesAtEachTerminalThatATaskAccepts) {
    const std::set<std::u16string> inputs{u"ai/SampleClock", u"ai/ConvertClock", u"ai/StartTrigger", u"ao/SampleClock",
                                          u"ao/StartTrigger"}; // the board also makes signals of these names
    std::set<std::string_view> topographies;
    std::set<std::u16string> refused;
    for (const tDeviceDescriptor& product : nBoards::getDeviceDescriptors()) {
        if (!product.analogInput || !topographies.insert(product.getTopographyClass()).second) continue;
        plug(product.productID);
        const auto topography =
            createInstanceOf<nZVMRU230::iReferenceCountingTopography>(product.getTopographyClass(), status);
        topography->acquire(status);
        const auto generator = makeFrequencyOutput(1e4);
        for (const std::u16string& terminal :
             topography->getTopographyInformation()->getTerminals(nZVMRU210::tRouteEnd::source)) {
            SCOPED_TRACE(product.getDisplayName() + " " + toUtf8(terminal));
            generator->set(kPulseTerminal, u"freqout", terminal, status);
            ASSERT_OK(status);
            generator->start(status);
            if (const i32 code = takeCode()) {
                EXPECT_EQ(code, terminal == u"RefClock" ? -50006 : -200077) << "the task has a clock there itself";
                refused.insert(terminal);
                continue;
            }
            const tTap tap = inputs.contains(terminal) ? board->terminals.follow(terminal) : tTap{terminal};
            const tBoardTime first = board->terminals.findEdge(tap, board->terminals.clock.getNow());
            EXPECT_EQ(board->terminals.findEdge(tap, first) - first, toBoardTime(1e-4));
            generator->uncommit(status);
        }
        topography->release(status);
    }
    for (const char16_t* driven : {u"100kHzTimebase", u"PXI_Clk10", u"ai/ScanInProgress", u"ctr1/Output", u"ATXF0"})
        EXPECT_TRUE(refused.contains(driven)) << toUtf8(driven);
    for (const char16_t* free : {u"TXF0", u"TXF15", u"VRSB7", u"PXI_Trig7", u"ai/SampleClock", u"ctr1/Gate"})
        EXPECT_FALSE(refused.contains(free)) << toUtf8(free);
    ASSERT_OK(status);
}

TEST_F(Terminals, RoutesInACircleCarryNothing) {
    runClock(1000.0);
    const auto task = makeClocked({u"port0"}, 1000.0, u"TXF0");
    const tConnection back{{{}, u"di/SampleClock"}};
    board->router.connect(u"TXF0", back, status);
    task->start(status);
    pass(5);
    EXPECT_EQ(readAvailable(*task), tValues());
    task->stop(status);
    board->router.disconnect(u"TXF0", back);
    task->start(status);
    pass(5);
    EXPECT_EQ(readAvailable(*task).size(), 5u);
    ASSERT_OK(status);
}

TEST_F(Terminals, ASignalFromOutsideDoesNotEnterAnInvertingCircle) {
    tTerminals& terminals = board->terminals;
    const auto route = [&](const char16_t* from, const char16_t* to, u32 modifiers) {
        board->router.connect(to, {{{}, from}, modifiers}, status);
    };
    route(u"TXF0", u"TXF1", tSignalModifiers::kInverted);
    route(u"TXF1", u"TXF0", tSignalModifiers::kNone);
    const tBoardTime closed = terminals.clock.getNow();
    pulse(u"TXF1", 1), pulse(u"TXF0", 1);
    EXPECT_EQ(terminals.findEdge({u"TXF1"}, closed), kNever);
    ASSERT_OK(status);
}

// This one is for the thread sanitizer.
TEST_F(Terminals, BoardsClockEachOtherFromThreadsOfTheirOwnWhileMoreArePluggedIn) {
    for (int i = 0; i < 2; ++i) plug(kFast), runClock(1e4);
    const auto work = [](const std::u16string& own, const std::u16string& other) {
        for (int run = 0; run < 10; ++run) {
            tStatus2 outcome;
            tMeasurementTask task;
            task.addChannel(own + u"/ai0", u"input", outcome);
            setClock(task, 3, outcome);
            task.set(kSampleClockSource, u"/" + other + u"/TXF0", outcome);
            task.start(outcome);
            double volts[3];
            EXPECT_EQ(task.read(3, 10'000, volts, nullptr, outcome), 3u) << outcome.getCode();
        }
    };
    const std::jthread first(work, u"Dev2", u"Dev3"), second(work, u"Dev3", u"Dev2");
    for (int i = 0; i < 5; ++i) computer.plug({.productID = kFast});
}

TEST_F(Terminals, EachBoardHasAGUIDOfItsOwn) {
    tBoard* const first = board;
    for (int i = 0; i < 256; ++i) board = &computer.plug({.productID = kNarrow, .withoutHardware = true});
    EXPECT_EQ(computer.findBoard(board->getGUID(), status), board);
    EXPECT_EQ(computer.configuration.getDeviceName(first->getGUID(), status), u"Dev1");
}

}
