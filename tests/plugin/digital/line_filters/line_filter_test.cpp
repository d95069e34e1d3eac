// The filters of input terminals, from their rules to their effect in a task.

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/experts/filter_line_manager.h"
#include "plugin/digital/line_filters/filter_rules.h"
#include "tests/allocation_sweep.h"
#include "tests/board_fixture.h"
#include "tests/plugin/settings/recording_writer.h"
#include "tests/task_inspection.h"

namespace nZVQLX100 {
namespace {

// The result is dereferenced unchecked and the error code is dropped, so productID must be one
// that findDeviceDescriptor knows.
const tDeviceDescriptor& boardOf(u32 productID) {
    i32 code = 0;
    return *findDeviceDescriptor(productID, code);
}

TEST(FilterRules, ResolveTheTerminalsThatHaveAFilter) {
    // A copy, so that changing slotSelector leaves the descriptor behind boardOf as it was. The
    // unchanged 0x73A6 is in the table too: there Slot5/Ready has no filter, with slotSelector 0
    // it resolves to TXF2.
    tDeviceDescriptor withSlots = boardOf(0x73A6);
    withSlots.slotSelector = 0;
    const tDeviceDescriptor &plugIn = boardOf(0x70AF), &sorvath = boardOf(0x726F);
    // Another altered copy, with the digital part of 0x726F. TXF12 gets a filter here although
    // 0x726F itself leaves it out, so the choice of lines does not follow from the digital part
    // alone.
    tDeviceDescriptor wideTolvo = boardOf(0x7339);
    wideTolvo.digital = sorvath.digital;
    const auto usual = findFilterLine, usb = findUSBFilterLine;
    // A case that names no line expects no filter. TXF15 and VRSB7 are the last lines of their
    // kind on the plug-in board, and PXI_Trig2 is a second name of VRSB2. Case matters for TXF
    // names, as txf1 finds nothing, but not for slot names, as slot6/mosi finds TXF15.
    const struct {
        decltype(usual) find;
        const tDeviceDescriptor& board;
        std::u16string_view terminal, line = u"";
    } cases[]{
        {usual, plugIn, u"TXF15", u"TXF15"},
        {usual, plugIn, u"TXF16"},
        {usual, plugIn, u"TXF"},
        {usual, plugIn, u"txf1"},
        {usual, plugIn, u"TXF0000001"},
        {usual, plugIn, u"VRSB7", u"VRSB7"},
        {usual, plugIn, u"VRSB8"},
        {usual, plugIn, u"PXI_Trig2", u"VRSB2"},
        {usual, plugIn, u"PXI_Trig10"},
        {usual, boardOf(0x716B), u"TXF6"},
        {usual, boardOf(0x7252), u"VRSB0"},
        {usual, boardOf(0x73A6), u"Slot5/Ready"},
        {usual, withSlots, u"Slot5/Ready", u"TXF2"},
        {usual, withSlots, u"slot6/mosi", u"TXF15"},
        {usb, withSlots, u"Slot5/Ready"},
        {usb, plugIn, u"VRSB1"},
        {usb, sorvath, u"TXF001"},
        {usb, boardOf(0x7339), u"TXF3", u"TXF3"},
        {usb, boardOf(0x7339), u"TXF8"},
        {usb, wideTolvo, u"TXF12", u"TXF12"},
    };
    for (const auto& [find, board, terminal, expected] : cases) {
        const auto line = find(board, terminal);
        // A missing line is turned into an empty name, so one comparison covers both outcomes.
        EXPECT_EQ(toUtf8(line ? nameOf(*line) : u""), toUtf8(expected)) << toUtf8(terminal);
    }
    std::vector<u32> filtered;
    // The range runs past the last filtered line to show that 12 to 19 have no filter, just like 4
    // to 7. In the braces 0 stands for the TXF lines and 1 would stand for the VRSB lines.
    for (u32 number = 0; number < 20; ++number)
        if (const auto line = usb(sorvath, nameOf({0, number}))) filtered.push_back(line->number);
    EXPECT_EQ(filtered, (std::vector<u32>{0, 1, 2, 3, 8, 9, 10, 11}));
}

TEST(FilterRules, TakeTheFirstLegalWidth) {
    // The setting is an index: 0 for no filter, then 1, 2 and 3 for rising widths. A width need
    // not match exactly: 6.475e-6 still gives 2, being 5e-8 above 6.425e-6, while 6.6e-6 is
    // 1.75e-7 above it and gives nothing. 5e-8 counts as 0, not as 1.25e-7.
    const std::pair<double, std::optional<u32>> cases[]{{0.0, 0},     {5e-8, 0},  {1.25e-7, 1}, {6.425e-6 + 5e-8, 2},
                                                        {2.56e-3, 3}, {1e-3, {}}, {6.6e-6, {}}};
    for (const auto& [seconds, setting] : cases) EXPECT_EQ(findFilterSetting(seconds), setting) << seconds;
}

// Does what the counter library would.
struct tClient {
    tClient(const nSimulation::tBoard& board, u32 primitives, tStatus2& status,
            const char* name = "nZVQLX100::tTarskLineFilterExpert")
        : expert(createInstanceOf<nZVQTCR100::iFilterLineManager>(name, status)) {
        // The expert gets references to the task and the terminals of this client, and puts its
        // primitives into that task.
        expert->initialize(board.getGUID(), primitives, task, *terminals, status);
    }

    // A width of 0 disables the filter; a negative one enables it without a width.
    tStatus2 request(std::u16string_view name, double seconds, bool setsUnsupported = false) {
        tStatus2 status;
        // The ids 1 to 4 are local to these tests. Errors name them, so a {3} from
        // getAttributesNamedIn means the width and a {4} the unsupported attribute.
        tAttribute<tText> terminal(1);
        tAttribute<u32> isEnabled(2), unsupported(4);
        tAttribute<double> width(3);
        terminal.setValue(tAttributeState::byUser, name, status);
        isEnabled.setValue(tAttributeState::byUser, seconds != 0.0, status);
        // A negative value leaves the width without a user value while isEnabled is already 1,
        // which is the request that is refused with -200771.
        if (seconds > 0.0) width.setValue(tAttributeState::byUser, seconds, status);
        if (setsUnsupported) unsupported.setValue(tAttributeState::byUser, 1, status);
        expert->configureLineFilter({terminal, isEnabled, width, unsupported}, status);
        return status;
    }
    // The order matters: the expert's commit puts the requested entries into its primitives, apply
    // hands the task to the runtime, and only then are the control operations collected and run.
    void commit(tStatus2& status) {
        expert->commit(status);
        task.apply(*runtime, status);
        nZVMEL200::tControlOperations operations;
        expert->addCommitControlOperations(operations, status);
        sequence.run(*runtime, operations, status);
    }
    // No settings are sent here. The operations are finished on the same sequence that commit ran
    // them on, so this belongs after a commit.
    void uncommit(tStatus2& status) {
        nZVMEL200::tControlOperations operations;
        expert->addUncommitControlOperations(operations, status);
        sequence.finish(*runtime, operations, status);
    }
    // The numbers at the end of the last primitive's external form: three for each entry.
    std::string getSentEntries() const {
        // The bytes of the last primitive are read into the fields and written out again; equal
        // bytes prove that reading and writing agree. Of the values written, the last three per
        // entry are kept: kind of line, number and setting. VRSB5 with 2.56e-3 gives "1 5 3".
        // There must be at least one primitive.
        tStatus2 status;
        tPlainSettings<nZVQLR100::tTarskLineFilterFields> sent;
        nZVORB100::tByteReader reader(task.getPrimitives().back().settings->bytes);
        sent.readExternal(reader, status.plain());
        tRecordingWriter writer;
        sent.writeExternal(writer, status.plain());
        EXPECT_EQ(writer.getBytes(), task.getPrimitives().back().settings->bytes) << status.getCode();
        std::string numbers;
        for (const auto& value : std::span(writer.values).last(3 * sent.filterEntries.size()))
            numbers += value.text + ' ';
        return numbers;
    }

    // Declared before runtime, because the initializer of runtime already writes to it.
    tStatus2 creating;
    const std::unique_ptr<tRuntime> runtime = tRuntime::create({}, creating);
    tTask task;
    const std::unique_ptr<iTerminalUtilities> terminals =
        nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities({});
    nZVMEL200::tControlSequence sequence;
    // Declared last, so it is destroyed first: an expert takes its primitives out of the task when
    // it goes, and the task must still exist then.
    tOwned<nZVQTCR100::iFilterLineManager> expert;
};

// The tests set up a filter through tClient and look at its effect through a separate measurement
// task, which meets the filter only at the simulated terminals of the board.
class LineFilter : public BoardFixture {
  protected:
    LineFilter() { plug(0x70AF); }

    // Can be called again for the same task: the channel is added only once, and the task is
    // stopped before its trigger is set anew. A failed ASSERT leaves only this helper, not the
    // test that called it.
    void arm(tMeasurementTask& task, const char16_t* terminal) {
        if (task.getChannelNames().empty()) add(task, u"ai0", status);
        task.stop(status);
        task.set(kTimingType, tSampleTimingType::sampleClock, status);
        task.set(kStartTriggerType, tTriggerType::digitalEdge, status);
        task.set(kStartTriggerDigitalSource, terminal, status);
        task.start(status);
        ASSERT_EQ(status.getCode(), 0);
    }
    void pulse(const char16_t* terminal, u64 nanoseconds) {
        board->terminals.setLevel(terminal, true);
        clock.sleep(nanoseconds);
        board->terminals.setLevel(terminal, false);
    }
    // Asks for one sample, which exists only once the trigger or clock edge has come through. The
    // error of a read that gets none stays in the local status, so the tests can still expect the
    // status of the fixture to be 0.
    static bool hasFired(tMeasurementTask& task) {
        tStatus2 reading;
        double volts;
        return task.read(1, 10, {&volts, 1}, nullptr, reading) == 1;
    }
};

TEST_F(LineFilter, KeepsShortPulsesFromATrigger) {
    for (const char16_t* terminal : {u"TXF3", u"VRSB3"}) {
        tClient client(*board, 2, status);
        status.merge(client.request(terminal, 6.425e-6));
        client.commit(status);
        nZVMEL200::tControlOperations startAndStop;
        client.expert->addStartControlOperations(startAndStop, status);
        client.expert->addStopControlOperations(startAndStop, status);
        EXPECT_TRUE(startAndStop.list.empty()) << "a filter works from commit to uncommit";
        tMeasurementTask task;
        arm(task, terminal);
        // 1 microsecond is shorter than the 6.425 of the filter and must not start the task; the
        // 10 microseconds below are longer and must.
        pulse(terminal, 1'000);
        EXPECT_FALSE(hasFired(task));
        pulse(terminal, 10'000);
        EXPECT_TRUE(hasFired(task));

        arm(task, terminal);
        pulse(terminal, 1'000);
        // The filter ends here, after the short pulse is over. That pulse must not be made up for,
        // but the next one of the same length passes.
        client.uncommit(status);
        EXPECT_FALSE(hasFired(task)) << "what was filtered out stays so";
        pulse(terminal, 1'000);
        EXPECT_TRUE(hasFired(task));
        EXPECT_EQ(status.getCode(), 0);
    }
}

TEST_F(LineFilter, KeepsShortPulsesFromTheClockOfADigitalInput) {
    tClient client(*board, 1, status);
    status.merge(client.request(u"TXF0", 6.425e-6));
    client.commit(status);
    tMeasurementTask task;
    add(task, u"port0", status);
    task.set(kTimingType, tSampleTimingType::sampleClock, status);
    task.set(kSampleClockSource, u"TXF0", status);
    task.start(status);
    ASSERT_EQ(status.getCode(), 0);
    // The same two pulses as for the trigger, now as edges of the sample clock: the rejected one
    // takes no sample.
    pulse(u"TXF0", 1'000);
    EXPECT_FALSE(hasFired(task));
    pulse(u"TXF0", 10'000);
    EXPECT_TRUE(hasFired(task));
}

TEST_F(LineFilter, DelaysASlowClockAndStopsAFastOne) {
    using namespace nSimulation;
    tClient client(*board, 1, status);
    status.merge(client.request(u"TXF0", 6.425e-6));
    client.commit(status);
    tTerminals& terminals = board->terminals;
    // Board time counts picoseconds, so 6.425 microseconds are 6'425'000. The clock begins 1 ms
    // ahead, which leaves all its edges in the future.
    const tBoardTime begin = terminals.clock.getNow() + toBoardTime(1e-3), width = 6'425'000;

    terminals.drive(u"TXF0", tDigitalSignal::clock(toBoardTime(20e-6), begin));
    // Each half of a 20 microsecond period lasts 10, longer than the filter, so each edge passes
    // but is late by the width. The third rising edge comes two periods after the first, at 40
    // microseconds plus the width.
    EXPECT_EQ(terminals.findEdge({u"TXF0"}, 0, 3), begin + toBoardTime(40e-6) + width);
    EXPECT_EQ(terminals.findEdge({u"TXF0", true}, 0), begin + toBoardTime(10e-6) + width);
    clock.sleep(1'043'000); // 3 microseconds into the third pulse
    terminals.setLevel(u"TXF0", false);
    // The third pulse began at 1040 microseconds and ends at 1043, before the filter let it
    // through, so its pending edge is dropped.
    EXPECT_EQ(terminals.findEdge({u"TXF0"}, terminals.clock.getNow()), kNever);

    // Halves of 5 microseconds are shorter than the filter, so no edge passes. Without the filter
    // the next one is at 50 microseconds after begin, since the time is now 43 after it, and it
    // comes undelayed.
    terminals.drive(u"TXF0", tDigitalSignal::clock(toBoardTime(10e-6), begin));
    EXPECT_EQ(terminals.findEdge({u"TXF0"}, terminals.clock.getNow()), kNever);
    client.uncommit(status);
    EXPECT_EQ(terminals.findEdge({u"TXF0"}, terminals.clock.getNow()), begin + toBoardTime(50e-6));
}

TEST_F(LineFilter, SendsOneEntryForEachLine) {
    tClient client(*board, 2, status);
    // VRSB5 and PXI_Trig5 are the same line and share an entry. TXF6 is switched off explicitly
    // and gets an entry with setting 0, while switching off an empty name or an internal signal is
    // accepted without an entry.
    for (const auto& [terminal, seconds] : {std::pair{u"VRSB5", 2.56e-3},
                                            {u"/Dev1/PXI_Trig5", 2.56e-3},
                                            {u"TXF5", 1.25e-7},
                                            {u"TXF6", 0.0},
                                            {u"", 0.0},
                                            {u"ai/StartTrigger", 0.0}})
        status.merge(client.request(terminal, seconds));
    client.commit(status);
    EXPECT_EQ(client.task.getPrimitives().size(), 2u);
    EXPECT_EQ(client.getSentEntries(), "1 5 3 0 5 1 0 6 0 ");

    client.uncommit(status);
    // A new width for a line that was already sent replaces its entry, which moves to the end of
    // the list.
    status.merge(client.request(u"VRSB5", 6.425e-6));
    client.commit(status);
    EXPECT_EQ(client.getSentEntries(), "0 5 1 0 6 0 1 5 2 ");
    EXPECT_EQ(status.getCode(), 0);
    client.expert.reset();
    EXPECT_TRUE(client.task.getPrimitives().empty());
}

TEST_F(LineFilter, RefusesWithAReportAndChangesNothing) {
    // With a second board, /Dev2/TXF2 names a terminal of a board other than the client's.
    computer.plug({.productID = 0x70AF});
    tClient client(*board, 1, status);
    status.merge(client.request(u"TXF1", 1.25e-7));
    client.commit(status);
    // Allowed although TXF1 was committed with another width: requests conflict only with those
    // made since the last commit. This one is what the request for 6.425e-6 below collides with.
    status.merge(client.request(u"TXF1", 2.56e-3));
    status.merge(client.request(u"VRSB3", 0.0));

    const std::string device = "1=" + board->getGUID().toString();
    const struct {
        tStatus2 outcome;
        i32 code;
        std::string texts;
        std::vector<u32> attributes = {};
    } cases[]{
        {client.request(u"TXF2", 1.25e-7, true), -200197, device, {4}},
        {client.request(u"TXF2", -1.0), -200771, device, {3}},
        {client.request(u"TXF16", 1.25e-7), -200772, ""},
        {client.request(u"/Dev2/TXF2", 1.25e-7), -200772, ""},
        {client.request(u"TXF1", 6.425e-6), -200645, device + " 2=TXF1 36=6.425e-006 227=0.00256"},
        {client.request(u"VRSB3", 1.25e-7), -200774, device + " 2=VRSB3 36=1.25e-007 227=No Filter"},
        {client.request(u"TXF2", 1e-3), -200077, "", {3}},
    };
    // Code, texts and attributes are compared for each refusal. The requests themselves ran in the
    // order of the table, when it was initialized.
    for (const auto& [outcome, code, texts, attributes] : cases) {
        EXPECT_EQ(outcome.getCode(), code);
        EXPECT_EQ(listTextItems(outcome), texts);
        EXPECT_EQ(getAttributesNamedIn(outcome), attributes) << code;
    }
    // The index picks the row with the illegal width 1e-3, so it must follow when rows are added
    // or moved.
    const auto* allowed = castTo<nZVMDBG100::tIntrinsicTypeReportable<double>>(
        cases[6].outcome.getDescription()->find(tReportKey::allowedValues));
    EXPECT_EQ(allowed->getValues(), (std::vector{0.0, 0.00256, 6.425e-6, 1.25e-7}));
    client.commit(status);
    // Only the two accepted requests are sent: TXF1 with setting 3 and VRSB3 with 0. The refused
    // ones for TXF2 left no trace.
    EXPECT_EQ(client.getSentEntries(), "0 1 3 1 3 0 ");

    tStatus2 unknown;
    board->setAnswer(11, 0x1234);
    // No request is made, so the error comes from creating the client alone.
    const tClient ofUnknownProduct(*board, 1, unknown);
    EXPECT_EQ(unknown.getCode(), -223747);
}

TEST_F(LineFilter, IsSharedByTasksThatAgree) {
    tClient first(*board, 1, status), same(*board, 1, status), other(*board, 1, status);
    first.request(u"TXF3", 6.425e-6), same.request(u"TXF3", 6.425e-6), other.request(u"TXF3", 1.25e-7);
    // The second client commits before the first uncommits, so the line is in use throughout and
    // keeps its filter. The third asks for another width and is refused at its commit.
    first.commit(status), same.commit(status), first.uncommit(status);
    tStatus2 refused;
    other.commit(refused);
    EXPECT_EQ(refused.getCode(), -50006);
    tMeasurementTask task;
    arm(task, u"TXF3");
    pulse(u"TXF3", 1'000);
    EXPECT_FALSE(hasFired(task));
}

TEST_F(LineFilter, OfAUSBBoardLeavesOutTheOutputs) {
    plug(0x726F);
    tClient client(*board, 1, status, "nZVQLX100::tSorvathLineFilterExpert");
    // This matches the rule tested above for the same product, which has filters on 0 to 3 and 8
    // to 11.
    EXPECT_EQ(client.request(u"TXF11", 1.25e-7).getCode(), 0);
    EXPECT_EQ(client.request(u"TXF4", 1.25e-7).getCode(), -200772);
}

TEST_F(LineFilter, SurvivesEveryFailingRequest) {
    // The steps go on after a failure, so the expert must bear requests, commit and uncommit even
    // when its initialization failed.
    sweepRequests(5, [&](tStatus2& outcome) {
        tClient client(*board, 2, outcome);
        if (outcome.isFatal()) { EXPECT_TRUE(client.task.getPrimitives().empty()); }
        outcome.merge(client.request(u"TXF3", 6.425e-6));
        client.commit(outcome);
        client.uncommit(outcome);
    });
}

TEST_F(LineFilter, SurvivesEveryFailingAllocation) {
    // The client and the attributes are made outside the flow, so that only the allocations of the
    // expert's own work are made to fail. Its first expert is replaced in each run.
    tClient client(*board, 0, status);
    tAttribute<tText> terminal(1);
    tAttribute<u32> isEnabled(2), unsupported(4);
    tAttribute<double> width(3);
    terminal.setValue(tAttributeState::byUser, u"/Dev1/VRSB5", status);
    isEnabled.setValue(tAttributeState::byUser, 1, status);
    width.setValue(tAttributeState::byUser, 2.56e-3, status);
    const auto flow = [&](tStatus2& outcome) {
        client.expert = createInstanceOf<nZVQTCR100::iFilterLineManager>("nZVQLX100::tTarskLineFilterExpert", outcome);
        // A failed creation gives no expert to go on with.
        if (!client.expert) return;
        client.expert->initialize(board->getGUID(), 2, client.task, *client.terminals, outcome);
        client.expert->configureLineFilter({terminal, isEnabled, width, unsupported}, outcome);
        client.expert->commit(outcome);
    };
    const auto check = [&](bool hasSucceeded) {
        if (hasSucceeded) { EXPECT_EQ(client.getSentEntries(), "1 5 3 "); }
        // Whether the run failed or not, destroying the expert must leave no primitive behind.
        // This also gives the next run an empty task.
        client.expert.reset();
        EXPECT_TRUE(client.task.getPrimitives().empty());
        board->clearRecords();
    };
    // The bound keeps the test from passing on a sweep that met hardly any allocation.
    EXPECT_GT(sweepAllocations(flow, check), 10u);
}

}
}
