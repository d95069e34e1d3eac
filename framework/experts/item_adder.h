#pragma once
// Where experts put what the framework collects from them, such as the control operations of a task.

#include "framework/status/status.h"

namespace nZVMEL200 {

template <class T> class iItemAdder {
  public:
    virtual ~iItemAdder() = default;
    virtual void add(const T& item, tStatus2& status) = 0;
};

}

using nZVMEL200::iItemAdder;
