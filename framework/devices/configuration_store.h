#pragma once
// What a host remembers about its devices, whether they are up or not: names, products, and values that drivers keep
// there. Values belong to a capability of the device, such as being calibrated.

#include "framework/broker/guid.h"
#include "framework/status/status.h"

#include <functional>
#include <map>
#include <mutex>
#include <span>
#include <string>
#include <vector>

// USB is the only bus that has a type of its own.
constexpr u32 kUnknownBusType = 0, kUSBBusType = 12586;

struct tConfiguredDevice {
    using tGUID = nZVORB100::tGUID;
    using tProperties = std::map<u32, std::vector<u8>>;

    tGUID guid;
    std::u16string name; // "Dev1"
    u32 productNumber = 0;
    std::string channelSupplierClass = {}; // tells which channels the device has; empty when it has none
    std::string topographyClass = {};      // of its terminals; empty when it has none
    u32 busType = kUnknownBusType;
    std::map<u32, u32> numbers = {}; // properties of the device itself
    std::map<tGUID, tProperties> capabilities = {};
    std::map<u32, std::u16string> texts = {}; // properties of the device itself, too
    std::string channelMapperClass = {};      // tells which experts a channel needs beside the device's; may be empty
};

// What the store knows beside devices: an accessory, its connection to a board, and the children of a connection.
struct tConfiguredObject {
    using tGUID = nZVORB100::tGUID;

    tGUID guid;
    tGUID objectClass = {};
    std::map<u32, u32> numbers = {};
    std::map<u32, tGUID> references = {}; // to devices and other objects
    std::vector<tGUID> children = {};
};

// The device with that GUID, or that name without regard to case. Raises kUnknownDevice and returns null when it is not
// among them.
const tConfiguredDevice* findDevice(std::span<const tConfiguredDevice> devices, const nZVORB100::tGUID& device,
                                    tStatus2& status);
const tConfiguredDevice* findDevice(std::span<const tConfiguredDevice> devices, std::u16string_view name,
                                    tStatus2& status);

// What a calibrated device keeps there: its constants as one block of 32-bit words.
inline constexpr nZVORB100::tGUID kCalibrationCapability{
    {0xD5, 0x16, 0x20, 0x5E, 0x2F, 0xE4, 0x38, 0x03, 0x11, 0x5B, 0x8B, 0xEF, 0x28, 0x87, 0x5D, 0x96}};
constexpr u32 kCalibrationConstants = 0xE2C00014;

// Properties that every device answers.
struct tDeviceProperty {
    static constexpr u32 kProductNumber = 0x58C00010, kIsPresent = 0x58C00023, kIsWithoutHardware = 0x58C00025,
                         kCalibrationStatus = 0x5AC00024;
};

// Properties of the connection between a board and an accessory. The last one is that of a connection's child.
struct tConnectionProperty {
    static constexpr u32 kBoard = 0x20C0001E, kAccessory = 0x20C0001F, kConnectorNumber = 0x58C00021,
                         kEnablesColdJunction = 0x58C00015;
};
// Children of this class have no say in whether the cold-junction sensor of an accessory is used.
inline constexpr nZVORB100::tGUID kNeutralChildClass{
    {0xF2, 0x17, 0xFA, 0xF1, 0x4D, 0x84, 0x3F, 0xD9, 0x39, 0xE8, 0xCF, 0x0A, 0xF3, 0xA0, 0xEE, 0x83}};

struct tConnectedAccessory {
    nZVORB100::tGUID accessory, connection;
};

class IwqsObjectEZPtr;

class tConfigurationStore {
  public:
    using tGUID = nZVORB100::tGUID;

    // The store serves that host for as long as it lives; an empty name is this machine.
    explicit tConfigurationStore(std::string_view hostName = {});
    ~tConfigurationStore();
    tConfigurationStore(const tConfigurationStore&) = delete;
    tConfigurationStore& operator=(const tConfigurationStore&) = delete;

    // Raises kNoConfiguration and returns null when the host has no store.
    static tConfigurationStore* find(std::string_view hostName, tStatus2& status);

    // Replaces a device with the same GUID, if there is one.
    void addDevice(tConfiguredDevice device);
    std::vector<tConfiguredDevice> getDevices() const;
    // Replaces an object with the same GUID, if there is one.
    void addObject(tConfiguredObject object);

    // A device or another object; an empty pointer when the store has none with that GUID.
    IwqsObjectEZPtr getObject(const tGUID& guid, tStatus2& status) const;
    // The accessories are listed in the order in which they were connected.
    std::vector<tConnectedAccessory> getConnectedAccessories(const tGUID& device, tStatus2& status) const;

    // Raises kUnknownDevice for an unknown device.
    tGUID findDevice(std::u16string_view name, tStatus2& status) const;
    std::u16string getDeviceName(const tGUID& device, tStatus2& status) const;
    std::string getTopographyClass(const tGUID& device, tStatus2& status) const;
    // A property that the device does not have gives kUnknownDevice, too.
    u32 getNumber(const tGUID& device, u32 property, tStatus2& status) const;
    std::u16string getText(const tGUID& device, u32 property, tStatus2& status) const;

    // An unknown device gives kUnknownDevice, a capability or property that it does not have kNoSuchProperty.
    void setProperty(const tGUID& device, const tGUID& capability, u32 property, std::span<const u8> value,
                     tStatus2& status);
    std::vector<u8> getProperty(const tGUID& device, const tGUID& capability, u32 property, tStatus2& status) const;

    // Called before an object or a number is read; an error that it raises is that of the read.
    std::function<void(tStatus2&)> beforeRead;

  private:
    friend class IwqsObjectEZPtr;
    // Applies `read` to an object that is not a device. Raises kUnknownDevice when there is no such object.
    template <class Read> auto readObject(const tGUID& guid, tStatus2& status, Read read) const;
    std::unique_lock<std::mutex> beginRead(tStatus2& status) const;
    const tConfiguredObject* findObject(const tGUID& guid) const;

    mutable std::mutex lock;
    std::vector<tConfiguredDevice> devices;
    std::vector<tConfiguredObject> objects;
};

// A device or another object in the configuration store of its host, or nothing.
class IwqsObjectEZPtr {
  public:
    IwqsObjectEZPtr() = default;
    IwqsObjectEZPtr(const tConfigurationStore& configuration, const nZVORB100::tGUID& device)
        : store(&configuration), guid(device) {}

    explicit operator bool() const { return store != nullptr; }

    // Raises kNullPointer when there is no object.
    nZVORB100::tGUID getDeviceGUID(tStatus2& status) const;
    // Returns 0 on an error: kNullPointer when there is no object, kUnknownDevice when it does not have the property.
    u32 getU32Property(u32 property, tStatus2& status) const;
    // Fails like getU32Property, and then returns an empty text.
    std::u16string getTextProperty(u32 property, tStatus2& status) const;
    // What the driver keeps for a capability of the device; empty on an error.
    std::vector<u8> getProperty(const nZVORB100::tGUID& capability, u32 property, tStatus2& status) const;

    // The object that a property refers to; raises kNullPointer when either is missing.
    IwqsObjectEZPtr getObjectProperty(u32 property, tStatus2& status) const;
    // A child that is gone from the store is an empty pointer.
    std::vector<IwqsObjectEZPtr> getChildren(tStatus2& status) const;
    bool isOfClass(const nZVORB100::tGUID& objectClass, tStatus2& status) const;

  private:
    bool isThere(tStatus2& status) const;

    const tConfigurationStore* store = nullptr;
    nZVORB100::tGUID guid;
};
