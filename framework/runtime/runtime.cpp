#include "framework/runtime/runtime.h"

#include "framework/runtime/process_supervisor.h"
#include "framework/status/always.h"

#include <algorithm>

DEFINE_IDENTITY(nZVMRL110::tRuntime);
DEFINE_IDENTITY(nZVMRL110::iSoftwareActionStreamWritable);

namespace nZVMRL110 {

using nZVMRL100::tPhase;
using tKind = nZVMRL100::tRuntimeSpecificationChangeList::tKind;

std::unique_ptr<tRuntime> tRuntime::create(std::string_view hostName, tStatus2& status) {
    auto* kernel = nZVMRL100::findKernel(hostName, status);
    return kernel ? std::unique_ptr<tRuntime>(new tRuntime(*kernel)) : nullptr;
}

tRuntime::tRuntime(nZVMRL100::iKernel& kernelSide)
    : kernel(kernelSide), id([] {
          static std::atomic<u32> last = 0;
          return ++last;
      }()) {}

tRuntime::~tRuntime() {
    tStatus2 dropped;
    unreserve(dropped);
    while (!primitives.empty()) {
        always(dropped, [&](tStatus2& own) { remove(primitives.back().id, own); });
    }
}

u32 tRuntime::allocatePrimitiveID(tStatus2& status) {
    static std::atomic<u32> last = 0;
    return status.isFatal() ? kNoPrimitive : ++last;
}

void tRuntime::releasePrimitiveID(u32 id, tStatus2& status) {
    if (status.isFatal()) return;
    if (state != tRuntimeState::created) return raise(status, kWrongState);
    remove(id, status);
}

void tRuntime::apply(const nZVMRL100::tRuntimeSpecificationChangeList& changes, tStatus2& status) {
    for (const tChange& change : changes.getChanges())
        guarded(status, [&] {
            if (change.kind == tKind::update) {
                if (const auto* primitive = find(change.primitiveID, status))
                    primitive->supervisor->setSettings(change.settings.bytes, status);
            } else if (state != tRuntimeState::created) {
                raise(status, kWrongState);
            } else if (change.kind == tKind::reserve) {
                add(change, status);
            } else {
                remove(change.primitiveID, status);
            }
        });
}

void tRuntime::add(const tChange& change, tStatus2& status) {
    if (std::ranges::any_of(primitives, [&](const tPrimitive& known) { return known.id == change.primitiveID; }))
        return raise(status, kUndefined);
    if (primitives.size() == primitives.capacity())
        primitives.reserve(2 * primitives.size() + 16); // before it is attached
    std::unique_ptr<nZVMRL100::iKernelSupervisor> supervisor;
    if (change.environment.kind == tEnvironmentID::kKernel)
        supervisor = kernel.createSupervisor(change.supervisorClass, id, status);
    else
        supervisor =
            std::make_unique<tProcessSupervisor>(*this, change.supervisorClass, change.settings.className, status);
    if (status.isFatal()) return;
    supervisor->setSettings(change.settings.bytes, status);
    if (status.isFatal()) return;
    supervisor->enter(tPhase::kAttach, status);
    if (status.isNotFatal()) primitives.push_back({change.primitiveID, std::move(supervisor)});
}

void tRuntime::remove(u32 id, tStatus2& status) {
    const auto found = std::ranges::find(primitives, id, &tPrimitive::id);
    if (found == primitives.end()) return;
    const auto supervisor = std::move(found->supervisor);
    primitives.erase(found);
    supervisor->enter(tPhase::kDetach, status);
}

tRuntime::tPrimitive* tRuntime::find(u32 id, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const auto found = std::ranges::find(primitives, id, &tPrimitive::id);
    if (found != primitives.end()) return &*found;
    raise(status, kUndefined);
    return nullptr;
}

void tRuntime::reserve(tStatus2& status) { advance(tStage::reserved, tPhase::kReserve, status); }
void tRuntime::commit(tStatus2& status) { advance(tStage::committed, tPhase::kCommit, status); }

void tRuntime::uncommit(tStatus2& status) {
    if (state != tRuntimeState::committed) return;
    state = tRuntimeState::reserved;
    retreat(tStage::committed, tPhase::kUncommit, status);
}

void tRuntime::unreserve(tStatus2& status) {
    state = tRuntimeState::created;
    retreat(tStage::committed, tPhase::kUncommit, status);
    retreat(tStage::reserved, tPhase::kUnreserve, status);
}

void tRuntime::advance(tStage stage, u32 phase, tStatus2& status) {
    if (status.isFatal()) return;
    const bool isFirst = stage == tStage::reserved;
    if (state != (isFirst ? tRuntimeState::created : tRuntimeState::reserved)) return raise(status, kWrongState);
    for (tPrimitive& primitive : primitives) {
        guarded(status, [&] { primitive.supervisor->enter(phase, status); });
        if (status.isFatal()) {
            state = tRuntimeState::failed;
            return;
        }
        primitive.stage = stage;
    }
    state = isFirst ? tRuntimeState::reserved : tRuntimeState::committed;
}

// Takes back the stage of every primitive that reached it, the last one first, whatever fails on the way.
void tRuntime::retreat(tStage stage, u32 phase, tStatus2& status) {
    for (auto primitive = primitives.rbegin(); primitive != primitives.rend(); ++primitive) {
        if (primitive->stage != stage) continue;
        primitive->stage = stage == tStage::committed ? tStage::reserved : tStage::attached;
        always(status, [&](tStatus2& own) { primitive->supervisor->enter(phase, own); });
    }
}

void tRuntime::control(u32 primitiveID, u32 request, tFixedSizeControlParameterBlock* in,
                       tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (const auto* primitive = find(primitiveID, status))
        guarded(status, [&] { primitive->supervisor->control(request, in, out, status); });
}

u64 tRuntime::getScansBeforeChange() const {
    u64 scans = 0;
    for (const tPrimitive& primitive : primitives)
        scans = std::max(scans, primitive.supervisor->getScansBeforeChange());
    return scans;
}

nZVMRL100::iPrimitiveSupervisor* tRuntime::getSupervisor(u32 primitiveID, tStatus2& status) {
    const auto* primitive = find(primitiveID, status);
    auto* supervisor = primitive ? primitive->supervisor->getObject() : nullptr;
    if (!supervisor) raise(status, kUndefined);
    return supervisor;
}

nZVORB100::tObject* tRuntime::getStream(u32 primitiveID, tStatus2& status) {
    const auto* primitive = find(primitiveID, status);
    auto* stream = primitive ? primitive->supervisor->getStream() : nullptr;
    if (!stream) raise(status, kUndefined);
    return stream;
}

void tRuntime::raiseSoftwareAction(u32 action, tStatus2& status) {
    if (status.isNotFatal()) raisedActions |= 1u << action;
}

void tRuntime::registerForSoftwareAction(u32 action, tStatus2& status) {
    if (status.isNotFatal()) awaitedActions.push_back(action);
}

void tRuntime::unregisterFromSoftwareAction(u32 action, tStatus2& status) {
    const auto found = std::ranges::find(awaitedActions, action);
    if (found == awaitedActions.end()) return raise(status, kUndefined);
    awaitedActions.erase(found);
}

bool tRuntime::takeSoftwareAction(u32 action) {
    const u32 bit = 1u << action;
    return raisedActions.fetch_and(~bit) & bit;
}

}
