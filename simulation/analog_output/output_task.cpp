#include "simulation/analog_output/output_task.h"

#include "simulation/supervisors/runtime_state.h"

namespace nSimulation {

std::shared_ptr<tOutputTask> tOutputTask::of(u32 runtimeID) { return getRuntimeState<tOutputTask>(runtimeID); }

}
