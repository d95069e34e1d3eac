#pragma once
// The framework's entry point for a device: checks and resets it, answers its attributes, and gives out everything else
// that the plug-in has for it.

#include "framework/calibration/calibration_manager.h"
#include "framework/devices/device_attributes.h"
#include "framework/experts/digital_power_up_states.h"
#include "framework/runtime/driver.h"
#include "plugin/hardware/eeprom/runtime_manager.h"
#include "plugin/module/attribute_reflector.h"
#include "plugin/module/device_part.h"

#include <map>

namespace nZVQLR100 {

class tDriverClient final
    : public tRegistered<tDriverClient, nZVMRL120::iDriverClient, nZVMRL100::iDriverClientCompatibilityAdapter,
                         nZVCAL100::iCalibrationManagerBroker, nZVDCL100::iReadableDeviceAttributes,
                         nZVDCL100::iWriteableDeviceAttributes, nZVMEL200::iDigitalPowerupStatesAccessor> {
  public:
    void initialize(const tDriverProxy& device, tStatus2& status) override;
    void checkDeviceIdentity(tStatus2& status) override;
    void resetDevice(tStatus2& status) override;
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) override;

    void compatibilityOpen(tStatus2& status) override;
    void compatibilityClose(tStatus2& status) override;

    nZVCAL110::iCalibrationManager* createCalibrationManager(tStatus2& status) override;
    void releaseCalibrationManager(tStatus2& status) override;

    // The lab board's instruments are asked first. Only they have attributes that can be set.
    void getAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                      tStatus2& status) override;
    void setAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, const iValue& value,
                      tStatus2& status) override;
    void resetAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, tStatus2& status) override;

    std::string getPowerupStatesExpertClassName(tStatus2& status) override;

  private:
    nZVORB100::tObject* answer(std::string_view wanted, tStatus2& status);
    nZVORB100::tObject* getPart(std::string_view className, tStatus2& status);
    nZVORB100::tObject* getStorage(tStatus2& status);
    nZVORB100::tObject* getDeviceAttributes(tStatus2& status);
    // The lab board's attributes; null on all other boards, and until the device's attributes are first requested.
    template <class Interface> Interface* findLabAttributes();
    void send(u32 request, tStatus2& status) { proxy->control(request, nullptr, nullptr, status); }

    std::optional<tDriverProxy> proxy;
    const tDeviceDescriptor* board = nullptr;
    bool withoutHardware = false;

    std::optional<tAttributeReflector> reflector;
    tOwned<tQIOEEPROMRuntimeManager> storage;
    std::map<std::string, tOwned<iDevicePart>, std::less<>> parts;
    std::vector<tOwned<nZVCAL110::iCalibrationManager>> calibrationManagers;
};

// Which manager calibrates the device.
std::string_view chooseCalibrationManagerClass(const tDevice& device);

}
