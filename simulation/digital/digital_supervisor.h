#pragma once
// What the supervisors of a digital task have in common: those of one runtime find each other and share a board, which
// notes their requests.

#include "simulation/computer.h"
#include "simulation/digital/digital_engine.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

class tDigitalSupervisor;

struct tDigitalTask {
    tComputer& computer;
    tBoard* board = nullptr; // known with the first settings that name a device
    std::map<u32, tDigitalSupervisor*> primitives = {};
};

class tDigitalSupervisor : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tDigitalSupervisor(std::shared_ptr<tDigitalTask> shared) : task(std::move(shared)) {}
    ~tDigitalSupervisor() { task->primitives.erase(primitiveID); }

    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) final;
    void enter(u32 phase, tStatus2& status) final;
    void abort(tStatus2&) final { isAborted = true; }
    void unwind(tStatus2&) final { isAborted = false; }

  protected:
    // These three run with the locks of the board and of its subsystems held. A primitive works from its reservation
    // on.
    virtual void _reserve(tStatus2& status) = 0;
    virtual void _unreserve() {}
    virtual void _serve(u32, tFixedSizeControlParameterBlock*, tStatus2&) {}

    template <class Fields> void _receive(std::span<const u8> externalForm, Fields& settings, tStatus2& status) {
        settings = readSettings<Fields>(externalForm, primitiveID, status);
        if (status.isFatal()) return;
        task->primitives[primitiveID] = this;
        if constexpr (requires { settings.identifier; }) join(settings.identifier.device, status);
    }
    // Holds the unit until the primitive is unreserved. One that another task has gives kWrongState.
    void _takeUnit(tDigitalEngine::tUnit wanted, tStatus2& status);

    // Finds another primitive of the task. Gives kUndefined and null when there is none of that kind.
    template <class T> T* _find(u32 id, tStatus2& status) const {
        const auto found = task->primitives.find(id);
        T* const other = found == task->primitives.end() ? nullptr : dynamic_cast<T*>(found->second);
        if (!other) raise(status, kUndefined);
        return other;
    }
    template <class T, class Function> void _forEach(Function function) const {
        for (const auto& [id, primitive] : task->primitives)
            if (const T* const other = dynamic_cast<const T*>(primitive)) function(*other);
    }

    tDigitalEngine& _getEngine() const { return *task->board->digital; }

    const std::shared_ptr<tDigitalTask> task;
    std::atomic<bool> isAborted = false; // no stream waits meanwhile

  private:
    void join(const tGUID& device, tStatus2& status);
    template <class Action> void run(tRequest request, tStatus2& status, Action action);
    void unreserve();

    u32 primitiveID = kNoPrimitive;
    std::optional<u32> unit; // among the holds of the board
};

}
