#pragma once
// The base of a supervisor that has nothing to do in most of its phases.
//
//   class tProxySupervisor : public tPassiveSupervisor<tRegistered<tProxySupervisor, iPrimitiveSupervisor>> { ... };

#include "framework/runtime/primitive_supervisor.h"

template <class Base> class tPassiveSupervisor : public Base {
  public:
    void attach(tStatus2&) override {}
    void reserve(tStatus2&) override {}
    void commit(tStatus2&) override {}
    void uncommit(tStatus2&) override {}
    void unreserve(tStatus2&) override {}
    void detach(tStatus2&) override {}
    void abort(tStatus2&) override {}
    void unwind(tStatus2&) override {}
};
