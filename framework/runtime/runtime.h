#pragma once
// The primitives that work together for one user, each driven by a supervisor in this process or on the kernel side.
// They are taken through their phases together, and give back whatever they still hold when the runtime is destroyed.

#include "framework/platform/open_count.h"
#include "framework/runtime/change_list.h"
#include "framework/runtime/kernel.h"
#include "framework/runtime/software_actions.h"

#include <atomic>

namespace nZVMRL110 {

using nZVMRL100::tFixedSizeControlParameterBlock;

enum class tRuntimeState : u32 { created = 1, reserved = 2, committed = 4, failed = 0xFFFFFFFF };

class tRuntime final : public nZVORB100::tInterface<tRuntime, iSoftwareActionStreamWritable> {
  public:
    // Null when the host has no kernel side.
    static std::unique_ptr<tRuntime> create(std::string_view hostName, tStatus2& status);
    ~tRuntime();
    tRuntime(const tRuntime&) = delete;
    tRuntime& operator=(const tRuntime&) = delete;

    // IDs are unique across all runtimes, since primitives name each other by them.
    static u32 allocatePrimitiveID(tStatus2& status);
    // Removes the primitive of that ID, if there is one.
    void releasePrimitiveID(u32 id, tStatus2& status);

    // Settings can change at any time, and leave the state alone. New primitives are attached once the whole list is
    // applied, and are removed again if it fails. They set the state back to `created` without touching the other
    // primitives, and the next steps apply only to them. Primitives can be removed only while nothing is reserved.
    void apply(const nZVMRL100::tRuntimeSpecificationChangeList& changes, tStatus2& status);

    // A step that fails leaves the runtime failed; unreserving then takes everything back.
    void reserve(tStatus2& status);
    void commit(tStatus2& status);
    void uncommit(tStatus2& status);
    void unreserve(tStatus2& status);
    tRuntimeState getState() const { return state; }

    // Both reach every primitive, whatever fails. `abort` ends what is running, and may come from another thread;
    // `unwind` takes back the requests that are still in effect, the last primitive first.
    void abort(tStatus2& status);
    void unwind(tStatus2& status);

    // Another primitive, on either side, for a supervisor to send requests to; null when there is none. A supervisor
    // that finds one while it is attached may keep it until it is detached, which happens before the other one is
    // destroyed.
    nZVMRL100::iKernelSupervisor* findPrimitive(u32 primitiveID);

    // A supervisor opens an access before it fetches from a device's memory, and closes it afterwards.
    tOpenCount& getDeviceAccesses() { return deviceAccesses; }

    // A request to one primitive; a missing block is null.
    void control(u32 primitiveID, u32 request, tFixedSizeControlParameterBlock* in,
                 tFixedSizeControlParameterBlock* out, tStatus2& status);

    // The supervisor of a primitive that runs in this process; raises kUndefined for others.
    nZVMRL100::iPrimitiveSupervisor* getSupervisor(u32 primitiveID, tStatus2& status);

    // The stream of a primitive's samples, whichever side it runs on; raises kUndefined when it has none.
    nZVORB100::tObject* getStream(u32 primitiveID, tStatus2& status);

    // How many scans of this run were taken before the last change of what samples mean, such as a new range.
    u64 getScansBeforeChange() const;

    // The runtime is the stream of the outputs among its primitives.
    void raiseSoftwareAction(u32 action, tStatus2& status) override;
    void registerForSoftwareAction(u32 action, tStatus2& status) override;
    void unregisterFromSoftwareAction(u32 action, tStatus2& status) override;
    // Whether the action was raised since the last call.
    bool takeSoftwareAction(u32 action);

  private:
    enum class tStage { detached, attached, reserved, committed };
    struct tPrimitive {
        u32 id;
        std::unique_ptr<nZVMRL100::iKernelSupervisor> supervisor;
        tStage stage = tStage::detached;
        std::vector<u32> used = {}; // the primitives that it has looked up
        bool isNew = false, isLeaving = false;
    };
    using tChange = nZVMRL100::tRuntimeSpecificationChangeList::tChange;

    explicit tRuntime(nZVMRL100::iKernel& kernelSide);
    void add(const tChange& change, tStatus2& status);
    std::unique_ptr<nZVMRL100::iKernelSupervisor> createSupervisor(const tChange& change, tStatus2& status);
    void attachAll(tStatus2& status);
    void markLeaving(u32 primitiveID, tStatus2& status);
    void removeLeaving(tStatus2& status);
    tPrimitive* find(u32 id, tStatus2& status);
    void advance(tStage stage, u32 phase, tStatus2& status);
    void retreat(tStage stage, u32 phase, tStatus2& status);

    nZVMRL100::iKernel& kernel;
    const u32 id;
    std::vector<tPrimitive> primitives;
    tPrimitive* attaching = nullptr;
    std::vector<u32> awaitedActions;    // one entry for each that takes part
    std::atomic<u32> raisedActions = 0; // one bit for each
    tOpenCount deviceAccesses;
    tRuntimeState state = tRuntimeState::created;
};

}

DECLARE_IDENTITY(nZVMRL110::tRuntime);

using nZVMRL110::tRuntime;
using nZVMRL110::tRuntimeState;
