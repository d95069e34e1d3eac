/*
 * Keeps a byte image, the fields laid over it and the set of keys marked dirty. Access by key goes
 * through getField, and the field found then works on the image. addField and writeField mark keys
 * on their own, while setImage replaces bytes without touching the marks. The external form holds
 * base address, image, fields and dirty keys, in that order.
 */
#include "plugin/primitives/eeprom_map.h"

#include "framework/broker/clone.h"
#include "framework/broker/fields.h"
#include "framework/status/catalogue/primitives.h"

#include <algorithm>

namespace nZVGPL4QLR100 {

tEEPROMMap::tEEPROMMap(const tEEPROMMap& other)
    : tObject(), iCloneable(), iExternalizable(), iCloneableExternalizable(), tRegistered(), dirty(other.dirty),
      baseAddress(other.baseAddress), image(other.image) {
    // Copying the map of fields plainly would share them with the source; cloning gives this copy
    // its own.
    fields.assignClones(other.fields);
}

void tEEPROMMap::initialize(u32 size, u32 newBaseAddress, tStatus2& status) {
    if (status.isFatal()) return;
    // A status of its own lets a failed allocation be reported as kNoMemoryForImage. The new
    // vector is complete before it replaces the old image. Fields and dirty keys stay as they are.
    tStatus2 allocation;
    guarded(allocation, [&] { image = std::vector<u8>(size); });
    if (allocation.isFatal()) return raise(status, kNoMemoryForImage);
    baseAddress = newBaseAddress;
}

void tEEPROMMap::addField(u32 key, const tFieldLayout& layout, tStatus2& status) {
    if (fields.elements.contains(key)) raise(status, kFieldKeyTaken);
    guarded(status, [&] {
        const auto field = std::make_shared<tEEPROMField>(layout, status);
        // Called only for its check. The last element ends furthest out, so if it fits, all do:
        // address 8, size 2, stride 4 and count 3 put it at 20, which needs an image of 22 bytes.
        field->getElement(image, layout.count, status);
        if (status.isFatal()) return;
        std::set<u32> added{key}; // allocated first, so that both changes are made or none
        fields.elements.emplace(key, field);
        // merge moves the existing node over and allocates nothing, so it cannot run out of memory
        // once the field is in.
        dirty.merge(added);
    });
}

const tEEPROMField* tEEPROMMap::getField(u32 key, tStatus2& status) const {
    const auto found = fields.elements.find(key);
    if (found == fields.elements.end()) raise(status, kUnknownFieldKey);
    if (status.isFatal()) return nullptr;
    const auto* const field = castTo<tEEPROMField>(found->second.get());
    // A known key can still hold an object of another class, since the fields may come from a
    // stream.
    if (!field) raise(status, kWrongInterface);
    return field;
}

std::vector<u32> tEEPROMMap::getFieldKeys(tStatus2& status) const {
    return guarded(status, [&] {
        std::vector<u32> keys;
        for (const auto& [key, field] : fields.elements) keys.push_back(key);
        return keys;
    });
}

u64 tEEPROMMap::getFieldAddress(u32 key, u32 index, tStatus2& status) const {
    const tEEPROMField* const field = getField(key, status);
    const u64 address = field ? field->getElementAddress(index, status) : 0;
    // Both parts are 0 on an error, and so is the sum. With base 256, field address 16 and stride
    // 4, element 2 is at 280.
    return address + getBaseAddress(status);
}

void tEEPROMMap::readField(u32 key, std::span<u8> out, u32 index, tStatus2& status) const {
    if (const tEEPROMField* const field = getField(key, status)) field->readElement(image, out, index, status);
}

void tEEPROMMap::writeField(u32 key, std::span<const u8> in, u32 index, tStatus2& status) {
    const tEEPROMField* const field = getField(key, status);
    if (!field) return;
    // Makes the checks of writeElement ahead of time, so that a write that would be refused does
    // not mark the field. After an error the element is empty, equals the empty start of the
    // input, and the method returns below.
    const auto element = field->getElement(image, index, status);
    if (in.size() < element.size()) return raise(status, kOutOfRange);
    // Writing the bytes that are already there leaves the field's mark as it was.
    if (std::ranges::equal(element, in.first(element.size()))) return;
    markDirty(key, status); // first, since it can fail
    // If marking failed, the status is fatal and this leaves the image alone.
    field->writeElement(image, in, index, status);
}

std::span<const u8> tEEPROMMap::getImage(const tStatus2& status) const {
    // The result is a view of this map's image, not a copy; initialize and readExternal can leave
    // it dangling.
    return status.isFatal() ? std::span<const u8>() : image;
}

void tEEPROMMap::setImage(std::span<const u8> bytes, tStatus2& status) {
    // The image keeps its size: fewer bytes are refused and surplus ones ignored.
    if (bytes.size() < image.size()) raise(status, kOutOfRange);
    if (status.isNotFatal()) std::copy_n(bytes.begin(), image.size(), image.begin());
}

std::vector<u32> tEEPROMMap::getDirtyFieldKeys(tStatus2& status) const {
    return guarded(status, [&] { return std::vector<u32>(dirty.begin(), dirty.end()); });
}

void tEEPROMMap::markDirty(u32 key, tStatus2& status) {
    if (getField(key, status)) guarded(status, [&] { dirty.insert(key); });
}

void tEEPROMMap::clearDirty(u32 key, tStatus2& status) {
    if (getField(key, status)) dirty.erase(key);
}

void tEEPROMMap::markAllDirty(tStatus2& status) {
    const std::vector<u32> keys = getFieldKeys(status);
    // The new set is built in full before it replaces the old one, so a failed allocation keeps
    // the old marks.
    guarded(status, [&] { dirty = std::set<u32>(keys.begin(), keys.end()); });
}

void tEEPROMMap::clearAllDirty(tStatus2& status) {
    if (status.isNotFatal()) dirty.clear();
}

nZVORB100::iCloneable* tEEPROMMap::clone(i32& status) const { return cloneOf(*this, status); }

void tEEPROMMap::writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const {
    guarded(status, [&] {
        nZVORB100::tFieldWriter list(writer, status);
        list(baseAddress, image);
        writer.writeObject(&fields, status);
        list(std::vector<u32>(dirty.begin(), dirty.end()));
    });
}

void tEEPROMMap::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    guarded(status, [&] {
        // Emptied first, so a failed read does not leave old fields beside a new image. Whether
        // fields fit the image is not checked here but at each access.
        fields.elements.clear();
        dirty.clear();
        nZVORB100::tFieldReader list(reader, status);
        list(baseAddress, image);
        if (const auto read = tCloneableExternalizableHashMap::readObject(reader, status))
            fields.elements = std::move(read->elements);
        std::vector<u32> keys;
        list(keys);
        for (const u32 key : keys) {
            // An existing field is left alone. A key entered this way counts as taken for
            // addField.
            fields.elements.try_emplace(key); // a dirty key without a field is kept as such
            dirty.insert(key);
        }
    });
}

}

REGISTER_CLASS(nZVGPL4QLR100, tEEPROMMap);
