#pragma once
// The child devices that a device's driver lists are disabled while the device's EEPROM is accessed.

#include "framework/runtime/driver_proxy.h"
#include "framework/status/always.h"

namespace nZVQLR100 {

class iChildDeviceDisabler {
  public:
    virtual ~iChildDeviceDisabler() = default;
    // Disables the children from last to first. After a failure those that were disabled are enabled again.
    virtual void disableChildDevices(tStatus2& status) = 0;
    // Enables the children from first to last; a failure does not stop the others.
    virtual void enableChildDevices(tStatus2& status) = 0;
};

// The disabler for a device of this host. The children are listed anew for each operation. Raises kNoDevice for a child
// whose driver has no client, or a client that cannot be switched.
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
