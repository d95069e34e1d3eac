// Every attribute of every kind of task is offered values that hardly any can take. One that is refused has changed
// nothing, be the task committed or running. A channel that cannot be added leaves a task that works.

#include "framework/attributes/attribute_info.h"
#include "framework/status/describe.h"
#include "tests/allocations.h"
#include "tests/board_fixture.h"
#include "tests/task_kinds.h"

#include <cmath>

namespace {

using nZVMEL200::iAttribute;

class Refusals : public BoardFixture {
  protected:
    void make(const tTaskKind& kind, tTaskState goal) {
        task.emplace();
        kind.setUp(*task, computer.configuration.getDeviceName(board->getGUID(), status), status);
        task->commit(status);
        if (kind.samples == tTaskKind::output) task->write(std::array{1.0}, 0, status);
        if (goal == tTaskState::running) task->start(status);
        ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
    }
    iAttribute* find(u32 id) {
        iAttribute* const ofTask = task->getAttribute(id, status);
        return ofTask ? ofTask : task->getAttribute(id, u"c", status);
    }

    // The list has the state, the hardware that is held, and the requested values with their origins.
    std::vector<u8> describeTask() {
        nZVORB100::tByteWriter all;
        all.writeU32(u32(task->getState()), status.plain());
        all.writeU32(u32(board->getHeldCount()), status.plain());
        for (const u32 id : ids)
            if (const iAttribute* const attribute = find(id)) attribute->exportUserDesiredValue(all, status);
        return all.getBytes();
    }

    // A running task is asked for the default, too.
    template <class T> void offer(const tTaskKind& kind, tTaskState state, u32 id, const std::vector<T>& values) {
        for (std::size_t i = 0; i <= values.size(); ++i) {
            auto* const attribute = castTo<tAttribute<T>>(find(id));
            if (!attribute) return;
            const T actual = attribute->getActualValue();
            tStatus2 outcome;
            if (i < values.size())
                attribute->setValue(tAttributeState::byUser, values[i], outcome);
            else if (state == tTaskState::running)
                attribute->restoreDefault(outcome);
            else
                return;
            if (outcome.isNotFatal()) {
                make(kind, state);
                continue;
            }
            ++refusals;
            EXPECT_TRUE(describeTask() == untouched && attribute->getActualValue() == actual)
                << findAttribute(id)->name << ", value " << i << ": " << toUtf8(describe(outcome));
        }
    }

    std::optional<tMeasurementTask> task;
    std::vector<u32> ids; // of the attributes that the task has
    std::vector<u8> untouched;
    u32 refusals = 0;
};

TEST_F(Refusals, ARefusedValueChangesNothing) {
    for (const tTaskKind& kind : kTaskKinds)
        for (const tTaskState state : {tTaskState::committed, tTaskState::running}) {
            SCOPED_TRACE(std::to_string(&kind - kTaskKinds) + (state == tTaskState::running ? ", running" : ""));
            task.reset();
            plug(kind.product);
            ASSERT_NO_FATAL_FAILURE(make(kind, state));
            ids.clear();
            for (const tAttributeInfo& info : nZVTLXA100::getAllAttributes())
                if (find(info.number)) ids.push_back(info.number);
            untouched = describeTask();
            refusals = 0;
            for (const u32 id : ids) {
                offer<i32>(kind, state, id, {-77});
                offer<u32>(kind, state, id, {0xFFFFFFF0});
                offer<u64>(kind, state, id, {~u64(0)});
                offer<double>(kind, state, id, {-1e30, 1e30, NAN});
                offer<tText>(kind, state, id, {u"Dev99/nothing"});
            }
            EXPECT_GT(refusals, 10u);
        }
}

// Software that was written for several devices sets defaults on all of them.
TEST_F(Refusals, NoAttributeRefusesItsDefault) {
    for (const tTaskKind& kind : kTaskKinds) {
        task.reset();
        plug(kind.product);
        task.emplace();
        kind.setUp(*task, computer.configuration.getDeviceName(board->getGUID(), status), status);
        const auto setDefault = [&]<class T>(u32 id, T) {
            auto* const attribute = castTo<tAttribute<T>>(find(id));
            if (attribute) attribute->setValue(tAttributeState::byUser, T(attribute->getDefaultValue()), status);
            EXPECT_EQ(status.getCode(), 0) << &kind - kTaskKinds << ' ' << toUtf8(describe(status));
            status.clear();
        };
        for (const tAttributeInfo& info : nZVTLXA100::getAllAttributes())
            std::apply([&](auto... value) { (setDefault(info.number, value), ...); },
                       std::tuple<i32, u32, u64, double, tText, tTexts, tNumbers>());
    }
}

// The experts are asked for the channel while the task is still committed, and may fail at any point.
TEST_F(Refusals, ATaskStillRunsAfterAChannelWasNotAdded) {
    const std::map<std::u16string, std::u16string> neighbours{{u"ai0", u"ai1"},
                                                              {u"ao0", u"ao1"},
                                                              {u"port0/line0:3", u"port0/line4:5"},
                                                              {u"vpsPos", u"vpsNeg"},
                                                              {u"scopeCh0", u"scopeCh1"}};
    for (const tTaskKind& kind : kTaskKinds) {
        task.reset();
        plug(kind.product);
        const std::u16string other = computer.configuration.getDeviceName(board->getGUID(), status) + u'/' +
                                     (neighbours.contains(kind.channel) ? neighbours.at(kind.channel) : kind.channel);
        ASSERT_NO_FATAL_FAILURE(make(kind, tTaskState::committed));
        for (std::size_t index = 0;; ++index) {
            SCOPED_TRACE(std::to_string(&kind - kTaskKinds) + ", allocation " + std::to_string(index));
            tStatus2 outcome;
            std::optional<tFailingAllocation> failure(index);
            task->addChannel(other, u"other", outcome);
            const bool hasFailed = failure->hasHappened();
            failure.reset();
            if (outcome.isNotFatal()) break;
            EXPECT_EQ(task->getChannelNames().size(), 1u);
            task->uncommit(status); // the next commit works with what the experts hold now
            if (kind.samples == tTaskKind::output) task->write(std::array{1.0}, 0, status);
            task->start(status);
            task->stop(status);
            ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
            if (!hasFailed) break;
        }
    }
}

}
