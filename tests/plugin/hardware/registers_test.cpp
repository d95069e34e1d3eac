// The register map of the chip.

#include "plugin/hardware/registers/numbered_register.h"
#include "tests/plugin/hardware/fake_board.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

using namespace nZVQLRLP100::nTarsk;
using tWritten = std::vector<tFakeBoard::tAccess>;

// The table describes the chip: what these figures say about it was counted by hand.
TEST(RegisterTable, HasTheChipsShape) {
    std::array<int, 3> access{};
    std::array<int, 23> group{};
    for (const tRegisterInfo& each : kRegisters) {
        ++access[static_cast<int>(each.access)];
        ++group[each.group];
        // The last byte of a register has to lie inside the window too, so its size is added to
        // the offset. Rows without a place in the window are left out.
        if (each.offset != tRegisterRow::kNowhere) { EXPECT_LE(each.offset + each.bits / 8u, kWindowSize); }
    }
    // The three kinds add up to 174, the number of rows in the table.
    EXPECT_EQ(access, (std::array{139, 26, 9}));
    EXPECT_EQ(group[0], 174 - 93);
    EXPECT_EQ(group[1], 15);
    EXPECT_EQ(group[3], 10 + 16 + 4);
    EXPECT_EQ(group[14], 9);
    // one array has its first element apart, two lie inside a third
    EXPECT_EQ(kRegisters[166].offset, 0x64);
    EXPECT_EQ(kRegisters[169].offset, 0x263);
    EXPECT_EQ(kRegisters[122].offset, kRegisters[142].offset + 2);
    EXPECT_EQ(kRegisters[141].offset, kRegisters[145].offset + 3);
}

TEST(RegisterMap, ReachesTheChipOnlyWhenItHasTo) {
    tFakeBoard board;
    tStatus2 status;
    tTarsk map(tFakeBoard::kNumber, status);
    ASSERT_EQ(status.getCode(), 0);

    map.write<tAI_Timing_Control>(0); // the chip's own value is not known
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x11A, 2, 0}}));
    map.write<tAI_Timing_Control>(0);
    // The soft copy now matches the chip, so writing the same value again costs no access; the
    // `true` below forces one.
    EXPECT_EQ(board.takeWritten(), tWritten());
    map.write<tAI_Timing_Control>(0, true);
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x11A, 2, 0}}));

    map.set<tAI_Timing_Control::tHold>(5); // drops what is beyond the field
    // 5 is binary 101, and just its lowest bit lands in the register, at bit 14. The neighbouring
    // fields must not be touched by the rest.
    EXPECT_EQ(map.get<tAI_Timing_Control>(), 0x4000);
    EXPECT_TRUE(map.isDirty(2, status));
    // The copy is back at what the chip holds, but the register stays marked as dirty, and the
    // flush goes by that mark instead of comparing values.
    map.set<tAI_Timing_Control>(0);
    map.flush<tAI_Timing_Control>();
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x11A, 2, 0}})) << "a register that was changed and changed back";
    EXPECT_FALSE(map.isDirty(2, status));

    // Were the 1 kept in the soft copy, the second write would look like a repeat and be dropped,
    // and a conversion would be lost.
    map.write<tAI_Command::tConvert>(1); // falls back to 0 by itself
    map.write<tAI_Command::tConvert>(1);
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x110, 2, 1}, {0x110, 2, 1}}));

    board.memory[0x105] = 0x10; // bit 12 of the status, which shares its place with an acknowledge register
    map.write<tInterrupt_A_Ack>(tInterrupt_A_Ack::kOverrun);
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x104, 2, 0x800}}));
    // The acknowledge write has just overwritten this byte of the fake memory, because both
    // registers share the offset 0x104. The status bit has to be put back before it can be read.
    board.memory[0x105] = 0x10;
    EXPECT_TRUE(map.read<tAI_Status>() & tAI_Status::kFIFOEmpty);
    // `get` gives the soft copy, which the read before it has brought up to date.
    EXPECT_EQ(map.get<tAI_Status>(), 0x1000);
}

TEST(RegisterMap, NeedsABoardBehindIt) {
    // A missing node leaves the map unready without an error, whereas the other two kinds report
    // one. Whoever uses a map must therefore ask `isReady` and not go by the status alone.
    for (const auto& [kind, code] : {std::pair{tFakeBoard::withoutNode, 0},
                                     {tFakeBoard::withoutBus, kNoDevice},
                                     {tFakeBoard::withoutWindow, kOutOfMemory}}) {
        tFakeBoard board;
        board.kind = kind;
        tStatus2 status;
        EXPECT_FALSE(tTarsk(tFakeBoard::kNumber, status).isReady());
        EXPECT_EQ(status.getCode(), code);
    }
}

TEST(RegisterMap, CountsTheLowBitsOfANumber) {
    tFakeBoard board;
    tStatus2 status;
    tTarsk map(tFakeBoard::kNumber, status);
    map.clearDirty(5, status);
    // The shift binds before the bitwise or, so this is 5 with bit 25 set, and it has to mean
    // register 5.
    map.markDirty(5 | 1 << 25, status);
    EXPECT_TRUE(map.isDirty(5, status));
    EXPECT_FALSE(map.isDirty(15, status)) << "read-only";
    // The table has 174 rows, so 173 is the highest number and 174 the first to be refused.
    map.markDirty(174, status);
    EXPECT_EQ(status.getCode(), kOutOfRange);
}

// Each case starts with a register that the chip has seen, and ends with a code, a soft copy and what was written.
TEST(NumberedRegister, ChecksFieldsAndValues) {
    using tRegister = tTarsk::tRegister;
    struct tCase {
        u32 id;
        std::function<void(tRegister&, tStatus2&)> act;
        i32 code;
        u32 copy;
        tWritten written;
    };
    // `set` changes the soft copy alone, so its cases expect no access; `write` below goes on to
    // the chip unless the value is already there.
    const auto set = [](u32 field, u32 value) {
        return [=](tRegister& r, tStatus2& status) { r.setField(field, value, status); };
    };
    const auto write = [](u32 field, u32 value, bool force = false) {
        return [=](tRegister& r, tStatus2& status) { r.writeField(field, value, status, force); };
    };
    // Field 0 stands for the whole register, other numbers for parts of it: 3 in field 6 of
    // register 5 gives 0xC0, while 4 no longer fits. Register 16 shows a bit that falls back by
    // itself: the chip gets 0xFFFF and the copy keeps 0xFFDF, without bit 5. A refused call leaves
    // both the copy and the chip as they were.
    const tCase cases[]{
        {5, set(6, 3), 0, 0xC0, {}},
        {5, set(6, 4), -50005, 0, {}},
        {5, set(7, 1), kOutOfRange, 0, {}}, // has a mask and is refused
        {5, set(0, 0x10000), -50005, 0, {}},
        {5, write(8, 1), 0, 0x400, {{0x178, 2, 0x400}}},
        {5, write(0, 0), 0, 0, {}},
        {5, write(0, 0, true), 0, 0, {{0x178, 2, 0}}},
        {16, write(0, 0xFFFF), 0, 0xFFDF, {{0x17A, 2, 0xFFFF}}},
        {67, write(32, 1), 0, 0x80000000, {{0x28, 4, 0x80000000}}},
        {95, write(16, 3), 0, 0xC0000000, {{0xB0, 4, 0xC0000000}}},
        {169, write(1, 1), 0, 1, {{0x263, 1, 1}}},
        {39, write(15, 1), 0, 0xDEADBEEF, {{0x104, 2, 0x4000}}},
        {39, write(15, 2), -50005, 0xDEADBEEF, {}},
        {39, write(12, 1), kOutOfRange, 0xDEADBEEF, {}},
        {39, set(15, 1), -50012, 0xDEADBEEF, {}},
        {47, write(1, 1), -50012, 0, {}},
        {47, set(9, 2), 0, 0x200, {}},
        {5, [](tRegister& r, tStatus2& status) { r.refresh(status); }, -50009, 0, {}},
        {0, write(0, 1), -50012, 0xDEADBEEF, {}}, // has no fields
    };
    for (const tCase& each : cases) {
        SCOPED_TRACE(&each - cases);
        tFakeBoard board;
        // Fetching the copy can fail by itself, so it gets a second status and does not blur the
        // code under test.
        tStatus2 status, reading;
        tTarsk map(tFakeBoard::kNumber, status);
        // Marks the register as known to the chip. Without this, writing 0 would go out even
        // unforced, as the first write to a register does.
        map.clearDirty(each.id, status);
        tRegister subject(map, each.id);
        each.act(subject, status);
        EXPECT_EQ(status.getCode(), each.code);
        EXPECT_EQ(subject.getField(0, reading), each.copy);
        EXPECT_EQ(board.written, each.written);
    }
}

TEST(NumberedRegister, ReadsStatusRegistersAfresh) {
    tFakeBoard board;
    tStatus2 status;
    tTarsk map(tFakeBoard::kNumber, status);
    tTarsk::tRegister joint(map, 47);
    board.memory[0x137] = 0x03;
    // `getField` looks at the soft copy, still 0, while `readField` goes to the chip. The byte at
    // 0x137 is the upper half of the register, so field 9, shifted by 8, reads 3.
    EXPECT_EQ(joint.getField(9, status), 0u);
    EXPECT_EQ(joint.readField(9, status), 3u);
    EXPECT_EQ(joint.getFieldShift(9, status), 8u);
    EXPECT_EQ(joint.getFieldMask(9, status), 0x0300u);
    EXPECT_EQ(joint.getField(99, status), 0xFFFFu);
    EXPECT_EQ(status.getCode(), kOutOfRange);
    board.reads = 0;
    // The status still carries the error of field 99, so no access is made, and the whole register
    // then reads as all ones. The fresh status below lets the copy be looked at in spite of that
    // error.
    joint.refresh(status);
    tStatus2 fresh;
    EXPECT_EQ(joint.getField(0, fresh), 0xFFFFu);
    EXPECT_EQ(board.reads, 0);
    EXPECT_EQ(joint.getGroup(), nullptr);
    // The registers are temporaries, yet their group is the same object, so it belongs to
    // something that outlives them.
    EXPECT_EQ(tTarsk::tRegister(map, 48).getGroup(), tTarsk::tRegister(map, 51).getGroup());
}

}
