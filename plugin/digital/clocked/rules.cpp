#include "plugin/digital/clocked/rules.h"

#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/digital.h"
#include "framework/status/catalogue/output.h"
#include "framework/status/catalogue/timing.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"
#include "framework/streaming/scan_buffer.h"
#include "plugin/boards/fixed_clocks.h"

namespace nZVQLX100 {
namespace {

using tMechanism = tCDIOTransfer::tMechanism;

constexpr u64 kFIFO = nBoards::kClockedDigitalFIFO, kHalfFIFO = (kFIFO + 1) / 2;
constexpr u64 kMostSamples = 0xFFFFFFFE;
constexpr u64 kSmallestInputBuffer = 34, kInputBufferForAnyRate = 10000, kUsualOutputBuffer = 1000;

// The attribute IDs and the status code that differ between input and output.
struct tDirectionIDs {
    u32 mechanism, usbRequests, usbRequestBytes, bufferSize, waitMode;
    i32 usbNeedsBuffer;
};
constexpr tDirectionIDs kInputIDs{kDITransferMechanism, kDIUsbRequestCount, kDIUsbRequestSize,
                                  kInputBufferSize,     kReadWaitMode,      kNeedsBuffer},
    kOutputIDs{kDOTransferMechanism, kDOUsbRequestCount, kDOUsbRequestSize,
               kOutputBufferSize,    kWriteWaitMode,     kUSBRequestsNeedBuffer};

// The rules, seen from the direction of one task.
class tRules {
  public:
    tRules(const tCDIORequest& wanted, tCDIOPlan& result, tStatus2& outcome)
        : request(wanted), plan(result), status(outcome), ids(request.isOutput ? kOutputIDs : kInputIDs),
          transfer(request.isOutput ? plan.output : plan.input),
          buffer(request.isOutput ? request.outputBufferSize : request.inputBufferSize) {}

    void planOnDemand() {
        preferMechanism(tMechanism::immediate);
        if (hasUSBSettings())
            return raise(status, ids.usbNeedsBuffer,
                         about(transfer.usbRequests.isSet ? ids.usbRequests : ids.usbRequestBytes));
        if (!transfer.isImmediate()) return refuseMechanismForTiming();
        planWait();
    }

    void planChangeDetection() {
        const bool hasNoBuffer =
            isSinglePoint() || (transfer.mechanism.isSet && transfer.isImmediate()) || isBufferSetToZero();
        plan.streamBuilderKind =
            hasNoBuffer ? tStreamBuilderKind::unbufferedChangeDetection : tStreamBuilderKind::bufferedChangeDetection;
        if (!hasNoBuffer) return;
        const tMechanism chosen = transfer.mechanism.value;
        if (buffer.isSet && buffer.value != 0) {
            tReport report = conflict(ids.bufferSize, buffer.value);
            if (isSinglePoint())
                return raise(status, kSinglePointWithBuffer, report.with(kAcquisitionType, request.sampleMode));
            return raise(status, kMechanismConflictsBuffer, report.with(ids.mechanism, chosen));
        }
        preferMechanism(tMechanism::immediate);
        if (!transfer.isImmediate() && isSinglePoint())
            return raise(status, kSinglePointNeedsImmediate,
                         conflict(kAcquisitionType, request.sampleMode).with(ids.mechanism, chosen));
        if (!transfer.isImmediate()) return refuseMechanismForBuffer();
        planCount();
    }

    void planTransfer() {
        chooseMechanism();
        if (status.isNotFatal()) sizeBuffer();
        if (status.isNotFatal()) request.isOutput ? finishOutput() : finishInput();
        planCount();
        if (status.isFatal()) return;
        const nBoards::tClockedDigital& clocked = *request.board->clockedDigital;
        const double largestRate = request.isOutput ? clocked.largestOutputRate : clocked.largestInputRate;
        if (largestRate != 0.0 && request.rate.value > largestRate && status.getCode() == 0)
            raise(status, kAboveDigitalRate);
        plan.sampleClockRate = request.rate.value;
        plan.inputBlockSize = request.inputBlockSize;
        plan.outputBlockSize = request.outputBlockSize;
        planWait();
    }

  private:
    bool isSinglePoint() const { return request.sampleMode == tAcquisitionType::singlePoint; }
    bool isFinite() const { return request.sampleMode == tAcquisitionType::finite; }
    bool isBufferSetToZero() const { return buffer.isSet && buffer.value == 0; }
    bool hasUSBSettings() const { return transfer.usbRequests.isSet || transfer.usbRequestBytes.isSet; }
    template <class Condition> bool isCondition(Condition value) const {
        return transfer.condition.value == i32(value);
    }
    template <class Condition> void setCondition(Condition value) { transfer.condition.value = i32(value); }

    void preferMechanism(tMechanism mechanism) {
        if (!transfer.mechanism.isSet) transfer.mechanism.value = mechanism;
    }
    void refuseMechanismForTiming() {
        raise(status, kMechanismNeedsClock,
              conflict(kTimingType, request.timingType).with(ids.mechanism, transfer.mechanism.value));
    }
    void refuseMechanismForBuffer() {
        raise(status, kMechanismConflictsBuffer,
              conflict(ids.mechanism, transfer.mechanism.value).with(ids.bufferSize, buffer.value));
    }

    void chooseMechanism() {
        preferMechanism(isSinglePoint() ? tMechanism::immediate : tMechanism::dma);
        if (isSinglePoint() && !transfer.isImmediate()) return refuseMechanismForTiming();
        if (!request.board->isPlugIn() && transfer.isImmediate()) raise(status, kClockExcludesImmediate);
        if (request.board->isPlugIn() && hasUSBSettings()) raise(status, kOnlyOverUSB);
    }

    void sizeBuffer() {
        if (isBufferSetToZero() && !transfer.mechanism.isSet) return preferMechanism(tMechanism::immediate);
        if (transfer.isImmediate() ? buffer.value != 0 : isBufferSetToZero()) return refuseMechanismForBuffer();
        if (transfer.isImmediate()) return refuseUSBSettings();
        if (request.isOutput) return sizeOutputBuffer();
        plan.bufferSize = buffer.isSet ? buffer.value : std::max(getDefaultInputBuffer(), kSmallestInputBuffer);
    }

    void refuseUSBSettings() {
        const auto refuse = [&](u32 id, const tUserChoice<u32>& choice) {
            if (choice.isSet) raise(status, kOnlyOverUSB, conflict(id, choice.value).with(ids.bufferSize, u64(0)));
        };
        refuse(ids.usbRequests, transfer.usbRequests);
        refuse(ids.usbRequestBytes, transfer.usbRequestBytes);
    }

    u64 getDefaultInputBuffer() const {
        const u64 samples = static_cast<u32>(request.samplesPerChannel);
        if (isFinite()) return samples;
        return std::max(samples, request.rate.isSet ? nZVMSEL200::getDefaultContinuousBufferSize(request.rate.value)
                                                    : kInputBufferForAnyRate);
    }

    // Without regeneration, a buffer that interrupts empty has to hold what the FIFO asks for at once.
    void sizeOutputBuffer() {
        using enum tOutputDataTransferCondition;
        plan.onboardOnlySamples = request.samplesPerChannel;
        plan.bufferSize = buffer.value == 0 ? kUsualOutputBuffer : buffer.value;
        if (buffer.value == 0 || request.regenerationMode != tRegenerationMode::forbidden) return;
        plan.onboardOnlyFinite = isFinite() && request.samplesPerChannel <= kFIFO;
        const u64 smallest = isCondition(halfEmpty) ? kHalfFIFO : isCondition(notFull) ? kFIFO : 0;
        if (plan.onboardOnlyFinite || transfer.usesDMA() || plan.bufferSize >= smallest) return;
        if (!transfer.condition.isSet && plan.bufferSize >= kHalfFIFO) return setCondition(halfEmpty);
        raise(status, kBufferBelowTransfer,
              conflict(ids.bufferSize, plan.bufferSize).add(tReportKey::totalSamples, smallest));
    }

    void finishInput() {
        using enum tInputDataTransferCondition;
        const tMechanism mechanism = transfer.mechanism.value;
        const bool staysBelowHalf = request.samplesPerChannel < kHalfFIFO;
        if (!transfer.condition.isSet)
            setCondition(mechanism == tMechanism::dma || staysBelowHalf ? notEmpty : halfFull);
        else if (mechanism == tMechanism::interrupts ? isCondition(halfFull) && staysBelowHalf
                                                     : mechanism == tMechanism::dma && isFinite())
            setCondition(notEmpty);
        plan.overwriteAllowed = request.overwriteMode == tOverwriteMode::allowed;
    }

    void finishOutput() {
        using enum tOutputDataTransferCondition;
        const auto checkFit = [&](tReportKey key, u64 samples) {
            if (samples > kFIFO)
                raise(status, kOnboardMemoryTooSmall, tReport().add(tReportKey::fifoDepth, kFIFO).add(key, samples));
        };
        if (plan.onboardMemoryOnly) {
            checkFit(tReportKey::totalSamples, plan.bufferSize);
            if (request.regenerationMode == tRegenerationMode::forbidden) raise(status, kOnboardNeedsRegeneration);
            if (isFinite()) checkFit(tReportKey::samplesPerChannel, static_cast<u32>(request.samplesPerChannel));
        }
        plan.regenerationAllowed = request.regenerationMode == tRegenerationMode::allowed;
        if (!transfer.condition.isSet) setCondition(transfer.mechanism.value == tMechanism::dma ? notFull : halfEmpty);
    }

    void planCount() {
        const u64 samples = request.samplesPerChannel;
        if (isFinite() && (samples < 1 || samples > kMostSamples))
            raise(status, kValueNotAllowed, about(kSamplesPerChannel).refused(samples).between(u64(1), kMostSamples));
        plan.sampleMode = request.sampleMode;
        plan.samplesPerChannel = static_cast<u32>(samples);
    }

    void planWait() {
        if (plan.bufferSize != 0 && !plan.isSinglePoint()) {
            plan.waitMode = request.waitMode.isSet ? request.waitMode.value : tWaitMode::sleep;
            plan.sleepMilliseconds = static_cast<u32>(static_cast<u64>(request.sleepTime * 1000.0));
        } else if (request.waitMode.isSet) {
            raise(status, kWriteWaitModeNeedsBuffer,
                  conflict(ids.waitMode, request.waitMode.value)
                      .with(kTimingType, request.timingType)
                      .with(kAcquisitionType, plan.sampleMode)
                      .with(ids.bufferSize, plan.bufferSize));
        }
    }

    const tCDIORequest& request;
    tCDIOPlan& plan;
    tStatus2& status;
    const tDirectionIDs& ids;
    tCDIOTransfer& transfer;
    const tUserChoice<u64>& buffer;
};

}

void planTiming(const tCDIORequest& request, tCDIOPlan& plan, tStatus2& status) {
    if (status.isFatal()) return;
    tRules rules(request, plan, status);
    if (request.timingType == tSampleTimingType::changeDetection) return rules.planChangeDetection();
    const bool isOnDemand = request.timingType == tSampleTimingType::onDemand;
    if (request.sampleMode == tAcquisitionType::singlePoint)
        return raise(status, isOnDemand ? kSinglePointNeedsSampleClock : kSinglePointNotClocked,
                     conflict(kTimingType, request.timingType).with(kInputBufferSize, request.inputBufferSize.value));
    plan.streamBuilderKind = isOnDemand ? tStreamBuilderKind::onDemand : tStreamBuilderKind::clocked;
    if (isOnDemand) rules.planOnDemand();
}

void checkSampleClock(const tCDIORequest& request, tStatus2& status) {
    if (status.isFatal()) return;
    if (!request.unclockedLine.empty())
        return raise(status, kPortHasNoClock,
                     aboutDevice(request.device).add(tReportKey::connectedChannels, request.unclockedLine));
    if (request.timingType != tSampleTimingType::changeDetection && !request.hasClockSource)
        return raise(status, kSampleClockSourceNeeded);
    const nBoards::tFixedClock* const clock = nBoards::findFixedClock(request.clockSource);
    const bool isCompared = clock && (clock->needsDeclaredRate || (request.hasClockSource && request.rate.isSet));
    if (isCompared && !(std::abs(request.rate.value - clock->rate) < clock->tolerance))
        return raise(
            status, kExternalClockRateConflict,
            tReport().add(tReportKey::rate, request.rate.value).add(tReportKey::terminal, request.clockSource));
    if (!request.isOutput && request.hasDrivenInput)
        raise(status, kClockedInputNeedsTristate, conflict(kTimingType, request.timingType).with(kDITristate, 0u));
}

void planTransfer(const tCDIORequest& request, tCDIOPlan& plan, tStatus2& status) {
    if (status.isNotFatal()) tRules(request, plan, status).planTransfer();
}

}
