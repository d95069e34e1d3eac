#pragma once
// Where experts put what the framework collects from them, such as the control operations of a task.

#include "framework/status/guard.h"
#include "framework/status/status.h"

#include <vector>

namespace nZVMEL200 {

template <class T> class iItemAdder {
  public:
    virtual ~iItemAdder() = default;
    virtual void add(const T& item, tStatus2& status) = 0;
};

template <class T> class tItemList final : public iItemAdder<T> {
  public:
    void add(const T& item, tStatus2& status) override {
        guarded(status, [&] { list.push_back(item); });
    }
    std::vector<T> list;
};

}

using nZVMEL200::iItemAdder;
