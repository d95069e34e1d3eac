#include "plugin/digitizer/runtime/mega_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "framework/status/catalogue/digitizer_runtime.h"

REGISTER_CLASS(nZVHSDR4QLR100, tMegaSupervisor);

namespace nZVHSDR4QLR100 {

void tMegaSupervisor::initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& owner, tStatus2& status) {
    if (status.isFatal()) return;
    setSettings(wanted, status);
    isAborted = false;
    runtime = castTo<tRuntime>(&owner);
    if (!runtime) raise(status, kWrongInterface);
    if (status.isNotFatal()) primitive.initialize(settings->timing.simulated, runtime->getDeviceAccesses(), status);
}

void tMegaSupervisor::setSettings(const iPrimitiveSettings& wanted, tStatus2& status) {
    guarded(status, [&] {
        settings.reset();
        const auto* const sent = castTo<tGroupedUSettings>(&wanted);
        if (!sent) return raise(status, kWrongInterface);
        settings.emplace(*sent);
    });
}

iDevicePrimitive* tMegaSupervisor::findDevicePrimitive(u32 id, tStatus2& status) {
    iDevicePrimitive* const found = runtime->findPrimitive(id);
    if (!found) raise(status, kNoDevicePrimitive);
    return found;
}

void tMegaSupervisor::attach(tStatus2& status) {
    if (status.isFatal() || !runtime || !settings || settings->timing.simulated) return;
    iDevicePrimitive* const primary = findDevicePrimitive(settings->configurationPrimitiveId, status);
    iDevicePrimitive* const secondary =
        settings->timing.ospMode ? findDevicePrimitive(settings->ospPrimitiveId, status) : nullptr;
    primitive.setDevicePrimitives(primary, secondary, status);
    primitive.setAbortFlag(&isAborted);
}

void tMegaSupervisor::detach(tStatus2&) {
    const bool wasAborted = isAborted.exchange(true); // a pass does not wait for its transfer
    primitive.clearDevicePrimitives();
    primitive.resetAbortFlag();
    isAborted = wasAborted;
}

void tMegaSupervisor::control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock* out,
                              tStatus2& status) {
    using namespace nMegaRequest;
    if (!out && (request == kGetPrimitive || request == kGetAutoTriggerTimedOut)) raise(status, kNullPointer);
    if (status.isFatal()) return;
    switch (request) {
    case tControlOperation::kCommit:
        if (settings) primitive.commit(*settings, status);
        return;
    case tControlOperation::kStart: return primitive.start(status);
    case tControlOperation::kStop: {
        tStatus2 dropped;
        return primitive.stop(dropped);
    }
    case tControlOperation::kUncommit: return;
    case kGetPrimitive: return out->writeU64(reinterpret_cast<std::uintptr_t>(&getPrimitive()), status);
    case kSendTrigger0: return primitive.sendSoftwareTrigger(0, status);
    case kSendTrigger1: return primitive.sendSoftwareTrigger(1, status);
    case kSendStartTrigger: return primitive.sendSoftwareTrigger(nSoftwareTrigger::kStart, status);
    case kSendReferenceTrigger: return primitive.sendSoftwareTrigger(nSoftwareTrigger::kReference, status);
    case kGetAutoTriggerTimedOut: {
        u32 timedOut = 0;
        primitive.getAutoTriggerTimedOut(timedOut, status);
        return out->writeU32(timedOut, status);
    }
    default: return raise(status, kUnknownControlCode);
    }
}

}
