// A timing expert on a simulated board, with the board's own defaults: what a user's clocks become in attributes and in
// the board's router.

#include "plugin/experts/timing/timing_expert.h"

#include "framework/broker/byte_stream.h"
#include "plugin/boards/attributes/initializers.h"
#include "tests/simulation/task_on_board.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// The attributes that each expert here is initialized with; the tests reach them by these IDs.
constexpr tAttributeList kIDs({kSampleClockRate, kSampleClockDivisor, kSampleClockTerminal, kReferenceClockRate,
                               kReferenceClockSource, kTimebaseRate, kTimebaseSource, kTimebaseEdge, kSampleClockSource,
                               kSampleClockEdge, kReferenceClockDestinations});

// The using-declarations make these members public, so that a test can run single steps of a pass
// and look at the state between them.
struct tOpenTimingExpert final : tTimingExpert {
    using tTimingExpert::_applyTimebase, tTimingExpert::resolveTimebase, tTimingExpert::getSampleRate,
        tTimingExpert::releaseSampleClock, tTimingExpert::exportReferenceClock, tTimingExpert::_findClockDivisor,
        tTimingExpert::referenceClock, tTimingExpert::rate, tTimingExpert::divisor, tTimingExpert::timebase,
        tTimingExpert::attributes;
};

// Each test gets a new board, task and expert, so attributes and routes do not carry over from one
// test to the next. Within a test they do, which several of the tables below rely on.
struct TimingExpert : testing::Test {
    explicit TimingExpert(u32 product = 0x70B5) : on(product) {
        const tDeviceDescriptor* board = findDeviceDescriptor(product, status);
        const IwqsObjectEZPtr configuration(on.computer.configuration, on.board.getGUID());
        // Must come before the initializer below, which puts the defaults of the board into the
        // attributes of the expert.
        expert.initialize(&on.task, configuration, *terminals, on.board.getGUID(), board, kIDs, u"ai/SampleClock",
                          status);
        getAITimingInitializer(*board, status)(expert.attributes, status);
    }

    // T must be exactly the type of the attribute, because get casts to tAttribute<T>. This is why
    // a divisor is passed as 1000u and not as 1000.
    template <class T> void set(u32 id, const T& value) { get<T>(id).setValue(tAttributeState::byUser, value, status); }
    template <class T> tAttribute<T>& get(u32 id) { return *castTo<tAttribute<T>>(expert.getAttribute(id, status)); }
    std::u16string source(u32 id) { return get<tCaseInsensitiveBasicString>(id).getActualValue(); }
    void setSource(u32 id, const char16_t* terminal) { set(id, tCaseInsensitiveBasicString(terminal)); }

    // One pass, as the timing expert of analog input makes it.
    f64k compile(tStatus2& outcome) {
        tTimebaseDivisors candidates;
        // The timebase is picked with divisors up to 0xFFFF, although limits lets the final
        // divisor use 32 bits. For 100.0 from OnboardClock, 20 MHz would need 200000, so the 100
        // kHz timebase is picked and divided by 1000. When the user names 20MHzTimebase, the
        // divisor of 200000 is accepted.
        const u32 timebase = expert._findClockDivisor(expert.rate.getRequestedValue(), 2, 0xFFFF, candidates, outcome);
        expert._applyTimebase(timebase, u"ai/SampleClockTimebase", tTimebaseUse::chosen, false, outcome);
        // Comes after the timebase is applied, since the divisor depends on the rate of that
        // timebase. The clock is kept for the tests to look at.
        clock = expert.resolveTimebase(limits, u"ai/SampleClock", {}, outcome);
        return expert.getSampleRate(outcome);
    }
    // Carries the routes of the expert to the simulated board, where signalAt can read them. It
    // also fails the test if the shared status holds any code, so expected errors have to go to a
    // status of their own.
    void commit() {
        tOperations operations;
        expert.addCommitControlOperations(operations, status);
        on.run(operations, status);
        EXPECT_EQ(status.getCode(), 0);
    }

    tStatus2 status;
    tTaskOnBoard on;
    std::unique_ptr<iTerminalUtilities> terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    tOpenTimingExpert expert;
    tDivisorLimits limits{2, 0xFFFFFFFF, roundToU32};
    tSampleClock clock;
};

TEST_F(TimingExpert, DividesTheTimebaseToTheRateThatIsWanted) {
    // A rate out of reach is held at the nearest limit and reported: 7e4 from 100 kHz would need
    // about 1.43, so the divisor becomes 2 and the rate 5e4, with an error. A rate of 0.001 from
    // 20 MHz would need 2e10, more than 32 bits hold, and gives only a warning. Terminal names may
    // include the device and ignore case.
    const struct {
        const char16_t* timebase;
        double rate;
        u32 divisor;
        double reached;
        const char16_t* signal;
        i32 code;
    } cases[]{
        {u"20MHzTimebase", 3e6, 7, 2857142.857142857, u"20MHzTimebase", 0},
        {u"OnboardClock", 1e6, 20, 1e6, u"20MHzTimebase", 0},
        {u"OnboardClock", 100.0, 1000, 100.0, u"100kHzTimebase", 0},
        {u"", 1e6, 20, 1e6, u"20MHzTimebase", 0}, // chosen anew, whatever the last one was
        {u"20MHzTimebase", 100.0, 200000, 100.0, u"20MHzTimebase", 0},
        {u"/dev1/100khztimebase", 1000.0, 100, 1000.0, u"100kHzTimebase", 0},
        {u"100kHzTimebase", 7e4, 2, 5e4, u"100kHzTimebase", -200332},
        {u"20MHzTimebase", 0.001, 0xFFFFFFFF, 2e7 / 0xFFFFFFFF, u"20MHzTimebase", 200017},
    };
    for (const auto& expected : cases) {
        setSource(kTimebaseSource, expected.timebase);
        set(kSampleClockRate, expected.rate);
        // A fresh status for each row keeps the expected codes out of the shared one, which commit
        // requires to be 0.
        tStatus2 outcome;
        compile(outcome);
        EXPECT_EQ(outcome.getCode(), expected.code) << expected.rate;
        EXPECT_EQ(expert.divisor.getActualValue(), expected.divisor) << expected.rate;
        EXPECT_DOUBLE_EQ(expert.rate.getActualValue(), expected.reached) << expected.rate;
        // No external source, because the board makes this sample clock from its own timebase.
        EXPECT_EQ(clock.externalSource, nullptr);
        // Done even for the row with an error: the clamped divisor still leaves routes that can be
        // committed.
        commit();
        EXPECT_EQ(on.signalAt(u"ai/SampleClockTimebase"), expected.signal) << expected.rate;
        EXPECT_EQ(on.signalAt(u"ai/SampleClock"), u"ai/SampleClockTimebase");
    }
    set(kSampleClockDivisor, 1000u);
    // The rate of 0.001 from the last row is still requested, but the timebase is still 20 MHz and
    // 2e7 / 1000 gives 2e4.
    compile(status);
    EXPECT_DOUBLE_EQ(expert.rate.getActualValue(), 2e4) << "the divisor of the user wins";
}

TEST_F(TimingExpert, TakesTheTimebaseThatFitsItsRate) {
    // For OnboardClock the rate of the user selects the timebase, and 1e6 matches none. A named
    // internal timebase takes just its own rate, with room for rounding: 1e5 + 1e-8 passes and
    // reads back as 1e5. PXI_Clk10 accepts a rate near 1e7 and keeps it as given, but refuses 5e6.
    // TXF3 takes the rate on the word of the user, and without one the rate stays unknown.
    const struct {
        const char16_t* source;
        double rate; // 0 when the user sets none
        i32 code;
        const char16_t* signal;
        double reached; // 0 when it is not known
    } cases[]{
        {u"OnboardClock", 1e5, 0, u"100kHzTimebase", 1e5},
        {u"OnboardClock", 2e7, 0, u"20MHzTimebase", 2e7},
        {u"OnboardClock", 1e6, -200308, u"-", 0.0},
        {u"100kHzTimebase", 1e6, -200308, u"-", 0.0},
        {u"100kHzTimebase", 1e5 + 1e-8, 0, u"100kHzTimebase", 1e5},
        {u"10MHzRefClock", 2e7, -200308, u"-", 0.0},
        {u"10MHzRefClock", 1e7, 0, u"10MHzRefClock", 1e7},
        {u"MasterTimebase", 1e6, -200308, u"-", 0.0},
        {u"MasterTimebase", 2e7, 0, u"MasterTimebase", 2e7},
        {u"PXI_Clk10", 5e6, -200308, u"-", 0.0},
        {u"PXI_Clk10", 9999998.0, 0, u"PXI_Clk10", 9999998.0},
        {u"TXF3", 0.0, 0, u"TXF3", 0.0},
        {u"TXF3", 12345.0, 0, u"TXF3", 12345.0},
    };
    for (const auto& expected : cases) {
        setSource(kTimebaseSource, expected.source);
        // Rows with a rate of 0 need the attribute unset; otherwise the rate of the row before
        // would still hold.
        get<double>(kTimebaseRate).restoreDefault(status);
        if (expected.rate != 0.0) set(kTimebaseRate, expected.rate);
        tStatus2 outcome;
        // The divisor of 1 stands for the fastest timebase, yet the first row gets 100 kHz: a
        // timebase rate set by the user counts for more.
        const f64k rate = expert._applyTimebase(1, u"ai/SampleClockTimebase", tTimebaseUse::chosen, false, outcome);
        EXPECT_EQ(outcome.getCode(), expected.code) << expected.rate;
        EXPECT_EQ(rate.getValueOr(0.0), expected.reached) << expected.rate;
        // A refused timebase has no route to check.
        if (expected.code != 0) continue;
        commit();
        EXPECT_EQ(on.signalAt(u"ai/SampleClockTimebase"), expected.signal) << expected.rate;
    }
    // TXF3 is still the source. Without its rate no divisor can be computed, and the pass reports
    // -200132.
    get<double>(kTimebaseRate).restoreDefault(status);
    tStatus2 unknown;
    compile(unknown);
    EXPECT_EQ(unknown.getCode(), -200132);
    // This use ties the timebase to Low, although the user's source is still TXF3.
    expert._applyTimebase(1, u"ai/SampleClockTimebase", tTimebaseUse::low, false, status);
    commit();
    EXPECT_EQ(on.signalAt(u"ai/SampleClockTimebase"), u"Low");
}

TEST_F(TimingExpert, ComputesNoRateForAnExternalClock) {
    setSource(kTimebaseSource, u"100kHzTimebase");
    setSource(kSampleClockSource, u"TXF7");
    get<i32>(kSampleClockEdge).setValue(tAttributeState::byUser, i32(tEdge::falling), status);
    // The fallback of -1.0 tells an unknown rate from a known one of 0.0. Here the rate is known
    // and is 0.0.
    EXPECT_EQ(compile(status).getValueOr(-1.0), 0.0);
    // Compares addresses: the clock points at the attribute that names the source, not at a copy
    // of its text.
    EXPECT_EQ(clock.externalSource, &get<tCaseInsensitiveBasicString>(kSampleClockSource));
    commit();
    // The exclamation mark shows that the signal is inverted, which is how the falling edge
    // reaches the router.
    EXPECT_EQ(on.signalAt(u"ai/SampleClock"), u"!TXF7");
    // The user's 100kHzTimebase is passed over here, because the external clock is not divided
    // from it.
    EXPECT_EQ(on.signalAt(u"ai/SampleClockTimebase"), u"20MHzTimebase") << "the fastest one";

    // A rate given with an external clock is taken as it is for TXF7, but it must match when the
    // source is a timebase of the board. So 1e5 passes for 100kHzTimebase and 1e3 does not.
    const struct {
        const char16_t* source;
        double rate;
        i32 code;
    } cases[]{{u"TXF7", 1234.5, 0},
              {u"/Dev1/100kHzTimebase", 1e5, 0},
              {u"100kHzTimebase", 1e3, -201002},
              {u"MasterTimebase", 1e3, -201002}};
    for (const auto& expected : cases) {
        setSource(kSampleClockSource, expected.source);
        set(kSampleClockRate, expected.rate);
        tStatus2 outcome;
        // The fallback is the expected value itself, so this line fails only on a wrong rate and
        // not on an unknown one. The code below tells the errors apart.
        EXPECT_EQ(compile(outcome).getValueOr(expected.rate), expected.rate);
        EXPECT_EQ(outcome.getCode(), expected.code) << expected.rate;
    }
    // The user's 100kHzTimebase counts again, and the rate of 1e3 from the last row gives a
    // divisor of 100.
    setSource(kSampleClockSource, u"OnboardClock");
    compile(status);
    EXPECT_EQ(expert.divisor.getActualValue(), 100u) << "the choice of before has come back";
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(TimingExpert, LocksTheBoardToEveryKindOfReferenceClock) {
    // The selector follows the rate, not the source: TXF2 at 2e7 and 20MHzRefClock share one. A
    // dash means that nothing is connected. The internal clocks and the empty source have a fixed
    // rate and refuse another, while TXF2 has none to fall back on and needs one from the user.
    // Rows with an error leave their signals empty, as these are not compared.
    const struct {
        const char16_t* source;
        double rate; // 0 when the user sets none
        i32 code;
        const char16_t *clock, *selector;
        double actual;
    } cases[]{
        {u"OnboardClock", 0.0, 0, u"10MHzRefClock", u"10MHzRefClockRate", 1e7},
        {u"None", 0.0, 0, u"None", u"-", 1e7},
        {u"", 1e7, 0, u"10MHzRefClock", u"10MHzRefClockRate", 1e7},
        {u"", 2e7, -200744, u"", u"", 2e7},
        {u"10MHzRefClock", 2e7, -200744, u"", u"", 2e7},
        {u"20MHzRefClock", 0.0, 0, u"20MHzRefClock", u"20MHzRefClockRate", 2e7},
        {u"20MHzRefClock", 1e7, -200744, u"", u"", 1e7},
        {u"TXF2", 0.0, -200735, u"", u"", 0.0},
        {u"TXF2", 2e7, 0, u"TXF2", u"20MHzRefClockRate", 2e7},
        {u"PXI_Clk10", 0.0, 0, u"PXI_Clk10", u"10MHzRefClockRate", 1e7},
    };
    for (const auto& expected : cases) {
        setSource(kReferenceClockSource, expected.source);
        // Drops the rate of the row before, so that a row with 0 shows what the source alone leads
        // to.
        get<double>(kReferenceClockRate).restoreDefault(status);
        if (expected.rate != 0.0) set(kReferenceClockRate, expected.rate);
        tStatus2 outcome;
        // The reference clock can be resolved by itself, without a pass over the sample clock.
        expert.referenceClock->resolve(outcome);
        EXPECT_EQ(outcome.getCode(), expected.code);
        // Checked for refused rows too: a refused rate stays in the attribute as the user set it.
        EXPECT_EQ(get<double>(kReferenceClockRate).getActualValue(), expected.actual);
        if (expected.code != 0) continue;
        commit();
        EXPECT_EQ(on.signalAt(u"RefClock"), expected.clock);
        EXPECT_EQ(on.signalAt(u"RefClockRate"), expected.selector);
    }
    // Lifts the range of the attribute so that 5e6 can be set. No selector belongs to that rate,
    // so the clock is routed and its selector left unconnected.
    get<double>(kReferenceClockRate).setRange(nullptr);
    setSource(kReferenceClockSource, u"TXF2");
    set(kReferenceClockRate, 5e6);
    expert.referenceClock->resolve(status);
    commit();
    EXPECT_EQ(on.signalAt(u"RefClock"), u"TXF2");
    EXPECT_EQ(on.signalAt(u"RefClockRate"), u"-");
}

TEST_F(TimingExpert, TakesItsRoutesBackInReverse) {
    set(kReferenceClockDestinations, tTexts{u"TXF1"});
    // The export comes first here, before the reference clock has a source. TXF1 still carries
    // 10MHzRefClock after the commit.
    expert.exportReferenceClock(status);
    setSource(kReferenceClockSource, u"OnboardClock");
    expert.referenceClock->resolve(status);
    compile(status);
    tOperations commits, uncommits;
    expert.addCommitControlOperations(commits, status);
    expert.addUncommitControlOperations(uncommits, status);
    // Start and stop share one list, so a single check shows that neither adds a route operation.
    tOperations startAndStop;
    expert.addStartControlOperations(startAndStop, status);
    expert.addStopControlOperations(startAndStop, status);
    EXPECT_TRUE(startAndStop.list.empty()) << "the routes stand from commit to uncommit";
    on.run(commits, status);
    // One route is for the export, two are for the reference clock and its selector, and two for
    // the timebase and the sample clock.
    EXPECT_EQ(on.board.router.getConnectionCount(), 5u);
    EXPECT_EQ(on.signalAt(u"TXF1"), u"10MHzRefClock");
    on.run(uncommits, status);
    EXPECT_EQ(on.board.router.getConnectionCount(), 0u);
    // Stops the test here on an error, since the lists compared next would then mean little.
    ASSERT_EQ(status.getCode(), 0);

    // Turned around and marked as commits again, the uncommits must equal the commits. So the two
    // lists differ in order and kind alone, and the route made last is the first to be taken back.
    std::ranges::reverse(uncommits.list);
    for (auto& operation : uncommits.list) operation.kind = tControlOperation::kCommit;
    EXPECT_EQ(uncommits.list, commits.list);

    // Drops the route of the sample clock from what the expert would commit, which leaves four of
    // the five.
    expert.releaseSampleClock(status);
    tOperations rest;
    expert.addCommitControlOperations(rest, status);
    EXPECT_EQ(rest.list.size(), 4u);
}

TEST_F(TimingExpert, HasAttributesButNoClocksWithoutADevice) {
    tOpenTimingExpert other;
    const IwqsObjectEZPtr configuration(on.computer.configuration, on.board.getGUID());
    // The empty GUID means no device, while the descriptor still describes a product. That is
    // enough for the attributes, and commits stay empty without an error.
    other.initialize(&on.task, configuration, *terminals, {}, findDeviceDescriptor(0x70B5, status), kIDs,
                     u"ai/SampleClock", status);
    EXPECT_TRUE(other.getAttribute(kSampleClockRate, status));
    tOperations operations;
    other.addCommitControlOperations(operations, status);
    EXPECT_TRUE(operations.list.empty());
    EXPECT_EQ(status.getCode(), 0);
    // Resolving a clock without a device is an error of the caller and raises kInternal. This has
    // to come last for the shared status, which was just checked to be 0.
    other.resolveTimebase(limits, u"ai/SampleClock", {}, status);
    EXPECT_EQ(status.getCode(), kInternal);

    tStatus2 noBoard;
    // Without a descriptor even the attributes cannot be set up, and initialize raises kUndefined.
    tOpenTimingExpert().initialize(&on.task, configuration, *terminals, {}, nullptr, kIDs, u"", noBoard);
    EXPECT_EQ(noBoard.getCode(), kUndefined);
}

}
}
