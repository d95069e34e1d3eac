#include "framework/runtime/task.h"

namespace nZVMEL200 {

u32 tTask::allocateRuntimePrimitiveID(tStatus2& status) { return tRuntime::allocatePrimitiveID(status); }

void tTask::releaseRuntimePrimitiveID(u32 primitive, tStatus2& status) { unreservePrimitive(primitive, {}, status); }

void tTask::reservePrimitive(const iPrimitiveSettings& settings, std::string_view supervisorClass,
                             const tEnvironmentID& environment, tStatus2& status) {
    if (status.isFatal()) return;
    tPrimitive& primitive = primitives[settings.getRuntimePrimitiveID(status)];
    primitive = {std::string(supervisorClass), environment, {}};
    changes.reserve(settings, supervisorClass, environment, status);
    if (status.isNotFatal()) primitive.settings = changes.getChanges().back().settings;
}

void tTask::unreservePrimitive(u32 primitive, const tEnvironmentID&, tStatus2& status) {
    if (status.isFatal()) return;
    const auto known = primitives.extract(primitive);
    if (known && known.mapped().settings) changes.remove(primitive, known.mapped().environment, status);
}

void tTask::updatePrimitiveSettings(const iPrimitiveSettings& settings, const tEnvironmentID& environment, u32,
                                    tStatus2& status) {
    if (status.isFatal()) return;
    const auto known = primitives.find(settings.getRuntimePrimitiveID(status));
    if (known == primitives.end()) return raise(status, kUndefined);
    tPrimitive& primitive = known->second;
    if (!primitive.settings)
        return reservePrimitive(settings, std::string(primitive.supervisorClass), environment, status);
    changes.update(settings, environment, status);
    if (status.isNotFatal()) primitive.settings = changes.getChanges().back().settings;
}

const tTask::tPrimitive* tTask::findPrimitive(u32 id) const {
    const auto known = primitives.find(id);
    return known != primitives.end() && known->second.settings ? &known->second : nullptr;
}

void tTask::control(const tControlOperation& request, tFixedSizeControlParameterBlock* in,
                    tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (status.isFatal()) return;
    if (!runtime) return raise(status, kWrongState);
    runtime->control(request.primitiveID, request.kind, in, out, status);
}

void tTask::apply(tRuntime& target, tStatus2& status) {
    runtime = &target;
    runtime->apply(changes, status);
    changes.clear();
}

}
