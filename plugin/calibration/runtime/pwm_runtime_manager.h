#pragma once
// Drives the calibration PWM: a filtered pulse train on the board, whose mean the analog input can measure.

#include "framework/runtime/driver_proxy.h"
#include "plugin/hardware/runtime/scoped_runtime.h"

namespace nZVQLR100 {

class tCalPWMRuntimeManager {
  public:
    explicit tCalPWMRuntimeManager(tDriverProxy board) : device(std::move(board)) {}
    ~tCalPWMRuntimeManager();

    // An earlier runtime is destroyed first.
    void createRuntime(tStatus2& status);
    // Switches the PWM off and takes all of the runtime down, whatever fails on the way.
    void destroyRuntime(tStatus2& status);
    // The word has the on-ticks of a 40 MHz timebase in the low 16 bits, off-ticks in the high ones; 0 switches the PWM
    // off. Raises kNullPointer without a runtime.
    void writeControl(u32 word, tStatus2& status);

  private:
    const tDriverProxy device;
    std::optional<tScopedRuntime> runtime; // committed while it is there
    u32 primitiveID = kNoPrimitive;
};

}
