#pragma once
// A sequence knows which control operations are in effect in a runtime. It can take them back at any time, the last
// operation first.

#include "framework/experts/item_adder.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/runtime.h"

namespace nZVMEL200 {

using tControlOperations = tItemList<tControlOperation>;

class tControlSequence {
  public:
    // The run ends at the first operation that fails.
    void run(tRuntime& runtime, const tControlOperations& operations, tStatus2& status);
    // All operations run, whatever fails, as those that take something back must. This and `undo` allocate nothing.
    void finish(tRuntime& runtime, const tControlOperations& operations, tStatus2& status);
    // This takes back what is still in effect.
    void undo(tRuntime& runtime, tStatus2& status);

  private:
    void send(tRuntime& runtime, const tControlOperation& operation, tStatus2& status);
    void note(const tControlOperation& done);

    std::vector<tControlOperation> inEffect;
};

}
