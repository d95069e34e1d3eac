#pragma once
// How the framework sees the expert that times a task, and the one that waits for its next sample.

#include "framework/attributes/attribute_base.h"

namespace nZVMEL200 {

class iTimingExpert : public nZVORB100::tInterface<iTimingExpert, nZVORB100::tObject> {
  public:
    // Null when the expert has no attribute of that ID.
    virtual iAttribute* getAttribute(u32 id, tStatus2& status) = 0;
    virtual void exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) = 0;
};

class iWaitForNextSampleClockExpert : public nZVORB100::tInterface<iWaitForNextSampleClockExpert, nZVORB100::tObject> {
  public:
    // Seconds; -1 waits for ever. Gives whether the sample clock had come already.
    virtual bool waitForNextSampleClock(double timeout, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iTimingExpert);
DECLARE_IDENTITY(nZVMEL200::iWaitForNextSampleClockExpert);
