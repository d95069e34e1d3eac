#pragma once
// What the kernel-side supervisors of an analog-output task have in common: they find their board, note each request in
// its log, and give back what they have committed when they go.

#include "framework/runtime/control_operation.h"
#include "framework/runtime/primitive_supervisor.h"
#include "simulation/analog_output/output_task.h"
#include "simulation/computer.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

// Gives null for a class that is not among these supervisors.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createAOSupervisor(std::string_view className, u32 runtimeID,
                                                                 tComputer& computer);

class tOutputSupervisor : public nZVMRL100::iKernelSupervisor {
  public:
    using tBlock = nZVMRL100::tFixedSizeControlParameterBlock;

    tOutputSupervisor(tComputer& owner, u32 runtimeID) : task(tOutputTask::of(runtimeID)), computer(owner) {}

    void control(u32 request, tBlock* in, tBlock* out, tStatus2& status) override;
    void enter(u32 phase, tStatus2& status) override;
    void abort(tStatus2&) override { task->isAborted = true; }
    void unwind(tStatus2&) override { task->isAborted = false; }

  protected:
    // It runs with the board's lock held. A request that the primitive does not know gives kOutOfRange.
    virtual void serve(u32 request, tBlock* in, tBlock* out, tStatus2& status) = 0;
    // Accepts the requests of the four control lists, for which nothing has to be done.
    static void accept(u32 request, tStatus2& status);

    // The settings name the board of the task. One without analog output gives kNoDevice.
    void findBoard(const tGUID& device, tStatus2& status);
    void noteSettings(tStatus2& status);
    // Destructors call this to give back what is still committed.
    void giveBack();
    tOutputEngine& getEngine() const { return *task->board->analogOutput; }

    const std::shared_ptr<tOutputTask> task;

  private:
    tComputer& computer;
};

}
