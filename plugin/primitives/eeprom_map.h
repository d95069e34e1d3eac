#pragma once
// The image of a stretch of an EEPROM with the fields in it, by key. A field is dirty from when it is added or its
// bytes change until whoever writes the EEPROM clears it.

#include "plugin/primitives/containers.h"
#include "plugin/primitives/eeprom_field.h"

#include <set>

namespace nZVGPL4QLR100 {

// An operation that fails leaves the map as it was, except for reading the external form.
class tEEPROMMap final : public tRegistered<tEEPROMMap, iCloneableExternalizable> {
  public:
    tEEPROMMap() = default;
    tEEPROMMap(const tEEPROMMap& other);
    tEEPROMMap& operator=(const tEEPROMMap&) = delete;

    // The image is all zeros.
    void initialize(u32 size, u32 newBaseAddress, tStatus2& status);
    void addField(u32 key, const tFieldLayout& layout, tStatus2& status);

    const tEEPROMField* getField(u32 key, tStatus2& status) const;
    std::vector<u32> getFieldKeys(tStatus2& status) const;
    u64 getFieldAddress(u32 key, u32 index, tStatus2& status) const; // in the EEPROM
    void readField(u32 key, std::span<u8> out, u32 index, tStatus2& status) const;
    void writeField(u32 key, std::span<const u8> in, u32 index, tStatus2& status);

    std::span<const u8> getImage(const tStatus2& status) const;
    void setImage(std::span<const u8> bytes, tStatus2& status);
    u32 getBaseAddress(const tStatus2& status) const { return status.isFatal() ? 0 : baseAddress; }
    u32 getSize(const tStatus2& status) const { return static_cast<u32>(getImage(status).size()); }

    std::vector<u32> getDirtyFieldKeys(tStatus2& status) const;
    void markDirty(u32 key, tStatus2& status);
    void clearDirty(u32 key, tStatus2& status);
    void markAllDirty(tStatus2& status);
    void clearAllDirty(tStatus2& status);

    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    tCloneableExternalizableHashMap fields;
    std::set<u32> dirty;
    u32 baseAddress = 0; // of the image in the EEPROM
    std::vector<u8> image;
};

}
