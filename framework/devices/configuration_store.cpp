/*
 * Keeps the devices and other objects of a host in two lists behind one mutex, and finds them by
 * GUID or name. An IwqsObjectEZPtr holds only a store pointer and a GUID, so its property reads go
 * back to the store, take the lock anew and see the present contents; the store must outlive it.
 * Reads of objects and numbers pass through beginRead, which calls beforeRead first. Errors travel
 * in the status, and lookups that receive a fatal one give null, 0 or an empty value.
 */
#include "framework/devices/configuration_store.h"

#include "framework/platform/current_host.h"
#include "framework/platform/host_name.h"
#include "framework/status/catalogue/platform.h"
#include "framework/status/device_names.h"
#include "framework/status/report.h"
#include "framework/values/case_folding.h"

#include <algorithm>
#include <cstdio>

namespace {

tByHost<tConfigurationStore> stores;

// The device among these, which may be constant, or null.
template <class Devices> auto find(Devices& devices, const nZVORB100::tGUID& device, tStatus2& status)
    -> decltype(devices.data()) {
    if (status.isFatal()) return nullptr;
    const auto found = std::ranges::find(devices, device, &tConfiguredDevice::guid);
    // This points into the caller's container and holds only until that changes, so the store's
    // methods use it under the lock and hand out copies.
    if (found != devices.end()) return &*found;
    raise(status, kUnknownDevice, aboutDevice(device));
    return nullptr;
}

// Properties have no names, so the report gives the number. An object that is no device is told by its GUID.
tReport aboutProperty(const tConfiguredDevice* device, const nZVORB100::tGUID& guid, u32 property) {
    // The text takes 9 characters for "property ", 10 for the number and 1 for the terminator, 20
    // in all.
    char name[24];
    std::snprintf(name, sizeof name, "property 0x%08X", property);
    return (device ? aboutDevice(device->name) : aboutDevice(guid)).add(tReportKey::name, toUtf16(name));
}

// A device's value, or null.
template <class Devices> auto findProperty(Devices& devices, const nZVORB100::tGUID& device,
                                           const nZVORB100::tGUID& capability, u32 property, tStatus2& status)
    -> decltype(&devices.front().capabilities.begin()->second.begin()->second) {
    const auto found = find(devices, device, status);
    if (!found) return nullptr;
    // Using find instead of operator[] keeps a failed lookup from adding an entry. It also means
    // that setProperty can replace a value that the device came with, but cannot create one.
    if (const auto properties = found->capabilities.find(capability); properties != found->capabilities.end())
        if (const auto value = properties->second.find(property); value != properties->second.end())
            return &value->second;
    raise(status, kNoSuchProperty, aboutProperty(found, device, property));
    return nullptr;
}

}

const tConfiguredDevice* findDevice(std::span<const tConfiguredDevice> devices, const nZVORB100::tGUID& device,
                                    tStatus2& status) {
    return find(devices, device, status);
}

const tConfiguredDevice* findDevice(std::span<const tConfiguredDevice> devices, std::u16string_view name,
                                    tStatus2& status) {
    if (status.isFatal()) return nullptr;
    // Names need not be unique, because addDevice compares GUIDs only; the first match in the list
    // wins.
    const auto found = std::ranges::find_if(
        devices, [&](const tConfiguredDevice& known) { return compareCaseInsensitive(known.name, name) == 0; });
    if (found != devices.end()) return &*found;
    // The known names are collected only on failure, so that the report can list what would have
    // been accepted.
    std::vector<std::u16string> names;
    for (const tConfiguredDevice& known : devices) names.push_back(known.name);
    raise(status, kUnknownDevice, aboutDevice(std::u16string(name)).allowed(names));
    return nullptr;
}

tConfigurationStore::tConfigurationStore(std::string_view hostName) { stores.add(hostName, *this); }
// The entry goes before the members are destroyed, so find no longer returns this store. A pointer
// that find returned earlier does not keep the store alive.
tConfigurationStore::~tConfigurationStore() { stores.remove(*this); }

tConfigurationStore* tConfigurationStore::find(std::string_view hostName, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    tConfigurationStore* store = stores.find(tCurrentHost::resolve(hostName));
    if (!store) raise(status, kNoConfiguration);
    return store;
}

void tConfigurationStore::addDevice(tConfiguredDevice device) {
    // This has to come before the device is moved into the list, which would leave its name
    // unspecified. It also runs before the lock is taken.
    nZVMDBG100::noteDeviceName(device.guid, device.name);
    const std::lock_guard guard(lock);
    // A replaced device moves to the end of the list, unlike a replaced object, which keeps its
    // place.
    std::erase_if(devices, [&](const tConfiguredDevice& known) { return known.guid == device.guid; });
    devices.push_back(std::move(device));
}

std::vector<tConfiguredDevice> tConfigurationStore::getDevices() const {
    const std::lock_guard guard(lock);
    // The result is a copy, so callers can walk through it without holding the lock.
    return devices;
}

void tConfigurationStore::addObject(tConfiguredObject object) {
    const std::lock_guard guard(lock);
    // A known object is overwritten where it stands, which keeps the order that
    // getConnectedAccessories reports; a new one goes to the end.
    const auto known = std::ranges::find(objects, object.guid, &tConfiguredObject::guid);
    (known == objects.end() ? objects.emplace_back() : *known) = std::move(object);
}

std::unique_lock<std::mutex> tConfigurationStore::beginRead(tStatus2& status) const {
    // The callback runs before the lock is taken, because it may itself call methods of this
    // store, such as addDevice, and the mutex cannot be locked twice by one thread. If it raises
    // an error the lock is still returned, so callers must look at the status afterwards.
    if (beforeRead && status.isNotFatal()) beforeRead(status);
    return std::unique_lock(lock);
}

// The caller must hold the lock, and use the pointer only while it does.
const tConfiguredObject* tConfigurationStore::findObject(const tGUID& guid) const {
    const auto found = std::ranges::find(objects, guid, &tConfiguredObject::guid);
    return found == objects.end() ? nullptr : &*found;
}

// `read` runs under the lock, so it must not call methods of the store that lock again. The return
// type is plain auto, so the result is a copy that stays valid after unlocking.
template <class Read> auto tConfigurationStore::readObject(const tGUID& guid, tStatus2& status, Read read) const {
    const auto guard = beginRead(status);
    const tConfiguredObject* const object = findObject(guid);
    if (!object) raise(status, kUnknownDevice, aboutDevice(guid));
    // A null object is not dereferenced: the error raised above selects the first branch, and the
    // expression inside decltype is not evaluated.
    return status.isFatal() ? decltype(read(*object))() : read(*object);
}

IwqsObjectEZPtr tConfigurationStore::getObject(const tGUID& guid, tStatus2& status) const {
    const auto guard = beginRead(status);
    const bool isKnown = findObject(guid) || std::ranges::count(devices, guid, &tConfiguredDevice::guid) != 0;
    // An unknown GUID raises nothing here. Callers that need the object turn the empty pointer
    // into kNullPointer through isThere.
    return isKnown && status.isNotFatal() ? IwqsObjectEZPtr(*this, guid) : IwqsObjectEZPtr();
}

std::vector<tConnectedAccessory> tConfigurationStore::getConnectedAccessories(const tGUID& device,
                                                                              tStatus2& status) const {
    const auto guard = beginRead(status);
    std::vector<tConnectedAccessory> connected;
    // The leading :: is needed, because the static member find hides the function of the same
    // name.
    if (!::find(devices, device, status)) return connected;
    for (const tConfiguredObject& object : objects) {
        // An object counts as a connection when it refers to both a board and an accessory. One
        // that has this device as its board but no accessory is skipped.
        const auto board = object.references.find(tConnectionProperty::kBoard),
                   accessory = object.references.find(tConnectionProperty::kAccessory);
        if (board != object.references.end() && board->second == device && accessory != object.references.end())
            connected.push_back({accessory->second, object.guid});
    }
    return connected;
}

void tConfigurationStore::setProperty(const tGUID& device, const tGUID& capability, u32 property,
                                      std::span<const u8> value, tStatus2& status) {
    const std::lock_guard guard(lock);
    // The new value may have another length than the old one. When the lookup fails, nothing is
    // written.
    if (auto* stored = findProperty(devices, device, capability, property, status))
        stored->assign(value.begin(), value.end());
}

std::vector<u8> tConfigurationStore::getProperty(const tGUID& device, const tGUID& capability, u32 property,
                                                 tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* stored = findProperty(devices, device, capability, property, status);
    return stored ? *stored : std::vector<u8>();
}

nZVORB100::tGUID tConfigurationStore::findDevice(std::u16string_view name, tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* known = ::findDevice(devices, name, status);
    return known ? known->guid : tGUID();
}

std::u16string tConfigurationStore::getDeviceName(const tGUID& device, tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* known = ::find(devices, device, status);
    return known ? known->name : std::u16string();
}

std::string tConfigurationStore::getTopographyClass(const tGUID& device, tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* known = ::find(devices, device, status);
    return known ? known->topographyClass : std::string();
}

u32 tConfigurationStore::getNumber(const tGUID& device, u32 property, tStatus2& status) const {
    const auto guard = beginRead(status);
    const tConfiguredObject* const object = findObject(device);
    // Objects are searched first, and devices only when no object has the GUID, so kUnknownDevice
    // is raised only if both lists lack it. Past the status check below, exactly one of the two
    // pointers is set.
    const auto* known = object ? nullptr : ::find(devices, device, status);
    if (status.isFatal()) return 0;
    // The product number is a field of its own, so it is answered before the map and wins over an
    // entry there with the same number.
    if (known && property == tDeviceProperty::kProductNumber) return known->productNumber;
    const auto& numbers = known ? known->numbers : object->numbers;
    if (const auto number = numbers.find(property); number != numbers.end()) return number->second;
    raise(status, kUnknownDevice, aboutProperty(known, device, property));
    return 0;
}

// The gate before each use of the store pointer: true means that there is a store and that no
// earlier error is pending.
bool IwqsObjectEZPtr::isThere(tStatus2& status) const {
    if (!store) raise(status, kNullPointer);
    return status.isNotFatal();
}

std::u16string tConfigurationStore::getText(const tGUID& device, u32 property, tStatus2& status) const {
    const std::lock_guard guard(lock);
    // Only devices have texts; the GUID of another object gives kUnknownDevice here, although
    // getNumber would accept it.
    const auto* known = ::find(devices, device, status);
    if (!known) return {};
    if (const auto text = known->texts.find(property); text != known->texts.end()) return text->second;
    raise(status, kUnknownDevice, aboutProperty(known, device, property));
    return {};
}

nZVORB100::tGUID IwqsObjectEZPtr::getDeviceGUID(tStatus2& status) const {
    // The GUID is returned even on an error, and nothing checks that the store still has the
    // object.
    isThere(status);
    return guid;
}

u32 IwqsObjectEZPtr::getU32Property(u32 property, tStatus2& status) const {
    return isThere(status) ? store->getNumber(guid, property, status) : 0;
}

std::u16string IwqsObjectEZPtr::getTextProperty(u32 property, tStatus2& status) const {
    if (status.isFatal()) return {};
    if (store) return store->getText(guid, property, status);
    raise(status, kNullPointer);
    return {};
}

std::vector<u8> IwqsObjectEZPtr::getProperty(const nZVORB100::tGUID& capability, u32 property, tStatus2& status) const {
    return isThere(status) ? store->getProperty(guid, capability, property, status) : std::vector<u8>();
}

IwqsObjectEZPtr IwqsObjectEZPtr::getObjectProperty(u32 property, tStatus2& status) const {
    if (!isThere(status)) return {};
    // The pointer must stand for an object that is not a device, since readObject looks in that
    // list only. The lock is released before getObject takes it again; calling getObject inside
    // the lambda would lock twice.
    const auto target = store->readObject(guid, status, [&](const tConfiguredObject& object) {
        const auto found = object.references.find(property);
        return found == object.references.end() ? nZVORB100::tGUID() : found->second;
    });
    // A missing reference arrives as a default GUID instead of an error. A GUID that the store
    // lacks gives an empty pointer, which isThere then reports as kNullPointer.
    const IwqsObjectEZPtr found = store->getObject(target, status);
    found.isThere(status);
    return found;
}

std::vector<IwqsObjectEZPtr> IwqsObjectEZPtr::getChildren(tStatus2& status) const {
    std::vector<IwqsObjectEZPtr> children;
    if (!isThere(status)) return children;
    // The list of children is copied first, so the lock is free for each getObject. If an error
    // occurs on the way, the remaining children are still added, as empty pointers, and the length
    // stays the same.
    for (const auto& child : store->readObject(guid, status, [](const auto& object) { return object.children; }))
        children.push_back(store->getObject(child, status));
    return children;
}

bool IwqsObjectEZPtr::isOfClass(const nZVORB100::tGUID& objectClass, tStatus2& status) const {
    return isThere(status) &&
           store->readObject(guid, status, [&](const auto& object) { return object.objectClass == objectClass; });
}
