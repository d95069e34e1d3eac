// What a framework may ask of any device expert, though a task of this one does not: exported attributes, a parent
// device, the board, and the ways to synchronize.

#include "framework/accessories/control_operation_sequence.h"
#include "framework/accessories/scanning_master.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/counter_output.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/experts/supported_sync_strategies.h"
#include "framework/experts/timing_expert.h"
#include "plugin/experts/caps_provider.h"
#include "tests/allocation_sweep.h"
#include "tests/board_fixture.h"

namespace {

using namespace nZVMEL200;
using nZVORB100::iObjectWriter;
using nZVORB100::tByteWriter;
using tIDs = std::vector<u32>;

constexpr u32 kPlugIn = 0x70AF, kUSB = 0x7252, kLab = 0x73A6, kLabWithDigitizer = 0x73E7;
constexpr u32 kOfParent = 4711; // an attribute that no expert of the plug-in has

struct tParentChannel final : nZVORB100::tInterface<tParentChannel, iChannelExpert> {
    void setChildChannelExpert(iChannelExpert*, tStatus2&) override {}
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2&) override { return id == kOfParent ? &own : nullptr; }
    iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view, tStatus2& status) override {
        return queryChannelAttributePtr(id, status);
    }
    tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    void exportChannelAttributes(iObjectWriter&, tStatus2&) override {}

    tAttribute<double> own{kOfParent};
};

struct tOtherDevice final : nZVORB100::tInterface<tOtherDevice, iDeviceExpert> {
    void initialize(iTaskFacade&, IwqsObjectEZPtr, tStatus2&) override {}
    void setParentExpert(iDeviceExpert&, tStatus2&) override {}
    void addChildExpert(iDeviceExpert&, tStatus2&) override {}
    iChannelExpert* createChannel(std::u16string_view, const tPhysicalChannelConfigurationItr&, tStatus2&) override {
        ++channelCount;
        return &channel;
    }
    void disableChannel(std::u16string_view, tStatus2&) override { --channelCount; }
    void exportDeviceAttributes(iObjectWriter&, tStatus2&) override {}
    void analyzeChannels(tStatus2&) override {}
    void analyzeTiming(tStatus2&) override {}
    void compile(tStatus2&) override {}
    tObject* queryExpertInterface(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override {
        return channel.queryChannelAttributePtr(id, status);
    }

    tParentChannel channel;
    int channelCount = 0;
};

class EveryExpert : public BoardFixture {
  protected:
    void create(u32 productID, const std::string& className) {
        expert.reset();
        plug(productID);
        expert = createInstanceOf<iDeviceExpert>("nZVQLX100::" + className, status);
        ASSERT_TRUE(expert);
        expert->initialize(task, {computer.configuration, board->getGUID()}, status);
        ASSERT_EQ(status.getCode(), 0);
    }
    // The second link is the parent's.
    std::vector<tPhysicalChannelConfiguration> makeChain(const std::u16string& physical) const {
        const tPhysicalChannelConfiguration link{.device = board->getGUID(), .channels = {physical}};
        return {link, link};
    }
    iChannelExpert* createChannel(const std::u16string& physical) {
        return expert->createChannel(u"channel", tPhysicalChannelConfigurationItr(makeChain(physical)), status);
    }
    void TearDown() override { EXPECT_EQ(status.getCode(), 0); }

    tMeasurementTask task;
    tOtherDevice parent, child;
    tOwned<iDeviceExpert> expert;
};

TEST_F(EveryExpert, ExportsTheAttributesOfDeviceTimingAndChannel) {
    const u32 input = kInputBufferSize.number, output = kOutputBufferSize.number, timing = kTimingType.number;
    const struct {
        u32 productID;
        const char* className;
        const char16_t* channel;
        tIDs ofDevice, ofTiming, ofChannel;
    } cases[]{
        {kPlugIn, "tAIDeviceExpert", u"ai0", {input}, {timing}, {kMinimum.number}},
        {kPlugIn, "tAODeviceExpert", u"ao0", {output}, {timing}, {kOutputMinimum.number}},
        {kUSB, "tAORefactorDeviceExpert", u"ao0", {output}, {timing}, {kOutputMinimum.number}},
        {kPlugIn, "tCDIODeviceExpert", u"port0", {input, output}, {timing}, {}},
        {kPlugIn, "tTarskFREQOUTDeviceExpert", u"freqout", {}, {timing}, {kPulseFrequency.number}},
        {kLab, "tHarloDMMDeviceExpert", u"dmm", {}, {timing}, {kMinimum.number}},
        {kLab, "tFGENDeviceExpert", u"fgen", {}, {timing}, {kOutputMinimum.number, kGeneratorFrequency.number}},
        {kLab, "tVPSDeviceExpert", u"vpsPos", {}, {timing}, {kOutputMinimum.number}},
    };
    const auto listIDs = [&](const tByteWriter& exported) {
        return listExportedIDs(exported, {input, output, timing, kMinimum.number, kOutputMinimum.number,
                                          kPulseFrequency.number, kGeneratorFrequency.number});
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.className);
        ASSERT_NO_FATAL_FAILURE(create(each.productID, each.className));
        iChannelExpert* const channel = createChannel(each.channel);
        ASSERT_TRUE(channel) << status.getCode();
        tByteWriter ofDevice, ofTiming, ofChannel;
        expert->exportDeviceAttributes(ofDevice, status);
        queryInterface<iTimingExpert>(*expert, status)->exportAttributes(ofTiming, status);
        channel->exportChannelAttributes(ofChannel, status);
        EXPECT_EQ(listIDs(ofDevice), each.ofDevice);
        EXPECT_EQ(listIDs(ofTiming), each.ofTiming);
        EXPECT_EQ(listIDs(ofChannel), each.ofChannel);
        EXPECT_FALSE(channel->queryChannelExpertInterfaceChainToParent(&iTimingExpert::___classID, status));
    }
}

TEST_F(EveryExpert, GivesItsParentAChannelForEachOfItsOwn) {
    const struct {
        u32 productID;
        const char* className;
        const char16_t* channel;
        bool asksParent, asksParentByName; // for attributes
    } cases[]{
        {kPlugIn, "tAIDeviceExpert", u"ai0", true, true},
        {kPlugIn, "tAODeviceExpert", u"ao0", true, false},
        {kPlugIn, "tTarskFREQOUTDeviceExpert", u"freqout", false, false},
        {kLab, "tHarloDMMDeviceExpert", u"dmm", true, true},
        {kLab, "tFGENDeviceExpert", u"fgen", true, false},
        {kLab, "tVPSDeviceExpert", u"vpsPos", true, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.className);
        ASSERT_NO_FATAL_FAILURE(create(each.productID, each.className));
        expert->setParentExpert(parent, status);
        expert->addChildExpert(child, status);
        const auto chain = makeChain(each.channel);
        sweepAllocations(
            [&](tStatus2& outcome) {
                expert->createChannel(u"channel", tPhysicalChannelConfigurationItr(chain), outcome);
            },
            [&](bool hasSucceeded) {
                if (hasSucceeded) expert->disableChannel(u"channel", status);
                EXPECT_EQ(parent.channelCount, 0);
            });
        expert->disableChannel(u"channel", status); // that of the sweep's last run

        iChannelExpert* const channel = createChannel(each.channel);
        ASSERT_TRUE(channel) << status.getCode();
        EXPECT_EQ(std::exchange(parent.channelCount, 0), 1);
        EXPECT_EQ(channel->queryChannelAttributePtr(kOfParent, status) != nullptr, each.asksParent);
        EXPECT_EQ(channel->queryChannelAttributePtr(kOfParent, u"channel", status) != nullptr, each.asksParentByName);
    }
    EXPECT_EQ(expert->queryDeviceAttributePtr(kOfParent, status), &parent.channel.own)
        << "the supplies ask their parent";
}

TEST_F(EveryExpert, OfTheScopeStandsInNoChainAndHasNoAttributesByChannelName) {
    create(kLabWithDigitizer, "tHarlo2LanvexDeviceExpert");
    expert->setParentExpert(parent, status);
    expert->addChildExpert(child, status);
    iChannelExpert* const channel = createChannel(u"scopeCh0");
    ASSERT_TRUE(channel) << status.getCode();
    channel->setChildChannelExpert(&child.channel, status);
    EXPECT_EQ(parent.channelCount, 0);
    EXPECT_TRUE(channel->queryChannelAttributePtr(kMinimum.number, status));
    EXPECT_FALSE(channel->queryChannelAttributePtr(kMinimum.number, u"channel", status));
}

TEST_F(EveryExpert, OfTheLabBoardProvidesAttributesByIDAlone) {
    const struct {
        u32 productID;
        const char* className;
        const char16_t* channel; // null to ask the device expert
        u32 id;
    } cases[]{
        {kLabWithDigitizer, "tHarlo2LanvexDeviceExpert", nullptr, kInputBufferSize.number},
        {kLabWithDigitizer, "tHarlo2LanvexDeviceExpert", u"scopeCh0", kProbeAttenuation.number},
        {kLab, "tVPSDeviceExpert", nullptr, kTimingType.number},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.id);
        ASSERT_NO_FATAL_FAILURE(create(each.productID, each.className));
        auto* const provider = each.channel ? castTo<iAttributeProvider>(createChannel(each.channel))
                                            : castTo<iAttributeProvider>(expert.get());
        ASSERT_TRUE(provider);
        EXPECT_TRUE(provider->getAttribute(each.id, status));
        EXPECT_FALSE(provider->getAttribute(each.id, u"channel", status));
    }
}

TEST_F(EveryExpert, OfAnInputNamesItsBoardAndHowItIsSynchronized) {
    const auto listStrategies = [&] {
        tItemList<std::string> names;
        if (auto* part = castTo<iSupportedSyncStrategies>(expert.get(), status))
            part->getSupportedSyncStrategies(names, status);
        return names.list;
    };
    create(kLab, "tHarloDMMDeviceExpert");
    EXPECT_EQ(listStrategies(), std::vector<std::string>{"nZVMAS100::tHarlo2SyncStrategy"});
    create(kLabWithDigitizer, "tHarlo2LanvexDeviceExpert");
    EXPECT_EQ(listStrategies(), std::vector<std::string>());
    const auto* const caps = castTo<nZVQLX100::iCapsProvider>(expert.get());
    ASSERT_TRUE(caps);
    EXPECT_EQ(caps->getCaps().productID, kLabWithDigitizer);
}

TEST_F(EveryExpert, OfAnalogInputKeepsOneScanningMasterAndOneSequenceForAllAccessories) {
    using namespace nZVSCI100;
    create(kPlugIn, "tAIDeviceExpert");
    EXPECT_TRUE(queryInterface<iSynchronousScanningMaster>(*expert, status));
    const auto* const sequence = queryInterface<iAccessoryControlOperationSequence>(*expert, status);
    EXPECT_TRUE(sequence);
    EXPECT_EQ(queryInterface<iAccessoryControlOperationSequence>(*expert, status), sequence);
}

}
