#include "plugin/analog_input/device/immediate_reads.h"

#include "framework/attributes/catalogue/common_values.h"
#include "framework/platform/process.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLX100 {
namespace {

// Waiting is coded in two ways.
constexpr u32 codeOfRead(tWaitMode mode) {
    using nZVQLR100::tAIReadWaitMode;
    switch (mode) {
    case tWaitMode::block: return tAIReadWaitMode::kBlock;
    case tWaitMode::yield: return tAIReadWaitMode::kYield;
    default: return tAIReadWaitMode::kPoll;
    }
}

constexpr u32 codeOfWait(tWaitMode mode) {
    switch (mode) {
    case tWaitMode::poll: return 1;
    case tWaitMode::yield: return 2;
    case tWaitMode::sleep: return 3;
    default: return 0;
    }
}

}

nZVQLR100::tAIImmediateTransferFields describeImmediateReads(const tTransfer& transfer, const tNextSampleWait& wait) {
    const tScanTiming& timing = transfer.timing;
    nZVQLR100::tAIImmediateTransferFields fields;
    fields.softwareTimed = !timing.isHardwareTimed();
    fields.readWaitMode = codeOfRead(transfer.plan.waitMode);
    fields.bytesPerScan = transfer.bytesPerScan;
    if (timing.isSinglePoint) {
        fields.waitForNextSampleClock = 1;
        fields.wfnscFlag = wait.checksLateReads;
        fields.wfnscCount = wait.lateReadsAtFirst;
        fields.wfnscOption = wait.lateReadIsWarning;
    }
    if (timing.pulseCode == kConvertPulse) {
        fields.linkedResource = timing.pulseSelector;
        fields.linkedResourceKind = kConvertPulse;
    }
    return fields;
}

nZVQLR100::tAI_WFNSCFields describeWait(const tNextSampleWait& wait) {
    nZVQLR100::tAI_WFNSCFields fields;
    fields.wfnscOption = wait.lateReadIsWarning;
    fields.wfnscWaitMode = codeOfWait(wait.mode);
    fields.wfnscCount = wait.lateReadsAtFirst;
    return fields;
}

bool takesPulse(const tTransfer& transfer) {
    return !transfer.plan.isBuffered() && transfer.plan.mechanism == tMechanism::dma &&
           transfer.timing.pulseCode == kConvertPulse;
}

void tAIImmediateReads::tReads::initialize(const tTransferOwner& owner, std::string_view supervisor,
                                           std::string_view name, tStatus2& status) {
    owner.initialize(kernel, tEnvironmentID::kKernel, supervisor, name, status);
    owner.initialize(user, tEnvironmentID::kProcess, supervisor, std::string(name) + "User", status);
}

void tAIImmediateReads::tReads::release(tStatus2& status) {
    user.uncommit(status);
    kernel.uncommit(status);
}

void tAIImmediateReads::initialize(const tTransferOwner& owner, tStatus2& status) {
    task = &owner.task;
    isWithoutHardware = owner.isWithoutHardware;
    isOnThisHost = owner.isOnThisHost;
    const auto& supervisors = owner.board.getInputSupervisors();
    plain.initialize(owner, supervisors.immediateTransfer, nPrimitives::kAIImmediateTransfer, status);
    throughDMA.initialize(owner, supervisors.immediateDMATransfer, nPrimitives::kAIImmediateDMATransfer, status);
    owner.initialize(waiting, tEnvironmentID::kKernel, supervisors.waitForNextSampleClock,
                     nPrimitives::kAIWaitForNextSample, status);
}

nZVMSEL200::tTerminal tAIImmediateReads::compile(const tTransfer& transfer, const tNextSampleWait& wait,
                                                 tStatus2& status) {
    const bool isThroughDMA = transfer.plan.mechanism == tMechanism::dma;
    tReads& reads = isThroughDMA ? throughDMA : plain;
    (isThroughDMA ? plain : throughDMA).release(status);
    const bool readsHere = isOnThisHost && (isThroughDMA || transfer.plan.readsInProcess);
    if (!readsHere) reads.user.uncommit(status);

    nZVQLR100::tAIImmediateTransferFields fields = describeImmediateReads(transfer, wait);
    fields.devicePropertyFlag = isWithoutHardware;
    tFixedTime interval;
    if (transfer.timing.isHardwareTimed() && transfer.timing.sampleRate.isKnown())
        interval = tFixedTime::fromSeconds(1.0 / transfer.timing.sampleRate.getValue(status));
    compileWait(transfer.timing.isSinglePoint, wait, status);
    if (status.isFatal()) return {};

    if (readsHere) {
        nZVQLR100::tAIImmediateTransferFields own;
        own.softwareTimed = fields.softwareTimed;
        own.sampleInterval = interval;
        own.bytesPerScan = fields.bytesPerScan;
        own.devicePropertyFlag = isWithoutHardware;
        assign(reads.user.settings, own);
        reads.user.commit(status);
        fields.processID = getCurrentProcessId();
    } else {
        fields.sampleInterval = interval;
    }
    const bool hasOtherPulse = reads.kernel.settings.linkedResource != fields.linkedResource;
    assign(reads.kernel.settings, fields);
    reads.kernel.commit(hasOtherPulse, status);

    const auto& reader = readsHere ? reads.user : reads.kernel;
    return {.environment = {readsHere ? tEnvironmentID::kProcess : tEnvironmentID::kKernel},
            .rawDataWidth = transfer.bytesPerScan,
            .primitiveID = reader.getPrimitiveID(),
            .streamFlavor = nZVMSEL200::tStreamFlavor::input};
}

void tAIImmediateReads::compileWait(bool isNeeded, const tNextSampleWait& wait, tStatus2& status) {
    if (!isNeeded) return waiting.uncommit(status);
    if (status.isFatal()) return;
    nZVQLR100::tAI_WFNSCFields fields = describeWait(wait);
    fields.devicePropertyFlag = isWithoutHardware;
    assign(waiting.settings, fields);
    if (!waitExpert) waitExpert = std::make_unique<tWaitForNextSampleClockExpert>(*task);
    waiting.commit(status);
}

void tAIImmediateReads::release(tStatus2& status) {
    plain.release(status);
    throughDMA.release(status);
    waiting.uncommit(status);
}

void tAIImmediateReads::addWaitOperation(u32 kind, tOperations& operations, tStatus2& status) {
    if (!waiting.isCommitted()) return;
    if (kind == tControlOperation::kCommit) waitExpert->setPrimitive(waiting.getPrimitiveID());
    operations.add({waiting.getPrimitiveID(), kind}, status);
}

void tAIImmediateReads::addReadOperations(u32 kind, tOperations& operations, tStatus2& status) const {
    for (const tReads* reads : {&plain, &throughDMA})
        if (reads->user.isCommitted()) operations.add({reads->user.getPrimitiveID(), kind}, status);
}

}
