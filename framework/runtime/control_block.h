#pragma once
// What travels with a request to a driver or a supervisor: a fixed number of bytes, written and read field by field in
// order, low byte first.

#include "framework/status/status.h"

#include <span>
#include <vector>

namespace nZVMRL100 {

// Writing and reading each go on where the last call of their kind ended; a field that passes the end gives -50003.
class tFixedSizeControlParameterBlock {
  public:
    // Room for an answer, or for fields that are written one by one.
    explicit tFixedSizeControlParameterBlock(std::size_t size) : bytes(size) {}

    // Exactly these fields: `fromFields(u32{address}, u32{1}, u8{value})`. The types decide the widths.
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
    void writeBytes(std::span<const u8> source, tStatus2& status);

    u8 readU8(tStatus2& status) { return read<u8>(status); }
    u16 readU16(tStatus2& status) { return read<u16>(status); }
    i16 readI16(tStatus2& status) { return read<i16>(status); }
    u32 readU32(tStatus2& status) { return read<u32>(status); }
    i32 readI32(tStatus2& status) { return read<i32>(status); }
    void readBytes(std::span<u8> target, tStatus2& status);

    std::size_t getSize() const { return bytes.size(); }
    std::span<const u8> getBytes() const { return bytes; }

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
};

}

using nZVMRL100::tFixedSizeControlParameterBlock;
