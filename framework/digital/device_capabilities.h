#pragma once
// The ports and lines of a device, as its driver lists them.

#include "framework/devices/hardware_configuration.h"

namespace nZVCDX100 {

struct tPortCaps {
    u32 number, lineCount;

    u32 getByteCount() const { return (lineCount + 7) / 8; }
};

struct tLineCaps {
    std::u16string name; // "port1/line3"
    u32 port, line;      // the line is numbered within its port
};

// Splits "Dev1/port0/line3" into "Dev1" and "port0/line3". A leading slash is ignored.
std::pair<std::u16string_view, std::u16string_view> parseFullyQualifiedPhysicalChannel(std::u16string_view name);

class tDigDeviceCapabilities : public nZVORB100::tInterface<tDigDeviceCapabilities, nZVORB100::tObject> {
  public:
    // This is called once, before anything else. An empty host name is this machine.
    virtual void initialize(std::string_view hostName, const IwqsObjectEZPtr& device, tStatus2& status);

    const nZVORB100::tGUID& getGUID() const { return guid; }
    const std::u16string& getName() const { return name; }
    // The ports are in the order of their numbers, which begin at 0.
    std::span<const tPortCaps> getPorts() const { return ports; }
    std::span<const tLineCaps> getLines() const { return lines; }

    // Null when the device has no such line.
    const tLineCaps* findPhysicalChannelByName(std::u16string_view line) const;
    // Whether the device has a channel of that name, of whatever kind.
    bool hasPhysicalChannel(std::u16string_view channel, tStatus2& status) const;
    // The lines of a port, a line or a range, in the order of the name; raises kNoSuchPhysicalChannel for anything
    // else.
    std::vector<const tLineCaps*> expand(std::u16string_view channel, tStatus2& status) const;

  private:
    std::unique_ptr<tMHWConfiguration> configuration;
    nZVORB100::tGUID guid;
    std::u16string name;
    std::vector<tPortCaps> ports;
    std::vector<tLineCaps> lines;
};

}

DECLARE_IDENTITY(nZVCDX100::tDigDeviceCapabilities);
