#pragma once
// The external form of plain data, from one list for writing and reading:
//
//   struct tFilter {
//       u32 line = 0, code = 0;
//       std::vector<u32> words;
//       template <class List> void external(List& list) { list(code, line, words); }
//   };
//
// The fields go out in the order of the list, each by the operation of its type; a vector goes out as its count and its
// elements. Each call of `list` is one group. A group is skipped when the status holds an error, and its fields then
// keep their values; inside a group, those behind a failure get what the reader gives: 0 or an empty text.

#include "framework/broker/object_stream.h"
#include "framework/broker/owned_copy.h"
#include "framework/status/codes.h"

#include <array>
#include <limits>
#include <vector>

namespace nZVORB100 {

// Fields whose form differs from their type. `asSigned` is written and read as a signed number, `writtenSigned` is
// written as a signed number and read as its own type, `asByte` keeps 8 bits, `asWords` goes as two 32-bit words, the
// high one first, and `appended` adds what it reads to what the list holds.
template <class T> struct tAsSigned { T& field; };
struct tWrittenSigned {
    u32& field;
};
template <class T> struct tAsWords { T& field; };
template <class T> struct tAppended { std::vector<T>& field; };
struct tAsByte {
    u32& field;
};

// `asBlock` goes as its size and one u8 for each of its bytes in memory; another size gives kUndefined, and a block
// that fails keeps its value. Its `clearReserved`, if it has one, is applied both ways. `asBlocks` is a list of such
// blocks. `counted` is a list whose count stands earlier in the form. `asOptional` goes as a flag and, if that is 1,
// the object; a flag of 0 leaves the field as it is, and an object of another kind leaves it empty. `asEmbedded` is an
// object by its own external form, without the name of its class.
template <class T> struct tAsBlock {
    static_assert(std::is_trivially_copyable_v<T> && std::endian::native == std::endian::little);
    using tBytes = std::array<u8, sizeof(T)>;

    static T withoutReserved(T block) {
        if constexpr (requires { block.clearReserved(); }) block.clearReserved();
        return block;
    }

    T& field;
};
template <class T> struct tAsBlocks { std::vector<T>& field; };
template <class T> struct tCounted {
    std::vector<T>& field;
    u32 count;
};
template <class T> struct tAsOptional { tOwnedCopy<T>& field; };
struct tAsEmbedded {
    iExternalizable& field;
};

inline tAsEmbedded asEmbedded(iExternalizable& field) { return {field}; }
template <class T> tAsBlock<T> asBlock(T& field) { return {field}; }
template <class T> tAsBlocks<T> asBlocks(std::vector<T>& field) { return {field}; }
template <class T> tCounted<T> counted(std::vector<T>& field, u32 count) { return {field, count}; }
template <class T> tAsOptional<T> asOptional(tOwnedCopy<T>& field) { return {field}; }
template <class T> tAsSigned<T> asSigned(T& field) { return {field}; }
template <class T> tAsWords<T> asWords(T& field) { return {field}; }
template <class T> tAppended<T> appended(std::vector<T>& field) { return {field}; }
inline tWrittenSigned writtenSigned(u32& field) { return {field}; }
inline tAsByte asByte(u32& field) { return {field}; }

class tFieldWriter {
  public:
    // With `evenOnError` the calls are made whatever the status holds.
    tFieldWriter(iObjectWriter& target, i32& code, bool evenOnError = false)
        : writer(target), status(code), always(evenOnError) {}

    template <class... T> void operator()(const T&... fields) {
        if (status >= 0 || always) (put(fields), ...);
    }

  private:
    void put(u8 field) { writer.writeU8(field, status); }
    void put(i16 field) { writer.writeI16(field, status); }
    void put(u16 field) { writer.writeU16(field, status); }
    void put(i32 field) { writer.writeI32(field, status); }
    void put(u32 field) { writer.writeU32(field, status); }
    void put(u64 field) { writer.writeU64(field, status); }
    void put(i64 field) { writer.writeU64(static_cast<u64>(field), status); }
    void put(double field) { writer.writeF64(field, status); }
    void put(const std::string& field) { writer.writeText(field, status); }
    void put(const std::u16string& field) { writer.writeWideText(field, status); }
    void put(tAsByte form) { put(static_cast<u8>(form.field)); }
    void put(tWrittenSigned form) { put(static_cast<i32>(form.field)); }
    template <class T> void put(tAsSigned<T> form) { put(static_cast<std::make_signed_t<T>>(form.field)); }
    template <class T> void put(tAsWords<T> form) {
        put(static_cast<u32>(static_cast<u64>(form.field) >> 32));
        put(static_cast<u32>(form.field));
    }
    template <class T, std::size_t size> void put(const std::array<T, size>& fields) {
        for (const T& field : fields) put(field);
    }
    template <class T, std::size_t size> void put(tAsSigned<std::array<T, size>> form) {
        for (T& field : form.field) put(asSigned(field));
    }
    template <class T> void put(tAppended<T> form) { put(form.field); }
    template <class T> void put(const std::vector<T>& list) {
        putCount(list.size());
        for (const T& element : list) put(element);
    }
    template <class T> void put(tCounted<T> form) {
        for (const T& element : form.field) put(element);
    }
    template <class T> void put(tAsBlock<T> form) {
        putCount(sizeof(T));
        if (status >= 0) put(std::bit_cast<typename tAsBlock<T>::tBytes>(form.withoutReserved(form.field)));
    }
    template <class T> void put(tAsBlocks<T> form) {
        putCount(form.field.size());
        for (T& element : form.field) put(asBlock(element));
    }
    template <class T> void put(tAsOptional<T> form) {
        put(form.field ? 1u : 0u);
        if (form.field) writer.writeObject(form.field.get(), status);
    }
    void put(tAsEmbedded form) { form.field.writeExternal(writer, status); }
    void putCount(std::size_t count) {
        if (count > std::numeric_limits<u32>::max()) mergeCode(status, kDoesNotFit);
        put(static_cast<u32>(count));
    }
    // One list serves for writing and reading, so `external` is not const; a writer changes nothing.
    template <class T> auto put(const T& data) -> decltype(const_cast<T&>(data).external(*this)) {
        const_cast<T&>(data).external(*this);
    }

    iObjectWriter& writer;
    i32& status;
    const bool always;
};

class tFieldReader {
  public:
    tFieldReader(iObjectReader& source, i32& code, bool evenOnError = false)
        : reader(source), status(code), always(evenOnError) {}

    template <class... T> void operator()(T&&... fields) {
        if (status >= 0 || always) (get(fields), ...);
    }

  private:
    void get(u8& field) { field = reader.readU8(status); }
    void get(i16& field) { field = reader.readI16(status); }
    void get(u16& field) { field = reader.readU16(status); }
    void get(i32& field) { field = reader.readI32(status); }
    void get(u32& field) { field = reader.readU32(status); }
    void get(u64& field) { field = reader.readU64(status); }
    void get(i64& field) { field = static_cast<i64>(reader.readU64(status)); }
    void get(double& field) { field = reader.readF64(status); }
    void get(std::string& field) { field = reader.readText(status); }
    template <class Text>
    requires std::is_assignable_v<Text&, std::u16string>
    void get(Text& field) { field = reader.readWideText(status); }
    void get(tAsByte form) { form.field = reader.readU8(status); }
    void get(tWrittenSigned form) { get(form.field); }
    template <class T> void get(tAsSigned<T> form) {
        std::make_signed_t<T> value = 0;
        get(value);
        form.field = static_cast<T>(value);
    }
    template <class T, std::size_t size> void get(tAsSigned<std::array<T, size>> form) {
        for (T& field : form.field) get(asSigned(field));
    }
    template <class T> void get(tAsWords<T> form) {
        const u64 high = reader.readU32(status);
        form.field = static_cast<T>(high << 32 | reader.readU32(status));
    }
    template <class T, std::size_t size> void get(std::array<T, size>& fields) {
        for (T& field : fields) get(field);
    }
    template <class T> void get(std::vector<T>& list) {
        list.clear();
        get(appended(list));
    }
    template <class T> void get(tAppended<T> form) {
        append(form.field, reader.readU32(status), [&](T& element) { get(element); });
    }
    template <class T> void get(tCounted<T> form) {
        form.field.clear();
        append(form.field, form.count, [&](T& element) { get(element); });
    }
    template <class T> void get(tAsBlocks<T> form) {
        const u32 count = reader.readU32(status);
        if (status >= 0) form.field.clear();
        append(form.field, count, [&](T& element) { get(asBlock(element)); });
    }
    template <class T> void get(tAsBlock<T> form) {
        if (reader.readU32(status) != sizeof(T)) mergeCode(status, kUndefined);
        if (status < 0) return;
        typename tAsBlock<T>::tBytes bytes;
        get(bytes);
        if (status >= 0) form.field = form.withoutReserved(std::bit_cast<T>(bytes));
    }
    template <class T> void get(tAsOptional<T> form) {
        if (reader.readU32(status) != 0) form.field.adopt(reader.readObject(status));
    }
    void get(tAsEmbedded form) { form.field.readExternal(reader, status); }
    // The count is not trusted, so the list grows only as its elements arrive.
    template <class T, class Read> void append(std::vector<T>& list, u32 count, Read read) {
        for (; count > 0 && status >= 0; --count) {
            T element{};
            read(element);
            if (status >= 0) list.push_back(std::move(element));
        }
    }
    template <class T> auto get(T& data) -> decltype(data.external(*this)) { data.external(*this); }

    iObjectReader& reader;
    i32& status;
    const bool always;
};

template <class T> void writeFields(const T& data, iObjectWriter& writer, i32& status) {
    tFieldWriter(writer, status)(data);
}
template <class T> void readFields(T& data, iObjectReader& reader, i32& status) { tFieldReader(reader, status)(data); }

}

using nZVORB100::appended;
using nZVORB100::asBlock;
using nZVORB100::asBlocks;
using nZVORB100::asByte;
using nZVORB100::asEmbedded;
using nZVORB100::asOptional;
using nZVORB100::asSigned;
using nZVORB100::asWords;
using nZVORB100::counted;
using nZVORB100::writtenSigned;
