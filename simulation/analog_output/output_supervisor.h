#pragma once
// What the kernel-side supervisors of an analog-output task have in common: they find their board, note each request in
// its log, and give back what they have committed when they go.

#include "framework/runtime/control_operation.h"
#include "framework/runtime/primitive_supervisor.h"
#include "simulation/analog_output/output_task.h"
#include "simulation/computer.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

// Null when the class is none of these.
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
    // With the board's lock held. A request that the primitive does not know gives -50003.
    virtual void serve(u32 request, tBlock* in, tBlock* out, tStatus2& status) = 0;
    // For those of the four control lists that need nothing done.
    static void accept(u32 request, tStatus2& status);

    // The settings name the board of the task; -50002 when it has no analog output.
    void findBoard(const tGUID& device, tStatus2& status);
    void noteSettings(tStatus2& status);
    // For the destructors.
    void giveBack();
    tOutputEngine& getEngine() const { return *task->board->analogOutput; }

    const std::shared_ptr<tOutputTask> task;

  private:
    tComputer& computer;
};

}
