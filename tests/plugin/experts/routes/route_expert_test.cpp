// Route experts of a task on a simulated board: what the user's terminals become in the board's router.

#include "framework/attributes/catalogue/common_values.h"
#include "plugin/experts/routes/input_route_expert.h"
#include "plugin/experts/routes/output_route_expert.h"
#include "tests/plugin/experts/user_settings.h"
#include "tests/simulation/task_on_board.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// Takes route experts from the user's attributes to connections in a simulated board's router. A
// test sets attributes as the user, tells the expert which terminal to route, and commits;
// signalAt then shows what arrives at a terminal, with an exclamation mark if it is inverted.
// Choosing a route changes nothing on the board until the operations that the expert adds have
// run. The experts put their attributes into the fixture's map themselves, so they must be built
// or initialized before an attribute is set.
constexpr tAttributeList kAttributes({kTimebaseSource, kTimebaseEdge, kPauseTriggerDigitalSource,
                                      kPauseTriggerDigitalLevel, kStartTriggerDestinations, kHoldCompleteDestinations,
                                      kHoldCompletePolarity});

struct RouteExpert : testing::Test {
    RouteExpert() { attributes.initialize(&on.task, kAttributes); }

    void commit(tRouteExpert& expert) {
        tOperations operations;
        expert.addCommitControlOperation(operations, status);
        on.run(operations, status);
        ASSERT_EQ(status.getCode(), 0);
    }
    // One uncommit has to leave the router empty, so a connection that an earlier commit left
    // behind fails here too.
    void uncommit(tRouteExpert& expert) {
        tOperations operations;
        expert.addUncommitControlOperation(operations, status);
        on.run(operations, status);
        EXPECT_EQ(on.board.router.getConnectionCount(), 0u);
        ASSERT_EQ(status.getCode(), 0);
    }
    // The type comes from the ID alone. type_identity_t keeps the value out of the deduction, so a
    // literal such as u"txf3" converts to the attribute's text type.
    template <class T> void set(tAttributeID<T> id, std::type_identity_t<T> value) {
        setAsUser(attributes, {{id, value}}, status);
    }

    tStatus2 status;
    tTaskOnBoard on{0x70AF};
    std::unique_ptr<iTerminalUtilities> terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    tMRURouteSpecifierStrategyParamBlock parameterBlock;
    tQIOAttributeMap attributes;
    // Declared last because it is built from the members above and keeps using them.
    tRouteContext context{&on.task, *terminals, on.board.getGUID(), &parameterBlock, attributes};
};

TEST_F(RouteExpert, RoutesTheSourceThatTheUserChoseOrTheDefaultOne) {
    const struct {
        const char16_t *source, *signal, *fullName;
        bool isDefault;
    } cases[]{
        {u"txf3", u"txf3", u"/Dev1/txf3", false},
        {u"", u"20MHzTimebase", u"/Dev1/20MHzTimebase", true},
        {u"/dev1/TXF4", u"TXF4", u"/Dev1/TXF4", false},
        {u"ONBOARDclock", u"20MHzTimebase", u"/Dev1/20MHzTimebase", true},
        {u"/Dev1/20mhzTimebase", u"20mhzTimebase", u"/Dev1/20MHzTimebase", true},
    };
    tEdgeInvertibleInputRouteExpert route(context, kTimebaseSource, kTimebaseEdge, true, status);
    route.getSource().setDefaultValue(u"20MHzTimebase", status);
    // The rounds share one expert and one destination with no uncommit between them, so each
    // commit has to replace the route of the round before.
    for (const auto& expected : cases) {
        set(kTimebaseSource, expected.source);
        EXPECT_EQ(route.isSourceValid(status), expected.isDefault);
        route.routeFromSourceWithEdge(u"ai/SampleClockTimebase", status);
        EXPECT_EQ(route.isSourceValid(status), expected.isDefault);
        EXPECT_EQ(route.getSource().getActualValue(), expected.fullName);
        commit(route);
        EXPECT_EQ(on.signalAt(u"ai/SampleClockTimebase"), expected.signal);
    }
    set(kTimebaseEdge, tEdge::falling);
    route.routeFromSourceWithEdge(u"ai/ConvertClock", status);
    commit(route);
    EXPECT_EQ(on.signalAt(u"ai/ConvertClock"), u"!20mhzTimebase");

    // This route is never committed. It gives the expert a fixed source, and the next call must
    // drop that and return to the attribute's source. That call also takes no edge, so the falling
    // edge set above does not invert the signal.
    route.routeToDestinationWithEdge(u"Low", u"ai/ConvertClock", status);
    route.routeFromSource(u"ai/SampleClock", tSignalModifiers::kNone, status);
    commit(route);
    EXPECT_EQ(on.signalAt(u"ai/SampleClock"), u"20mhzTimebase") << "the attribute's source came back";
    uncommit(route);
    route.releaseRoute(status);
    // After the release there is no route, so a commit has nothing to add.
    tOperations none;
    route.addCommitControlOperation(none, status);
    EXPECT_TRUE(none.list.empty());
}

TEST_F(RouteExpert, InvertsWhateverGoesToAPauseTrigger) {
    using nZVTLXA100::tLevel;
    // The pause trigger's input adds an inversion of its own. A high level needs none, so one
    // remains and !TXF1 arrives; a low level needs one, and the two cancel out to TXF1.
    tLevelInvertibleInputRouteExpert route(context, status);
    const auto signal = [&] {
        commit(route);
        return on.signalAt(u"ai/PauseTrigger");
    };
    set(kPauseTriggerDigitalSource, u"TXF1");
    set(kPauseTriggerDigitalLevel, tLevel::high);
    route.routeFromSourceWithLevel(u"ai/PauseTrigger", status);
    EXPECT_EQ(signal(), u"!TXF1");
    set(kPauseTriggerDigitalLevel, tLevel::low);
    route.routeFromSourceWithLevel(u"ai/PauseTrigger", status);
    EXPECT_EQ(signal(), u"TXF1");
    // Here only the modifier counts. If the low level still set above were added to it, the result
    // would be !TXF1.
    route.routeFromSource(u"ai/PauseTrigger", tSignalModifiers::kInverted, status);
    EXPECT_EQ(signal(), u"TXF1");
    route.routeToDestination(u"High", u"ai/PauseTrigger", tSignalModifiers::kNone, status);
    EXPECT_EQ(signal(), u"!High");
}

TEST_F(RouteExpert, ExportsToAllTerminalsOfTheUser) {
    tOutputRouteExpert route;
    route.initialize(context, kStartTriggerDestinations, status);
    set(kStartTriggerDestinations, tTexts{u"", u"TXF5", u"/dev1/TXF6"});
    // The terminal given here joins the user's list. The empty entry is dropped, and /dev1/TXF6
    // and /Dev1/TXF6 are the same terminal, so two destinations remain.
    route.setDestinationTerminal(u"ai/StartTrigger", tSignalModifiers::kNone, u"/Dev1/TXF6", status);
    auto* destinations = castTo<tAttribute<tTexts>>(attributes.getAttribute(kStartTriggerDestinations, status));
    EXPECT_EQ(destinations->getActualValue(), (tTexts{u"/Dev1/TXF5", u"/Dev1/TXF6"}));
    tOperations operations;
    route.addCommitControlOperation(operations, status);
    ASSERT_EQ(operations.list.size(), 2u);
    // Runs only the first of the two operations; without the second no signal reaches the
    // terminal.
    operations.list.pop_back();
    on.run(operations, status);
    EXPECT_EQ(on.signalAt(u"TXF6"), u"") << "an output that no route leads to";
    commit(route);
    EXPECT_EQ(on.signalAt(u"TXF5"), u"ai/StartTrigger");
    uncommit(route);

    // Without an extra terminal the user's list alone decides, and TXF6 is still in it.
    route.setDestinationTerminal(u"ai/StartTrigger", tSignalModifiers::kNone, {}, status);
    commit(route);
    EXPECT_EQ(on.signalAt(u"TXF6"), u"ai/StartTrigger");
    uncommit(route);
    set(kStartTriggerDestinations, tTexts());
    // With an empty list as well there is no destination. The commit must succeed all the same and
    // connect nothing.
    route.setDestinationTerminal(u"ai/StartTrigger", tSignalModifiers::kNone, {}, status);
    commit(route);
    EXPECT_EQ(on.board.router.getConnectionCount(), 0u);

    tInvertibleOutputRouteExpert invertible(context, status);
    set(kHoldCompleteDestinations, tTexts{u"TXF7"});
    set(kHoldCompletePolarity, tPolarity::activeLow);
    invertible.setDestinationTerminalWithPolarity(u"ai/HoldCompleteEvent", status);
    commit(invertible);
    EXPECT_EQ(on.signalAt(u"TXF7"), u"!ai/HoldCompleteEvent");
}

TEST_F(RouteExpert, NeedsAParameterBlockAndATaskThatTheRoutingLibraryKnows) {
    // Has the interface but is not the block type that the routing library works with, so it is
    // refused with another code than a null block.
    struct tOtherBlock final : nZVORB100::tInterface<tOtherBlock, iRouteSpecifierStrategyParamBlock> {
    } otherBlock;
    nZVORB100::tObject noTask;
    const struct {
        nZVORB100::tObject* task;
        iRouteSpecifierStrategyParamBlock* block;
        i32 code;
    } cases[]{{&on.task, nullptr, kUndefined},
              {&on.task, &otherBlock, kWrongInterface},
              {&noTask, &parameterBlock, kWrongInterface},
              {nullptr, &parameterBlock, kWrongInterface}};
    for (const auto& expected : cases) {
        context.task = expected.task;
        context.parameterBlock = expected.block;
        tStatus2 outcome;
        tRouteExpert route(context, outcome);
        EXPECT_EQ(outcome.getCode(), expected.code);
    }
}

}
}
