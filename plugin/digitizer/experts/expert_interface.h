#pragma once
// What a digitizer's device expert offers to a client that fetches through the mega primitive, as calibration does:
//
//   auto* const digitizer = castTo<iHSDDeviceExpert>(task.queryExpert<iDeviceExpert>(status));

#include "framework/broker/object.h"
#include "framework/status/status.h"

#include <span>
#include <string>

namespace nZVHSDR4QLR100 {
class iEepromMap;
class tGroupedUSettings;
}

namespace nZVHSDE4QLR100 {

// The functions that work on attributes raise kDigitizerNotOpen while the device is not open.
class iHSDDeviceExpert : public nZVORB100::tInterface<iHSDDeviceExpert, nZVORB100::tObject> {
  public:
    // The expert owns the map. It is null until the device has been opened.
    virtual nZVHSDR4QLR100::iEepromMap* getEepromMap() = 0;

    // The U settings with the fetch attributes as they are now. Nothing is compiled, so the task may be running.
    virtual void buildFetchSettings(nZVHSDR4QLR100::tGroupedUSettings& settings, tStatus2& status) = 0;
    // While kVerifyFetchOnCompile is 0, `buildFetchSettings` sees only the changes that these two have announced.
    // The channels are physical ones.
    virtual void invalidateChannelAttribute(u32 id, std::span<const std::u16string> channelNames, tStatus2& status) = 0;
    virtual void invalidateDeviceAttribute(u32 id, tStatus2& status) = 0;

    // The primitives of the U and of the K settings; 0xFFFFFFFF on an error.
    virtual u32 getAcquisitionPrimitiveId(tStatus2& status) const = 0;
    virtual u32 getConfigurationPrimitiveId(tStatus2& status) const = 0;
};

}
