// Routes of a task on a simulated board, from their names to the connections in the board's router.

#include "framework/routing/route_specifier.h"

#include "framework/attributes/catalogue/triggers.h"
#include "framework/routing/terminal_operation_specifier.h"
#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "tests/simulation/task_on_board.h"

#include <gtest/gtest.h>

namespace {

// Routes are compiled by one specifier, and the control operations it then hands out are run
// against a simulated board, whose router is asked what arrives at a terminal. The fixture makes
// the board the default device, so names without a device prefix mean its terminals. Compiling
// decides whether a route is allowed, and running the commit operation is what connects it.
// Failures go into the shared status unless a test passes an outcome of its own, so a final check
// for 0 covers the steps before it.
struct Route : testing::Test {
    Route() {
        route.initialize(on.task, status);
        route.setDefaultDevice(on.board.getGUID(), status);
        // With this set, the table below expects TXF3 to /Dev1/txf3 to be refused: both names mean
        // one terminal once the device is added and case is ignored.
        route.setErrorOnIdenticalTerminals(true, status);
        // Ties the source to an attribute, which is why a refused source is reported as
        // startTriggerDigitalSource in the text checked below.
        route.attachAttributeToSource(kStartTriggerDigitalSource, status);
    }
    void compile(const char16_t* source, const tRouteSpecifier::tNames& destinations, tStatus2& outcome) {
        route.setSource(source, outcome);
        route.setDestinations(destinations, outcome);
        route.compile(outcome);
    }
    void commit() { run(route.getCommitControlOperation(status)); }
    void uncommit() { run(route.getUncommitControlOperation(status)); }
    // The board runs lists of operations, so a single one is wrapped in a list first.
    void run(const tControlOperation& operation) {
        tOperations operations;
        operations.add(operation, status);
        on.run(operations, status);
    }

    tStatus2 status;
    tTaskOnBoard on{0x70AF};
    tRouteSpecifier route;
};

TEST_F(Route, IsInTheRouterBetweenItsCommitAndItsUncommit) {
    // Mixes a lower-case device prefix, no prefix and a full name, which have to end at the same
    // board.
    compile(u"/dev1/TXF3", {u"ai/StartTrigger", u"/Dev1/TXF5"}, status);
    ASSERT_TRUE(route.expectsControlOperations(status));
    // Compiling alone has connected nothing yet; "-" is the answer for a terminal that is not in
    // use.
    EXPECT_EQ(on.signalAt(u"ai/StartTrigger"), u"-");
    commit();
    EXPECT_EQ(on.signalAt(u"ai/StartTrigger"), u"TXF3");
    EXPECT_EQ(on.signalAt(u"TXF5"), u"TXF3");

    route.setSignalModifiers(tSignalModifiers::kInverted, status);
    // Compiled while the first route is still committed. The next commit has to take out the old
    // connections as well: TXF5 changes from TXF3 to the inverted "!Low", and ai/StartTrigger, no
    // longer a destination, falls back to "-".
    compile(u"Low", {u"TXF5"}, status);
    commit();
    EXPECT_EQ(on.signalAt(u"TXF5"), u"!Low");
    EXPECT_EQ(on.signalAt(u"ai/StartTrigger"), u"-");
    uncommit();
    // One uncommit is enough after two commits, because the second commit replaced the first.
    EXPECT_EQ(on.board.router.getConnectionCount(), 0u);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Route, IsRefusedWhenItsBoardDoesNotHaveIt) {
    // The rows show that direction counts: ctr0/Output works as a source but not as a destination.
    // A device the store lacks gives -50401 instead of kValueNotAllowed, and the source "None"
    // compiles without error.
    const struct {
        const char16_t *source, *destination;
        i32 code;
    } cases[]{
        {u"TXF3", u"TXF16", kValueNotAllowed},       {u"TXF16", u"TXF3", kValueNotAllowed},
        {u"TXF3", u"Low", kValueNotAllowed},         {u"OnboardClock", u"TXF3", kValueNotAllowed},
        {u"TXF3", u"/Dev1/txf3", kValueNotAllowed},  {u"/Dev2/TXF3", u"TXF4", -50401},
        {u"MasterTimebase", u"ai/SampleClock", 0},   {u"None", u"TXF3", 0},
        {u"TXF3", u"ctr0/Output", kValueNotAllowed}, {u"ctr0/Output", u"TXF3", 0},
    };
    for (const auto& expected : cases) {
        // A new outcome for each row keeps one refusal from showing up in the next, while the
        // shared route shows that a refused compile does not block a later one.
        tStatus2 outcome;
        compile(expected.source, {expected.destination}, outcome);
        EXPECT_EQ(outcome.getCode(), expected.code) << toUtf8(expected.source);
    }
    tStatus2 outcome;
    compile(u"TXF16", {u"TXF3"}, outcome);
    // Compares the beginning only, since the list of allowed terminals goes on after the first.
    EXPECT_TRUE(describe(outcome).starts_with(
        u"The value is not allowed: attribute startTriggerDigitalSource (5127, start trigger, "
        u"digital edge: source terminal) = \"TXF16\"; allowed: \"100kHzTimebase\", "));
}

TEST_F(Route, GoesWhenOneEndGoes) {
    compile(u"TXF3", {u"TXF4"}, status);
    // An empty list of destinations is no error; it leaves a route without anything to commit,
    // just as release does further down.
    compile(u"TXF3", {}, status);
    EXPECT_FALSE(route.expectsControlOperations(status));
    compile(u"TXF3", {u"TXF4"}, status);
    EXPECT_TRUE(route.expectsControlOperations(status));
    route.release(status);
    EXPECT_FALSE(route.expectsControlOperations(status));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Route, MayBeSharedButNotReplaced) {
    compile(u"TXF3", {u"TXF4"}, status);
    commit();
    // Fetched before the second specifier exists and run after its commit, so that the two holders
    // overlap.
    const auto first = route.getUncommitControlOperation(status);

    tRouteSpecifier second;
    second.initialize(on.task, status);
    second.setDefaultDevice(on.board.getGUID(), status);
    second.setDestination(u"TXF4", status);
    second.setSource(u"TXF3", status);
    second.compile(status);
    run(second.getCommitControlOperation(status));
    run(first);
    // The connection outlives the first uncommit because the second specifier still holds it.
    EXPECT_EQ(on.signalAt(u"TXF4"), u"TXF3");
    EXPECT_EQ(status.getCode(), 0);

    // TXF4 is still held with the source TXF3, so TXF5 cannot take it. TXF6 is free, yet it must
    // end up without a signal too: a commit makes its connections together or not at all.
    compile(u"TXF5", {u"TXF6", u"TXF4"}, status);
    commit();
    EXPECT_EQ(status.getCode(), kWrongState);
    EXPECT_EQ(on.signalAt(u"TXF4"), u"TXF3");
    EXPECT_EQ(on.signalAt(u"TXF6"), u"-");
}

TEST_F(Route, CanBeATerminalAlone) {
    tTerminalOperationSpecifier operation;
    operation.initialize(on.task, status);
    operation.setDefaultDevice(on.board.getGUID(), status);
    operation.setTerminal(u"TXF7", status);
    operation.compile(status);
    run(operation.getCommitControlOperation(status));
    // An empty signal means that the terminal is taken but has no source, unlike "-", which means
    // that it is not taken.
    EXPECT_EQ(on.signalAt(u"TXF7"), u"");
    run(operation.getUncommitControlOperation(status));
    EXPECT_EQ(on.signalAt(u"TXF7"), u"-");
    EXPECT_EQ(status.getCode(), 0);

    operation.setTerminal(u"100kHzTimebase", status);
    operation.compile(status);
    EXPECT_EQ(status.getCode(), kValueNotAllowed) << "the board drives it itself";
}

}
