#pragma once
// What the library for static digital I/O asks about a device. The base answers what follows from the device's
// channels, and a driver's class the rest.

#include "framework/devices/device_attributes.h"
#include "framework/digital/device_capabilities.h"
#include "framework/routing/primitive_settings_manager.h"

namespace nZVSDDX000 {

using nZVCDX100::tLineCaps, nZVCDX100::tPortCaps;

class iSDDXDeviceCapabilities : public nZVORB100::tInterface<iSDDXDeviceCapabilities, nZVORB100::tObject> {
  public:
    // This is called once, before any other function.
    virtual void initialize(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& device, tStatus2& status) = 0;

    virtual nZVORB100::tGUID getDeviceGUID() const = 0;
    virtual std::span<const tPortCaps> getPortCapsList() const = 0;
    virtual std::span<const tLineCaps> getPhysicalChannelWithPortList() const = 0;
    // Both give null when there is none.
    virtual const tLineCaps* findPhysicalChannelWithPortByName(std::u16string_view line) const = 0;
    virtual const tPortCaps* findPortCapsByNumber(u32 port) const = 0;
    virtual const std::u16string& getDeviceName() const = 0;
    virtual std::vector<const tLineCaps*> expandPhysicalChannel(std::u16string_view channel, tStatus2& status) = 0;
    virtual bool supportsTristate() const = 0;
    virtual bool getIsSimulated() const = 0;
    virtual void getDeviceAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                                    tStatus2& status) = 0;

    // A device without a watchdog answers the six questions about it with kUndefined.
    virtual bool hasWatchdog() const = 0;
    virtual u32 getWatchdogPorts(tStatus2& status) const = 0;
    virtual u32 getWatchdogCounterBits(tStatus2& status) const = 0;
    virtual const std::string& getWatchdogSupervisorName(tStatus2& status) const = 0;
    virtual double getWatchdogTimebase(tStatus2& status) const = 0;
    virtual double getShortestWatchdogTimeout(tStatus2& status) const = 0;
    virtual double getLongestWatchdogTimeout(tStatus2& status) const = 0;

    virtual bool supportsPowerUpStates() const = 0;
    virtual bool supportsLineAccess() const = 0;
    virtual bool supportsHandshaking() const = 0;
    virtual bool supportsOpenCollector() const = 0;
    virtual u32 getProductNumber() const = 0;
    virtual u32 getProductVariant() const = 0;
    virtual double getWarmUpTime() const = 0; // seconds
};

class tBaseDeviceCapabilities
    : public nZVORB100::tDerived<tBaseDeviceCapabilities, nZVCDX100::tDigDeviceCapabilities, iSDDXDeviceCapabilities> {
  public:
    using tDigDeviceCapabilities::initialize;
    void initialize(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& device, tStatus2& status) override;

    nZVORB100::tGUID getDeviceGUID() const override { return getGUID(); }
    std::span<const tPortCaps> getPortCapsList() const override { return getPorts(); }
    std::span<const tLineCaps> getPhysicalChannelWithPortList() const override { return getLines(); }
    const tLineCaps* findPhysicalChannelWithPortByName(std::u16string_view line) const override {
        return findPhysicalChannelByName(line);
    }
    const tPortCaps* findPortCapsByNumber(u32 port) const override {
        return port < getPorts().size() ? &getPorts()[port] : nullptr;
    }
    const std::u16string& getDeviceName() const override { return getName(); }
    std::vector<const tLineCaps*> expandPhysicalChannel(std::u16string_view channel, tStatus2& status) override;
    bool getIsSimulated() const override { return isSimulated; }
    void getDeviceAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier, iValue& value,
                            tStatus2& status) override;

  protected:
    std::string hostName;

  private:
    bool isSimulated = false;
};

}

DECLARE_IDENTITY(nZVSDDX000::iSDDXDeviceCapabilities);
DECLARE_IDENTITY(nZVSDDX000::tBaseDeviceCapabilities);
