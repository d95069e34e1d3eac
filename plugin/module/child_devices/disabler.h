#pragma once
// The devices that a driver lists as the children of its own are switched off while its EEPROM is worked on.

#include "framework/runtime/driver_proxy.h"
#include "framework/status/always.h"

namespace nZVQLR100 {

class iChildDeviceDisabler {
  public:
    virtual ~iChildDeviceDisabler() = default;
    // Last to first. After a failure those that were disabled are enabled again.
    virtual void disableChildDevices(tStatus2& status) = 0;
    // First to last; a failure does not stop the others.
    virtual void enableChildDevices(tStatus2& status) = 0;
};

// For a device of this host. The children are listed anew for each operation. -50002 for one whose driver has no
// client, or a client that cannot be switched.
class tChildDeviceDisabler final : public iChildDeviceDisabler {
  public:
    explicit tChildDeviceDisabler(tDriverProxy parent) : device(std::move(parent)) {}

    void disableChildDevices(tStatus2& status) override;
    void enableChildDevices(tStatus2& status) override;

  private:
    const tDriverProxy device;
};

// Disables the children now, and enables them when the scope is left, whatever has failed by then.
inline auto disableChildren(iChildDeviceDisabler& disabler, tStatus2& status) {
    guarded(status, [&] { disabler.disableChildDevices(status); });
    return tFinally(status, [&disabler](tStatus2& own) { disabler.enableChildDevices(own); });
}

}
