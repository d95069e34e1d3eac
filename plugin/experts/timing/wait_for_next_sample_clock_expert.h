#pragma once
// Lets a task's user wait for the next sample clock.

#include "framework/attributes/task_facade.h"
#include "framework/broker/registered.h"
#include "framework/experts/timing_expert.h"

#include <optional>

namespace nZVQLX100 {

// Converts to milliseconds, rounded up; -1 and infinity wait for ever. Raises kInvalidTimeout and returns 0 for a value
// that is not a valid timeout.
u32 convertTimeout(double seconds, tStatus2& status);

class tWaitForNextSampleClockExpert final
    : public tRegistered<tWaitForNextSampleClockExpert, nZVMEL200::iWaitForNextSampleClockExpert> {
  public:
    tWaitForNextSampleClockExpert() = default;
    explicit tWaitForNextSampleClockExpert(nZVMEL200::iTaskFacade& owner) : task(&owner) {}

    // Sets the primitive that waits. Each commit calls this, since the primitive of a new runtime knows no timeout yet.
    void setPrimitive(u32 id) {
        primitive = id;
        timeout.reset();
    }

    bool waitForNextSampleClock(double seconds, tStatus2& status) override;

  private:
    void wait(double seconds, tStatus2& status);

    nZVMEL200::iTaskFacade* task = nullptr;
    u32 primitive = kNoPrimitive;
    std::optional<double> timeout; // as the primitive knows it
};

}
