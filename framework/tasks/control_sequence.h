#pragma once
// The control operations that are in effect in a runtime. What was done can be taken back at any time, the last
// operation first.

#include "framework/experts/item_adder.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/runtime.h"

namespace nZVMEL200 {

using tControlOperations = tItemList<tControlOperation>;

class tControlSequence {
  public:
    // Ends at the first operation that fails.
    void run(tRuntime& runtime, const tControlOperations& operations, tStatus2& status);
    // Runs all, whatever fails: for those that take something back. This and the next one need no memory.
    void finish(tRuntime& runtime, const tControlOperations& operations, tStatus2& status);
    // Takes back what is in effect still.
    void undo(tRuntime& runtime, tStatus2& status);

  private:
    void send(tRuntime& runtime, const tControlOperation& operation, tStatus2& status);
    void note(const tControlOperation& done);

    std::vector<tControlOperation> inEffect;
};

}
