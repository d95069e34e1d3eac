#pragma once
// What travels with a request to a driver or a supervisor: bytes that are written and read field by field in order,
// low byte first.

#include "framework/broker/instance.h"
#include "framework/broker/object_stream.h"

#include <span>
#include <string>
#include <vector>

namespace nZVMRL100 {

// Writing and reading each go on where the last call of their kind ended; a field that passes the end gives
// kOutOfRange.
class tFixedSizeControlParameterBlock {
  public:
    // Makes an empty block of that size, for an answer or for fields that are written one by one.
    explicit tFixedSizeControlParameterBlock(std::size_t size) : bytes(size) {}

    // Makes a block of exactly these fields: `fromFields(u32{address}, u32{1}, u8{value})`. The types decide the
    // widths.
    template <class... Fields> static tFixedSizeControlParameterBlock fromFields(Fields... fields) {
        tFixedSizeControlParameterBlock block((sizeof(Fields) + ... + 0));
        tStatus2 fits;
        (block.write(fields, fits), ...);
        return block;
    }

    void writeU8(u8 value, tStatus2& status) { write(value, status); }
    void writeU16(u16 value, tStatus2& status) { write(value, status); }
    void writeI16(i16 value, tStatus2& status) { write(value, status); }
    void writeU32(u32 value, tStatus2& status) { write(value, status); }
    void writeI32(i32 value, tStatus2& status) { write(value, status); }
    void writeU64(u64 value, tStatus2& status) { write(value, status); }
    void writeF64(double value, tStatus2& status) { write(std::bit_cast<u64>(value), status); }
    // Writes a u32 count, then the UTF-16 units. Raises kDoesNotFit for a text that is too long for the count.
    void writeWideString(std::u16string_view text, tStatus2& status);
    void writeBytes(std::span<const u8> source, tStatus2& status);
    // Writes the external form of an object of a registered class; null can be written too.
    void writeObject(const nZVORB100::iExternalizable* object, tStatus2& status);

    u8 readU8(tStatus2& status) { return read<u8>(status); }
    u16 readU16(tStatus2& status) { return read<u16>(status); }
    i16 readI16(tStatus2& status) { return read<i16>(status); }
    u32 readU32(tStatus2& status) { return read<u32>(status); }
    i32 readI32(tStatus2& status) { return read<i32>(status); }
    u64 readU64(tStatus2& status) { return read<u64>(status); }
    double readF64(tStatus2& status) { return std::bit_cast<double>(read<u64>(status)); }
    std::u16string readWideString(tStatus2& status);
    void readBytes(std::span<u8> target, tStatus2& status);
    tOwned<nZVORB100::iExternalizable> readObject(tStatus2& status);

    // Writing and reading start again at the first byte.
    void rewind() { written = taken = 0; }

    std::size_t getSize() const { return bytes.size(); }
    std::span<const u8> getBytes() const { return bytes; }
    std::span<u8> getWritableBytes() { return bytes; }

  protected:
    tFixedSizeControlParameterBlock() : canGrow(true) {}

  private:
    template <class T> void write(T value, tStatus2& status) {
        u8 field[sizeof(T)];
        for (std::size_t i = 0; i < sizeof(T); ++i) field[i] = static_cast<u8>(static_cast<u64>(value) >> 8 * i);
        writeBytes(field, status);
    }
    template <class T> T read(tStatus2& status) {
        u8 field[sizeof(T)] = {};
        readBytes(field, status);
        u64 value = 0;
        for (std::size_t i = 0; i < sizeof(T); ++i) value |= static_cast<u64>(field[i]) << 8 * i;
        return static_cast<T>(value);
    }

    std::vector<u8> bytes;
    std::size_t written = 0, taken = 0;
    bool canGrow = false;
};

// A block for contents whose size is not known in advance: it starts empty and grows with what is written.
class tGrowableControlParameterBlock final : public tFixedSizeControlParameterBlock {
  public:
    tGrowableControlParameterBlock() = default;
};

}

using nZVMRL100::tFixedSizeControlParameterBlock;
using nZVMRL100::tGrowableControlParameterBlock;
