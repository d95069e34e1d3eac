// The life of a chain of experts, each of which writes down what happens to it.

#include "framework/tasks/measurement_task.h"
#include "tests/framework/tasks/stand_ins.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVMHWCF100;

// Named after the first byte of its GUID. The board's channel "user" has the task add a helper, which it takes along.
class tLink final : public nZVORB100::tRegistered<tLink, iDeviceExpert> {
  public:
    ~tLink() {
        tStatus2 own;
        journal.note("~" + name, own);
    }
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) override {
        task = castTo<nZVMEL200::iChannelTaskFacade>(&owner);
        name = static_cast<char>(device.getDeviceGUID(status).bytes[0]);
        journal.note(name, status);
    }
    void setParentExpert(iDeviceExpert& expert, tStatus2&) override { parent = &expert; }
    void addChildExpert(iDeviceExpert&, tStatus2& status) override { journal.note(name + "+child", status); }
    void removeChildExpert(iDeviceExpert&) override {
        tStatus2 own;
        journal.note(name + "-child", own);
    }
    nZVMEL200::iChannelExpert* createChannel(std::u16string_view channelName,
                                             const tPhysicalChannelConfigurationItr& path, tStatus2& status) override {
        EXPECT_EQ(path.getPhysicalChannelConfigurationRef().device.bytes[0], name[0]);
        if (parent) return parent->createChannel(channelName, path.getParentPhysicalChannelConfigurationItr(), status);
        if (channelName == u"user") task->createChannel({u"helper", u"Dev1", u"in1", {}}, channelName, status);
        return &channel;
    }
    void disableChannel(std::u16string_view channelName, tStatus2& status) override {
        if (parent) parent->disableChannel(channelName, status);
        if (!parent && channelName == u"user") task->removeOwner(u"helper", channelName, status);
        journal.note(name + "-channel", status);
    }
    void exportDeviceAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}
    void analyzeChannels(tStatus2&) override {}
    void analyzeTiming(tStatus2&) override {}
    void compile(tStatus2& status) override { journal.note(name + ".compile", status); }
    tObject* queryExpertInterface(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32, tStatus2&) override { return nullptr; }

  private:
    std::string name;
    nZVMEL200::iChannelTaskFacade* task = nullptr;
    iDeviceExpert* parent = nullptr;
    tScanChannelExpert channel{u""};
};

// in0 is behind A, B and C, in1 behind A and D.
class tLinkMapper final : public nZVORB100::tRegistered<tLinkMapper, iParentPhysicalChannelMapper> {
  public:
    tLinkMapper() { ++created; }
    void mapParentPhysicalChannel(const tMHWConfiguration&, const tExpertChainEntry& parent, tExpertChain& chain,
                                  tStatus2&) override {
        for (const char name : std::string(parent.channels.front() == u"in0" ? "ABC" : "AD"))
            chain.push_back({{{static_cast<u8>(name)}}, parent.channels, "tLink"});
    }
    static inline int created = 0;
};

REGISTER_CLASS_AS("tLink", tLink);
REGISTER_CLASS_AS("tLinkMapper", tLinkMapper);

class ExpertChain : public testing::Test {
  protected:
    ExpertChain() {
        journal = {};
        tLinkMapper::created = 0;
        store.addDevice({.guid = {{'A'}},
                         .name = u"Dev1",
                         .channelSupplierClass = "tTwoChannels",
                         .channelMapperClass = "tLinkMapper"});
    }
    tConfigurationStore store;
    tStatus2 status;
};

TEST_F(ExpertChain, HasParentsBeforeAndAfterTheirChildren) {
    {
        tMeasurementTask task;
        for (const char16_t* name : {u"first", u"second"}) task.addChannel(u"Dev1/in0", name, status);
        task.addChannel(u"Dev1/in1", u"third", status);
        task.verify(status);
        EXPECT_EQ(journal.take(), "A B A+child C B+child D A+child A.compile B.compile C.compile D.compile");
        EXPECT_EQ(tLinkMapper::created, 1);
        task.removeChannel(u"first", status);
        EXPECT_EQ(journal.take(), "A-channel B-channel C-channel");
        task.removeChannel(u"second", status);
        EXPECT_EQ(journal.take(), "A-channel B-channel C-channel B-child ~C A-child ~B");
    }
    EXPECT_EQ(journal.take(), "~D ~A");
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(ExpertChain, OutlivesTheChannelsThatItsOwnChannelTakesAlong) {
    tMeasurementTask task;
    task.addChannel(u"Dev1/in0", u"user", status);
    EXPECT_EQ(journal.take(), "A B A+child C B+child D A+child");
    task.removeChannel(u"user", status);
    EXPECT_EQ(journal.take(), "A-channel D-channel A-child ~D A-channel B-channel C-channel B-child ~C A-child ~B ~A");

    journal.failing = "D";
    task.addChannel(u"Dev1/in0", u"user", status);
    EXPECT_EQ(status.getCode(), -7);
    EXPECT_EQ(journal.take(), "A B A+child C B+child D ~D B-child ~C A-child ~B ~A");
}

}
