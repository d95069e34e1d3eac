#include "plugin/analog_output/device/transfer_plan.h"

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/output.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"
#include "plugin/experts/stream_rules.h"
#include "plugin/support/rounding.h"

namespace nZVQLX100 {
namespace {

using tMechanism = tOutputRequest::tMechanism;
using tCondition = tOutputRequest::tCondition;

constexpr u64 kUsualBufferSize = 1000; // for a user who has chosen a mechanism, but no size
constexpr u32 kUsualUSBRequestBytes = 32768;
constexpr u64 kMostSamples = std::numeric_limits<u32>::max();

bool isFirst(const tOutputRequest& request) { return request.generation == tOutputGeneration::first; }

tReport describeMechanism(const tOutputPlan& plan) {
    return conflict(kOutputBufferSize, plan.bufferSize).with(kAOTransferMechanism, plan.mechanism);
}

void checkFIFOSize(const tOutputRequest& request, const tOutputPlan& plan, tStatus2& status) {
    if (request.fifoSize.isSet && request.fifoSize.value != plan.fifoSize)
        raise(status, kValueNotAllowed,
              aboutDevice(request.device)
                  .attributeID(kOutputFIFOSize)
                  .refused(request.fifoSize.value)
                  .add(tReportKey::allowedValues, plan.fifoSize));
}

void planUSBRequests(const tDeviceDescriptor& board, const tOutputRequest& request, tOutputPlan& plan,
                     tStatus2& status) {
    if (request.mechanism.isSet && plan.mechanism == tMechanism::immediate &&
        request.timing.type != tSampleTimingType::onDemand)
        raise(status, kClockExcludesImmediate,
              conflict(kAOTransferMechanism, plan.mechanism).with(kTimingType, request.timing.type));
    if (!board.outputPath->usbRequests) return raise(status, kUndefined);
    if (!request.usbRequestBytes.isSet) plan.usbRequestBytes = kUsualUSBRequestBytes;
    if (!request.usbRequests.isSet) plan.usbRequests = *board.outputPath->usbRequests;
}

void checkOnboardFit(const tDeviceDescriptor& board, const tOutputRequest& request, const tOutputPlan& plan,
                     tStatus2& status) {
    if (!request.onboardOnly || plan.waitsForSampleClock || plan.bufferSize <= plan.fifoSize) return;
    const u64 total = std::min(plan.bufferSize, std::numeric_limits<u64>::max() / request.channels) * request.channels;
    raise(
        status, kOnboardMemoryTooSmall,
        isFirst(request)
            ? tReport().add(tReportKey::fifoDepth, board.analogOutput->fifoSamples).add(tReportKey::totalSamples, total)
            : tReport()
                  .add(tReportKey::onboardSamples, u64(plan.fifoSize) * request.channels)
                  .add(tReportKey::bufferSize, total));
}

void planWait(const tOutputRequest& request, tOutputPlan& plan, tStatus2& status) {
    const tWaitMode mode = request.waitMode.value;
    const tOutputTiming& timing = request.timing;
    plan.wait = {toStreamBehavior(mode), saturateToU32(request.sleepTime * 1000.0)};
    if (!request.waitMode.isSet) return;
    if (!plan.isBuffered)
        raise(status, kWriteWaitModeNeedsBuffer,
              conflict(kWriteWaitMode, mode)
                  .with(kTimingType, timing.type)
                  .with(kAcquisitionType, timing.acquisition)
                  .with(kOutputBufferSize, plan.bufferSize)
                  .with(kAOTransferMechanism, plan.mechanism));
    else if (mode == tWaitMode::block && !isFirst(request))
        raise(status, kWaitModeNotForBuffer,
              conflict(kWriteWaitMode, mode)
                  .with(kTimingType, timing.type)
                  .with(kAOTransferMechanism, plan.mechanism)
                  .with(kOutputBufferSize, plan.bufferSize));
}

tMechanism getBufferedMechanism(const nBoards::tOutputPath& path, const tOutputRequest& request) {
    switch (path.bufferedMechanism) {
    case nBoards::tOutputPath::tMechanism::dma: return tMechanism::dma;
    case nBoards::tOutputPath::tMechanism::interrupts: return tMechanism::interrupts;
    case nBoards::tOutputPath::tMechanism::usb: return isFirst(request) ? tMechanism::interrupts : tMechanism::usb;
    default: return isFirst(request) ? tMechanism::interrupts : request.mechanism.value;
    }
}

// A channel's share of the FIFO and of its half. DMA counts a share that is begun.
struct tDepths {
    u32 whole, half;
};

tDepths getDepths(u32 fifo, const tOutputRequest& request, const tOutputPlan& plan) {
    const u32 channels = request.channels;
    tDepths depths{plan.fifoSize, std::max(1u, plan.fifoSize / 2)};
    if (!plan.usesDMA() || (!isFirst(request) && request.fifoSize.isSet)) return depths;
    depths.whole += fifo % channels != 0;
    depths.half += isFirst(request) ? fifo % (2 * channels) != 0 : fifo / 2 % channels != 0;
    return depths;
}

u32 getInterruptSamples(const nBoards::tAnalogOutput& output, const tOutputRequest& request, const tOutputPlan& plan,
                        const tDepths& depths) {
    const bool whenEmpty = plan.condition == tCondition::empty;
    u32 samples = request.channels;
    if (!whenEmpty) samples *= isFirst(request) && plan.condition == tCondition::notFull ? depths.whole : depths.half;
    if (!isFirst(request) && output.granularity >= 2 && samples % 2 != 0)
        samples = whenEmpty ? samples + 1 : samples - 1;
    return std::max(1u, samples);
}

void planCondition(const nBoards::tAnalogOutput& output, const tOutputRequest& request, tOutputPlan& plan,
                   tStatus2& status) {
    const u32 fifo = output.fifoSamples;
    const tDepths depths = getDepths(fifo, request, plan);
    if (!request.condition.isSet) {
        plan.condition = plan.usesDMA() ? tCondition::notFull : tCondition::halfEmpty;
        if (plan.bufferSize < depths.whole && !request.regenerates)
            plan.condition = plan.bufferSize > depths.half ? tCondition::halfEmpty : tCondition::empty;
    }
    if (plan.condition == tCondition::halfEmpty)
        plan.thresholdSamples = std::max(1u, isFirst(request) ? fifo / 2 : request.channels * depths.half);
    if (plan.condition == tCondition::notFull)
        plan.thresholdSamples = std::max(1u, isFirst(request) ? fifo : request.channels * plan.fifoSize);

    if (!plan.usesInterrupts()) return;
    plan.interruptSamples = getInterruptSamples(output, request, plan, depths);
    if (plan.bufferSize * request.channels < plan.interruptSamples && !request.regenerates)
        raise(
            status, kBufferBelowTransfer,
            conflict(kOutputBufferSize, plan.bufferSize)
                .with(kAOTransferCondition, plan.condition)
                .add(tReportKey::totalSamples, (u64(plan.interruptSamples) + request.channels - 1) / request.channels));
}

void checkWholeWords(u32 granularity, const tOutputRequest& request, const tOutputPlan& plan, tStatus2& status) {
    if (request.timing.isContinuous() || granularity <= 1) return;
    const auto check = [&](i32 code, u32 attribute, u64 samples) {
        if (samples % granularity * request.channels % granularity != 0)
            raise(status, code,
                  about(attribute).value(samples).attributeID(kOutputChannelCount).value(request.channels));
    };
    check(kSamplesNotWholeWords, kSamplesPerChannel, request.timing.samples);
    check(kBufferNotWholeWords, kOutputBufferSize, plan.bufferSize);
    const u64 block = request.timing.transferBlock;
    if (plan.usesDMA() && block * request.getBytesPerScan() % 4 != 0)
        raise(status, kBlockNotWholeWords, describeTransferBlock(kOutputTransferBlock, block));
}

void checkDMA(const tDeviceDescriptor& board, const tOutputRequest& request, const tOutputPlan& plan,
              tStatus2& status) {
    checkTransferBlock(kOutputTransferBlock, request.timing.transferBlock, plan.bufferSize, status);
    if (isFirst(request) || !board.isPlugIn()) return;
    if (request.usbRequestBytes.isSet) raise(status, kOnlyOverUSB, about(kAOUsbRequestSize));
    if (request.usbRequests.isSet) raise(status, kOnlyOverUSB, about(kAOUsbRequestCount));
}

void planBuffered(const tDeviceDescriptor& board, const tOutputRequest& request, tOutputPlan& plan, tStatus2& status) {
    // A simultaneous update has no clock either, so nothing would ever leave the buffer.
    if (!request.timing.hasSampleClock())
        return raise(status, kBufferNeedsClock,
                     conflict(kOutputBufferSize, plan.bufferSize).with(kTimingType, tSampleTimingType::onDemand));
    if (!request.mechanism.isSet) plan.mechanism = getBufferedMechanism(*board.outputPath, request);
    planWait(request, plan, status);
    if (plan.mechanism == tMechanism::immediate) raise(status, kBufferExcludesImmediate, describeMechanism(plan));
    if (plan.memoryMapped && (isFirst(request) || !board.outputPath->mapsMemoryWithBuffer))
        raise(status, kMemoryMappedNeedsImmediate,
              conflict(kAOMemoryMapped, plan.memoryMapped).with(kAOTransferMechanism, plan.mechanism));
    if (plan.bufferSize > kMostSamples) raise(status, kDoesNotFit, about(kOutputBufferSize).refused(plan.bufferSize));
    if (status.isFatal()) return;
    planCondition(*board.analogOutput, request, plan, status);
    checkWholeWords(board.analogOutput->granularity, request, plan, status);
    if (plan.usesDMA()) checkDMA(board, request, plan, status);
}

void planMemoryMapping(const nBoards::tOutputPath& path, const tOutputRequest& request, tOutputPlan& plan,
                       tStatus2& status) {
    if (!request.memoryMapped.isSet && path.isMemoryMappedByDefault) plan.memoryMapped = request.isOnThisHost;
    const tOutputTiming& timing = request.timing;
    const bool isTimed = isFirst(request) ? timing.isHardwareTimed() : timing.isSimultaneous != 0;
    const bool isSinglePoint =
        isFirst(request) ? plan.waitsForSampleClock : timing.isSinglePoint() && !path.mapsMemoryWithSinglePoint;
    if (plan.memoryMapped && (isTimed || isSinglePoint)) {
        if (request.memoryMapped.isSet)
            raise(status, isTimed ? kMemoryMappedNeedsSoftware : kMemoryMappedWithSinglePoint,
                  about(kAOMemoryMapped).value(plan.memoryMapped));
        plan.memoryMapped = 0;
    }
    if (plan.memoryMapped && !isFirst(request)) raise(status, kInternal); // it has no such writer
}

void planUnbuffered(const tDeviceDescriptor& board, const tOutputRequest& request, tOutputPlan& plan,
                    tStatus2& status) {
    planWait(request, plan, status);
    const tOutputTiming& timing = request.timing;
    if (plan.mechanism != tMechanism::immediate) {
        if (isFirst(request) && plan.waitsForSampleClock)
            raise(status, kSinglePointNeedsImmediate,
                  tReport()
                      .listed(kAOTransferMechanism, plan.mechanism)
                      .listed(kAcquisitionType, tAcquisitionType::singlePoint));
        else if (timing.isSinglePoint() && plan.bufferSize != 0)
            raise(status, kMechanismNotForSinglePoint, conflict(kAOTransferMechanism, plan.mechanism));
        else
            raise(status, kMechanismNeedsBuffer, describeMechanism(plan));
    }
    if (plan.bufferSize != 0)
        raise(status, kSinglePointWithBuffer,
              conflict(kOutputBufferSize, plan.bufferSize).with(kAcquisitionType, tAcquisitionType::singlePoint));
    if (!board.isPlugIn()) {
        if (request.usbRequestBytes.isSet) raise(status, kUSBRequestsNeedBuffer, about(kAOUsbRequestSize));
        if (request.usbRequests.isSet) raise(status, kUSBRequestsNeedBuffer, about(kAOUsbRequestCount));
    }
    planMemoryMapping(*board.outputPath, request, plan, status);
}

}

tOutputPlan planBuffer(const tDeviceDescriptor& board, const tOutputRequest& request, tStatus2& status) {
    tOutputPlan plan{.bufferSize = request.bufferSize.value,
                     .fifoSize = board.analogOutput->fifoSamples / request.channels,
                     .usbRequestBytes = request.usbRequestBytes.value,
                     .usbRequests = request.usbRequests.value,
                     .mechanism = request.mechanism.value,
                     .memoryMapped = request.memoryMapped.isSet ? request.memoryMapped.value : 0,
                     .condition = request.condition.value};
    if (plan.bufferSize == 0 && !request.bufferSize.isSet && request.mechanism.isSet &&
        plan.mechanism != tMechanism::immediate)
        plan.bufferSize = kUsualBufferSize;
    const tOutputTiming& timing = request.timing;
    plan.waitsForSampleClock = timing.isSinglePoint() || (timing.hasSampleClock() && plan.bufferSize == 0);
    plan.isBuffered = plan.bufferSize != 0 && !timing.isSinglePoint();

    if (!isFirst(request)) {
        if (!board.isPlugIn()) planUSBRequests(board, request, plan, status);
        checkFIFOSize(request, plan, status);
    }
    checkOnboardFit(board, request, plan, status);
    if (!isFirst(request) && plan.bufferSize > kMostSamples / request.channels)
        raise(status, kDoesNotFit, about(kOutputBufferSize).refused(plan.bufferSize));
    return plan;
}

void planTransfer(const tDeviceDescriptor& board, const tOutputRequest& request, tOutputPlan& plan, tStatus2& status) {
    if (status.isFatal()) return;
    plan.isBuffered ? planBuffered(board, request, plan, status) : planUnbuffered(board, request, plan, status);
    if (isFirst(request)) checkFIFOSize(request, plan, status);
}

i32 getConditionCode(tCondition condition) {
    switch (condition) {
    case tCondition::empty: return 0;
    case tCondition::halfEmpty: return 1;
    case tCondition::notFull: return 2;
    default: return -1;
    }
}

}
