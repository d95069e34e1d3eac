#pragma once
// A field of an EEPROM image: elements of one size, a fixed stride apart.

#include "framework/broker/object_stream.h"
#include "framework/broker/registered.h"
#include "framework/status/status.h"

#include <span>

namespace nZVGPL4QLR100 {

// Types tell only the size of an element: 4 bytes for 1, 4 and 5; 2 for 2; 1 for 3; 16 for 7; the given size for 6.
struct tFieldLayout {
    u32 type = 0;
    u32 address = 0; // of element 0 in the image
    u32 size = 0;    // of an element; 0 takes it from the type
    u32 id = 0;
    u32 count = 0;  // the index of the last element
    u32 stride = 0; // 0 stands for the size

    template <class List> void external(List& list) { list(type, address, size, id, count, stride); }
    friend bool operator==(const tFieldLayout&, const tFieldLayout&) = default;
};

// A layout that was read from a stream is taken as it comes, so every access is checked: an element outside the image
// gives kFieldOutsideImage, and a buffer smaller than an element kOutOfRange.
class tEEPROMField final : public tRegistered<tEEPROMField, nZVORB100::iCloneableExternalizable> {
  public:
    tEEPROMField() = default;
    tEEPROMField(const tFieldLayout& wanted, tStatus2& status) { initialize(wanted, status); }
    void initialize(const tFieldLayout& wanted, tStatus2& status);

    u32 getType() const { return layout.type; }
    u32 getSize() const { return layout.size; }
    u32 getId() const { return layout.id; }
    u32 getCount() const { return layout.count; }
    u32 getStride() const { return layout.stride; }
    u64 getElementAddress(u32 index, tStatus2& status) const; // 0 on an error

    // The bytes of an element in an image; none on an error.
    std::span<const u8> getElement(std::span<const u8> image, u32 index, tStatus2& status) const;
    void readElement(std::span<const u8> image, std::span<u8> out, u32 index, tStatus2& status) const;
    void writeElement(std::span<u8> image, std::span<const u8> in, u32 index, tStatus2& status) const;
    // Whether both have the same layout, and the same elements in their images.
    bool equals(std::span<const u8> image, const tEEPROMField& other, std::span<const u8> otherImage,
                tStatus2& status) const;

    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    tFieldLayout layout;
};

}
