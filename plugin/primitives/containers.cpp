/*
 * Clones and streams two collections of shared elements, a vector and a map with u32 keys. The
 * external form is a count and then the elements, each preceded by its key in the map. Reading
 * passes each object through readElement, and share turns an owned object into a shared element
 * both there and when cloning.
 */
#include "plugin/primitives/containers.h"

#include "framework/broker/clone.h"

#include <optional>

namespace nZVGPL4QLR100 {
namespace {

using namespace nZVORB100;

// Empty for an object that cannot be an element.
tSharedElement share(tOwned<tObject> object) {
    auto* const element = castTo<iCloneableExternalizable>(object.get());
    // The shared pointer owns the whole object but points at its cloneable interface, so the last
    // holder destroys the object as a tObject. If the cast fails, the object dies with the
    // parameter.
    return element ? tSharedElement(std::shared_ptr<tObject>(std::move(object)), element) : nullptr;
}

// Nothing when the stream has no object there; raises kWrongInterface and returns an empty element for an object of
// another kind.
std::optional<tSharedElement> readElement(iObjectReader& reader, i32& status) {
    tOwned<tObject> object(reader.readObject(status));
    if (!object) return {};
    tSharedElement element = share(std::move(object));
    if (!element) mergeCode(status, kWrongInterface);
    return element;
}

}

iCloneable* tCloneableExternalizableVector::clone(i32& status) const { return cloneOf(*this, status); }

void tCloneableExternalizableVector::writeExternal(iObjectWriter& writer, i32& status) const {
    guarded(status, [&] {
        // Empty elements are counted and written too, so the count matches the entries that
        // follow.
        writer.writeU32(static_cast<u32>(elements.size()), status);
        for (const tSharedElement& element : elements) writer.writeObject(element.get(), status);
    });
}

void tCloneableExternalizableVector::readExternal(iObjectReader& reader, i32& status) {
    guarded(status, [&] {
        // A missing object adds nothing, so the vector can grow by less than the count. An object
        // of another kind adds an empty element along with its error.
        for (u32 left = reader.readU32(status); left > 0 && status >= 0; --left)
            if (auto element = readElement(reader, status)) elements.push_back(std::move(*element));
    });
}

void tCloneableExternalizableHashMap::assignClones(const tCloneableExternalizableHashMap& other) {
    // Clones gather in a local map, so an exception leaves the present elements untouched.
    std::map<u32, tSharedElement> clones;
    for (const auto& [key, element] : other.elements) {
        // Each element gets a fresh status, so one that cannot be cloned does not stop the rest.
        // Only lack of memory ends the copy, as an exception, because this method has no status to
        // report it in.
        i32 status = 0;
        clones[key] = element ? share(tOwned<tObject>(element->clone(status))) : nullptr;
        if (status == kOutOfMemory) throw std::bad_alloc();
    }
    elements = std::move(clones);
}

tOwned<tCloneableExternalizableHashMap> tCloneableExternalizableHashMap::cloneDeep(tStatus2& status) const {
    return guarded(status, [&] {
        tOwned<tCloneableExternalizableHashMap> copy(new tCloneableExternalizableHashMap);
        copy->assignClones(*this);
        return copy;
    });
}

void tCloneableExternalizableHashMap::destroyElements(tStatus2& status) {
    if (status.isNotFatal()) elements.clear();
}

iCloneable* tCloneableExternalizableHashMap::clone(i32& status) const { return cloneOf(*this, status); }

void tCloneableExternalizableHashMap::writeExternal(iObjectWriter& writer, i32& status) const {
    guarded(status, [&] {
        writer.writeU32(static_cast<u32>(elements.size()), status);
        for (const auto& [key, element] : elements) {
            writer.writeU32(key, status);
            writer.writeObject(element.get(), status);
        }
    });
}

void tCloneableExternalizableHashMap::readExternal(iObjectReader& reader, i32& status) {
    guarded(status, [&] {
        for (u32 left = reader.readU32(status); left > 0 && status >= 0; --left) {
            // The key is read even when no object follows, which keeps the stream in step. If key
            // 7 comes twice, the first element stays.
            const u32 key = reader.readU32(status);
            if (auto element = readElement(reader, status)) elements.try_emplace(key, std::move(*element));
        }
    });
}

tOwned<tCloneableExternalizableHashMap> tCloneableExternalizableHashMap::readObject(iObjectReader& reader,
                                                                                    i32& status) {
    tOwned<tObject> object(reader.readObject(status));
    auto* const map = castTo<tCloneableExternalizableHashMap>(object.get());
    // Ownership passes to the result only after a successful cast; otherwise `object` still
    // destroys what was read and the result is null.
    if (map)
        static_cast<void>(object.release());
    else
        mergeCode(status, kWrongInterface);
    return tOwned<tCloneableExternalizableHashMap>(map);
}

}

REGISTER_CLASS(nZVGPL4QLR100, tCloneableExternalizableVector);
REGISTER_CLASS(nZVGPL4QLR100, tCloneableExternalizableHashMap);
