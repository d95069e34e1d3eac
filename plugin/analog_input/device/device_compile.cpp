// From a configured task to settings of the runtime: tAIDeviceExpert::compile and its steps, and the order in which the
// board is then committed, started, stopped and given back.

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/analog_input/device/device_expert.h"

namespace nZVQLX100 {
namespace {

using nZVSCI100::tAccessoryStep;

// What the user has set, if anything.
template <class Attribute> auto getIfSet(Attribute& attribute, tStatus2& status) {
    using tValue = decltype(attribute.getActualValue(status));
    // An attribute that still has its default gives an empty optional, so the plan can tell a
    // choice of the user from a value that merely stands there. The type is stripped of reference
    // and const because an optional cannot hold a reference.
    std::optional<std::remove_cvref_t<tValue>> requested;
    if (!attribute.isDefault()) requested = attribute.getActualValue(status);
    return requested;
}

// As the subsystem's settings have it.
i32 codeOfTransfer(const tTransferPlan& plan) {
    using tCode = nZVQLR100::tAITransferCode;
    // Among buffered plans only interrupts have a code of their own; each other mechanism with a
    // buffer, bulk transfer over USB among them, goes by the code for DMA. Without a buffer,
    // whatever is not immediate counts as immediate DMA.
    if (plan.isBuffered()) return plan.mechanism == tMechanism::interrupts ? tCode::kInterrupts : tCode::kDMA;
    return plan.mechanism == tMechanism::immediate ? tCode::kImmediate : tCode::kImmediateDMA;
}

}

// Each step needs the result of the one before: the digitizer makes the scan, the timing finds
// what rates that scan can reach, and only then can a transfer be planned and compiled. The
// primitive chosen by compileTransfer goes back to the digitizer, since the channels read their
// samples from it.
void tAIDeviceExpert::compile(tStatus2& status) {
    guarded(status, [&] {
        const auto triggers = timing->getAnalogTriggerParts(status);
        // Only an estimate is possible here, because computeTiming needs the scan and the
        // digitizer needs a rate to make one.
        const f64k expectedRate = timing->estimateSampleClockRate(digitizer->getChannelCount(), status);
        auto [scan, shared] = digitizer->compile(triggers, expectedRate, status);
        const tScanTiming reached = timing->computeTiming(scan, status);
        const tTransferPlan plan = planTransfer(getTransferRequest(shared, reached, status), status);
        // A plan that failed must not reach showPlan or compileTransfer; the attributes and the
        // transfer of an earlier compile then stay as they were.
        if (status.isFatal()) return;

        showPlan(plan);
        const tTransfer transfer{plan, reached, shared, scan.channels, digitizer->assignSampleSizes(plan)};
        // A copy, because compileTransfer adds the mechanism and the FIFO requests to it, while
        // the transfer was described with the settings as the digitizer gave them.
        tInputTaskSettings used = shared;
        const u32 samples = compileTransfer(transfer, used, status);
        digitizer->propagateTransferSettings(used, samples, status);
        timing->updateTimingSettings(plan.readsInProcess, takesPulse(transfer), status);
        commitSubsystem(plan, status);

        // A task without a convert clock has no rate, and the zero that stands for it must not be
        // divided by. A rate of 250000 per second gives a period of 4 microseconds, while no rate
        // gives a default period.
        const double rate = reached.convertRate.getValueOr(0.0);
        digitizer->distributeTrackHoldSettling(reached.convertDelay, rate > 0.0 ? f64k(1.0 / rate) : f64k(), status);
        if (labRoute) digitizer->connectShuntRoutes(*labRoute, status);
    });
    // This stands outside the lambda, so the early return after a failed plan does not skip it and
    // no operations of an earlier compile are left.
    if (accessories) accessories->clear(); // they are compiled later, and put in anew what they do
}

tTransferRequest tAIDeviceExpert::getTransferRequest(const tInputTaskSettings& shared, const tScanTiming& reached,
                                                     tStatus2& status) {
    tTransferRequest requested{*board, guid, shared, reached};
    requested.bufferSize = getIfSet(bufferSize, status);
    requested.waitMode = getIfSet(waitMode, status);
    requested.overwriteMode = getIfSet(overwriteMode, status);
    // The reference trigger and the wait for the next sample are read only if the reached timing
    // has them; otherwise these fields keep the defaults of the request.
    if (reached.hasReferenceTrigger) requested.referenceTrigger = getTimingValue(kReferenceTriggerType, status);
    if (reached.isSinglePoint) requested.nextSampleWaitMode = getTimingValue(kNextSampleWaitMode, status);
    return requested;
}

template <class T> T tAIDeviceExpert::getTimingValue(tAttributeID<T> id, tStatus2& status) {
    return getActualValue(id, timing->getAttribute(id, status), status);
}

tNextSampleWait tAIDeviceExpert::getNextSampleWait(tStatus2& status) {
    // A lower count from the user is raised without an error: 3 becomes 10, while 25 stays 25.
    constexpr u32 kFewest = 10;
    return {.checksLateReads = checksLateReads.getActualValue(status) != 0,
            .lateReadsAtFirst = std::max(getTimingValue(kNextSampleWaitCount, status), kFewest),
            .lateReadIsWarning = getTimingValue(kNextSampleWaitOption, status),
            .mode = getTimingValue(kNextSampleWaitMode, status)};
}

// Users who have left it to the driver see what it has chosen.
void tAIDeviceExpert::showPlan(const tTransferPlan& plan) {
    bufferSize.setActualValue(plan.bufferSize);
    waitMode.setActualValue(plan.waitMode);
    // Without a buffer nothing can be overwritten, so the plan has no say and the user's own
    // request is written back.
    overwriteMode.setActualValue(plan.isBuffered() ? plan.overwriteMode : overwriteMode.getRequestedValue());
    const auto& input = *board->analogInput;
    // The depth is in samples per channel, rounded down at each division: 8192 bytes at 2 bytes a
    // sample are 4096 samples, which makes 1365 for each of 3 channels. A task without channels
    // has failed before this, in the digitizer's compile, so the count is not zero.
    fifoDepth.setActualValue(input.fifoBytes / input.sampleBytes / digitizer->getChannelCount());
}

// One of reads and buffer is compiled and the other released, so a task compiled again with a
// different mechanism does not keep what the former one held. The settings in used are completed
// on the way.
u32 tAIDeviceExpert::compileTransfer(const tTransfer& transfer, tInputTaskSettings& used, tStatus2& status) {
    const tTransferPlan& plan = transfer.plan;
    used.transferMechanism.value = static_cast<i32>(plan.mechanism);
    used.isMemoryMapped.value = plan.readsInProcess;
    if (!plan.isBuffered()) {
        buffer.release(status);
        tNextSampleWait wait;
        // Only single-point tasks wait for the next sample clock; for others the wait keeps its
        // defaults and the timing attributes are not read.
        if (transfer.timing.isSinglePoint) wait = getNextSampleWait(status);
        terminal = reads.compile(transfer, wait, status);
        // Default fields replace the requests that an earlier buffered compile may have left in
        // the FIFO's settings.
        assign(fifo.settings, nZVQLR100::tAIDeviceFIFOFields());
        fifo.commit(status);
        return terminal.primitiveID;
    }
    reads.release(status);
    // The buffer comes before the commit of the FIFO, because its compile chooses the requests
    // that the FIFO's settings take over below. It needs only the FIFO's primitive ID, which must
    // be valid by now.
    buffer.compile(transfer, fifo.getPrimitiveID(), sleepTime.getActualValue(status), status);
    const tFIFORequests& requests = buffer.getRequests();
    used.requestCondition.value = static_cast<i32>(requests.condition);
    used.samplesInFIFO.value = requests.samplesInFIFO;
    if (!board->isPlugIn()) used.usbRequests.value = buffer.getUSBRequests();
    assign(fifo.settings, requests.settings);
    fifo.commit(status);
    return buffer.getStream().getStreamPrimitiveID();
}

void tAIDeviceExpert::commitSubsystem(const tTransferPlan& plan, tStatus2& status) {
    subsystem.settings.transferMechanism = codeOfTransfer(plan);
    // addStartControlOperations asks the timing the same question before it adds a start of the
    // subsystem, so this setting and that operation have to rest on the same answer.
    subsystem.settings.sampleClockStart = timing->hasSampleClockWithoutStartTrigger(status);
    subsystem.commit(status);
}

// Neither the plan nor the mechanism is looked at here: reads and buffer are both asked, and the
// one not in use was released by the compile. The subsystem has to be committed before its
// primitive can be named in an operation, hence the test.
void tAIDeviceExpert::addCommitControlOperations(tOperations& operations, tStatus2& status) {
    guarded(status, [&] {
        constexpr u32 commit = tControlOperation::kCommit;
        if (accessories) accessories->addTo(operations, tAccessoryStep::commitTriggerRouting, status);
        timing->addCommitControlOperations(operations, status);
        reads.addWaitOperation(commit, operations, status);
        if (subsystem.isCommitted()) operations.add({subsystem.getPrimitiveID(), commit}, status);
        reads.addReadOperations(commit, operations, status);
        if (accessories) accessories->addTo(operations, tAccessoryStep::commitScanning, status);
        buffer.addTransferOperation(commit, operations, status);
        buffer.getStream().addCommitControlOperations(operations, status);
        if (labRoute) labRoute->addCommitControlOperation(operations, status);
    });
}

// The stream, the subsystem, the transfer and the accessories come before the timing, so that
// whatever takes in samples is ready when the clocks start.
void tAIDeviceExpert::addStartControlOperations(tOperations& operations, tStatus2& status) {
    guarded(status, [&] {
        constexpr u32 prepare = tControlOperation::kPrepareStart;
        buffer.getStream().addStartControlOperations(operations, status);
        if (subsystem.isCommitted()) operations.add({subsystem.getPrimitiveID(), prepare}, status);
        buffer.addTransferOperation(prepare, operations, status);
        if (accessories) accessories->addTo(operations, tAccessoryStep::prepareScanning, status);
        if (accessories) accessories->addTo(operations, tAccessoryStep::startScanning, status);
        reads.addWaitOperation(prepare, operations, status);
        timing->addStartControlOperations(operations, status);
        // The subsystem gets a start of its own only if the sample clock has no start trigger, and
        // it comes last, after the timing.
        if (subsystem.isCommitted() && timing->hasSampleClockWithoutStartTrigger(status))
            operations.add({subsystem.getPrimitiveID(), tControlOperation::kStart}, status);
    });
}

// The clocks stop first, so that no new samples are set off while the rest is shut down. The
// stream goes last, as it came first in the start.
void tAIDeviceExpert::addStopControlOperations(tOperations& operations, tStatus2& status) {
    guarded(status, [&] {
        constexpr u32 finish = tControlOperation::kFinishStop;
        timing->addStopControlOperations(operations, status);
        if (subsystem.isCommitted()) operations.add({subsystem.getPrimitiveID(), tControlOperation::kStop}, status);
        reads.addWaitOperation(finish, operations, status);
        if (accessories) accessories->addTo(operations, tAccessoryStep::stopScanning, status);
        if (accessories) accessories->addTo(operations, tAccessoryStep::finishScanning, status);
        buffer.addTransferOperation(finish, operations, status);
        // The subsystem appears twice: it is stopped right after the timing, but finished only
        // when the accessories and the transfer are done with it.
        if (subsystem.isCommitted()) operations.add({subsystem.getPrimitiveID(), finish}, status);
        buffer.getStream().addStopControlOperations(operations, status);
    });
}

// A step added to the commit needs its counterpart at the mirrored place here: trigger routing of
// the accessories is first there and last here, the lab route last there and first here.
void tAIDeviceExpert::addUncommitControlOperations(tOperations& operations, tStatus2& status) {
    guarded(status, [&] {
        constexpr u32 uncommit = tControlOperation::kUncommit;
        if (labRoute) labRoute->addUncommitControlOperation(operations, status);
        buffer.getStream().addUncommitControlOperations(operations, status);
        buffer.addTransferOperation(uncommit, operations, status);
        if (accessories) accessories->addTo(operations, tAccessoryStep::uncommitScanning, status);
        reads.addReadOperations(uncommit, operations, status);
        if (subsystem.isCommitted()) operations.add({subsystem.getPrimitiveID(), uncommit}, status);
        reads.addWaitOperation(uncommit, operations, status);
        timing->addUncommitControlOperations(operations, status);
        if (accessories) accessories->addTo(operations, tAccessoryStep::uncommitTriggerRouting, status);
    });
}

}
