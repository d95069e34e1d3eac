#pragma once
// Sees each value of an external form as text: "5" for an unsigned 32-bit number ("x" when all bits are set), "i-5" for
// a signed one, "L5" for 64 bits, "h5" and "s5" for unsigned and signed 16 bits, "b5" for 8 bits, "'5'" and "w'5'" for
// narrow and wide text.

#include "framework/broker/byte_stream.h"

class tRecordingWriter final : public nZVORB100::iObjectWriter {
  public:
    struct tValue {
        std::string text;
        std::size_t offset; // in the bytes
    };

    std::vector<tValue> values;
    const std::vector<u8>& getBytes() const { return bytes.getBytes(); }

    void writeU8(u8 value, i32& status) override {
        note("b", value);
        bytes.writeU8(value, status);
    }
    void writeI16(i16 value, i32& status) override {
        note("s", value);
        bytes.writeI16(value, status);
    }
    void writeU16(u16 value, i32& status) override {
        note("h", value);
        bytes.writeU16(value, status);
    }
    void writeI32(i32 value, i32& status) override {
        note("i", value);
        bytes.writeI32(value, status);
    }
    void writeU32(u32 value, i32& status) override {
        if (value == 0xFFFFFFFF)
            note("x");
        else
            note("", value);
        bytes.writeU32(value, status);
    }
    void writeU64(u64 value, i32& status) override {
        note("L", value);
        bytes.writeU64(value, status);
    }
    void writeText(std::string_view text, i32& status) override {
        note("'" + std::string(text) + "'");
        bytes.writeText(text, status);
    }
    void writeWideText(std::u16string_view text, i32& status) override {
        note("w'" + std::string(text.begin(), text.end()) + "'");
        bytes.writeWideText(text, status);
    }
    void writeObject(const nZVORB100::iExternalizable* object, i32& status) override {
        note("object");
        bytes.writeObject(object, status);
    }

  private:
    void note(const std::string& text) { values.push_back({text, bytes.getBytes().size()}); }
    template <class T> void note(const char* kind, T value) { note(kind + std::to_string(value)); }

    nZVORB100::tByteWriter bytes;
};
