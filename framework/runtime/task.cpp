#include "framework/runtime/task.h"

#include <algorithm>

namespace nZVMEL200 {

void tTask::setSoftwareTrigger(u32 key, const tControlOperation& request, tStatus2& status) {
    if (status.isNotFatal() && key != 0 && key <= lastTriggerKey) softwareTriggers[key] = request;
}

u32 tTask::allocateRuntimePrimitiveID(tStatus2& status) { return tRuntime::allocatePrimitiveID(status); }

void tTask::releaseRuntimePrimitiveID(u32 primitive, tStatus2& status) { unreservePrimitive(primitive, {}, status); }

void tTask::reservePrimitive(const iPrimitiveSettings& settings, std::string_view supervisorClass,
                             const tEnvironmentID& environment, tStatus2& status) {
    if (status.isFatal()) return;
    const u32 id = settings.getRuntimePrimitiveID(status);
    std::erase_if(primitives, [&](const tPrimitive& known) { return known.id == id; });
    tPrimitive& primitive = primitives.emplace_back(id, std::string(supervisorClass), environment, std::nullopt);
    primitive.settings = getChanges().reserve(settings, supervisorClass, environment, status);
}

void tTask::unreservePrimitive(u32 id, const tEnvironmentID&, tStatus2& status) {
    if (status.isFatal()) return;
    const tPrimitive* known = find(id);
    if (!known) return;
    if (known->settings && runtime) changes.remove(id, known->environment, status);
    primitives.erase(primitives.begin() + (known - primitives.data()));
}

void tTask::updatePrimitiveSettings(const iPrimitiveSettings& settings, const tEnvironmentID& environment, u32,
                                    tStatus2& status) {
    if (status.isFatal()) return;
    tPrimitive* primitive = find(settings.getRuntimePrimitiveID(status));
    if (!primitive) return raise(status, kUndefined);
    if (!primitive->settings)
        return reservePrimitive(settings, std::string(primitive->supervisorClass), environment, status);
    if (auto form = getChanges().update(settings, environment, status)) primitive->settings = std::move(form);
}

tRuntimeSpecificationChangeList& tTask::getChanges() {
    if (!runtime) changes.clear(); // the next runtime gets everything anyway
    return changes;
}

tTask::tPrimitive* tTask::find(u32 id) {
    const auto known = std::ranges::find(primitives, id, &tPrimitive::id);
    return known == primitives.end() ? nullptr : &*known;
}

const tTask::tPrimitive* tTask::findPrimitive(u32 id) const {
    const auto known = std::ranges::find(primitives, id, &tPrimitive::id);
    return known != primitives.end() && known->settings ? &*known : nullptr;
}

bool tTask::control(const tControlOperation& request, tFixedSizeControlParameterBlock* in,
                    tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (status.isFatal()) return false;
    const bool isDelivered = runtime && findPrimitive(request.primitiveID);
    if (isDelivered)
        runtime->control(request.primitiveID, request.kind, in, out, status);
    else if (in && out)
        out->writeU32(1, status); // the change is accepted; questions get zeros
    return isDelivered;
}

void tTask::apply(tRuntime& target, tStatus2& status) {
    if (status.isFatal()) return;
    if (runtime != &target) {
        changes.clear();
        for (const tPrimitive& primitive : primitives)
            if (primitive.settings)
                changes.reserve(primitive.id, *primitive.settings, primitive.supervisorClass, primitive.environment);
    }
    runtime = &target;
    runtime->apply(changes, status);
    changes.clear();
}

void tTask::leaveRuntime() { runtime = nullptr; }

}
