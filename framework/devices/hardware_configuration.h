#pragma once
// A host's devices as users know them: names, products and channels. It is a snapshot of the moment in which it was
// opened; the channels are asked of a device's driver on first request. Products and accessories are read from the
// store.

#include "framework/broker/instance.h"
#include "framework/devices/channel_mapper.h"
#include "framework/devices/configuration_store.h"
#include "framework/devices/physical_channel.h"

#include <map>

namespace nZVMHWCF100 {

// A device that the host does not have gives kUnknownDevice, a channel that a device does not have
// kNoSuchPhysicalChannel.
class tDeviceConfiguration {
  public:
    using tGUID = nZVORB100::tGUID;
    using tNames = std::vector<std::u16string>;

    u32 getProductNumber(const tGUID& device, tStatus2& status) const;
    u32 getBusType(const tGUID& device, tStatus2& status) const;
    // Whether the device is without hardware.
    bool getPhantomDeviceState(const tGUID& device, tStatus2& status) const;
    std::u16string getDeviceIdentifier(const tGUID& device, tStatus2& status) const; // "Dev1"
    tGUID getDeviceGuidByDeviceIdentifier(std::u16string_view name, tStatus2& status) const;

    const std::vector<tPhysicalChannelInfo>& getPhysicalChannels(const tGUID& device, tStatus2& status);
    // Null when the device has none of that name.
    const tPhysicalChannelInfo* findPhysicalChannel(const tGUID& device, std::u16string_view name, tStatus2& status);

    // The experts that serve a channel, that of its device first. Empty on an error.
    tExpertChain getExpertChain(const tGUID& device, const tPhysicalChannelInfo& channel, tStatus2& status);
    std::vector<tConnectedAccessory> getConnectedAccessoriesForDevice(const tGUID& device, tStatus2& status) const;
    // Raises kNullPointer and returns null when the host has none.
    const tConfigurationStore* getStorage(tStatus2& status) const;

    // The lines of "port0" or of "port0/line0:3", as "port0/line0" and so on.
    tNames expandPortPhysicalChannel(const tGUID& device, std::u16string_view name, tStatus2& status);
    // Returns 0 for a name that is not a port.
    u32 getNumLinesInPort(const tGUID& device, std::u16string_view name, tStatus2& status);
    // The names begin with the device: "Dev1/port0".
    tNames getFilteredDevicePhysicalChannelsFromUsageType(std::u16string_view deviceName, u32 usageType,
                                                          tStatus2& status);

  private:
    friend class tMHWConfiguration;
    explicit tDeviceConfiguration(const tMHWConfiguration& owner) : configuration(owner) {}

    const tMHWConfiguration& configuration;
    const tConfigurationStore* store = nullptr;
    std::vector<tConfiguredDevice> devices;
    std::map<tGUID, tOwned<iParentPhysicalChannelMapper>> mappers; // created on first request
    std::map<tGUID, std::vector<tPhysicalChannelInfo>> channels;
};

class tMHWConfiguration {
  public:
    // An empty name is this machine.
    tMHWConfiguration(std::string_view hostName, tStatus2& status);
    tMHWConfiguration(const tMHWConfiguration&) = delete;
    tMHWConfiguration& operator=(const tMHWConfiguration&) = delete;

    tDeviceConfiguration& getDeviceConfiguration() { return devices; }
    const tDeviceConfiguration& getDeviceConfiguration() const { return devices; }

  private:
    tDeviceConfiguration devices{*this};
};

}

using nZVMHWCF100::tMHWConfiguration;
using nZVMHWCF100::tPhysicalChannelInfo;
