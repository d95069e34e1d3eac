#pragma once
// The expert of digital tasks on boards whose ports follow no clock.

#include "framework/digital/device_expert.h"

namespace nZVQLX100 {

class tQIODigDeviceExpert : public tRegisteredDerived<tQIODigDeviceExpert, nZVCDX100::tDigDeviceExpert> {
  public:
    void compile(tStatus2& status) override;

  protected:
    std::unique_ptr<nZVCDX100::tDigDeviceCapabilities> _createDeviceCapabilities() override;
    std::unique_ptr<nZVCDX100::tImmedDigSettingsBuilder> _createImmedSettingsBuilder() override;

    // Raises kLineIsInputOnly when an output task has a line that is an input only.
    void _verifyOutputLines(tStatus2& status);
};

}
