#include "plugin/analog_input/device/transfer_plan.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/streaming/scan_buffer.h"

namespace nZVQLX100 {
namespace {

// Each method checks what belongs together, and ends with the first thing that does not fit.
struct tPlanner {
    const tTransferRequest& requested;
    tTransferPlan& plan;
    tStatus2& status;

    const tInputTaskSettings& channels = requested.channels;
    const bool isTimed = requested.timing.isHardwareTimed(), isSinglePoint = requested.timing.isSinglePoint;
    const bool isImmediate = plan.mechanism == tMechanism::immediate;

    tReport withTiming() const { return conflict(kTimingType, requested.timing.type); }
    tReport withBuffer() const { return conflict(kInputBufferSize, requested.bufferSize.value_or(0)); }
    void refuse(i32 code, const tReport& report, std::source_location where = std::source_location::current()) {
        if (status.isNotFatal()) raise(status, code, report, where);
    }
    void refuseMechanism(i32 code, tReport report, std::source_location where = std::source_location::current()) {
        refuse(code, report.with(kAITransferMechanism, plan.mechanism), where);
    }

    void checkThreshold() {
        if (!requested.board.analogInput->hasTransferThreshold) return;
        constexpr auto missing = static_cast<tReportKey>(122);
        const bool isCustom = getRequestCondition(channels) == tCondition::threshold;
        if (channels.samplesInFIFO.isSet && !channels.requestCondition.isSet)
            refuse(kThresholdNeedsCondition, tReport().add(missing, kAITransferCondition.number));
        if (!channels.samplesInFIFO.isSet && isCustom)
            refuse(kConditionNeedsThreshold, tReport().add(missing, kAITransferThreshold.number));
        if ((channels.samplesInFIFO.isSet || isCustom) && plan.mechanism != tMechanism::dma)
            refuse(kThresholdNeedsDMA, about(kAITransferMechanism));
    }

    void checkUSB() {
        if (requested.board.isPlugIn()) {
            if (channels.usbRequestBytes.isSet) refuse(kOnlyOverUSB, about(kAIUsbRequestSize));
            if (channels.usbRequests.isSet) refuse(kOnlyOverUSB, about(kAIUsbRequestCount));
        } else if (isTimed && requested.bufferSize == 0) {
            refuse(kClockNeedsBuffer, withTiming().with(kInputBufferSize, u64(0)));
        } else if (isTimed && isImmediate) {
            refuseMechanism(kClockExcludesImmediate, withTiming());
        }
    }

    // The sizes that suit a task. A buffer that is hardly larger than the task's scans would be emptied all the time.
    void chooseBuffer() {
        constexpr u64 kSmallest = 34, kForUnknownRate = 10000;
        if (!isTimed || isImmediate || isSinglePoint) return;
        const tScanTiming& timing = requested.timing;
        plan.bufferSize = timing.samples;
        if (timing.isContinuous)
            plan.bufferSize = std::max(plan.bufferSize,
                                       timing.sampleRate.isKnown()
                                           ? nZVMSEL200::getDefaultContinuousBufferSize(timing.sampleRate.getValueOr(0))
                                           : kForUnknownRate);
        plan.bufferSize = std::max(plan.bufferSize, kSmallest);
        if (isMemoryMapped())
            refuse(kMemoryMappedWithDefaultBuffer, conflict(kAIMemoryMapped, channels.isMemoryMapped.value)
                                                       .with(kAITransferMechanism, plan.mechanism)
                                                       .with(kTimingType, timing.type)
                                                       .with(kInputBufferSize, std::u16string(u"-")));
    }

    void checkBuffer() {
        plan.bufferSize = *requested.bufferSize;
        if (isMemoryMapped())
            refuse(kMemoryMappedWithBuffer, withBuffer().with(kAIMemoryMapped, channels.isMemoryMapped.value));
        if (!isTimed) refuse(kBufferNeedsClock, withBuffer().with(kTimingType, requested.timing.type));
        if (isImmediate) refuseMechanism(kImmediateWithBuffer, withBuffer());
        if (isSinglePoint)
            refuse(kSinglePointWithBuffer, withBuffer().with(kAcquisitionType, tAcquisitionType::singlePoint));
    }

    void checkSingleReads() {
        // On boards in the computer, a user who wants no buffer hears of the mechanism itself.
        const bool isUnbufferedByRequest = requested.board.isPlugIn() && requested.bufferSize == 0;
        if (!isTimed && !isImmediate && !isUnbufferedByRequest) refuseMechanism(kMechanismNeedsClock, withTiming());
        if (channels.usbRequestBytes.isSet) refuse(kNeedsBuffer, about(kAIUsbRequestSize));
        if (channels.usbRequests.isSet) refuse(kNeedsBuffer, about(kAIUsbRequestCount));
        if (plan.mechanism == tMechanism::interrupts)
            refuse(kInterruptsNeedBuffer,
                   conflict(kAITransferMechanism, plan.mechanism).with(kInputBufferSize, u64(0)));
    }

    void chooseWaitMode() {
        const auto wanted = requested.waitMode;
        if (plan.isBuffered()) {
            plan.waitMode = wanted.value_or(tWaitMode::sleep);
            if (wanted == tWaitMode::block)
                refuse(kWaitModeNotForBuffer, conflict(kReadWaitMode, *wanted)
                                                  .with(kTimingType, requested.timing.type)
                                                  .with(kAITransferMechanism, plan.mechanism)
                                                  .with(kInputBufferSize, plan.bufferSize));
            return;
        }
        plan.waitMode = wanted.value_or(isSinglePoint ? tWaitMode::block : tWaitMode::poll);
        if (wanted == tWaitMode::sleep)
            refuse(kWaitModeNeedsBuffer, about(kReadWaitMode)
                                             .refused(*wanted)
                                             .add(tReportKey::allowedEnumValues, tWaitMode::block)
                                             .add(tReportKey::allowedEnumValues, tWaitMode::poll)
                                             .add(tReportKey::allowedEnumValues, tWaitMode::yield)
                                             .attributeID(kTimingType)
                                             .value(requested.timing.type)
                                             .attributeID(kAITransferMechanism)
                                             .value(plan.mechanism)
                                             .attributeID(kInputBufferSize)
                                             .value(plan.bufferSize));
    }

    void chooseOverwriteMode() {
        const tScanTiming& timing = requested.timing;
        const bool endsByItself = !timing.isContinuous && timing.pretriggerSamples == 0;
        const bool comesAtOnce = getRequestCondition(channels) == tCondition::complete;
        plan.overwriteMode = requested.overwriteMode.value_or(endsByItself || comesAtOnce ? tOverwriteMode::forbidden
                                                                                          : tOverwriteMode::allowed);
    }

    void chooseReader() {
        const bool canReadItself = requested.board.isPlugIn();
        plan.readsInProcess = channels.isMemoryMapped.isSet ? channels.isMemoryMapped.value != 0 : canReadItself;
        if (requested.timing.pretriggerSamples != 0) { // only a buffer can drop the scans that come long before it
            tReport report = conflict(kReferenceTriggerType, requested.referenceTrigger);
            if (!isImmediate) report.with(kInputBufferSize, u64(0));
            refuseMechanism(kValueNotAllowed, report);
        }
        if (plan.mechanism == tMechanism::dma && !isTimed) refuse(kDMANeedsClock, aboutDevice(requested.device));
    }

    void checkNextSampleWait() {
        const auto wanted = requested.waitMode, next = requested.nextSampleWaitMode;
        if (isSinglePoint && wanted == tWaitMode::block && next && next != wanted)
            refuse(kWaitModesDiffer, tReport().listed(kNextSampleWaitMode, *next).listed(kReadWaitMode, *wanted));
    }

    bool isMemoryMapped() const { return channels.isMemoryMapped.isSet && channels.isMemoryMapped.value != 0; }
};

}

tCondition getRequestCondition(const tInputTaskSettings& channels) {
    return channels.requestCondition.isSet ? tCondition(channels.requestCondition.value) : tCondition::notEmpty;
}

tMechanism selectTransferMechanism(const tTransferRequest& requested) {
    if (!requested.timing.isHardwareTimed() || requested.bufferSize == 0) return tMechanism::immediate;
    return requested.board.isPlugIn() ? tMechanism::dma : tMechanism::usb;
}

tTransferPlan planTransfer(const tTransferRequest& requested, tStatus2& status) {
    tTransferPlan plan;
    if (status.isFatal()) return plan;
    const auto& mechanism = requested.channels.transferMechanism;
    plan.mechanism = mechanism.isSet ? tMechanism(mechanism.value) : selectTransferMechanism(requested);

    tPlanner planner{requested, plan, status};
    planner.checkThreshold();
    planner.checkUSB();
    if (!requested.bufferSize)
        planner.chooseBuffer();
    else if (*requested.bufferSize != 0)
        planner.checkBuffer();
    if (!plan.isBuffered()) planner.checkSingleReads();
    planner.chooseWaitMode();
    if (plan.isBuffered()) {
        planner.chooseOverwriteMode();
    } else {
        planner.chooseReader();
        planner.checkNextSampleWait();
    }
    return plan;
}

}
