// A small graph of builders under two roots: what runs when, and what accessors do to the values.

#include "framework/platform/log.h"
#include "framework/runtime/task.h"
#include "plugin/digitizer/graph/inode.h"
#include "plugin/digitizer/processing/ref_inode.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/graph/test_builder.h"

#include <gtest/gtest.h>
#include <list>

namespace {

constexpr auto byUser = tAttributeState::byUser;

// Counts the changes reported as made by the user, which tells them from what builders store.
struct tCountingTask final : tTask {
    void afterUserChange(const nZVMEL200::iAttribute&, tStatus2&) override { ++userChanges; }
    int userChanges = 0;
};

class Graph : public testing::Test {
  protected:
    Graph() { device.initialize(attributes, task, status); }

    // Its name is noted before each run.
    void setWork(tTestBuilder& builder, char name, std::function<void(tStatus2&)> work = {}) {
        // The name is added before the work runs, so a builder that fails still appears in the
        // order.
        builder.work = [this, name, work](tStatus2& s) {
            runs += name;
            if (work) work(s);
        };
    }
    tTestBuilder& add(tDependency& under) {
        // A list keeps its elements in place as it grows, so references returned earlier stay
        // valid.
        return builders.emplace_back(tBuilderContext{device.guid, *device.terminals, attributes.capabilities, under});
    }
    // The type comes from the ID alone, and the value is converted to it: 3 may be given for an
    // attribute of another numeric type. The value goes to the attribute itself as a change by the
    // user.
    template <class T> void store(tAttributeID<T> id, std::type_identity_t<T> value) {
        attributes.get(id).setValue(byUser, tStored<T>(value), status);
    }
    // The builders that ran, and the code if there is one.
    std::string verify(tDependency& from) {
        // Its own status keeps an expected failure away from that of the fixture. Changed
        // attributes have to be invalidated before the update, or the builders behind them would
        // count as up to date. A failure reads like "tr-200077".
        tStatus2 own;
        runs.clear();
        attributes.invalidateChangedAttributes(own);
        from.update(own);
        return own.isFatal() ? runs + std::to_string(own.getCode()) : runs;
    }

    // d turns a delay into periods, r coerces the rate and writes the period, t looks at the requested timebase source,
    // s reads it; under the second root, f reads the period and an offset.
    void wire() {
        // The order of creation is also the order of the run unless a dependency demands another:
        // d reads the period that r writes, so t, d, r, s run as "trds".
        tTestBuilder &t = add(root), &d = add(root), &r = add(root), &s = add(root), &f = add(fetchRoot);
        // The accessor is a temporary, but the dependency it creates in the graph remains.
        tDesires<tText>(t, attributes[kTimebaseSource]);
        setWork(t, 't');
        const tReads delay(d, attributes[kReferenceTriggerDelay]);
        const tReads<double> period(d, attributes.clockPeriod);
        // The accessors are copied into the work, as the local ones are gone when it runs.
        setWork(d, 'd', [=, this](tStatus2& st) { periods = delay.getValue(st) / period.getValue(st); });
        const tCoerces rate(r, attributes[kSampleClockRate], status);
        const tWrites<double> writtenPeriod(r, attributes.clockPeriod, status);
        const tWrites actualRate(r, attributes[kActualSampleRate], status);
        setWork(r, 'r', [=](tStatus2& st) {
            // Fails before anything is written, so the actual rate and the period keep their
            // values.
            if (rate.getDesiredValue(st) <= 0.0) return raise(st, kValueNotAllowed);
            // A requested rate of 4.5 becomes 4, which is also the actual rate, and the period
            // becomes 0.25.
            rate.setValue(std::floor(rate.getDesiredValue(st)), st);
            actualRate.setValue(rate.getValue(st), st);
            writtenPeriod.setValue(1.0 / rate.getValue(st), st);
        });
        tReads<tText>(s, attributes[kTimebaseSource]);
        setWork(s, 's');
        tReads<double>(f, attributes.clockPeriod);
        tReads<i32>(f, attributes[kFetchOffset]);
        tReads<double>(f, attributes[kActualSampleRate]);
        setWork(f, 'f');
    }

    tStatus2 status;
    tConfiguredDigitizer device;
    tCountingTask task;
    tAttributes attributes;
    tDependency root{"Root"}, fetchRoot;
    std::list<tTestBuilder> builders;
    std::string runs;
    double periods = 0.0;
};

TEST_F(Graph, RunsExactlyTheBuildersWhoseInputsChanged) {
    wire();
    EXPECT_EQ(verify(root), "trds");
    // r has already run for the first root, so f finds the period ready and runs alone.
    EXPECT_EQ(verify(fetchRoot), "f");
    EXPECT_EQ(verify(root) + verify(fetchRoot), "");

    store(kReferenceTriggerDelay, 2.0);
    // The delay doesn't concern this root. The change is noted in this call all the same, and d
    // runs when the other root is updated.
    EXPECT_EQ(verify(fetchRoot), "");
    EXPECT_EQ(verify(root), "d");
    store(kFetchOffset, 3);
    EXPECT_EQ(verify(root), "");
    EXPECT_EQ(verify(fetchRoot), "f");

    store(kSampleClockRate, 4.5);
    // f needs the period, so r runs here although it belongs to the other root, which then has
    // just d left to do. The result is 2.0 / 0.25 = 8 periods.
    EXPECT_EQ(verify(fetchRoot), "rf");
    EXPECT_EQ(verify(root), "d");
    EXPECT_EQ(periods, 8.0);
    // Coercion leaves the requested value as it was.
    EXPECT_EQ(attributes[kSampleClockRate].getDesiredValue(status), 4.5);
    EXPECT_EQ(attributes[kActualSampleRate].getState(), tAttributeState::isDefault);
    EXPECT_EQ(verify(root) + verify(fetchRoot), "") << "what a builder wrote or coerced is no change";

    store(kSampleClockRate, 5.0);
    // Set up after the store, so that just the update is watched: running builders again must not
    // allocate.
    const tFailingAllocation none(0);
    verify(root);
    EXPECT_FALSE(none.hasHappened());
}

// t has finished before r fails, so the second attempt starts with r. d and s have not run yet and
// follow once the rate is valid.
TEST_F(Graph, ResumesWhereABuilderFailed) {
    wire();
    store(kSampleClockRate, -1.0);
    EXPECT_EQ(verify(root), "tr-200077");
    EXPECT_TRUE(root.isDirty());
    EXPECT_EQ(verify(root), "r-200077");
    store(kSampleClockRate, 1.0);
    EXPECT_EQ(verify(root), "rds");
    EXPECT_FALSE(root.isDirty());
}

TEST_F(Graph, AWatcherRunsForAChangeThatFollowsAFailedUpdate) {
    wire();
    store(kSampleClockRate, -1.0);
    EXPECT_EQ(verify(root), "tr-200077"); // the source is still dirty, and its watcher is clean
    store(kSampleClockRate, 1.0);
    // The source is changed while it is still dirty from the failed update, and t has to hear of
    // it nevertheless.
    store(kTimebaseSource, u"ClkIn");
    EXPECT_EQ(verify(root), "trds");
}

// A watcher depends on the request and not on the coerced result. The coercer therefore doesn't
// run with the first root, unlike r above, which f pulled in by reading its period.
TEST_F(Graph, AWatcherDoesNotWaitForTheWriter) {
    tTestBuilder &watcher = add(root), &coercer = add(fetchRoot);
    tDesires<double>(watcher, attributes[kIQRate]);
    tCoerces<double>(coercer, attributes[kIQRate], status);
    attributes.registerAttribute(kIQRate);
    setWork(watcher, 'w');
    setWork(coercer, 'c');
    EXPECT_EQ(verify(root), "w");
    EXPECT_EQ(verify(root), "");
    store(kIQRate, 5.0);
    EXPECT_EQ(verify(root), "w");
    EXPECT_EQ(verify(fetchRoot), "c");
}

// The wired graph already has a writer for both values. A second one gets -214208, and its
// accessor does nothing from then on: no value is stored, no further error is raised, and the
// builder is not drawn into the first root.
TEST_F(Graph, GivesAValueOneWriter) {
    wire();
    tTestBuilder& second = add(fetchRoot);
    setWork(second, '2');
    tStatus2 write, coerce, failed(-7);
    EXPECT_FALSE(tWrites(second, attributes[kSampleClockRate], write).setValue(3.0, status));
    EXPECT_EQ(tCoerces<double>(second, attributes.clockPeriod, coerce).restoreDefault(status), 0u);
    EXPECT_EQ(write.getCode(), -214208);
    EXPECT_EQ(coerce.getCode(), -214208);
    EXPECT_EQ(verify(root), "trds");
    // The default rate of 1e8 gives this period, so the refused writer has not touched it.
    EXPECT_EQ(attributes.clockPeriod.getValue(status), 1e-8);

    // An accessor created under a failed status doesn't claim the value, so the next one can
    // become its writer.
    tWrites<u32>(second, attributes.triggerSlopeCode, failed);
    EXPECT_TRUE(tWrites<u32>(second, attributes.triggerSlopeCode, status).setValue(1, status));
}

TEST_F(Graph, AnInternalNodeMustBeWrittenBeforeItIsRead) {
    tTestBuilder& builder = add(root);
    const tCoerces<u32> node(builder, attributes.calSourceSelection, status);
    setWork(builder, 'b', [&](tStatus2& s) { node.getValue(s); });
    // This node has no default to return to, so it still has no value and reading it fails.
    node.restoreDefault(status);
    EXPECT_EQ(verify(root), "b-224200");
    tStatus2 unwritten, failed(-7);
    attributes.calSourceSelection.isDefault(unwritten);
    EXPECT_EQ(unwritten.getCode(), -224200);

    // An internal node takes the value even under a failed status. The next call shows it: setting
    // 4 again is no change. The state given there has no effect, as the node remains the expert's.
    EXPECT_TRUE(node.setValue(4, failed));
    EXPECT_FALSE(node.setValueWithState(byUser, 4, status));
    EXPECT_EQ(verify(root), "b");
    EXPECT_EQ(node.getState(), tAttributeState::byExpert);
    EXPECT_EQ(node.getAttributeID(), 0u);
}

TEST_F(Graph, WhatACoercerStoresIsNoChangeByTheUser) {
    // Returns a running number, so the results below show whether the strategy was called and in
    // which order.
    struct tCounter final : nZVMEL200::iAttributeCommittalStrategy {
        u32 commit(nZVMEL200::iAttribute&, tStatus2&) override { return ++commits; }
        u32 commits = 0;
    } counter;
    tTestBuilder& builder = add(root);
    const tCoerces delay(builder, attributes[kPhaseDelay], status);
    const tCoerces step(builder, attributes[kVcxoPhaseStep], status);
    const tCoerces level(builder, attributes[kReferenceTriggerAnalogLevel], status); // an observable one
    store(kPhaseDelay, 1.0);
    store(kVcxoPhaseStep, 2.0);
    store(kReferenceTriggerAnalogLevel, 3.0);
    attributes.get(kVcxoPhaseStep).setCommittalStrategy(&counter);
    attributes.get(kReferenceTriggerAnalogLevel).setCommittalStrategy(&counter);
    setWork(builder, 'b', [&](tStatus2& s) {
        // Without a strategy a change returns 1. The other two return the count of the strategy, 1
        // and then 2.
        EXPECT_EQ(delay.setValueWithState(byUser, 0.0, s), 1u);
        EXPECT_EQ(step.restoreDefault(s), 1u);
        EXPECT_EQ(level.restoreDefault(s), 2u);
    });
    EXPECT_EQ(verify(root), "b");
    // The builder has changed its own inputs, but this must not make it run again. The three
    // changes counted below are those stored at the beginning.
    EXPECT_EQ(verify(root), "");
    EXPECT_EQ(task.userChanges, 3);
    EXPECT_FALSE(step.isUserSet());
    EXPECT_EQ(level.getDesiredValue(status), 0.0);

    tStatus2 failed(-7), locked;
    // Unlike an internal node, an attribute doesn't take a value under a failed status.
    EXPECT_FALSE(delay.setValue(9.0, failed));
    task.lock(true);
    // In a locked task, storing the value it already has is no change and no error. A different
    // value is refused and leaves the old one.
    EXPECT_EQ(delay.setValueWithState(byUser, 0.0, status), 0u);
    delay.setValueWithState(byUser, 9.0, locked);
    EXPECT_EQ(locked.getCode(), -200557);
    EXPECT_EQ(delay.getValue(status), 0.0);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Graph, AnAttributeKeepsItsTaskWhenACoercerRunsOutOfMemory) {
    const tCoerces source(add(root), attributes[kTimebaseSource], status);
    // Created outside the sweep, so that the allocations tried are those of storing the text.
    const tText terminal = u"/Dev1/ExternalTimebase";
    sweepAllocations(
        [&](tStatus2& own) {
            guarded(own, [&] { source.setValueWithState(tAttributeState::byExpert, terminal, own); });
        },
        [&](bool) {
            // Counted anew after every attempt. Setting and restoring must both reach the task,
            // even if the coercer ran out of memory before.
            task.userChanges = 0;
            attributes.get(kTimebaseSource).setValue(tAttributeState::byUser, u"None", status);
            attributes.get(kTimebaseSource).restoreDefault(status);
            EXPECT_EQ(task.userChanges, 2);
        });
}

// The value decides, not who set it: the text was stored by the user and still counts as the
// default. A NaN equals nothing, so it can't be the default.
TEST_F(Graph, AValueEqualToTheDefaultHasNotLeftIt) {
    store(kReferenceClockSource, u"NONE");
    store(kRecordCount, 2);
    store(kPhaseDelay, std::nan(""));
    EXPECT_TRUE(attributes[kReferenceClockSource].isDefault(status));
    EXPECT_FALSE(attributes[kRecordCount].isDefault(status));
    EXPECT_FALSE(attributes[kPhaseDelay].isDefault(status));
}

// The leaf is reached by two paths, but its edge is printed once. An unnamed node appears as a
// target, and its own edges are left out.
TEST(GraphText, HasEachEdgeOfNamedNodesOnceInEveryDump) {
    tDependency root("Root"), a("A"), unnamed, shared("S"), leaf("L");
    root.dependOn(a);
    root.dependOn(unnamed);
    a.dependOn(shared);
    unnamed.dependOn(shared);
    shared.dependOn(leaf);
    tStatus2 status;
    // The second round proves that neither the dump nor the check for cycles leaves marks behind
    // that would shorten the next text.
    for (int dump = 0; dump < 2; ++dump) {
        std::string text;
        root.dumpGraph("", text, status);
        EXPECT_EQ(text, "\"Root\"->\"A\";\n\"A\"->\"S\";\n\"S\"->\"L\";\n\"Root\"->\"\";\n");
        root.checkCycles(status);
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST(GraphText, NamesTheNodesOfACycle) {
    tDependency root("Root"), a("A"), b("B");
    root.dependOn(a);
    a.dependOn(b);
    // Closes the cycle between A and B. The root leads into it but is not part of it, so it isn't
    // named.
    b.dependOn(a);
    for (int check = 0; check < 2; ++check) {
        std::string messages;
        // The capture ends with the pass, before the text it writes to is destroyed. Lines of
        // other channels are ignored.
        const tLogCapture capture([&](const tLogLine& line) {
            if (line.channel == tLogChannel::debugger) messages += line.text;
        });
        tStatus2 status;
        root.checkCycles(status);
        EXPECT_EQ(status.getCode(), -214246);
        EXPECT_EQ(messages, "Possible Involved Node: A\nPossible Involved Node: B\nCircular Dependency on A\n");
    }
}

TEST(InternalNode, IsAlwaysTheExpertsAndHasItsPendingValueOrItsFieldAsDefault) {
    using namespace nZVHSDE4QLR100;
    tDepInode<u32> own;
    // Current value 1, pending value 2. The reference has no pending value and takes its field as
    // the default.
    own.preset(1, 2);
    u32 field = 1;
    tDepRefInode<u32> reference(field);
    for (const auto& [node, fallback] : {std::pair<iAccessible<u32>*, u32>{&own, 2}, {&reference, 3}}) {
        tStatus2 status;
        EXPECT_EQ(node->setValueWithState(byUser, 3, status), 1u);
        EXPECT_EQ(node->setValueWithState(byUser, 3, status), 0u);
        EXPECT_EQ(node->getState(), tAttributeState::byExpert);
        // After 3 is stored, the preset node still has 2 as its default. The reference has changed
        // its field and with it its default, so it counts as default at 3 and restoring changes
        // nothing.
        EXPECT_EQ(node->getDefaultValue(), fallback);
        EXPECT_EQ(node->isDefault(status), fallback == 3);
        node->restoreDefault(status);
        EXPECT_EQ(node->getValue(status), fallback);
        EXPECT_EQ(status.getCode(), 0);
    }
}

}
