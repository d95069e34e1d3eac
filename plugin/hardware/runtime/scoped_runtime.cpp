#include "plugin/hardware/runtime/scoped_runtime.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/devices.h"

#include <ranges>
#include <utility>

namespace nZVQLR100 {

tScopedRuntime::tScopedRuntime(std::string host, tStatus2& status)
    : hostName(std::move(host)), runtime(tRuntime::create(hostName, status)) {}

tScopedRuntime::~tScopedRuntime() {
    tStatus2 dropped;
    close(dropped);
}

tRuntime* tScopedRuntime::get(tStatus2& status) {
    if (!runtime) raise(status, kUndefined);
    return status.isFatal() ? nullptr : runtime.get();
}

u32 tScopedRuntime::add(iPrimitiveSettings& settings, std::string_view supervisorClass, u32 side, tStatus2& status) {
    return add(settings, supervisorClass, {side, 0, hostName}, status);
}

u32 tScopedRuntime::add(iPrimitiveSettings& settings, std::string_view supervisorClass,
                        const tEnvironmentID& environment, tStatus2& status) {
    if (!get(status)) return kNoPrimitive;
    if (settings.getRuntimePrimitiveID(status) == kNoPrimitive)
        settings.setRuntimePrimitiveID(runtime->allocatePrimitiveID(status), status);
    primitives.push_back(settings.getRuntimePrimitiveID(status));
    changes.reserve(settings, supervisorClass, environment, status);
    return primitives.back();
}

void tScopedRuntime::update(const iPrimitiveSettings& settings, tStatus2& status, u32 side) {
    changes.update(settings, {side, 0, hostName}, status);
}

void tScopedRuntime::commit(tStatus2& status) {
    if (!get(status)) return;
    tStatus2 own;
    runtime->apply(std::exchange(changes, {}), own);
    if (runtime->getState() == tRuntimeState::created) runtime->reserve(own);
    if (runtime->getState() != tRuntimeState::committed) runtime->commit(own);
    if (own.getCode() == kRuntimeNotCommitted) return raise(status, kDeviceNotPresent);
    status.merge(own);
}

void tScopedRuntime::control(u32 primitiveID, u32 request, tFixedSizeControlParameterBlock* in,
                             tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (get(status)) runtime->control(primitiveID, request, in, out, status);
}

void tScopedRuntime::close(tStatus2& status) {
    if (!runtime) return;
    always(status, [&](tStatus2& own) { runtime->uncommit(own); });
    always(status, [&](tStatus2& own) { runtime->unreserve(own); });
    for (const u32 id : primitives | std::views::reverse)
        always(status, [&](tStatus2& own) { runtime->releasePrimitiveID(id, own); });
    runtime.reset();
}

void callRemoteSupervisor(const std::string& hostName, iPrimitiveSettings& settings, std::string_view supervisorClass,
                          tStatus2& status, const std::function<void(tScopedRuntime&, u32)>& call) {
    tScopedRuntime runtime(hostName, status);
    const u32 id = runtime.add(settings, supervisorClass, tEnvironmentID::kProcess, status);
    runtime.commit(status);
    if (status.isNotFatal()) call(runtime, id);
    runtime.close(status);
}

}
