#pragma once
// The register map of one board's controller chip: a soft copy of every register, with a mark on those that the chip
// has not seen yet.
//
// A register whose type is known is reached by that type, cannot fail and costs what the access costs:
//
//   chip.write<tAI_Command::tConvert>(1);    // one comparison, and a store when the value is new, marked or forced
//
// The map locks nothing. Code that shares a register takes the lock of its group.

#include "framework/platform/device_tree.h"
#include "plugin/hardware/registers/registers.h"

#include <mutex>

namespace nZVQLRLP100::nTarsk {

struct tRegisterGroup {
    std::mutex lock;
};

class tTarsk {
  public:
    class tRegister; // a register by number (numbered_register.h)

    // Without a device tree, or a node of that number in it, the map stays unbound and reports nothing; a node without
    // a bus is kNoDevice. Only a ready map may be used.
    tTarsk(u32 deviceNumber, tStatus2& status);
    tTarsk(const tTarsk&) = delete;
    tTarsk& operator=(const tTarsk&) = delete;

    bool isReady() const { return window != nullptr; }
    iBus& getBus() const { return *bus; }

    // The field in the soft copy.
    template <class Field> typename Field::tValue get() const {
        return static_cast<typename Field::tValue>((copies[Field::id] & Field::mask) >> Field::shift);
    }

    // Changes the soft copy alone; bits beyond the field are dropped.
    template <class Field> void set(u32 value) {
        static_assert(Field::info.access == writable, "the register cannot be written");
        store(Field::id, insert<Field>(value));
    }

    // Writes the register to the chip when it is marked dirty, or when `force` is set.
    template <class Field> void flush(bool force = false) {
        static_assert(Field::info.access == writable && isReachable<Field>, "the register is its soft copy alone");
        flush(Field::id, Field::info, force);
    }

    template <class Field> void write(u32 value, bool force = false) {
        static_assert(Field::info.access != readOnly && isReachable<Field>, "the register cannot be written");
        if constexpr (Field::info.access == strobe)
            registers.write(Field::info.offset, static_cast<typename Field::tValue>(value << Field::shift));
        else if (const u64 next = insert<Field>(value); next != copies[Field::id] || force)
            send(Field::id, Field::info, static_cast<u32>(next));
    }

    // Reads the chip; the value also goes into the soft copy.
    template <class Register> typename Register::tValue read() {
        static_assert(Register::info.access == readOnly && isReachable<Register>, "the register cannot be read");
        const auto value = registers.read<typename Register::tValue>(Register::info.offset);
        copies[Register::id] = value;
        return value;
    }

    // Marks a register by its number, of which the low 25 bits count. Raises kOutOfRange for a number that no register
    // has.
    void markDirty(u32 id, tStatus2& status);
    void clearDirty(u32 id, tStatus2& status);
    bool isDirty(u32 id, tStatus2& status) const;

  private:
    // The dirty mark is a bit above the 32 bits of a copy, so one comparison sees both a new value and a marked
    // register.
    static constexpr u64 kDirty = u64(1) << 32;

    template <class Field> static constexpr bool isReachable = Field::info.offset != tRegisterRow::kNowhere;

    // The register's next value, without a mark.
    template <class Field> u64 insert(u32 value) const {
        return (static_cast<u32>(copies[Field::id]) & ~Field::mask) | (value << Field::shift & Field::mask);
    }

    void store(u32 id, u64 value) {
        if (value != copies[id]) copies[id] = value | kDirty;
    }

    void flush(u32 id, const tRegisterInfo& info, bool force) {
        if (force || copies[id] & kDirty) send(id, info, static_cast<u32>(copies[id]));
    }

    void send(u32 id, const tRegisterInfo& info, u32 value) {
        switch (info.bits) {
        case 8: registers.write(info.offset, static_cast<u8>(value)); break;
        case 16: registers.write(info.offset, static_cast<u16>(value)); break;
        default: registers.write(info.offset, value);
        }
        copies[id] = value & ~info.selfClearing;
    }

    std::array<u64, kRegisterCount> copies{};
    std::array<tRegisterGroup, kGroupCount> groups;
    std::shared_ptr<iDeviceNode> node;
    std::shared_ptr<iBus> bus;
    std::shared_ptr<const tRegisterWindow> window;
    tRegisterWindow registers;
};

}
