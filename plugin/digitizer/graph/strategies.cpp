#include "plugin/digitizer/graph/strategies.h"

#include "framework/attributes/catalogue/digitizer_clocks.h"
#include "framework/attributes/catalogue/digitizer_triggers.h"
#include "framework/runtime/control_block.h"
#include "plugin/digitizer/graph/attribute_block.h"
#include "plugin/settings/fields/digitizer/attribute_requests.h"

namespace nZVHSDE4QLR100 {

using nZVMEL200::iAttribute;
using tBlock = tFixedSizeControlParameterBlock;

bool tStrategyTarget::isEnabled(tStatus2& status) const {
    if (!task) raise(status, kDigitizerInternal);
    return status.isNotFatal() && !disabled;
}

bool tStrategyTarget::send(u32 request, tBlock* in, tBlock* out, tStatus2& status) const {
    return status.isNotFatal() && task->control({primitiveID, request}, in, out, status) && status.isNotFatal();
}

u32 tTrigDacCommittalStrategy::commit(iAttribute& attribute, tStatus2& status) {
    if (!target.isEnabled(status)) return status.isFatal();
    const u32 id = attribute.getID(status);
    if (id != kLowThresholdDacCode && id != kHighThresholdDacCode) raise(status, kDigitizerInternal);
    if (status.isFatal()) return 1;
    iAccessible<u32>& code = device[tAttributeID<u32>{id}];
    if (code.getState() != tAttributeState::byUser) {
        if (!target.task->isLocked(status)) return status.isFatal(); // the next compile chooses
        code.invalidate(status);
        code.update(status);
    }
    auto in = tBlock::fromFields(u32{id == kLowThresholdDacCode}, code.getValue(status));
    target.send(tAttributeRequest::kSetTriggerDac, &in, nullptr, status);
    if (status.isNotFatal()) return 0;
    tStatus2 own; // the attribute gets its old value back, so the graph has to look at it again
    code.invalidate(own);
    return 1;
}

void tPLLPhaseDACRetrievalStrategy::retrieve(iAttribute& attribute, tStatus2& status) {
    if (!target.isEnabled(status)) return;
    tBlock reply(sizeof(u32));
    if (!target.send(tAttributeRequest::kGetPhaseDac, nullptr, &reply, status)) return;
    if (auto* code = nZVORB100::castTo<tAttribute<u32>>(&attribute)) code->setActualValue(reply.readU32(status));
}

u32 tTrigToJClkTimeCommittalStrategy::commit(iAttribute& attribute, tStatus2& status) {
    if (!target.isEnabled(status)) return status.isFatal();
    const u32 id = attribute.getID(status);
    if (id == kTriggerToJClkWord || id == kTriggerToJClkTimeA) return 0;
    if (const auto* time = castToAttribute<tAttribute<u64>>(&attribute, status)) {
        const u64 scaled =
            device.get(kTriggerToJClkTimeA).getRequestedValue() * device.get(kClockMultiplier).getRequestedValue();
        auto in =
            tBlock::fromFields(device.get(kTriggerToJClkWord).getRequestedValue(), scaled, time->getRequestedValue());
        target.send(tAttributeRequest::kSetTriggerToJClkTime, &in, nullptr, status);
    }
    return status.isFatal();
}

void tTrigToJClkTimeRetrievalStrategy::retrieve(iAttribute& attribute, tStatus2& status) {
    if (!target.isEnabled(status)) return;
    auto in = tBlock::fromFields(device.get(kTriggerToJClkWord).getRequestedValue());
    tBlock reply(sizeof(u32) + 2 * sizeof(u64));
    if (!target.send(tAttributeRequest::kGetTriggerToJClkTime, &in, &reply, status)) return;
    auto* time = nZVORB100::castTo<tAttribute<u64>>(&attribute);
    if (!time) return;
    device.get(kTriggerToJClkReply).setActualValue(reply.readU32(status));
    time->setActualValue(reply.readU64(status));
    device.get(kTriggerToJClkTimeB).setActualValue(reply.readU64(status));
}

}
