#pragma once
// The expert that serves a device in a task. The framework makes it by class name and takes it through these steps:
//
//   initialize, createChannel for each channel, then as often as something changes: analyzeChannels, analyzeTiming,
//   compile
//
// Compiling commits the settings of the runtime primitives that the task needs, through the task facade.

#include "framework/devices/configuration_store.h"
#include "framework/experts/channel_expert.h"
#include "framework/experts/physical_channel_configuration.h"

#include <span>

namespace nZVMEL200 {

class iDeviceExpertAccessor : public nZVORB100::tInterface<iDeviceExpertAccessor, nZVORB100::tObject> {
  public:
    // The part of the expert that has the interface, owned by the expert; null when none has. Use queryInterface below.
    virtual nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) = 0;
    // Null when the expert has none of that ID.
    virtual iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) = 0;
};

// What a channel is connected to: the device at hand, then the devices between it and the board, and the board itself.
class tPhysicalChannelConfigurationItr {
  public:
    explicit tPhysicalChannelConfigurationItr(std::span<const tPhysicalChannelConfiguration> fromHereToBoard)
        : chain(fromHereToBoard) {}

    const tPhysicalChannelConfiguration& getPhysicalChannelConfigurationRef() const { return chain.front(); }
    tPhysicalChannelConfigurationItr getParentPhysicalChannelConfigurationItr() const {
        return tPhysicalChannelConfigurationItr(chain.subspan(1));
    }

  private:
    std::span<const tPhysicalChannelConfiguration> chain;
};

class iDeviceExpert : public nZVORB100::tInterface<iDeviceExpert, iDeviceExpertAccessor> {
  public:
    // The task lives longer than the expert.
    virtual void initialize(iTaskFacade& task, IwqsObjectEZPtr device, tStatus2& status) = 0;
    // An accessory's parent is the device that it is connected to.
    virtual void setParentExpert(iDeviceExpert& parent, tStatus2& status) = 0;
    virtual void addChildExpert(iDeviceExpert& child, tStatus2& status) = 0;
    // This is called before the child is destroyed, for experts that keep a list of their children.
    virtual void removeChildExpert(iDeviceExpert&) {}

    // The device expert owns the channel expert. Returns null on an error.
    virtual iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                          tStatus2& status) = 0;
    // Takes the channel out of the task.
    virtual void disableChannel(std::u16string_view name, tStatus2& status) = 0;

    virtual void exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) = 0;

    virtual void analyzeChannels(tStatus2& status) = 0;
    virtual void analyzeTiming(tStatus2& status) = 0;
    virtual void compile(tStatus2& status) = 0;
};

// The part of the expert that is a T, or null.
template <class T> T* queryInterface(iDeviceExpertAccessor& expert, tStatus2& status) {
    return castTo<T>(status.isFatal() ? nullptr : expert.queryExpertInterface(&T::___classID, status));
}

}

DECLARE_IDENTITY(nZVMEL200::iDeviceExpertAccessor);
DECLARE_IDENTITY(nZVMEL200::iDeviceExpert);

using nZVMEL200::iDeviceExpert;
using nZVMEL200::tPhysicalChannelConfigurationItr;
