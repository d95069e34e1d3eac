#pragma once
// The external form of objects: a flat, ordered sequence of typed values.

#include "framework/broker/object.h"

#include <bit>
#include <string>
#include <string_view>

namespace nZVORB100 {

class iExternalizable;

// The type of a value in the stream. A signed and an unsigned 32-bit number are the same to a reader.
enum class tValueType : u8 { u8 = 1, i16, u16, i32, u32, u64, narrowText, wideText, object, noObject };

// Nothing is written on a status that holds an error.
class iObjectWriter {
  public:
    virtual ~iObjectWriter() = default;
    virtual void writeU8(u8 value, i32& status) = 0;
    virtual void writeI16(i16 value, i32& status) = 0;
    virtual void writeU16(u16 value, i32& status) = 0;
    virtual void writeI32(i32 value, i32& status) = 0;
    virtual void writeU32(u32 value, i32& status) = 0;
    virtual void writeU64(u64 value, i32& status) = 0;
    virtual void writeText(std::string_view text, i32& status) = 0;
    virtual void writeWideText(std::u16string_view text, i32& status) = 0;
    // Writes the object's class name and its external form; null can be written too. The class has to be registered.
    virtual void writeObject(const iExternalizable* object, i32& status) = 0;

    void writeF64(double value, i32& status) { writeU64(std::bit_cast<u64>(value), status); }
};

// The first failure stays: every read after it gives 0 or an empty text.
class iObjectReader {
  public:
    virtual ~iObjectReader() = default;
    virtual u8 readU8(i32& status) = 0;
    virtual i16 readI16(i32& status) = 0;
    virtual u16 readU16(i32& status) = 0;
    virtual i32 readI32(i32& status) = 0;
    virtual u32 readU32(i32& status) = 0;
    virtual u64 readU64(i32& status) = 0;
    virtual std::string readText(i32& status) = 0;
    virtual std::u16string readWideText(i32& status) = 0;
    // A new object of the class named in the stream, to be destroyed through its class; null when null was written.
    virtual iExternalizable* readObject(i32& status) = 0;

    double readF64(i32& status) { return std::bit_cast<double>(readU64(status)); }
};

class iExternalizable : public tInterface<iExternalizable, tObject> {
  public:
    virtual void writeExternal(iObjectWriter& writer, i32& status) const = 0;
    virtual void readExternal(iObjectReader& reader, i32& status) = 0;
};

class iCloneable : public tInterface<iCloneable, tObject> {
  public:
    // Returns a copy, which was made through its class and has to be destroyed through it.
    virtual iCloneable* clone(i32& status) const = 0;
};

class iCloneableExternalizable : public tInterface<iCloneableExternalizable, iCloneable, iExternalizable> {};

}

DECLARE_IDENTITY(nZVORB100::iExternalizable);
DECLARE_IDENTITY(nZVORB100::iCloneable);
DECLARE_IDENTITY(nZVORB100::iCloneableExternalizable);
