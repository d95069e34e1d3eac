// The life of a task, as its experts and its primitive see it, and what is left of it after each possible failure.

#include "framework/status/describe.h"
#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "tests/framework/tasks/stand_ins.h"

#include <future>
#include <gtest/gtest.h>

REGISTER_CLASS_AS("tScanSettings", tScanSettings);
REGISTER_CLASS_AS("tScanSupervisor", tScanSupervisor);
REGISTER_CLASS_AS("tScanExpert", tScanExpert);
REGISTER_CLASS_AS("tTwoChannels", tTwoChannels);

namespace {

class tNoKernel final : public nZVMRL100::iKernel {
    nZVMRL100::tDriverClasses getDriverClasses(const nZVORB100::tGUID&, tStatus2&) override { return {}; }
    void controlDriver(const nZVORB100::tGUID&, u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                       tStatus2&) override {}
    std::unique_ptr<nZVMRL100::iKernelSupervisor> createSupervisor(std::string_view, u32, tStatus2&) override {
        return nullptr;
    }
};

class MeasurementTask : public testing::Test {
  protected:
    MeasurementTask() : connection("", kernel) {
        journal = {};
        store.addDevice({.guid = {{1}}, .name = u"Dev1", .channelSupplierClass = "tTwoChannels"});
    }

    tNoKernel kernel;
    nZVMRL100::tKernelConnection connection;
    tConfigurationStore store;
    tStatus2 status;
};

constexpr const char* kVerified = "channels timing compile ";
constexpr const char* kCommitted = "reserve commit 1";
constexpr const char* kGivenBack = "4 uncommit unreserve detach";

TEST_F(MeasurementTask, TakesItsExpertsAndPrimitivesThroughAllSteps) {
    {
        tMeasurementTask task;
        task.addChannel(u"Dev1/in0", u"a", status);
        task.addChannel(u"dev1/IN1", u"b", status);
        EXPECT_EQ(journal.take(), "initialize +in0 +in1");
        task.set(1, u32(50), status);
        task.set(2, u"B", 2.0, status);
        task.start(status);
        EXPECT_EQ(journal.take(), std::string(kVerified) + "rate=50 " + kCommitted + " 4100 2");
        EXPECT_EQ(task.getInputTerminal(status).rawDataWidth, 4u);
        EXPECT_EQ(task.getInputStream(status)->read(3, 0, {}, nullptr, status), 3u);
        ASSERT_EQ(status.getCode(), 0);

        tStatus2 refused;
        task.set(1, u32(51), refused);
        EXPECT_EQ(refused.getCode(), kLocked) << "while the task runs";
        refused.clear();
        task.start(refused);
        EXPECT_EQ(refused.getCode(), kWrongState);
        refused.clear();
        task.set(3, u32(0), refused);
        EXPECT_EQ(refused.getCode(), kNotAnswered);

        task.stop(status);
        EXPECT_EQ(journal.take(), "3 4101");
        task.start(status);
        task.stop(status);
        EXPECT_EQ(journal.take(), "4100 2 3 4101") << "nothing has changed";
        task.set(1, u32(60), status);
        EXPECT_EQ(journal.take(), kGivenBack);
        task.commit(status);
        EXPECT_EQ(journal.take(), kVerified + ("rate=60 " + std::string(kCommitted)));
        task.start(status);
        journal.take();
    }
    EXPECT_EQ(journal.take(), "3 4101 " + (kGivenBack + std::string(" end")));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(MeasurementTask, GivesEverythingBackAfterAFailureAndCanTryAgain) {
    const struct {
        const char *failing, *after; // what still happens once that has failed
    } cases[]{
        {"channels", ""},
        {"compile", ""},
        {"rate=0", ""},
        {"reserve", "detach"},
        {"commit", "unreserve detach"},
        {"1", "uncommit unreserve detach"},
        {"4100", "4 uncommit unreserve detach"},
        {"2", "4101 4 uncommit unreserve detach"},
    };
    for (const auto& [failing, after] : cases) {
        tMeasurementTask task;
        task.addChannel(u"Dev1/in0", u"a", status);
        journal = {.text = {}, .failing = failing};
        tStatus2 outcome;
        task.start(outcome);
        EXPECT_EQ(outcome.getCode(), -7) << failing;
        const std::string all = journal.take();
        const std::string expected = failing + std::string(*after ? " " : "") + after;
        EXPECT_TRUE(all.ends_with(expected)) << failing << ": " << all;
        EXPECT_FALSE(task.isCommitted());

        task.start(status);
        EXPECT_EQ(status.getCode(), 0);
        EXPECT_TRUE(journal.take().ends_with("rate=0 reserve commit 1 4100 2")) << failing;
    }
}

TEST_F(MeasurementTask, StopsAndUncommitsWhateverFailsOnTheWay) {
    for (const char* failing : {"3", "4101", "4", "uncommit", "unreserve"}) {
        tMeasurementTask task;
        task.addChannel(u"Dev1/in0", u"a", status);
        task.start(status);
        journal = {.text = {}, .failing = failing};
        tStatus2 outcome;
        task.uncommit(outcome);
        EXPECT_EQ(outcome.getCode(), -7);
        EXPECT_EQ(journal.take(), "3 4101 4 uncommit unreserve detach");
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(MeasurementTask, KeepsAnOldValueWhenItsHardwareCannotBeGivenBack) {
    tMeasurementTask task;
    task.addChannel(u"Dev1/in0", u"a", status);
    task.set(1, u32(50), status);
    task.commit(status);
    journal = {.text = {}, .failing = "uncommit"};
    tStatus2 outcome;
    task.set(1, u32(60), outcome);
    EXPECT_EQ(outcome.getCode(), -7);
    EXPECT_EQ(task.getState(), tTaskState::unverified);
    task.commit(status);
    EXPECT_NE(journal.take().find("rate=50"), std::string::npos);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(MeasurementTask, DoesWhatACallbackOfAReadAsksFor) {
    struct tCaller final : nZVMSRL100::iReadCallbacks {
        void setTimestamp(const tFixedTime&, tStatus2&) override { call(outcome); }
        void setSampleInterval(const tFixedTime&, tStatus2&) override {}
        std::function<void(tStatus2&)> call;
        tStatus2 outcome;
    };
    using enum tTaskState;
    std::unique_ptr<tMeasurementTask> task;
    const struct {
        const char* what;
        std::function<void(tStatus2&)> call;
        tTaskState after;
    } cases[]{
        {"uncommit", [&](tStatus2& own) { task->uncommit(own); }, verified},
        {"set", [&](tStatus2& own) { task->set(1, u32(60), own); }, unverified},
        {"add", [&](tStatus2& own) { task->addChannel(u"Dev1/in1", u"b", own); }, unverified},
        {"remove", [&](tStatus2& own) { task->removeChannel(u"a", own); }, unverified},
        {"read", [&](tStatus2& own) { task->readChannels(1, own); }, committed},
        {"start", [&](tStatus2& own) { task->start(own); }, running},
        {"start and uncommit", [&](tStatus2& own) { task->start(own), task->uncommit(own); }, verified},
        {"reset", [&](tStatus2& own) { task->uncommitForReset(own); }, verified},
        {"destroy", [&](tStatus2&) { task = std::make_unique<tMeasurementTask>(); }, unverified},
        {"uncommit by another thread",
         [&](tStatus2& own) { std::async(std::launch::async, [&] { task->uncommit(own); }).get(); }, verified},
    };
    for (const auto& [what, call, after] : cases) {
        SCOPED_TRACE(what);
        task = std::make_unique<tMeasurementTask>();
        task->addChannel(u"Dev1/in0", u"a", status);
        task->commit(status);
        tCaller caller;
        caller.call = call;
        double values[3];
        EXPECT_EQ(task->read(3, 0, values, &caller, status), 3u);
        EXPECT_EQ(caller.outcome.getCode(), 0);
        EXPECT_EQ(task->getState(), after);
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(MeasurementTask, KeepsChannelsAsLongAsSomebodyOwnsThem) {
    tMeasurementTask task;
    const auto codeOf = [](auto step) {
        tStatus2 own;
        step(own);
        return own.getCode();
    };
    EXPECT_EQ(codeOf([&](tStatus2& own) { task.addChannel(u"Dev1/in7", u"a", own); }), -200170);
    EXPECT_EQ(codeOf([&](tStatus2& own) { task.addChannel(u"Dev2/in0", u"a", own); }), -50401);
    journal.failing = "+in0";
    EXPECT_EQ(codeOf([&](tStatus2& own) { task.addChannel(u"Dev1/in0", u"a", own); }), -7);
    EXPECT_EQ(journal.take(), "initialize +in0 end") << "an expert without channels has nothing to do";

    task.addChannel(u"Dev1/in0", u"a", status);
    tStatus2 taken;
    task.addChannel(u"Dev1/in1", u"A", taken);
    EXPECT_EQ(toUtf8(describe(taken)), "The task has a channel of this name already: channel \"A\" (code -50150).");
    task.createChannel({u"_ground", u"Dev1", u"in1", {}}, u"a", status);
    task.addOwner(u"_ground", u"b", status);
    task.removeOwner(u"_ground", u"a", status);
    EXPECT_NE(task.getChannelExpert(u"_ground", status), nullptr);
    journal.take();
    task.removeOwner(u"_ground", u"b", status);
    EXPECT_EQ(task.getChannelExpert(u"_ground", status), nullptr);
    task.removeChannel(u"a", status);
    EXPECT_EQ(journal.take(), "-channel -channel end");
    EXPECT_EQ(status.getCode(), 0);
}

}
