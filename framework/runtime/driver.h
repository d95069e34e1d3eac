#pragma once
// What the classes that serve a device implement. The driver broker makes them by the names that the device's driver
// gives (driver_broker.h).

#include "framework/broker/instance.h"
#include "framework/runtime/driver_proxy.h"

namespace nZVMRL100 {

using nZVMRL120::tDriverProxy;

// Brings a device up, once, before its first use.
class iDriverInitializer : public nZVORB100::tInterface<iDriverInitializer, nZVORB100::tObject> {
  public:
    virtual void initialize(const tDriverProxy& device, tStatus2& status) = 0;
};

// Lets a program that drives the device on its own take it over, and gives it back.
class iDriverClientCompatibilityAdapter
    : public nZVORB100::tInterface<iDriverClientCompatibilityAdapter, nZVORB100::tObject> {
  public:
    virtual void compatibilityOpen(tStatus2& status) = 0;
    virtual void compatibilityClose(tStatus2& status) = 0;
};

}

namespace nZVMRL120 {

class iDriverFinalizer : public nZVORB100::tInterface<iDriverFinalizer, nZVORB100::tObject> {
  public:
    virtual void finalize(const tDriverProxy& device, tStatus2& status) = 0;
};

// The object through which the framework reaches everything else of a device.
class iDriverClient : public nZVORB100::tInterface<iDriverClient, nZVORB100::tObject> {
  public:
    virtual void initialize(const tDriverProxy& device, tStatus2& status) = 0;
    // Checks that the device is what it says it is.
    virtual void checkDeviceIdentity(tStatus2& status) = 0;
    virtual void resetDevice(tStatus2& status) = 0;
    // The object that answers for the wanted interface, owned by the client; null when there is none.
    virtual nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) = 0;
};

// Asks the client for the interface T, whose class name is given; null when the device does not have it.
template <class T> T* queryInterface(iDriverClient& client, std::string_view className, tStatus2& status) {
    const auto wanted = nZVORB100::tClass::forName(className, status.plain());
    return castTo<T>(status.isFatal() ? nullptr : client.queryInterface(wanted, status));
}

}

DECLARE_IDENTITY(nZVMRL100::iDriverInitializer);
DECLARE_IDENTITY(nZVMRL100::iDriverClientCompatibilityAdapter);
DECLARE_IDENTITY(nZVMRL120::iDriverFinalizer);
DECLARE_IDENTITY(nZVMRL120::iDriverClient);
