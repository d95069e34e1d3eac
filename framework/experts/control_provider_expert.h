#pragma once
// An expert whose primitives take part when a task is committed, started, stopped and uncommitted.

#include "framework/broker/object.h"
#include "framework/experts/item_adder.h"
#include "framework/runtime/control_operation.h"

namespace nZVMEL200 {

// The task runs the operations in the order in which they were added.
class iControlProviderExpert : public nZVORB100::tInterface<iControlProviderExpert, nZVORB100::tObject> {
  public:
    using tOperations = iItemAdder<tControlOperation>;

    virtual void addCommitControlOperations(tOperations& operations, tStatus2& status) = 0;
    virtual void addStartControlOperations(tOperations& operations, tStatus2& status) = 0;
    virtual void addStopControlOperations(tOperations& operations, tStatus2& status) = 0;
    virtual void addUncommitControlOperations(tOperations& operations, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iControlProviderExpert);

using nZVMEL200::iControlProviderExpert;
