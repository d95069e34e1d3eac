#pragma once
// The fields that 32 registers of the chip offer by number. Field 0 is the whole register.

#include "framework/types.h"

#include <array>
#include <span>

namespace nZVQLRLP100::nTarsk {

struct tFieldTable {
    u8 first, count;            // registers with these fields
    std::span<const u32> masks; // by field number; an empty mask stands for no field
    u64 accepted;               // by field number; some fields have a mask and are refused nevertheless

    constexpr bool accepts(u32 field) const { return field < 64 && accepted >> field & 1; }
};

template <class... Numbers> constexpr u64 only(Numbers... fields) { return ((u64(1) << fields) | ...); }
constexpr u64 upTo(u32 last) { return (u64(2) << last) - 1; }

// The whole register and behind it fields of equal width, from bit 0 on.
template <u32 Count, u32 Width, u32 Whole> constexpr auto kRow = [] {
    std::array<u32, Count + 1> masks{Whole};
    for (u32 n = 0; n < Count; ++n) masks[n + 1] = ((1u << Width) - 1) << n * Width;
    return masks;
}();

// clang-format off
constexpr u32
    kAI_Output_Control[]   {0xFFFF, 0x3, 0, 0, 0, 0, 0xC0, 0x300, 0x400},
    kAnalog_Trigger_Etc[]  {0xFFFF, 0x7, 0x8, 0x10, 0x20, 0x40, 0x80, 0, 0, 0, 0x3800, 0x4000, 0x8000},
    kClock_and_FOUT[]      {0xFFFF, 0xF, 0x10, 0, 0x40, 0, 0x100, 0x200, 0x400, 0x800, 0x1000, 0, 0x4000, 0x8000},
    kInterrupt_A_Ack[]     {0xFFFF, 0, 0, 0, 0, 0, 0x20, 0x40, 0x80, 0x100, 0x200, 0x400, 0x800, 0x1000, 0x2000, 0x4000, 0x8000},
    kJoint_Status_2[]      {0xFFFF, 0x1, 0x2, 0x4, 0, 0x10, 0x20, 0x40, 0x80, 0xF00, 0x1000, 0x2000, 0x4000, 0x8000},
    kJoint_Status_1[]      {0xFFFF, 0x1, 0x2, 0x4, 0x8, 0x10, 0x20, 0x40, 0x80, 0x300, 0x400, 0x800, 0, 0, 0x4000, 0x8000},
    kVRSB_Trig_Direction[] {0xFFFF, 0x1, 0x2, 0x4, 0, 0, 0, 0, 0, 0x100, 0x200, 0x400, 0x800, 0x1000, 0x2000, 0x4000, 0x8000},
    kSQVX_Output_Enable[]  {0xFF, 0x1, 0x2, 0x4, 0xF8},
    kClock_And_Fout2[]     {0xFFFF, 0x1F, 0x20, 0x40, 0x80},
    kCDI_Mode[]            {0xFFFFFFFF, 0x3F, 0, 0, 0, 0x200, 0x400, 0x800, 0x3000},
    kCDO_Mode[]            {0xFFFFFFFF, 0x3F, 0, 0, 0x100, 0x200, 0x400, 0x800, 0x3000};

constexpr tFieldTable kFieldTables[]{
    {  5, 1, kAI_Output_Control,        only(0, 6, 8)},
    { 16, 1, kAnalog_Trigger_Etc,       only(0, 3, 6, 10, 11, 12)},
    { 38, 1, kClock_and_FOUT,           only(0, 2, 4, 8, 9, 10, 13)},
    { 39, 1, kInterrupt_A_Ack,          only(0, 6, 7, 15, 16)},
    { 44, 1, kRow<16, 1, 0xFFFF>,       upTo(16)},                            // tIO_Bidirection_Pin
    { 46, 1, kJoint_Status_2,           upTo(13) & ~only(4)},
    { 47, 1, kJoint_Status_1,           upTo(15) & ~only(12, 13)},
    { 48, 2, kRow<4, 4, 0xFFFF>,        upTo(4)},                             // tVRSB_Shared_MUX, tVRSB_Trig_A_Output
    { 50, 1, kVRSB_Trig_Direction,      upTo(16) & ~only(4, 5, 6, 7, 8)},
    { 51, 1, kRow<4, 4, 0xFFFF>,        upTo(4)},                             // tVRSB_Trig_B_Output
    { 63, 1, kSQVX_Output_Enable,       only(0, 2, 3, 4)},
    { 67, 1, kRow<32, 1, 0xFFFFFFFF>,   upTo(32)},                            // tDIO_Direction
    { 87, 5, kRow<3, 5, 0xFFFF>,        upTo(3)},                             // tTXF_Output_Select_1 to 5
    { 92, 1, kRow<1, 5, 0xFFFF>,        upTo(1)},                             // tTXF_Output_Select_6
    { 95, 1, kRow<16, 2, 0xFFFFFFFF>,   upTo(16)},                            // tTXF_Filter
    { 96, 1, kRow<8, 2, 0xFFFFFFFF>,    upTo(8)},                             // tVRSB_Filter
    { 97, 1, kClock_And_Fout2,          only(0, 4)},
    {105, 1, kCDI_Mode,                 only(0, 1, 6)},
    {106, 1, kCDO_Mode,                 only(0, 1, 6)},
    {166, 8, kRow<1, 1, 0xFF>,          upTo(1)},                             // tStatic_AI_Control
};
// clang-format on

}
