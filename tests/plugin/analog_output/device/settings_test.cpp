// The settings and control lists of each transfer path, those that no product reaches included.

#include "framework/routing/route_settings.h"
#include "plugin/analog_output/device/deprecated_device_expert.h"
#include "plugin/analog_output/device/device_expert.h"
#include "plugin/analog_output/device/refactor_device_expert.h"
#include "plugin/settings/fields/transfer_words.h"
#include "tests/plugin/analog_output/output_task.h"

namespace nZVQLX100 {
namespace {

using namespace nZVQLR100;
using tStreamFields = nZVLMSRL100::tBufferOutputStreamUserModeFields;

// An expert with ao0 and ao1, for a description of the board that a test may alter.
class OutputSettings : public OutputBoard {
  protected:
    void make(
        u32 productID, const std::function<void()>& alter = [] {}) {
        expert.reset();
        plug(productID);
        const bool isFirst = product.isPlugIn();
        output = *product.analogOutput;
        path = *product.outputPath;
        product.analogOutput = &output;
        product.outputPath = &path;
        alter();
        if (isFirst)
            expert = std::make_unique<tDeprecatedAODeviceExpert>();
        else
            expert = std::make_unique<tAORefactorDeviceExpert>();
        expert->initializeForBoard(task, getStoreObject(), product, status);
        task.channels.clear();
        add(u"ao0");
        add(u"ao1");
    }
    // The second generation on a bus that it is not made for.
    void makeTestDevice() {
        make(kUSB, [&] { path.bufferedMechanism = nBoards::tOutputPath::tMechanism::dma; });
        product.bus = nBoards::tBus::pci;
    }
    void add(const std::u16string& name) {
        const tPhysicalChannelConfiguration connection{board->getGUID(), {name}};
        if (auto* channel = expert->createChannel(name, tPhysicalChannelConfigurationItr({&connection, 1}), status))
            task.channels[name] = channel;
    }
    nZVMEL200::iTimingExpert& getTiming() { return *queryInterface<nZVMEL200::iTimingExpert>(*expert, status); }
    template <class T, class Value> void set(tAttributeID<T> id, Value value) {
        if (auto* found = getTiming().getAttribute(id, status)) return force(found, id, value);
        if (auto* found = expert->queryDeviceAttributePtr(id, status)) return force(found, id, value);
        for (const auto& [name, channel] : task.channels)
            force(channel->queryChannelAttributePtr(id, status), id, value);
    }
    void setClock(u64 bufferSize, u64 samples = 0) {
        set(kTimingType, tSampleTimingType::sampleClock);
        set(kOutputBufferSize, bufferSize);
        set(kAcquisitionType, samples ? tAcquisitionType::finite : tAcquisitionType::continuous);
        set(kSamplesPerChannel, samples);
    }
    i32 compile() {
        tStatus2 own;
        expert->analyzeChannels(own);
        expert->compile(own);
        return own.getCode();
    }

    // The four lists. A primitive goes by the class of its settings, and routes in a row count as one.
    std::vector<std::string> getLists() {
        EXPECT_EQ(compile(), 0);
        const std::pair<const char*, const char*> names[]{
            {"GroundRef", "ground"}, {"DACTransfer", "transfer"}, {"DAC", "dac"},       {"MemoryMapped", "writer"},
            {"FIFO", "fifo"},        {"Timing", "timing"},        {"UserMode", "user"}, {"KernelMode", "kernel"},
            {"Immed", "immediate"},  {"Interrupt", "interrupt"},  {"DMA", "dma"},       {"WaitFor", "wait"},
            {"", "routes"}};
        std::vector<std::string> lists;
        for (const auto collect :
             {&iControlProviderExpert::addCommitControlOperations, &iControlProviderExpert::addStartControlOperations,
              &iControlProviderExpert::addStopControlOperations,
              &iControlProviderExpert::addUncommitControlOperations}) {
            nZVMEL200::tItemList<tControlOperation> operations;
            (expert.get()->*collect)(operations, status);
            std::string& text = lists.emplace_back();
            for (const auto& [id, kind] : operations.list) {
                const std::string& className = task.findPrimitive(id)->settings->className;
                const auto* name = std::ranges::find_if(
                    names, [&](auto known) { return className.find(known.first) != className.npos; });
                const std::string step = std::string(name->second) + ' ' + std::to_string(kind);
                if (*name->first || !text.ends_with(step)) text += (text.empty() ? "" : ", ") + step;
            }
        }
        return lists;
    }
    using tLists = std::vector<std::string>;

    tBareTask task;
    nBoards::tAnalogOutput output;
    nBoards::tOutputPath path;
    std::unique_ptr<tOutputDeviceExpert> expert;
};

TEST_F(OutputSettings, FirstGenerationLists) {
    make(kPlugIn);
    EXPECT_EQ(getLists(), (tLists{"dac 1, writer 1, dac 1, writer 1, routes 1", "", "writer 3, writer 3",
                                  "routes 4, dac 4, writer 4, dac 4, writer 4"}));
    setClock(0);
    set(kOutputReferenceMayBeGround, 1);
    set(kOutputReferenceIsGround, 1);
    EXPECT_EQ(getLists(), (tLists{"ground 1, ground 257, dac 1, dac 1, transfer 1, routes 1, timing 1", "timing 2",
                                  "timing 3, transfer 3", "ground 4, timing 4, routes 4, transfer 4, dac 4, dac 4"}));
    make(kPlugIn);
    setClock(100);
    EXPECT_EQ(getLists(), (tLists{"dac 1, dac 1, fifo 1, routes 1, timing 1", "fifo 4100, user 2, fifo 2, timing 2",
                                  "timing 3, fifo 3, fifo 4101, user 3", "timing 4, routes 4, fifo 4, dac 4, dac 4"}));
    set(kAOTransferMechanism, tMechanism::interrupts);
    EXPECT_EQ(getLists(),
              (tLists{"user 1, kernel 1, dac 1, dac 1, fifo 1, routes 1, timing 1",
                      "user 2, kernel 2, fifo 4100, fifo 2, timing 2", "timing 3, fifo 3, fifo 4101, user 3, kernel 3",
                      "timing 4, routes 4, fifo 4, dac 4, dac 4, user 4, kernel 4"}));
}

TEST_F(OutputSettings, SecondGenerationLists) {
    make(kUSB);
    EXPECT_EQ(getLists(), (tLists{"dac 1", "", "immediate 3", "dac 4"}));
    set(kSimultaneousUpdate, 1);
    EXPECT_EQ(getLists(), (tLists{"dac 1, routes 1, timing 1", "", "immediate 3", "timing 4, routes 4, dac 4"}));
    product.isSecondFamily = true;
    EXPECT_EQ(getLists(), (tLists{"dac 1, routes 1", "", "immediate 3", "routes 4, dac 4"}));
    make(kSmallUSB);
    set(kSimultaneousUpdate, 1);
    EXPECT_EQ(getLists(), (tLists{"dac 1, routes 1, timing 1", "timing 4100, timing 2",
                                  "timing 3, immediate 3, timing 4101", "timing 4, routes 4, dac 4"}));
    makeTestDevice();
    setClock(0);
    EXPECT_EQ(getLists(), (tLists{"dac 1, wait 1, routes 1, timing 1", "timing 4100, wait 4100, timing 2",
                                  "timing 3, immediate 3, timing 4101", "timing 4, routes 4, wait 4, dac 4"}));
    EXPECT_TRUE(queryInterface<nZVMEL200::iWaitForNextSampleClockExpert>(*expert, status));
    setClock(100);
    EXPECT_EQ(getLists(),
              (tLists{"dac 1, routes 1, timing 1, dma 1", "timing 4100, dma 4100, user 2, dma 2, timing 2",
                      "timing 3, dma 3, user 3, dma 4101, timing 4101", "dma 4, timing 4, routes 4, dac 4"}));
    set(kAOTransferMechanism, tMechanism::interrupts);
    EXPECT_EQ(getLists(), (tLists{"dac 1, routes 1, timing 1, interrupt 1, user 1, kernel 1",
                                  "timing 4100, interrupt 4100, user 2, kernel 2, interrupt 2, timing 2",
                                  "timing 3, interrupt 3, user 3, kernel 3, interrupt 4101, timing 4101",
                                  "user 4, kernel 4, interrupt 4, timing 4, routes 4, dac 4"}));
}

TEST_F(OutputSettings, TheFIFOAsksByBufferSizeAndMechanism) {
    const struct {
        tMechanism mechanism;
        u64 bufferSize;
        bool regenerates;
        i32 condition;
        u32 interruptSamples, requestBytes;
    } cases[]{
        {tMechanism::dma, 100, true, 2, 1, 0},
        {tMechanism::dma, 4096, false, 2, 1, 0},
        {tMechanism::dma, 4095, false, 1, 1, 0},
        {tMechanism::dma, 2048, false, 0, 1, 0},
        {tMechanism::interrupts, 100, true, 1, 4094, 8190},
        {tMechanism::interrupts, 2048, false, 1, 4094, 8190},
        {tMechanism::interrupts, 2047, false, 0, 2, 2},
    };
    make(kPlugIn);
    for (const auto& [mechanism, bufferSize, regenerates, condition, interruptSamples, requestBytes] : cases) {
        SCOPED_TRACE(bufferSize);
        setClock(bufferSize, 5000);
        set(kAOTransferMechanism, mechanism);
        set(kRegenerationMode, regenerates ? tRegenerationMode::allowed : tRegenerationMode::forbidden);
        ASSERT_EQ(compile(), 0);
        const auto fifo = getSettings<tAO_FIFOFields>(task, "FIFOSettings");
        EXPECT_EQ(std::tuple(fifo.requestCondition, fifo.interruptTransferSize, fifo.totalSamples, fifo.channels),
                  std::tuple(condition, interruptSamples, 10000, std::vector<u32>{0, 1}));
        EXPECT_EQ(getSettings<tStreamFields>(task, "UserModeSettings").fifoRequestBytes, requestBytes);
    }
}

TEST_F(OutputSettings, TransfersOfTheSecondGeneration) {
    make(kSmallUSB);
    setClock(100, 5000);
    set(kAOUsbRequestCount, 7);
    set(kAOTransferCondition, tCondition::empty);
    ASSERT_EQ(compile(), 0);
    using tID = tTransferWordID;
    EXPECT_EQ(getSettings<nZVLMSRL100::tBufferStreamKernelModeFields>(task, "KernelModeSettings").words,
              (nZVLMSL100::tTransferWords{{tID::kTransfersEarly, 0},
                                          {tID::kBlock, 0},
                                          {tID::kOnboardBytes, 16380},
                                          {tID::kGranularityBytes, 2},
                                          {tID::kUSBFixed58, 255},
                                          {tID::kUSBFixed59, 2},
                                          {tID::kUSBSampleBytes, 2},
                                          {tID::kUSBSubKind, 0},
                                          {tID::kUSBRequestBytes, 32768},
                                          {tID::kUSBRequests, 7}}));
    EXPECT_EQ(getSettings<tOutputDMATransferFields>(task, "DMATransferSettings").identifier.number, 2);
    EXPECT_EQ(getSettings<tOutputTimingControllerFields>(task, "ControllerSettings").record.requestCondition, 2);

    make(kSmallUSB);
    setClock(0);
    ASSERT_EQ(compile(), 0);
    EXPECT_EQ(getSettings<tAOImmedTransferFields>(task, "ImmedTransferSettings").factoryClassName,
              "nZVQLR100::tAOImmedUsingFIFOTransferPrimitiveFactory");
    const auto timing = getSettings<tOutputTimingControllerFields>(task, "ControllerSettings");
    EXPECT_EQ(std::tuple(timing.record.usesFIFO, timing.record.channels.size(), timing.isClockedWithoutBuffer),
              std::tuple(1, 2, 1));

    makeTestDevice();
    set(kAOTransferMechanism, tMechanism::interrupts);
    for (const auto& [samples, fill, requestBytes] : {std::tuple(0, 16380, 8188), std::tuple(50, 200, 200)}) {
        setClock(100, samples);
        ASSERT_EQ(compile(), 0);
        const auto transfer = getSettings<tAOInterruptTransferFields>(task, "InterruptTransferSettings");
        EXPECT_EQ(std::tuple(transfer.totalBytes, transfer.transferSize, transfer.fifoFill),
                  std::tuple(4 * samples, 8188, fill));
        EXPECT_EQ(getSettings<tStreamFields>(task, "UserModeSettings").fifoRequestBytes, u32(requestBytes));
    }
}

TEST_F(OutputSettings, RefusalsThatNoProductReaches) {
    const auto oneChannelOfPairs = [&](u64 bufferSize, u64 samples) {
        output.granularity = 2;
        expert->disableChannel(u"AO1", status);
        task.channels.erase(u"ao1");
        setClock(bufferSize, samples);
    };
    const std::pair<i32, std::function<void()>> cases[]{
        {-200692, [&] { oneChannelOfPairs(100, 51); }},
        {-200693, [&] { oneChannelOfPairs(101, 50); }},
        {-200917, [&] { oneChannelOfPairs(100, 50), set(kOutputTransferBlock, 5); }},
        {-200691, [&] { setClock(100), set(kWriteWaitMode, tWaitMode::block); }},
        {-201262, [&] { setClock(100), set(kAOUsbRequestCount, 2); }},
        {-200169, [&] { setClock(100), set(kAOMemoryMapped, 1); }},
        {0,
         [&] {
             setClock(100), set(kAOMemoryMapped, 1), set(kAOTransferMechanism, tMechanism::dma),
                 path.mapsMemoryWithBuffer = true;
         }},
        {-200830, [&] { set(kSimultaneousUpdate, 1), set(kAOMemoryMapped, 1); }},
        {-200995, [&] { setClock(0), set(kAcquisitionType, tAcquisitionType::singlePoint), set(kAOMemoryMapped, 1); }},
        {-200769,
         [&] {
             setClock(9), set(kAcquisitionType, tAcquisitionType::singlePoint),
                 set(kAOTransferMechanism, tMechanism::usb);
         }},
        {-50256, [&] { path.isMemoryMappedByDefault = true; }},
        {-50150, [&] { product.bus = nBoards::tBus::usb, path.usbRequests.reset(); }},
        {-200332, [&] { product.isSecondFamily = true, setClock(0), set(kSampleClockRate, 4e5); }},
    };
    for (const auto& [code, setUp] : cases) {
        makeTestDevice();
        setUp();
        EXPECT_EQ(compile(), code);
    }
    EXPECT_FALSE(getTiming().getAttribute(kOutputTransferBlock, status));

    output.needsConsecutiveChannels = true;
    expert->disableChannel(u"ao0", status);
    add(u"ao0");
    EXPECT_EQ(std::exchange(status, {}).getCode(), -200219);
    add(u"ao2");
    EXPECT_EQ(std::exchange(status, {}).getCode(), -200170);
    expert->disableChannel(u"ao1", status);
    EXPECT_EQ(compile(), -50004);
}

TEST_F(OutputSettings, LongOutputsAreCountedInBlocks) {
    constexpr u32 size = 4294967295;
    EXPECT_EQ(countBlocks(size), (tUpdateBlocks{size, 0, 1}));
    EXPECT_EQ(countBlocks(u64(size) + 1), (tUpdateBlocks{1, size, 2}));
    EXPECT_EQ(countBlocks(u64(size) * 3), (tUpdateBlocks{size, size, 3}));
}

TEST_F(OutputSettings, ASealedTaskKeepsItsReference) {
    make(kPlugIn);
    ASSERT_EQ(compile(), 0);
    task.lock(task.sealed = true);
    castTo<tAttribute<u32>>(task.channels[u"ao0"]->queryChannelAttributePtr(kOutputReferenceIsGround, status))
        ->setValue(tAttributeState::byUser, 0, status);
    EXPECT_EQ(status.getCode(), -200971);
}

TEST_F(OutputSettings, AChannelThatFailsIsTakenOutOfTheParent) {
    make(kUSB);
    expert->disableChannel(u"ao0", status);
    tDeviceDescriptor uncalibrated = product;
    uncalibrated.calibration = nullptr; // its retriever is not registered
    tAORefactorDeviceExpert child;
    child.initializeForBoard(task, getStoreObject(), uncalibrated, status);
    child.setParentExpert(*expert, status);

    const tPhysicalChannelConfiguration connection{board->getGUID(), {u"ao0"}}, chain[]{connection, connection};
    tStatus2 failed;
    EXPECT_FALSE(child.createChannel(u"ao0", tPhysicalChannelConfigurationItr(chain), failed));
    EXPECT_NE(textOf(failed).find("tDummyAOCalibrationDataRetriever"), std::string::npos) << textOf(failed);
    add(u"ao0");
    EXPECT_EQ(textOf(status), "");
}

TEST_F(OutputSettings, TheSelectorNeedsABoardWithOutputs) {
    plug(0x70B0);
    tAODeviceExpert selector;
    selector.initialize(task, getStoreObject(), status);
    EXPECT_EQ(std::exchange(status, {}).getCode(), -223747);
    selector.compile(status);
    EXPECT_EQ(status.getCode(), -50004);
}

TEST_F(OutputSettings, ALabBoardRoutesItsFirstOutputInside) {
    plug(std::ranges::find_if(nBoards::getDeviceDescriptors(), &tDeviceDescriptor::isLabBoard)->productID, true);
    for (const auto& [channel, source] :
         {std::pair(u"ao0", u"Harlo2/ao0_and_fgen"), {u"_ao0Impedance", u"Harlo2/_fgenImpedance"}}) {
        const auto lab = makeTask({u"ao1", channel}, status);
        lab->verify(status);
        ASSERT_EQ(textOf(status), "");
        const auto route = getSettings<nZVMRU220::tRouteFields>(*lab, "RouteSettings");
        EXPECT_TRUE(route.source.name == source && route.destinations.at(0).name == u"Harlo2/ao0_and_fgen_internal");
        lab->removeChannel(channel, status);
        lab->verify(status);
        EXPECT_FALSE(findSettings(*lab, "RouteSettings"));
    }
    makeTask({u"ao0", u"_ao0Impedance"}, status);
    EXPECT_EQ(status.getCode(), -200371);
}

}
}
