// The frequency output, from the choice of its divisor to the signal at the terminal.

#include "framework/attributes/catalogue/timing.h"
#include "plugin/digital/frequency_output/device_expert.h"
#include "plugin/digital/frequency_output/frequency_plan.h"
#include "tests/allocation_sweep.h"
#include "tests/board_fixture.h"

namespace nZVQLX100 {
namespace {

using nSimulation::kNever;

// There are two sources, 10 MHz (select 0) and 100 kHz (select 1), each divided by 1 to 16, with
// 16 written as 0. The plan takes the lowest frequency that is not below the request: 3 MHz gives
// 10 MHz / 3, and 200 kHz, above the slow source, gives 10 MHz / 16 = 625 kHz. A request a hair
// above 10 MHz / 3 still gets divider 3, but one just above 100 kHz moves to the fast source.
TEST(FrequencyPlan, RoundsUpToWhatTheDividerCanMake) {
    const struct {
        double requested;
        u32 select;
        u16 divider;
        double frequency;
    } cases[]{
        {10e6, 0, 1, 10e6},          {3e6, 0, 3, 10e6 / 3}, {10e6 / 3 + 1e-3, 0, 3, 10e6 / 3},
        {625e3, 0, 0, 625e3},        {200e3, 0, 0, 625e3},  {625e3 - 5e-8, 0, 0, 625e3},
        {100e3 + 1e-9, 0, 0, 625e3}, {100e3, 1, 1, 100e3},  {6250, 1, 0, 6250},
    };
    for (const auto& [requested, select, divider, frequency] : cases) {
        const auto plan = planFrequency(20e6, requested);
        ASSERT_TRUE(plan) << requested;
        EXPECT_EQ(std::tie(plan->timebaseSelect, plan->divider, plan->frequency), std::tie(select, divider, frequency));
    }
    // The ends of the range are 100 kHz / 16 = 6250 Hz and 10 MHz, so 6249 lies just below and
    // 10.5 MHz above. Zero, negative numbers and NaN are refused too.
    for (const double refused : {6249.0, 10.5e6, 0.0, -1e6, std::nan("")})
        EXPECT_FALSE(planFrequency(20e6, refused)) << refused;
}

TEST(FrequencyPlan, ChoosesTheDefaultTerminalByTheBoard) {
    using enum tFrequencyTerminal;
    i32 code = 0;
    for (const auto& [product, terminal] :
         {std::pair{0x70AFu, txf14}, {0x716B, txf8}, {0x726F, txf6}, {0x7339, txf6}, {0x7171, txf5}, {0x73A6, txf14}})
        EXPECT_EQ(chooseFrequencyTerminal(*findDeviceDescriptor(product, code)), terminal) << std::hex << product;
    // A copy, so that one field can be changed: with slotSelector at 0 the same product has no
    // default terminal.
    tDeviceDescriptor withSlots = *findDeviceDescriptor(0x73A6, code);
    EXPECT_EQ(withSlots.slotSelector, 1u);
    withSlots.slotSelector = 0;
    EXPECT_EQ(chooseFrequencyTerminal(withSlots), none);
}

// Fixture with a board plugged in. start() runs the output at a frequency, and measure() reads
// that frequency back from the edges at a terminal, independently of what the task reports.
class FrequencyOutput : public BoardFixture {
  protected:
    FrequencyOutput() { plug(0x70AF); }

    void start(tMeasurementTask& task, double hertz, tStatus2& outcome) {
        // The channel is added on the first call alone, so a test can start the same task again at
        // another frequency.
        if (task.getChannelNames().empty()) add(task, u"freqout", outcome);
        task.set(kPulseFrequency, u"freqout", hertz, outcome);
        task.start(outcome);
    }
    // 0 when no edge comes any more.
    double measure(const std::u16string& terminal) {
        const auto first = board->terminals.findEdge({terminal}, board->terminals.clock.getNow());
        // Edge times are in picoseconds: two edges 100,000 apart give 1e12 / 1e5 = 10 MHz.
        return first == kNever ? 0.0 : 1e12 / static_cast<double>(board->terminals.findEdge({terminal}, first) - first);
    }
};

// Covers the 32 combinations of source and divider. Each is a frequency the divider can make
// exactly, so the reported value must equal the request without any tolerance.
TEST_F(FrequencyOutput, PutsOutEveryFrequencyThatItReports) {
    tMeasurementTask task;
    for (const double source : {10e6, 100e3})
        for (int divider = 1; divider <= 16; ++divider) {
            start(task, source / divider, status);
            EXPECT_EQ(task.get(kPulseFrequency, u"freqout", status), source / divider);
            EXPECT_DOUBLE_EQ(measure(u"TXF14"), source / divider);
            // Not a whole number of periods: at 100 kHz it is about 123.46. The stop thus comes in
            // the middle of one, and the terminal must still end up low.
            clock.sleep(1'234'567);
            task.stop(status);
            EXPECT_EQ(measure(u"TXF14"), 0.0);
            EXPECT_FALSE(board->terminals.isHigh({u"TXF14"}, board->terminals.clock.getNow()));
        }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(FrequencyOutput, KeepsNoListOfEdges) {
    tMeasurementTask task;
    start(task, 10e6, status);
    // Reset after the start, so that what the running output allocates is what counts. An hour at
    // 10 MHz has 3.6e10 periods, and a record of them would exceed the limit at once.
    largestAllocation = 0;
    clock.sleep(3'600'000'000'000);
    computer.catchUp();
    EXPECT_EQ(measure(u"TXF14"), 10e6);
    task.stop(status);
    EXPECT_LT(largestAllocation, 4096u);
}

TEST_F(FrequencyOutput, ReachesItsDefaultTerminalOnEveryBoard) {
    for (const tDeviceDescriptor& product : nBoards::getDeviceDescriptors()) {
        if (!product.analogInput) continue;
        // measure() reads through board, so the pointer has to follow the newly plugged device.
        board = &computer.plug({.productID = product.productID});
        tMeasurementTask task;
        start(task, 50e3, status);
        const std::u16string terminal = task.get(kPulseTerminal, u"freqout", status);
        ASSERT_EQ(status.getCode(), 0) << product.getDisplayName();
        // The attribute gives a path, but the simulated terminals go by its last part. Without a
        // slash, rfind() + 1 wraps to 0 and the whole text is used.
        EXPECT_EQ(measure(terminal.substr(terminal.rfind(u'/') + 1)), 50e3) << product.getDisplayName();
    }
}

TEST_F(FrequencyOutput, ClocksAnAnalogInputWhicheverStartsFirst) {
    for (const bool isInputFirst : {false, true}) {
        tMeasurementTask output, input;
        // A ramp of 1000 V/s from the present moment. Samples 0.1 ms apart differ by 0.1 V, so the
        // 49 steps between the first and the last make 4.9 V, and a lost or doubled clock edge
        // would show.
        board->getAnalog().drive(0, [begin = board->getTime()](double time) { return 1000.0 * (time - begin); });
        add(input, u"ai0", status);
        input.set(kTimingType, tSampleTimingType::sampleClock, status);
        input.set(kAcquisitionType, tAcquisitionType::continuous, status);
        input.set(kSampleClockSource, u"TXF14", status);
        input.set(kSampleClockRate, 10e3, status);
        if (isInputFirst) input.start(status);
        start(output, 10e3, status);
        if (!isInputFirst) input.start(status);
        // 5.02 ms at 10 kHz is enough for 50 samples and too short for the 51st.
        clock.sleep(5'020'000);
        output.stop(status);
        ASSERT_EQ(status.getCode(), 0);

        std::vector<double> volts(60);
        // Takes whatever the short read reports, so that status stays fit for the second round.
        tStatus2 reading;
        ASSERT_EQ(input.read(60, 10, volts, nullptr, reading), 50u) << "the clock has stopped";
        EXPECT_NEAR(volts[49] - volts[0], 4.9, 0.002);
    }
}

// Sets a 20 MHz reference on one trigger line and exports the 10 MHz clock on another, then
// follows the routes back to their sources. A USB board does not have the attribute at all.
TEST_F(FrequencyOutput, HasAReferenceClockOnPlugInBoardsAlone) {
    tMeasurementTask task;
    add(task, u"freqout", status);
    task.set(kReferenceClockSource, u"VRSB7", status);
    task.set(kReferenceClockRate, 2e7, status);
    task.set(kReferenceClockDestinations, tTexts{u"VRSB2"}, status);
    task.commit(status);
    ASSERT_EQ(status.getCode(), 0);
    EXPECT_EQ(board->terminals.follow(u"RefClock").source, u"VRSB7");
    EXPECT_EQ(board->terminals.follow(u"RefClockRate").source, u"20MHzRefClockRate");
    EXPECT_EQ(board->terminals.follow(u"VRSB2").source, u"10MHzRefClock");
    task.uncommit(status);
    // Uncommitting must release the routes as well as the output.
    EXPECT_EQ(board->getHeldCount(), 0u);

    plug(0x7252);
    tMeasurementTask overUSB;
    add(overUSB, u"freqout", status);
    EXPECT_EQ(overUSB.get(kSamplesPerChannel, status), 1000u);
    EXPECT_FALSE(overUSB.getAttribute(kReferenceClockSource, status));
}

TEST_F(FrequencyOutput, RefusesAndThenWorks) {
    tMeasurementTask task, other;
    // Each expected refusal gets its own status, since a failure left in a shared one would affect
    // the calls after it.
    tStatus2 tooLow, secondChannel, secondTask;
    start(task, 5000.0, tooLow);
    EXPECT_EQ(tooLow.getCode(), -200736);
    EXPECT_EQ(listTextItems(tooLow), "1=" + board->getGUID().toString() + " 0=freqout");

    // The task takes a single channel. The refusal leaves the first in place, and the start below
    // works with it.
    task.addChannel(u"Dev1/freqout", u"again", secondChannel);
    EXPECT_EQ(secondChannel.getCode(), -200371);
    EXPECT_EQ(listTextItems(secondChannel), "0=freqout 108=freqout 0=again 108=freqout");

    start(task, 20e3, status);
    // The output belongs to the first task, and the failed attempt must not disturb its 20 kHz.
    start(other, 50e3, secondTask);
    EXPECT_EQ(secondTask.getCode(), -50006);
    EXPECT_EQ(measure(u"TXF14"), 20e3);
    task.uncommit(status);
    // The second task kept its channel and its 50 kHz from the refused start, so it needs no new
    // setup.
    other.start(status);
    EXPECT_EQ(measure(u"TXF14"), 50e3);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(FrequencyOutput, ExportsItsAttributesInOrder) {
    tMeasurementTask task;
    add(task, u"freqout", status);
    nZVORB100::tByteWriter writer;
    task.getChannelExpert(u"freqout", status)->exportChannelAttributes(writer, status);
    // Goes into the same writer, so the list below holds the channel's attributes first and the
    // timing's after them.
    task.queryExpert<nZVMEL200::iTimingExpert>(status)->exportAttributes(writer, status);
    const std::vector<u32> ids{6271, 6325, 6438, 4470, 4472, 665, 6357, 4464, 6369, 8814, 4885, 4886, 4864, 4880, 4935};
    EXPECT_EQ(listExportedIDs(writer, ids), ids);
}

// Created without a task around it, the timing expert has no attributes to give. The device expert
// accepts its initialization with an empty task and fails on compiling.
TEST_F(FrequencyOutput, ExpertsOnTheirOwnHaveNothingToWorkOn) {
    const auto timing = createInstanceOf<nZVMEL200::iTimingExpert>("nZVQLX100::tTarskFREQOUTTimingExpert", status);
    EXPECT_FALSE(timing->getAttribute(kTimingType, status));
    tTask task;
    tTarskFREQOUTDeviceExpert expert;
    expert.initialize(task, {computer.configuration, board->getGUID()}, status);
    ASSERT_EQ(status.getCode(), 0);
    expert.compile(status);
    EXPECT_EQ(status.getCode(), -50004);
}

TEST_F(FrequencyOutput, SurvivesEveryFailure) {
    // Built outside the flow, so that its allocation is not among those made to fail.
    const tTexts exports{u"VRSB2"};
    const auto flow = [&](tStatus2& outcome) {
        tMeasurementTask task;
        task.addChannel(u"Dev1/freqout", u"f", outcome);
        task.set(kReferenceClockSource, u"OnboardClock", outcome);
        task.set<tTexts>(kReferenceClockDestinations.number, exports, outcome);
        task.start(outcome);
        // No frequency was set, so a successful start runs at the default of 10 MHz. After a
        // failure the signal is not checked until the task has been stopped.
        if (outcome.isNotFatal()) { EXPECT_EQ(measure(u"TXF14"), 10e6); }
        // Stopping and uncommitting also run with a failed outcome, and they must silence the
        // terminal and release the board regardless.
        task.stop(outcome);
        task.uncommit(outcome);
        EXPECT_EQ(measure(u"TXF14"), 0.0);
    };
    sweepRequests(12, flow);
    sweepAllocations(flow, [&](bool) {
        EXPECT_EQ(board->getHeldCount(), 0u);
        board->clearRecords();
    });
}

}
}
