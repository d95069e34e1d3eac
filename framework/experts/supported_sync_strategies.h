#pragma once
// How several devices can be made to sample in step.

#include "framework/broker/object.h"
#include "framework/experts/item_adder.h"

#include <string>

namespace nZVMEL200 {

class iSupportedSyncStrategies : public nZVORB100::tInterface<iSupportedSyncStrategies, nZVORB100::tObject> {
  public:
    // Adds the class names of the strategies.
    virtual void getSupportedSyncStrategies(iItemAdder<std::string>& names, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iSupportedSyncStrategies);
