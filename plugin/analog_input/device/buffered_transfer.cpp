#include "plugin/analog_input/device/buffered_transfer.h"

#include "framework/attributes/catalogue/transfer.h"
#include "framework/status/catalogue/transfer.h"
#include "plugin/experts/stream_rules.h"
#include "plugin/settings/fields/transfer_words.h"
#include "plugin/support/primitive_names.h"
#include "plugin/support/rounding.h"

namespace nZVQLX100 {
namespace {

constexpr u32 kUsualRequests = 4, kRequestsWithPretrigger = 16; // over USB, at a time

}

void tAIBufferedTransfer::initialize(const tTransferOwner& owner, tStatus2& status) {
    board = &owner.board;
    device = owner.device;
    isWithoutHardware = owner.isWithoutHardware;
    const auto& supervisors = board->getInputSupervisors();
    stream.initialize(owner.task, status);
    owner.initialize(interrupts, tEnvironmentID::kKernel, supervisors.interruptTransfer,
                     nPrimitives::kAIInterruptTransfer, status);
    owner.initialize(dma, tEnvironmentID::kKernel, supervisors.dmaTransfer, nPrimitives::kAIDMATransfer, status);
}

void tAIBufferedTransfer::compile(const tTransfer& transfer, u32 fifoPrimitiveID, double sleepTime, tStatus2& status) {
    if (status.isFatal()) return;
    describeStream(transfer, sleepTime, status);
    if (transfer.plan.mechanism == tMechanism::interrupts) {
        dma.uncommit(status);
        requests = planInterrupts(*board->analogInput, transfer);
        compileInterrupts(fifoPrimitiveID, status);
    } else {
        interrupts.uncommit(status);
        requests = planDMA(*board->analogInput, device, transfer, status);
        compileDMA(transfer, fifoPrimitiveID, status);
    }
}

void tAIBufferedTransfer::describeStream(const tTransfer& transfer, double sleepTime, tStatus2& status) {
    constexpr u64 most = std::numeric_limits<u32>::max();
    const tScanTiming& timing = transfer.timing;
    if (transfer.plan.bufferSize > most)
        return raise(status, kDoesNotFit, about(kInputBufferSize).refused(transfer.plan.bufferSize));

    nZVLMSRL100::tBufferInputStreamUserModeFields& fields = stream.getStream();
    fields = {};
    fields.bufferScans = static_cast<u32>(transfer.plan.bufferSize);
    fields.bytesPerScan = transfer.bytesPerScan;
    fields.mayOverwrite = transfer.plan.overwriteMode == tOverwriteMode::allowed;
    if (!timing.isContinuous) fields.pretriggerScans = timing.pretriggerSamples;
    fields.awaitsTrigger = timing.hasReferenceTrigger;
    if (timing.sampleRate.isKnown())
        fields.scanInterval = tFixedTime::fromSeconds(1.0 / timing.sampleRate.getValueOr(1));
    fields.wait = {toStreamBehavior(transfer.plan.waitMode), saturateToU32(sleepTime * 1000.0)};
    stream.getTransfer() = {};
}

void tAIBufferedTransfer::compileInterrupts(u32 fifoPrimitiveID, tStatus2& status) {
    stream.configure(status);
    interrupts.settings.bufferPrimitiveID = stream.getKernelPrimitiveID();
    interrupts.settings.fifoPrimitiveID = fifoPrimitiveID;
    interrupts.commit(status);
}

void tAIBufferedTransfer::compileDMA(const tTransfer& transfer, u32 fifoPrimitiveID, tStatus2& status) {
    const u64 block = transfer.timing.transferBlock;
    if (status.isNotFatal() && block != 0 && transfer.plan.bufferSize % block != 0)
        raise(status, kBufferNotMultipleOfBlock,
              tReport().listed(kInputTransferBlock, block).add(tReportKey::bufferSize, transfer.plan.bufferSize));
    if (status.isFatal()) return;

    using nZVQLR100::tTransferLayout, nZVQLR100::tTransferWordID;
    const u32 sampleBytes = board->analogInput->sampleBytes;
    const bool comesAtOnce = requests.condition == tCondition::complete;
    auto& driver = stream.getTransfer();
    driver.configuration = {{tTransferLayout::kFIFOWordBytes, sampleBytes},
                            {tTransferLayout::kAlignment, 4},
                            {tTransferLayout::kScanBytes, transfer.bytesPerScan}};
    driver.words = {{tTransferWordID::kTransfersEarly, !comesAtOnce},
                    {tTransferWordID::kRequestCondition, static_cast<u32>(requests.condition)},
                    {tTransferWordID::kBlock, static_cast<u32>(block)}, // which fits, since the buffer does
                    {tTransferWordID::kFixed53, 3}};

    nZVQLR100::tAI_DMATransferFields fields;
    fields.dmaMode = comesAtOnce;
    fields.devicePropertyFlag = isWithoutHardware;
    fields.sampleWidth = sampleBytes;
    if (!board->isPlugIn()) {
        const bool hasPretrigger = transfer.timing.pretriggerSamples != 0;
        const auto& wanted = transfer.channels.usbRequests;
        usbRequests = hasPretrigger ? kRequestsWithPretrigger : wanted.isSet ? wanted.value : kUsualRequests;
        driver.words.insert(driver.words.end(),
                            {{tTransferWordID::kUSBFixed58, 255},
                             {tTransferWordID::kUSBRequestBytes, transfer.channels.usbRequestBytes.value},
                             {tTransferWordID::kUSBRequests, usbRequests},
                             {tTransferWordID::kUSBSampleBytes, sampleBytes},
                             {tTransferWordID::kUSBHasPretrigger, hasPretrigger}});
        fields.endpointValue = hasPretrigger ? usbRequests : 0;
        fields.endpointIdentifier = {device, std::string(nPrimitives::kEndpointManager), board->getInputEndpoint()};
    }
    stream.configure(status);
    fields.fifoPrimitiveID = fifoPrimitiveID;
    fields.dmaValue1 = stream.getKernelPrimitiveID();
    fields.dmaValue2 = stream.getStreamPrimitiveID();
    assign(dma.settings, fields);
    dma.commit(1, status);
}

void tAIBufferedTransfer::release(tStatus2& status) {
    interrupts.uncommit(status);
    dma.uncommit(status);
    stream.release(status);
}

void tAIBufferedTransfer::addTransferOperation(u32 kind, nZVMEL200::iControlProviderExpert::tOperations& operations,
                                               tStatus2& status) const {
    if (!board->isPlugIn() && dma.isCommitted()) operations.add({dma.getPrimitiveID(), kind}, status);
}

}
