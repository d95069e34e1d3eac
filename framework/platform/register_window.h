#pragma once
// The one place through which the registers of a board are read and written: the memory into which a bus has mapped
// them, or a simulated chip.

#include "framework/types.h"

// Plain memory cannot simulate a chip: a read may pop a value, and one address can be two registers.
class iRegisterChip {
  public:
    virtual u32 read(u32 offset, u32 bytes) = 0;
    virtual void write(u32 offset, u32 bytes, u32 value) = 0;

  protected:
    ~iRegisterChip() = default;
};

// A window is passed by value, and is valid for as long as the mapping that gave it.
class tRegisterWindow {
  public:
    tRegisterWindow() = default;
    explicit tRegisterWindow(void* memory) : base(static_cast<u8*>(memory)) {}
    explicit tRegisterWindow(iRegisterChip& simulated) : chip(&simulated) {}

    template <class T> T read(u32 offset) const {
        if (chip) [[unlikely]]
            return static_cast<T>(chip->read(offset, sizeof(T)));
        return *reinterpret_cast<const volatile T*>(base + offset);
    }

    template <class T> void write(u32 offset, T value) const {
        if (chip) [[unlikely]]
            chip->write(offset, sizeof(T), value);
        else
            *reinterpret_cast<volatile T*>(base + offset) = value;
    }

  private:
    u8* base = nullptr;
    iRegisterChip* chip = nullptr;
};
