// Carries updates to several primitives of its runtime in one request: a count, then for each update the ID of a
// primitive and whatever that primitive reads.

#include "framework/runtime/hardware_primitive.h"
#include "framework/runtime/passive_supervisor.h"
#include "framework/runtime/runtime.h"
#include "plugin/primitives/general_settings.h"

#include <map>

namespace nZVGPL4QLR100 {
namespace {

// The settings name the primitives, attach looks them up in the runtime, and control hands each
// update to the supervisor found. Before attach and after detach the table is empty, so an update
// then raises kUndefined.
class tGeneralAttributesDispatcherSupervisor final
    : public tPassiveSupervisor<tRegistered<tGeneralAttributesDispatcherSupervisor, iPrimitiveSupervisor>> {
  public:
    void initialize(const iPrimitiveSettings& settings, nZVORB100::tObject& owner, tStatus2& status) override {
        if (status.isFatal()) return;
        table.clear();
        runtime = castTo<tRuntime>(&owner);
        setSettings(settings, status);
    }

    void setSettings(const iPrimitiveSettings& settings, tStatus2& status) override {
        // New identifiers take effect at the next attach; the table is not touched here.
        if (const auto* const own = castTo<tGeneralAttributesDispatcherSettings>(&settings, status))
            identifiers = own->identifiers;
    }

    void attach(tStatus2& status) override {
        if (status.isFatal()) return;
        // A primitive that is not found still gets an entry, a null one, which control treats like
        // an unknown ID.
        for (const u32 id : identifiers) table[id] = runtime ? runtime->findPrimitive(id) : nullptr;
    }
    void detach(tStatus2&) override { table.clear(); }

    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        if (request != tGeneralRequest::kUpdateSettings) return;
        if (!in) return raise(status, kNullPointer);
        for (u32 left = in->readU32(status); left > 0 && status.isNotFatal(); --left) {
            // All updates share one read position: for ID 5, its data, ID 9, its data, the second
            // ID is found only if primitive 5 reads exactly its own part. An unknown ID therefore
            // ends the loop, as nothing tells how much to skip. Updates already handed on are not
            // undone.
            const auto entry = table.find(in->readU32(status));
            if (entry == table.end() || !entry->second) raise(status, kUndefined);
            if (status.isNotFatal()) entry->second->control(request, in, nullptr, status);
        }
    }

  private:
    tRuntime* runtime = nullptr;
    std::vector<u32> identifiers;
    std::map<u32, nZVMRL100::iKernelSupervisor*> table; // filled while attached
};

}
}

REGISTER_CLASS(nZVGPL4QLR100, tGeneralAttributesDispatcherSupervisor);
