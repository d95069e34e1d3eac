#include "plugin/analog_input/device/transfer_plan.h"

#include "framework/streaming/scan_buffer.h"

namespace nZVQLX100 {
namespace {

constexpr u32 kMechanism = 6177, kCondition = 6283, kIsMemoryMapped = 6284, kSamplesInFIFO = 8972,
              kUSBRequestBytes = 10894, kUSBRequests = 12288, kBufferSize = 6252, kWaitMode = 8754,
              kNextSampleWaitMode = 8943, kTimingType = 4935, kAcquisition = 4864, kReferenceTrigger = 5145;
constexpr i32 kNeedsBuffer = -200455;

// Each method checks what belongs together, and ends with the first thing that does not fit.
struct tPlanner {
    const tTransferWishes& wishes;
    tTransferPlan& plan;
    tStatus2& status;

    const tInputTaskSettings& channels = wishes.channels;
    const bool isTimed = wishes.timing.isHardwareTimed(), isSinglePoint = wishes.timing.isSinglePoint;
    const bool isImmediate = plan.mechanism == tMechanism::immediate;

    tReport withTiming() const { return conflict(kTimingType, wishes.timing.type); }
    tReport withBuffer() const { return conflict(kBufferSize, wishes.bufferSize.value_or(0)); }
    void refuse(i32 code, const tReport& report, std::source_location where = std::source_location::current()) {
        if (status.isNotFatal()) raise(status, code, report, where);
    }
    void refuseMechanism(i32 code, tReport report, std::source_location where = std::source_location::current()) {
        refuse(code, report.with(kMechanism, plan.mechanism), where);
    }

    void checkThreshold() {
        if (!wishes.board.analogInput->hasTransferThreshold) return;
        constexpr auto missing = static_cast<tReportKey>(122);
        const bool isCustom = getRequestCondition(channels) == tCondition::threshold;
        if (channels.samplesInFIFO.isExplicit && !channels.requestCondition.isExplicit)
            refuse(-200944, tReport().add(missing, kCondition));
        if (!channels.samplesInFIFO.isExplicit && isCustom) refuse(-200943, tReport().add(missing, kSamplesInFIFO));
        if ((channels.samplesInFIFO.isExplicit || isCustom) && plan.mechanism != tMechanism::dma)
            refuse(-200945, about(kMechanism));
    }

    void checkUSB() {
        if (wishes.board.isPlugIn()) {
            constexpr i32 kOnlyOverUSB = -201262;
            if (channels.usbRequestBytes.isExplicit) refuse(kOnlyOverUSB, about(kUSBRequestBytes));
            if (channels.usbRequests.isExplicit) refuse(kOnlyOverUSB, about(kUSBRequests));
        } else if (isTimed && wishes.bufferSize == 0) {
            refuse(-201025, withTiming().with(kBufferSize, u64(0)));
        } else if (isTimed && isImmediate) {
            refuseMechanism(-201026, withTiming());
        }
    }

    // The sizes that suit a task. A buffer that is hardly larger than the task's scans would be emptied all the time.
    void chooseBuffer() {
        constexpr u64 kSmallest = 34, kForUnknownRate = 10000;
        if (!isTimed || isImmediate || isSinglePoint) return;
        const tScanTiming& timing = wishes.timing;
        plan.bufferSize = timing.samples;
        if (timing.isContinuous)
            plan.bufferSize = std::max(plan.bufferSize,
                                       timing.sampleRate.isKnown()
                                           ? nZVMSEL200::getDefaultContinuousBufferSize(timing.sampleRate.getValueOr(0))
                                           : kForUnknownRate);
        plan.bufferSize = std::max(plan.bufferSize, kSmallest);
        if (isMemoryMapped())
            refuse(-200260, conflict(kIsMemoryMapped, channels.isMemoryMapped.value)
                                .with(kMechanism, plan.mechanism)
                                .with(kTimingType, timing.type)
                                .with(kBufferSize, std::u16string(u"-")));
    }

    void checkBuffer() {
        plan.bufferSize = *wishes.bufferSize;
        if (isMemoryMapped()) refuse(-200215, withBuffer().with(kIsMemoryMapped, channels.isMemoryMapped.value));
        if (!isTimed) refuse(-200217, withBuffer().with(kTimingType, wishes.timing.type));
        if (isImmediate) refuseMechanism(-200847, withBuffer());
        if (isSinglePoint) refuse(-200690, withBuffer().with(kAcquisition, tAcquisitionType::singlePoint));
    }

    void checkSingleReads() {
        // On boards in the computer, a user who wants no buffer hears of the mechanism itself.
        const bool hasNoBufferByWish = wishes.board.isPlugIn() && wishes.bufferSize == 0;
        if (!isTimed && !isImmediate && !hasNoBufferByWish) refuseMechanism(-200218, withTiming());
        if (channels.usbRequestBytes.isExplicit) refuse(kNeedsBuffer, about(kUSBRequestBytes));
        if (channels.usbRequests.isExplicit) refuse(kNeedsBuffer, about(kUSBRequests));
        if (plan.mechanism == tMechanism::interrupts)
            refuse(-200845, conflict(kMechanism, plan.mechanism).with(kBufferSize, u64(0)));
    }

    void chooseWaitMode() {
        const auto wanted = wishes.waitMode;
        if (plan.isBuffered()) {
            plan.waitMode = wanted.value_or(tWaitMode::sleep);
            if (wanted == tWaitMode::block)
                refuse(-200691, conflict(kWaitMode, *wanted)
                                    .with(kTimingType, wishes.timing.type)
                                    .with(kMechanism, plan.mechanism)
                                    .with(kBufferSize, plan.bufferSize));
            return;
        }
        plan.waitMode = wanted.value_or(isSinglePoint ? tWaitMode::block : tWaitMode::poll);
        if (wanted == tWaitMode::sleep)
            refuse(-200924, about(kWaitMode)
                                .refused(*wanted)
                                .allowed(std::vector<u32>{12523, 12524, 12525})
                                .attributeID(kTimingType)
                                .value(wishes.timing.type)
                                .attributeID(kMechanism)
                                .value(plan.mechanism)
                                .attributeID(kBufferSize)
                                .value(plan.bufferSize));
    }

    void chooseOverwriteMode() {
        const tScanTiming& timing = wishes.timing;
        const bool endsByItself = !timing.isContinuous && timing.pretriggerSamples == 0;
        const bool comesAtOnce = getRequestCondition(channels) == tCondition::complete;
        plan.overwriteMode = wishes.overwriteMode.value_or(endsByItself || comesAtOnce ? tOverwriteMode::forbidden
                                                                                       : tOverwriteMode::allowed);
    }

    void chooseReader() {
        const bool canReadItself = wishes.board.isPlugIn();
        plan.readsInProcess = channels.isMemoryMapped.isExplicit ? channels.isMemoryMapped.value != 0 : canReadItself;
        if (isImmediate && wishes.timing.pretriggerSamples != 0)
            refuseMechanism(kValueNotAllowed, conflict(kReferenceTrigger, wishes.referenceTrigger));
        if (plan.mechanism == tMechanism::dma && !isTimed) refuse(-200734, aboutDevice(wishes.device));
    }

    void checkNextSampleWait() {
        const auto wanted = wishes.waitMode, next = wishes.nextSampleWaitMode;
        if (isSinglePoint && wanted == tWaitMode::block && next && next != wanted)
            refuse(-200989, tReport().listed(kNextSampleWaitMode, *next).listed(kWaitMode, *wanted));
    }

    bool isMemoryMapped() const { return channels.isMemoryMapped.isExplicit && channels.isMemoryMapped.value != 0; }
};

}

tCondition getRequestCondition(const tInputTaskSettings& channels) {
    return channels.requestCondition.isExplicit ? tCondition(channels.requestCondition.value) : tCondition::notEmpty;
}

tMechanism selectTransferMechanism(const tTransferWishes& wishes) {
    if (!wishes.timing.isHardwareTimed() || wishes.bufferSize == 0) return tMechanism::immediate;
    return wishes.board.isPlugIn() ? tMechanism::dma : tMechanism::usb;
}

tTransferPlan planTransfer(const tTransferWishes& wishes, tStatus2& status) {
    tTransferPlan plan;
    if (status.isFatal()) return plan;
    const auto& mechanism = wishes.channels.transferMechanism;
    plan.mechanism = mechanism.isExplicit ? tMechanism(mechanism.value) : selectTransferMechanism(wishes);

    tPlanner planner{wishes, plan, status};
    planner.checkThreshold();
    planner.checkUSB();
    if (!wishes.bufferSize)
        planner.chooseBuffer();
    else if (*wishes.bufferSize != 0)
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
