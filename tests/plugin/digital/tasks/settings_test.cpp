// What the builders hand to the runtime.

#include "framework/digital/settings.h"
#include "framework/streaming/buffer_stream_settings.h"
#include "plugin/digital/clocked/device_capabilities.h"
#include "plugin/digital/clocked/device_expert.h"
#include "plugin/settings/fields/clocked_digital.h"
#include "plugin/settings/fields/digital_lines.h"
#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

using namespace nZVQLR100;
using namespace nZVQLX100;

class Settings : public DigitalFixture {
  protected:
    tTaskPointer makeClocked(bool isOutput, tMechanism mechanism, u64 samples = 0) {
        auto task = makeTask({u"port0/line0:3"}, isOutput);
        setClock(*task, samples, status);
        task->set(isOutput ? kDOTransferMechanism : kDITransferMechanism, u"port0/line0:3", mechanism, status);
        return task;
    }

    // The four lists, each operation as a word of its supervisor's name and its kind.
    std::string listOperations(tMeasurementTask& task) {
        task.verify(status);
        auto& provider = *task.queryExpert<iControlProviderExpert>(status);
        std::string text;
        for (const auto add :
             {&iControlProviderExpert::addCommitControlOperations, &iControlProviderExpert::addStartControlOperations,
              &iControlProviderExpert::addStopControlOperations,
              &iControlProviderExpert::addUncommitControlOperations}) {
            nZVMEL200::tControlOperations operations;
            (provider.*add)(operations, status);
            for (const auto& [id, kind] : operations.list)
                for (const char* word : {"Route", "Dig", "FIFO", "DMA", "Interrupt", "Immediate", "User", "Change"})
                    if (task.findPrimitive(id)->supervisorClass.find(word) != std::string::npos)
                        text += word + std::to_string(kind) + ' ';
            text += "| ";
        }
        return text;
    }
};

TEST_F(Settings, ControlListsOfEachPath) {
    plug(kNarrow);
    // clang-format off
    const std::tuple<bool, tMechanism, std::string> paths[]{
        {false, tMechanism::dma, "FIFO1 DMA1 | User2 FIFO4100 DMA4100 DMA2 | DMA3 DMA4101 FIFO4101 User3 | DMA4 FIFO4"},
        {false, tMechanism::interrupts, "User1 FIFO1 Interrupt1 | FIFO4100 Interrupt4100 User2 Interrupt2 | "
                                        "Interrupt3 User3 Interrupt4101 FIFO4101 | Interrupt4 FIFO4 User4"},
        {false, tMechanism::immediate, "FIFO1 Immediate1 | FIFO4100 Immediate2 | Immediate3 FIFO4101 | Immediate4 FIFO4"},
        {true,  tMechanism::dma, "DMA1 FIFO1 | DMA4100 FIFO4100 User2 DMA2 | DMA3 User3 FIFO4101 DMA4101 | FIFO4 DMA4"},
        {true,  tMechanism::interrupts, "User1 Interrupt1 FIFO1 | Interrupt4100 FIFO4100 User2 Interrupt2 | "
                                        "Interrupt3 User3 FIFO4101 Interrupt4101 | FIFO4 Interrupt4 User4"},
        {true,  tMechanism::immediate, "Immediate1 FIFO1 | FIFO4100 Immediate2 | Immediate3 FIFO4101 | FIFO4 Immediate4"},
    };
    // clang-format on
    for (const auto& [isOutput, mechanism, lists] : paths)
        EXPECT_EQ(listOperations(*makeClocked(isOutput, mechanism)), "Route1 Dig1 " + lists + " Dig4 Route4 | ");

    const auto task = makeClocked(false, tMechanism::dma);
    watchLines(*task, u"port0/line7", u"");
    EXPECT_EQ(listOperations(*task), "Route1 Dig1 FIFO1 DMA1 Dig1 Change1 | User2 FIFO4100 DMA4100 DMA2 Change2 | "
                                     "DMA3 DMA4101 FIFO4101 Change3 User3 | Change4 DMA4 FIFO4 Dig4 Route4 | ");
    task->set(kDITransferMechanism, u"port0/line0:3", tMechanism::immediate, status);
    watchLines(*task, u"port0/line1", u"");
    EXPECT_EQ(listOperations(*task), "Dig1 Change1 | Change2 | Change3 | Change4 Dig4 | ");
    EXPECT_EQ(getSettings<nZVCDR110::tImmedDigFields>(*task, "tImmedDigSettings").identifier.name,
              "ImmedDigLatchingPrim");
    ASSERT_OK(status);
}

TEST_F(Settings, InterruptThresholds) {
    plug(kWide);
    const auto input = makeClocked(false, tMechanism::interrupts, 1024);
    input->verify(status);
    const auto in = getSettings<tCDIInterruptTransferFields>(*input, "tCDIInterruptTransferSettings");
    EXPECT_EQ(std::tuple(in.bufferSize, in.transferMode, in.transferSize, in.sampleCount),
              std::tuple(4094, 1, 1024, 1024));
    EXPECT_EQ(getSettings<tCDIO_FIFOFields>(*input, "tCDI_FIFOSettings").requestCondition, 1);

    const auto output = makeClocked(true, tMechanism::interrupts, 64);
    output->set(kRegenerationMode, tRegenerationMode::forbidden, status);
    output->set(kOutputBufferSize, 64u, status);
    const auto sent = [&] {
        output->verify(status);
        const auto out = getSettings<tCDOInterruptTransferFields>(*output, "tCDOInterruptTransferSettings");
        const auto stream =
            getSettings<nZVLMSRL100::tBufferOutputStreamUserModeFields>(*output, "tBufferOutputStreamUserModeSettings");
        return std::vector<u32>{u32(out.transferMode), out.transferSize, out.sampleCount, out.fifoFill,
                                stream.fifoRequestBytes};
    };
    EXPECT_EQ(sent(), (std::vector<u32>{1, 1024, 64, 64, 4 * 64}));
    output->set(kRegenerationMode, tRegenerationMode::allowed, status);
    output->set(kAcquisitionType, tAcquisitionType::continuous, status);
    output->set(kDOTransferCondition, u"port0/line0:3", tOutputDataTransferCondition::notFull, status);
    EXPECT_EQ(sent(), (std::vector<u32>{0, 1, 0xFFFFFFFF, 2047, 4 * 2047}));
    output->set(kDOOnboardMemoryOnly, u"port0/line0:3", 1u, status);
    EXPECT_EQ(sent(), (std::vector<u32>{2, 1, 0xFFFFFFFF, 64, 4 * 2047}));
    ASSERT_OK(status);
}

TEST_F(Settings, OnlyBulkTransfersHaveAnEndpointAndRequests) {
    for (const u32 product : {kNarrow, kUSB}) {
        plug(product);
        const auto task = makeOutput({u"port0"});
        setClock(*task, 0, status);
        EXPECT_EQ(task->getAttribute(kDIUsbRequestSize, u"port0", status) != nullptr, product == kUSB);
        if (product == kUSB) task->set(kDOUsbRequestCount, u"port0", 7u, status);
        task->verify(status);
        EXPECT_EQ(task->get(kDOTransferMechanism, u"port0", status), tMechanism::dma);
        EXPECT_EQ(getSettings<tCDO_DMATransferFields>(*task, "tCDO_DMATransferSettings").endpointIdentifier.name,
                  product == kUSB ? "NessardEndpointManager" : "");
        const auto words =
            getSettings<nZVLMSRL100::tBufferStreamKernelModeFields>(*task, "tBufferOutputStreamKernelModeSettings")
                .words;
        EXPECT_EQ(std::ranges::count(words, nZVLMSL100::tTransferWord{61, 7}), product == kUSB);
    }
    ASSERT_OK(status);
}

// Serves a board whose description is not in the table.
class tAlteredExpert final : public tCDIODeviceExpert {
  public:
    explicit tAlteredExpert(const tDeviceDescriptor& board) : altered(board) {}

  private:
    struct tCapabilities final : tCDIODeviceCapabilities {
        const tDeviceDescriptor* _findDeviceRecord(u32, tStatus2&) const override { return board; }
        const tDeviceDescriptor* board;
    };
    std::unique_ptr<nZVCDX100::tDigDeviceCapabilities> _createDeviceCapabilities() override {
        auto made = std::make_unique<tCapabilities>();
        made->board = &altered;
        return made;
    }

    const tDeviceDescriptor& altered;
};

TEST_F(Settings, AUSBBoardNeedsItsRequestCounts) {
    plug(kUSB);
    tDeviceDescriptor altered = *findDeviceDescriptor(kUSB, status);
    altered.clockedDigital->usbRequests.reset();
    tTask task;
    tAlteredExpert(altered).initialize(task, {computer.configuration, board->getGUID()}, status);
    EXPECT_EQ(takeCode(), -50150);
}

TEST_F(Settings, InterruptsFromOnboardMemoryNeedABoardThatRegenerates) {
    plug(kNarrow);
    tDeviceDescriptor altered = *findDeviceDescriptor(kNarrow, status);
    tTask task;
    tAlteredExpert expert(altered);
    expert.initialize(task, {computer.configuration, board->getGUID()}, status);
    const tPhysicalChannelConfiguration port{board->getGUID(), {u"port0"}};
    auto* const channel = expert.createChannel(u"lines", tPhysicalChannelConfigurationItr({&port, 1}), status);
    const auto set = [&]<class T>(tAttributeID<T> id, T value) {
        auto* const found = expert.getAttribute(id, status);
        castTo<tAttribute<tStored<T>>>(found ? found : channel->queryChannelAttributePtr(id, status))
            ->setValue(tAttributeState::byUser, tStored<T>(value), status);
    };
    set(kChannelType, tChannelType::digitalOutput);
    set(kTimingType, tSampleTimingType::sampleClock);
    set(kSampleClockSource, tText(u"TXF0"));
    set(kDOTransferMechanism, tMechanism::interrupts);
    set(kDOOnboardMemoryOnly, 1u);
    expert.compile(status);
    ASSERT_OK(status);
    const auto input = &nZVMSEL200::iInputProviderExpert::___classID;
    EXPECT_TRUE(channel->queryChannelExpertInterfaceChainToParent(input, status));
    EXPECT_FALSE(channel->queryChannelExpertInterfaceChainToChild(input, status));

    altered.clockedDigital->hasOnboardRegeneration = false;
    expert.compile(status);
    EXPECT_EQ(takeCode(), -200656);
}

}
