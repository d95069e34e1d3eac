#pragma once
// Where the samples of a task can be read or written: the stream of one of its primitives. Experts report their
// terminals to the task.

#include "framework/experts/item_adder.h"
#include "framework/runtime/environment_id.h"
#include "framework/runtime/primitive_settings.h"

namespace nZVMSEL200 {

enum class tStreamFlavor : u8 { input, bufferInput, output, bufferOutput };

struct tTerminal {
    tEnvironmentID environment = {};
    u32 rawDataWidth = 0; // bytes of a scan
    u32 primitiveID = kNoPrimitive;
    tStreamFlavor streamFlavor = tStreamFlavor::input;

    bool isInput() const { return streamFlavor == tStreamFlavor::input || streamFlavor == tStreamFlavor::bufferInput; }
    friend bool operator==(const tTerminal&, const tTerminal&) = default;
};

class iTerminalProviderExpert : public nZVORB100::tInterface<iTerminalProviderExpert, nZVORB100::tObject> {
  public:
    // Returns whether the expert has any terminals.
    virtual bool addTerminals(iItemAdder<tTerminal>& terminals, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMSEL200::iTerminalProviderExpert);

using nZVMSEL200::iTerminalProviderExpert;
using nZVMSEL200::tStreamFlavor;
