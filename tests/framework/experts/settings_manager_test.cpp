// How an expert's settings object gets into its task and out again.

#include "framework/experts/settings_manager.h"

#include "framework/runtime/settings.h"
#include "framework/runtime/task.h"

#include <gtest/gtest.h>

namespace {

// Follows a settings object from its manager into the task and out again. commit() in the fixture
// sets the gain and has the manager write the settings, which arrive in the task as the bytes of a
// primitive; committedGain() finds that primitive by the manager's id and reads the gain back. The
// manager has to be initialized with the task first. The fails flag makes writing report an error,
// which shows what a failed commit leaves behind.
struct tGainFields {
    u32 gain = 0;
    bool fails = false;
    template <class List> void external(List& list) { list(gain); }
};

// A settings class that can refuse to be written.
class tGainSettings final : public nZVORB100::tRegisteredDerived<tGainSettings, tPrimitiveSettings>,
                            public tGainFields {
  public:
    nZVORB100::iCloneable* clone(i32& status) const override { return cloneOf(*this, status); }
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override {
        if (fails) mergeCode(status, -1);
        writer.writeU32(gain, status);
    }
};

struct SettingsManager : testing::Test {
    u32 committedGain() const {
        const auto* primitive = task.findPrimitive(manager->getPrimitiveID());
        // The gains used fit into the one byte read here. 0 also stands for a missing primitive,
        // so the tests commit other gains.
        return primitive ? primitive->settings->bytes.at(1) : 0;
    }
    void commit(u32 gain, i32 expected = 0) {
        // Hides the member of the same name, so that an expected error stays out of the status the
        // test checks at its end.
        tStatus2 status;
        manager->settings.gain = gain;
        manager->commit(status);
        EXPECT_EQ(status.getCode(), expected);
    }

    // Declared before the manager and so destroyed after it: a manager that goes takes its
    // primitive out of the task, which must still exist then.
    tTask task;
    std::unique_ptr<tSettingsManager<tGainSettings>> manager = std::make_unique<tSettingsManager<tGainSettings>>();
    tStatus2 status;
};

TEST_F(SettingsManager, BringsEachCommitToTheTaskUntilItIsTakenBack) {
    manager->initialize(task, {tEnvironmentID::kKernel}, "nTest::tGainSupervisor", status);
    const u32 id = manager->getPrimitiveID();
    EXPECT_EQ(manager->settings.getRuntimePrimitiveID(status), id);
    // Initializing hands out the id, but the primitive enters the task only with the first commit.
    EXPECT_FALSE(task.findPrimitive(id));

    commit(5);
    EXPECT_EQ(committedGain(), 5u);
    EXPECT_EQ(task.findPrimitive(id)->supervisorClass, "nTest::tGainSupervisor");
    EXPECT_EQ(task.findPrimitive(id)->environment.kind, tEnvironmentID::kKernel);
    commit(6);
    EXPECT_EQ(committedGain(), 6u);
    manager->uncommit(status);
    EXPECT_FALSE(task.findPrimitive(id));
    // Taking back twice is no error, and a later commit puts the primitive in again.
    manager->uncommit(status);
    commit(7);
    EXPECT_EQ(committedGain(), 7u);
    manager.reset();
    EXPECT_FALSE(task.findPrimitive(id));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(SettingsManager, ReservesWithTheNextCommitWhatCouldNotBeReserved) {
    manager->initialize(task, {}, "nTest::tGainSupervisor", status);
    manager->settings.fails = true;
    commit(5, -1);
    // The gain 5 did not get through. The next commit succeeds without a new initialize().
    EXPECT_EQ(committedGain(), 0u);
    manager->settings.fails = false;
    commit(6);
    EXPECT_EQ(committedGain(), 6u);
}

}
