#pragma once
// The base of supervisors that only answer requests: they have nothing to do in most phases.

#include "framework/runtime/primitive_settings.h"
#include "framework/runtime/primitive_supervisor.h"

namespace nZVQLR100 {

class tRequestSupervisor : public nZVORB100::tInterface<tRequestSupervisor, iPrimitiveSupervisor> {
  public:
    void initialize(const iPrimitiveSettings& settings, nZVORB100::tObject&, tStatus2& status) override {
        setSettings(settings, status);
    }
    void attach(tStatus2&) override {}
    void commit(tStatus2&) override {}
    void uncommit(tStatus2&) override {}
    void detach(tStatus2&) override {}
    void abort(tStatus2&) override {}
    void unwind(tStatus2&) override {}
};

}
