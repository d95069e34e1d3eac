/*
 * Locates, reads, writes and compares the elements of a field in an image that the caller passes
 * in. initialize completes and checks a wanted layout; later accesses go through getElement, which
 * takes the address from getElementAddress and checks it against the image. The object holds only
 * the layout, so one field can serve several images.
 */
#include "plugin/primitives/eeprom_field.h"

#include "framework/broker/clone.h"
#include "framework/broker/fields.h"
#include "framework/status/catalogue/primitives.h"

#include <algorithm>

namespace nZVGPL4QLR100 {
namespace {

constexpr u32 kSizedType = 6;
// Indexed by type. Type 0 is refused before the lookup, and type 6 keeps the size it was given.
constexpr u32 kSizeOfType[] = {0, 4, 2, 1, 4, 4, 0, 16};

}

void tEEPROMField::initialize(const tFieldLayout& wanted, tStatus2& status) {
    if (status.isFatal()) return;
    layout = wanted;
    if (wanted.type == 0 || wanted.type >= std::size(kSizeOfType)) return raise(status, kUnknownFieldType);
    // Type 2 with size and stride 0 becomes size 2, stride 2. The same type with size 4 is
    // refused, and so is type 6 with size 0. The layout is stored before these checks, so a
    // refused one stays in the object.
    if (wanted.type != kSizedType) layout.size = kSizeOfType[wanted.type];
    if (layout.size == 0) return raise(status, kFieldNeedsSize);
    if (wanted.size != 0 && wanted.size != layout.size) return raise(status, kFieldSizeNotOfType);
    if (layout.stride == 0) layout.stride = layout.size;
    if (layout.size > layout.stride) raise(status, kFieldStrideTooSmall);
}

u64 tEEPROMField::getElementAddress(u32 index, tStatus2& status) const {
    // The count is itself a valid index: a count of 3 allows 0 to 3, four elements.
    if (index > layout.count) raise(status, kNoSuchFieldElement);
    return status.isFatal() ? 0 : layout.address + u64{layout.stride} * index;
}

std::span<const u8> tEEPROMField::getElement(std::span<const u8> image, u32 index, tStatus2& status) const {
    const u64 address = getElementAddress(index, status);
    // An element may end exactly at the image's end, such as address 28 and size 4 in 32 bytes.
    // The sum cannot wrap: with all its u32 parts at their maximum it is 2^64 - 1.
    if (address + layout.size > image.size()) raise(status, kFieldOutsideImage);
    return status.isFatal() ? std::span<const u8>() : image.subspan(address, layout.size);
}

void tEEPROMField::readElement(std::span<const u8> image, std::span<u8> out, u32 index, tStatus2& status) const {
    const auto element = getElement(image, index, status);
    // After an error the element is empty, so this test passes and nothing is copied.
    if (out.size() < element.size()) return raise(status, kOutOfRange);
    std::ranges::copy(element, out.begin());
}

void tEEPROMField::writeElement(std::span<u8> image, std::span<const u8> in, u32 index, tStatus2& status) const {
    const auto element = getElement(image, index, status);
    if (in.size() < element.size()) raise(status, kOutOfRange);
    // getElement gives a read-only view, so its offset is used to find the same place in the
    // writable image. Surplus input bytes are ignored.
    if (status.isNotFatal()) std::copy_n(in.begin(), element.size(), image.begin() + (element.data() - image.data()));
}

bool tEEPROMField::equals(std::span<const u8> image, const tEEPROMField& other, std::span<const u8> otherImage,
                          tStatus2& status) const {
    if (layout != other.layout) return false;
    const u32 last = layout.stride == 0 ? 0 : layout.count; // without a stride all elements are the same one
    // The end is tested after the comparison, so the last element is included and a count of the
    // largest u32 still ends the loop.
    for (u32 index = 0;; ++index) {
        const auto own = getElement(image, index, status), others = getElement(otherImage, index, status);
        if (status.isFatal() || !std::ranges::equal(own, others)) return false;
        if (index == last) return true;
    }
}

nZVORB100::iCloneable* tEEPROMField::clone(i32& status) const { return cloneOf(*this, status); }

void tEEPROMField::writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const {
    guarded(status, [&] { nZVORB100::writeFields(layout, writer, status); });
}

void tEEPROMField::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    nZVORB100::readFields(layout, reader, status);
}

}

REGISTER_CLASS(nZVGPL4QLR100, tEEPROMField);
