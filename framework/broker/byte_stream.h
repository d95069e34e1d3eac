#pragma once
// The external form in bytes: each value is a type mark and its bytes, low byte first; texts carry their length in
// front.

#include "framework/broker/object_stream.h"

#include <span>
#include <vector>

namespace nZVORB100 {

class tByteWriter final : public iObjectWriter {
  public:
    void writeU8(u8 value, i32& status) override { put(tValueType::u8, value, status); }
    void writeI16(i16 value, i32& status) override { put(tValueType::i16, static_cast<u16>(value), status); }
    void writeU16(u16 value, i32& status) override { put(tValueType::u16, value, status); }
    void writeI32(i32 value, i32& status) override { put(tValueType::i32, static_cast<u32>(value), status); }
    void writeU32(u32 value, i32& status) override { put(tValueType::u32, value, status); }
    void writeU64(u64 value, i32& status) override { put(tValueType::u64, value, status); }
    void writeText(std::string_view text, i32& status) override;
    void writeWideText(std::u16string_view text, i32& status) override;
    void writeObject(const iExternalizable* object, i32& status) override;

    const std::vector<u8>& getBytes() const { return bytes; }
    std::vector<u8> takeBytes() { return std::move(bytes); }

  private:
    template <class T> void put(tValueType type, T value, i32& status);
    template <class T> void append(T value);

    std::vector<u8> bytes;
    int depth = 0; // of nested objects
};

// Reads what a tByteWriter wrote. The bytes must outlive the reader. A value of another type, a value past the end and
// a length beyond the end give kUndefined, and nothing is allocated for them.
class tByteReader final : public iObjectReader {
  public:
    explicit tByteReader(std::span<const u8> source) : rest(source) {}

    u8 readU8(i32& status) override { return get<u8>(tValueType::u8, status); }
    i16 readI16(i32& status) override { return static_cast<i16>(get<u16>(tValueType::i16, status)); }
    u16 readU16(i32& status) override { return get<u16>(tValueType::u16, status); }
    i32 readI32(i32& status) override { return static_cast<i32>(get<u32>(tValueType::i32, status)); }
    u32 readU32(i32& status) override { return get<u32>(tValueType::u32, status); }
    u64 readU64(i32& status) override { return get<u64>(tValueType::u64, status); }
    std::string readText(i32& status) override;
    std::u16string readWideText(i32& status) override;
    iExternalizable* readObject(i32& status) override;

    bool isAtEnd() const { return rest.empty(); }

  private:
    template <class T> T get(tValueType type, i32& status);
    template <class T> T take();
    bool begin(tValueType type, std::size_t size, i32& status);
    std::size_t readLength(tValueType type, std::size_t unitSize, i32& status);
    void fail(i32& status);

    std::span<const u8> rest;
    i32 failure = 0; // the first error; later callers get it too, even with a fresh status
    int depth = 0;
};

}
