#include "framework/runtime/runtime.h"

#include "framework/platform/host_name.h"
#include "framework/runtime/process_supervisor.h"
#include "framework/runtime/remote_supervisor.h"
#include "framework/status/always.h"
#include "framework/streaming/stream.h"

#include <algorithm>
#include <utility>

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
    for (tPrimitive& primitive : primitives) primitive.isLeaving = true;
    removeLeaving(dropped);
}

u32 tRuntime::allocatePrimitiveID(tStatus2& status) {
    static std::atomic<u32> last = 0;
    return status.isFatal() ? kNoPrimitive : ++last;
}

void tRuntime::releasePrimitiveID(u32 id, tStatus2& status) {
    markLeaving(id, status);
    removeLeaving(status);
}

void tRuntime::apply(const nZVMRL100::tRuntimeSpecificationChangeList& changes, tStatus2& status) {
    for (const tChange& change : changes.getChanges()) {
        if (change.kind == tKind::remove) {
            markLeaving(change.primitiveID, status);
            continue;
        }
        removeLeaving(status);
        guarded(status, [&] {
            if (change.kind == tKind::reserve)
                add(change, status);
            else if (const auto* primitive = find(change.primitiveID, status))
                primitive->supervisor->setSettings(change.settings.bytes, status);
        });
    }
    removeLeaving(status);
    if (std::ranges::none_of(primitives, &tPrimitive::isNew)) return;
    attachAll(status);
    if (status.isNotFatal()) state = tRuntimeState::created;
    for (tPrimitive& primitive : primitives)
        if (std::exchange(primitive.isNew, false)) primitive.isLeaving = status.isFatal();
    removeLeaving(status);
}

void tRuntime::add(const tChange& change, tStatus2& status) {
    if (state == tRuntimeState::failed) return raise(status, kWrongState);
    if (std::ranges::count(primitives, change.primitiveID, &tPrimitive::id)) return raise(status, kUndefined);
    auto supervisor = createSupervisor(change, status);
    if (supervisor && supervisor->getObject() && !isLocalHost(change.environment.hostName))
        supervisor = std::make_unique<tRemoteSupervisor>(change.environment.hostName, std::move(supervisor));
    if (status.isNotFatal()) supervisor->setSettings(change.settings.bytes, status);
    if (status.isNotFatal())
        primitives.push_back({.id = change.primitiveID, .supervisor = std::move(supervisor), .isNew = true});
}

std::unique_ptr<nZVMRL100::iKernelSupervisor> tRuntime::createSupervisor(const tChange& change, tStatus2& status) {
    if (change.environment.kind == tEnvironmentID::kKernel) {
        tStatus2 own;
        auto supervisor = kernel.createSupervisor(change.supervisorClass, id, own);
        // a registered class that the kernel side does not bring itself runs here
        if (own.getCode() != kUndefined) {
            status.merge(own);
            return supervisor;
        }
    }
    return std::make_unique<tProcessSupervisor>(*this, change.supervisorClass, change.settings.className, status);
}

void tRuntime::attachAll(tStatus2& status) {
    for (tPrimitive& primitive : primitives) {
        if (primitive.stage != tStage::detached) continue;
        attaching = &primitive;
        guarded(status, [&] { primitive.supervisor->enter(tPhase::kAttach, status); });
        attaching = nullptr;
        if (status.isNotFatal()) primitive.stage = tStage::attached;
    }
}

void tRuntime::markLeaving(u32 primitiveID, tStatus2& status) {
    if (status.isFatal()) return;
    const auto isReserved = [](const tPrimitive& primitive) { return primitive.stage > tStage::attached; };
    if (state != tRuntimeState::created || std::ranges::any_of(primitives, isReserved))
        return raise(status, kWrongState);
    const auto found = std::ranges::find(primitives, primitiveID, &tPrimitive::id);
    if (found != primitives.end()) found->isLeaving = true;
}

// Those that stay but use one that goes are detached too, until the runtime is reserved again.
void tRuntime::removeLeaving(tStatus2& status) {
    const auto isLeaving = [&](u32 used) { return std::ranges::find(primitives, used, &tPrimitive::id)->isLeaving; };
    for (auto primitive = primitives.rbegin(); primitive != primitives.rend(); ++primitive) {
        if (!primitive->isLeaving && std::ranges::none_of(primitive->used, isLeaving)) continue;
        if (primitive->stage == tStage::attached || !primitive->used.empty())
            always(status, [&](tStatus2& own) { primitive->supervisor->enter(tPhase::kDetach, own); });
        primitive->stage = tStage::detached;
        primitive->used.clear();
    }
    for (std::size_t i = primitives.size(); i-- > 0;) {
        if (!primitives[i].isLeaving) continue;
        const auto supervisor = std::move(primitives[i].supervisor); // destroyed when the list is in order again
        primitives.erase(primitives.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

nZVMRL100::iKernelSupervisor* tRuntime::findPrimitive(u32 primitiveID) {
    const auto found = std::ranges::find(primitives, primitiveID, &tPrimitive::id);
    if (found == primitives.end()) return nullptr;
    if (attaching) attaching->used.push_back(primitiveID);
    return found->supervisor.get();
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
    if (state == tRuntimeState::failed) return;
    if (state == tRuntimeState::committed) state = tRuntimeState::reserved;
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
    attachAll(status);
    for (tPrimitive& primitive : primitives) {
        if (primitive.stage >= stage) continue;
        guarded(status, [&] { primitive.supervisor->enter(phase, status); });
        if (status.isNotFatal()) primitive.stage = stage;
    }
    state = status.isFatal() ? tRuntimeState::failed : isFirst ? tRuntimeState::reserved : tRuntimeState::committed;
}

// Takes back the stage of every primitive that reached it, the last one first, whatever fails on the way.
void tRuntime::retreat(tStage stage, u32 phase, tStatus2& status) {
    for (auto primitive = primitives.rbegin(); primitive != primitives.rend(); ++primitive) {
        if (primitive->stage != stage) continue;
        primitive->stage = stage == tStage::committed ? tStage::reserved : tStage::attached;
        always(status, [&](tStatus2& own) { primitive->supervisor->enter(phase, own); });
    }
}

void tRuntime::abort(tStatus2& status) {
    for (const tPrimitive& primitive : primitives)
        always(status, [&](tStatus2& own) { primitive.supervisor->abort(own); });
}

void tRuntime::unwind(tStatus2& status) {
    for (auto primitive = primitives.rbegin(); primitive != primitives.rend(); ++primitive)
        always(status, [&](tStatus2& own) { primitive->supervisor->unwind(own); });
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
    auto* primitive = status.isFatal() ? nullptr : findPrimitive(primitiveID);
    auto* supervisor = primitive ? primitive->getObject() : nullptr;
    if (!supervisor) raise(status, kUndefined);
    return supervisor;
}

nZVORB100::tObject* tRuntime::getStream(u32 primitiveID, tStatus2& status) {
    nZVORB100::tObject* stream = nullptr;
    if (auto* primitive = status.isFatal() ? nullptr : findPrimitive(primitiveID)) {
        if (auto* input = castTo<nZVMSRL100::iInputStreamPrimitiveSupervisor>(primitive->getObject()))
            stream = input->getInputStream(status);
        else if (auto* output = castTo<nZVMSRL100::iOutputStreamPrimitiveSupervisor>(primitive->getObject()))
            stream = output->getOutputStream(status);
        else
            stream = primitive->getStream();
    }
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
