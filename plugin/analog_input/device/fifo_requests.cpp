#include "plugin/analog_input/device/fifo_requests.h"

#include <algorithm>

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/catalogue/transfer.h"

namespace nZVQLX100 {
namespace {

// The board's codes of the request conditions.
constexpr i32 kNotEmpty = 0, kHalfFull = 1, kOf10236 = 2, kComplete = 3, kThreshold = 4;

void ask(nZVQLR100::tAIDeviceFIFOFields& fifo, i32 first, i32 second, u32 threshold) {
    fifo.requestCondition = first;
    fifo.secondaryCondition = second;
    fifo.transferThreshold = threshold;
}

// Everything comes at once when the acquisition is complete.
void checkComplete(const nBoards::tAnalogInput& input, const nZVORB100::tGUID& device, const tTransfer& transfer,
                   tStatus2& status) {
    constexpr auto channelCount = static_cast<tReportKey>(51), mostSamples = tReportKey::onboardSamples;
    const u32 capacity = input.fifoBytes / transfer.bytesPerScan;
    if (transfer.timing.pretriggerSamples == 0)
        raise(status, kCompleteNeedsPretrigger,
              aboutDevice(device)
                  .attributeID(kAITransferCondition)
                  .refused(tCondition::complete)
                  .attributeID(kReferenceTriggerType)
                  .refused(tTriggerType::none));
    else if (transfer.timing.samples > capacity)
        raise(status, kCompleteExceedsFIFO,
              aboutDevice(device)
                  .attributeID(kSamplesPerChannel)
                  .refused(transfer.timing.samples)
                  .add(channelCount, transfer.channelCount)
                  .add(mostSamples, capacity)
                  .attributeID(kAITransferCondition)
                  .refused(tCondition::complete));
}

}

tFIFORequests planInterrupts(const nBoards::tAnalogInput& input, const tTransfer& transfer) {
    const tScanTiming& timing = transfer.timing;
    const u64 channels = transfer.channelCount;
    const u64 half = (input.sampleBytes + input.fifoBytes) / 2 / input.sampleBytes; // in samples
    const u64 block = std::min(timing.transferBlock, half) * channels;
    const u32 manySamples = static_cast<u32>(block == 0 ? half : std::min(half, block));

    tFIFORequests requests;
    requests.condition = getRequestCondition(transfer.channels);
    if (!transfer.channels.requestCondition.isSet) {
        constexpr double slow = 1000.0; // scans a second: then each block is due by itself
        const bool isSlow = timing.sampleRate.getValueOr(timing.highestSampleRate) <= slow;
        if (transfer.plan.bufferSize >= (half + channels - 1) / channels && (block == 0 || !isSlow))
            requests.condition = tCondition::halfFull;
    }
    nZVQLR100::tAIDeviceFIFOFields& fifo = requests.settings;
    const tCondition condition = requests.condition;
    if (condition == tCondition{10236})
        ask(fifo, kOf10236, kOf10236, 1);
    else if (condition == tCondition{10238})
        ask(fifo, kHalfFull, kNotEmpty, manySamples);
    else if (condition == tCondition::complete)
        ask(fifo, kComplete, kNotEmpty, 1);
    else if (condition == tCondition::halfFull || (condition != tCondition::notEmpty && timing.isContinuous))
        ask(fifo, kHalfFull, kHalfFull, manySamples);
    else
        ask(fifo, kNotEmpty, kNotEmpty, 1);
    return requests;
}

tFIFORequests planDMA(const nBoards::tAnalogInput& input, const nZVORB100::tGUID& device, const tTransfer& transfer,
                      tStatus2& status) {
    tFIFORequests requests;
    requests.condition = getRequestCondition(transfer.channels);
    nZVQLR100::tAIDeviceFIFOFields& fifo = requests.settings;
    if (requests.condition == tCondition::complete) {
        if (status.isNotFatal()) checkComplete(input, device, transfer, status);
        fifo.requestCondition = kComplete;
    } else if (requests.condition == tCondition::threshold) {
        fifo.requestCondition = kThreshold;
    } else if (input.hasTransferThreshold && requests.condition != tCondition::notEmpty &&
               requests.condition != tCondition{10236}) {
        fifo.requestCondition = kHalfFull;
    } else {
        requests.condition = tCondition::notEmpty;
    }

    // in whole words of 32 bits
    const u64 wanted = transfer.channels.samplesInFIFO.value;
    fifo.dmaWordCount = static_cast<u32>((wanted + 1) * input.sampleBytes / 4);
    fifo.dmaOption = input.hasTransferThreshold;
    requests.samplesInFIFO = static_cast<u32>(u64(fifo.dmaWordCount) * 4 / input.sampleBytes);
    return requests;
}

}
