#pragma once
// Switches the children of a device on another host, through a supervisor that works there.

#include "framework/broker/registered.h"
#include "plugin/module/child_devices/disabler.h"
#include "plugin/module/request_supervisor.h"

#include <optional>

namespace nZVQLR100 {

class tRemoteChildDeviceDisabler final : public iChildDeviceDisabler {
  public:
    static constexpr u32 kDisable = 430, kEnable = 431;

    explicit tRemoteChildDeviceDisabler(tDriverProxy parent) : device(std::move(parent)) {}

    void disableChildDevices(tStatus2& status) override { send(kDisable, status); }
    void enableChildDevices(tStatus2& status) override { send(kEnable, status); }

  private:
    void send(u32 request, tStatus2& status);

    const tDriverProxy device;
};

// Takes requests while it is reserved: kNullPointer at other times, kInternal for a request that it does not know.
class tRemoteChildDeviceDisablerSupervisor final
    : public tRegisteredDerived<tRemoteChildDeviceDisablerSupervisor, tRequestSupervisor> {
  public:
    void setSettings(const iPrimitiveSettings& settings, tStatus2& status) override;
    void reserve(tStatus2& status) override;
    void unreserve(tStatus2&) override { disabler.reset(); }
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;

  private:
    nZVORB100::tGUID device;
    std::optional<tChildDeviceDisabler> disabler;
};

// Creates the local or the remote disabler, according to the device's host.
std::unique_ptr<iChildDeviceDisabler> createChildDeviceDisabler(const tDriverProxy& device);

}
