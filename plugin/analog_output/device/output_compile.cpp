// What becomes of a user's settings: the analysis and the compile of tOutputDeviceExpert.

#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/output.h"
#include "plugin/analog_output/device/output_device_expert.h"
#include "plugin/experts/agreement.h"
#include "plugin/settings/fields/transfer_words.h"

namespace nZVQLX100 {

void tOutputDeviceExpert::analyzeChannels(tStatus2& status) {
    if (!isReady(true, status)) return;
    guarded(status, [&] {
        for (const auto& channel : channels) {
            channel->_verifyAttributes(status);
            channel->_addChannelNameToStatus(status);
        }
        if (status.isFatal()) return;
        readRequest();
        for (const auto& channel : channels) {
            checkAgreement(*channel, status);
            if (request.onboardOnly && !request.regenerates) raise(status, kOnboardNeedsRegeneration);
            if (request.onboardOnly && request.mechanism.isSet &&
                request.mechanism.value == tOutputRequest::tMechanism::immediate)
                raise(status, kOnboardExcludesImmediate);
            channel->_addChannelNameToStatus(status);
        }
    });
}

void tOutputDeviceExpert::readRequest() {
    const tOutputTransferAttributes& first = channels.front()->transfer;
    request = {.generation = generation,
               .device = device->guid,
               .isOnThisHost = device->isOnThisHost,
               .channels = static_cast<u32>(channels.size()),
               .timing = timing->getTiming(),
               .bufferSize = getChoice(bufferSize),
               .fifoSize = getChoice(fifoSize),
               .regenerates = regenerationMode.getRequestedValue() == tRegenerationMode::allowed,
               .waitMode = getChoice(waitMode),
               .sleepTime = sleepTime.getRequestedValue(),
               .mechanism = getChoice(first.mechanism),
               .condition = getChoice(first.condition),
               .memoryMapped = getChoice(first.memoryMapped),
               .usbRequestBytes = getChoice(first.usbRequestBytes),
               .usbRequests = getChoice(first.usbRequests),
               .onboardOnly = first.onboardOnly.getRequestedValue(),
               .mayGround = first.mayGround.getRequestedValue()};
}

void tOutputDeviceExpert::checkAgreement(tOutputChannelExpert& channel, tStatus2& status) {
    const bool isFirstGeneration = generation == tOutputGeneration::first;
    const auto refuse = [&](const nZVMEL200::tAttributeBase& attribute) {
        const u32 id = attribute.getID();
        raise(status, kChannelsDiffer,
              isFirstGeneration ? about(id).ofDevice(device->guid) : aboutDevice(device->guid).attributeID(id));
    };
    const auto merge = [&](const auto& attribute, auto& common) {
        const bool isFirstChannel = &channel == channels.front().get();
        if (!agree(attribute, attribute.getRequestedValue(), common, isFirstChannel, tSetBy::userOrExpert))
            refuse(attribute);
    };
    const tOutputTransferAttributes& own = channel.transfer;
    merge(own.mechanism, request.mechanism);
    merge(own.condition, request.condition);
    if (!isFirstGeneration) {
        merge(own.usbRequestBytes, request.usbRequestBytes);
        merge(own.usbRequests, request.usbRequests);
    }
    merge(own.memoryMapped, request.memoryMapped);
    if (own.mayGround.getRequestedValue() != request.mayGround) refuse(own.mayGround);
    if (own.onboardOnly.getRequestedValue() != request.onboardOnly) refuse(own.onboardOnly);
}

void tOutputDeviceExpert::compile(tStatus2& status) {
    if (!isReady(true, status)) return;
    guarded(status, [&] {
        ground->allow(request.mayGround != 0);
        for (const auto& channel : channels) {
            ground->compile(channel->isGrounded, status);
            channel->isGrounded.setCommittalStrategy(&*ground);
        }
        if (status.isFatal()) return;

        plan = planBuffer(device->board, request, status);
        const u64 largest = std::numeric_limits<u64>::max() / request.channels;
        timing->compile(request.channels, std::min(plan.bufferSize, largest) * request.channels, status);
        planTransfer(device->board, request, plan, status);
        if (status.isFatal()) return;

        for (const auto& channel : channels) channel->transfer.memoryMapped.setActualValue(plan.memoryMapped);
        terminals.clear();
        _waitWith(kNoPrimitive);
        _compileTransfer(status);
        if (status.isNotFatal()) showPlan();
    });
}

void tOutputDeviceExpert::showPlan() {
    bufferSize.setActualValue(plan.bufferSize);
    fifoSize.setActualValue(plan.fifoSize);
    for (const auto& channel : channels) {
        channel->transfer.mechanism.setActualValue(plan.mechanism);
        channel->transfer.condition.setActualValue(plan.condition);
        channel->transfer.usbRequestBytes.setActualValue(plan.usbRequestBytes);
        channel->transfer.usbRequests.setActualValue(plan.usbRequests);
    }
}

void tOutputDeviceExpert::_describeStream(u32 countRequest) {
    using nZVQLR100::tTransferLayout, nZVQLR100::tTransferWordID;
    constexpr u32 sampleBytes = nBoards::kOutputSampleBytes;
    auto& fields = stream.getStream() = {};
    fields.bufferScans = static_cast<u32>(plan.bufferSize);
    fields.bytesPerScan = request.getBytesPerScan();
    fields.mayRegenerate = request.regenerates;
    fields.onlyOnboardMemory = request.onboardOnly;
    fields.wait = plan.wait;
    if (!request.onboardOnly) {
        fields.producedPrimitiveID = timing->getPrimitiveID();
        fields.producedRequest = countRequest;
    }
    auto& driver = stream.getTransfer() = {};
    if (!plan.usesDMA()) {
        fields.fifoRequestBytes = sampleBytes * plan.thresholdSamples;
        return;
    }
    fields.totalScans = request.onboardOnly             ? plan.bufferSize
                        : request.timing.isContinuous() ? 0
                                                        : request.timing.samples;
    fields.scansPerSecond = timing->getRate();
    driver.configuration = {{tTransferLayout::kAlignment, 4},
                            {tTransferLayout::kFIFOWordBytes, sampleBytes * device->board.analogOutput->granularity},
                            {tTransferLayout::kScanBytes, fields.bytesPerScan}};
    // The block fits, since the buffer is a multiple of it.
    driver.words = {{tTransferWordID::kTransfersEarly, plan.condition != tOutputRequest::tCondition::empty},
                    {tTransferWordID::kBlock, static_cast<u32>(request.timing.transferBlock)}};
}

void tOutputDeviceExpert::_compileScaling(u32 primitive, tStatus2& status) {
    u32 byteOffset = 0;
    for (const auto& channel : channels) {
        channel->compileScaling(primitive, byteOffset, status);
        byteOffset += nBoards::kOutputSampleBytes;
    }
}

void tOutputDeviceExpert::_writeThrough(u32 primitive) {
    terminals.push_back({{tEnvironmentID::kKernel}, request.getBytesPerScan(), primitive, tStreamFlavor::output});
}

void tOutputDeviceExpert::_waitWith(u32 primitive) {
    waitPrimitive = primitive;
    if (!sampleClockWait && primitive != kNoPrimitive) sampleClockWait.emplace(device->task);
    if (sampleClockWait) sampleClockWait->setPrimitive(primitive);
}

}
