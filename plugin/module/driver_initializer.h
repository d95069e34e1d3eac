#pragma once
// Brings a board up: its FPGA gets its images, a blank EEPROM its header, and the host learns the board's constants.

#include "framework/broker/registered.h"
#include "framework/runtime/driver.h"

namespace nZVQLR100 {

class tDriverInitializer final : public tRegistered<tDriverInitializer, nZVMRL100::iDriverInitializer> {
  public:
    void initialize(const tDriverProxy& device, tStatus2& status) override;
};

// Nothing has to be done when a board is removed.
class tDriverFinalizer final : public tRegistered<tDriverFinalizer, nZVMRL120::iDriverFinalizer> {
  public:
    void finalize(const tDriverProxy&, tStatus2&) override {}
};

}
