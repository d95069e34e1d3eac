#pragma once
// The base of supervisors that only answer requests: they have nothing to do in most phases.

#include "framework/runtime/passive_supervisor.h"
#include "framework/runtime/primitive_settings.h"

namespace nZVQLR100 {

class tRequestSupervisor : public tPassiveSupervisor<nZVORB100::tInterface<tRequestSupervisor, iPrimitiveSupervisor>> {
  public:
    void initialize(const iPrimitiveSettings& settings, nZVORB100::tObject&, tStatus2& status) override {
        setSettings(settings, status);
    }
};

}
