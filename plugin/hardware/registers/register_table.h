#pragma once
// The registers of the controller chip: how wide each one is, what may be done with it and where it stands in the
// chip's window.

#include "framework/types.h"

#include <array>

namespace nZVQLRLP100::nTarsk {

constexpr u32 kWindowSize = 620, kRegisterCount = 174, kGroupCount = 22;

// A strobe register is written directly and keeps no copy of what was written.
enum class tAccess : u8 { writable, readOnly, strobe };
using enum tAccess;

// Registers that follow each other and differ in their place alone share a row.
struct tRegisterRow {
    static constexpr u16 kNowhere = 0xFFFF; // no address in the chip: the register is only a soft copy

    u8 first, count, bits;
    tAccess access;
    u8 group = 0; // 1 to 22; 0 for none
    u16 offset = kNowhere;
    u8 stride = 0;
};

// clang-format off
constexpr tRegisterRow kRegisterRows[]{
    {  0,  1, 16, writable,   1, 0x110},      // tAI_Command
    {  1,  1, 16, strobe,     1, 0x108},      // tAI_Strobe
    {  2,  1, 16, writable,   1, 0x11A},      // tAI_Timing_Control
    {  3,  1, 16, writable,   1},             // tAI_FIFO_Mode
    {  4,  1, 16, writable,   1},
    {  5,  1, 16, writable,   2, 0x178},      // tAI_Output_Control
    {  6,  2, 32, writable,   1},
    {  8,  1, 32, readOnly},
    {  9,  2, 32, writable,   1},
    { 11,  1, 32, readOnly},
    { 12,  2, 32, writable,   1},
    { 14,  1, 16, writable,   1},
    { 15,  1, 16, readOnly,   0, 0x104},      // tAI_Status
    { 16,  1, 16, writable,  10, 0x17A},      // tAnalog_Trigger_Etc
    { 17,  1, 16, writable,   1},
    { 18,  2, 32, writable,   3},
    { 20,  1, 32, readOnly},
    { 21,  1, 16, writable,   5},
    { 22,  1, 16, writable,   3},
    { 23,  1, 16, writable,   4},
    { 24,  1, 16, writable,   3},
    { 25,  1, 16, writable,   4},
    { 26,  2, 16, writable,   3},
    { 28,  1, 16, writable,   4},
    { 29,  2, 16, readOnly},
    { 31,  1, 16, writable},
    { 32,  2, 32, writable,   3},
    { 34,  1, 32, readOnly},
    { 35,  2, 32, writable,   3},
    { 37,  1, 32, readOnly},
    { 38,  1, 16, writable,  11, 0x170},      // tClock_and_FOUT
    { 39,  1, 16, strobe,     9, 0x104},      // tInterrupt_A_Ack
    { 40,  1, 16, writable,   9},
    { 41,  1,  0, strobe,     9},
    { 42,  2, 16, writable,   9},
    { 44,  1, 16, writable,  14, 0x172},      // tIO_Bidirection_Pin
    { 45,  1, 16, strobe,    13, 0x190},      // tAI_Timing_Strobe
    { 46,  1, 16, readOnly,   0, 0x13A},      // tJoint_Status_2
    { 47,  1, 16, readOnly,   0, 0x136},      // tJoint_Status_1
    { 48,  1, 16, writable,  12, 0x1A2},      // tVRSB_Shared_MUX
    { 49,  1, 16, writable,  12, 0x19E},      // tVRSB_Trig_A_Output
    { 50,  1, 16, writable,  12, 0x174},      // tVRSB_Trig_Direction
    { 51,  1, 16, writable,  12, 0x1A0},      // tVRSB_Trig_B_Output
    { 52,  2, 16, writable},
    { 54,  2, 16, readOnly},
    { 56,  1,  8, writable,  21},
    { 57,  1,  8, writable},
    { 58,  2, 16, writable,   1},
    { 60,  1,  8, readOnly},
    { 61,  1,  8, writable},
    { 62,  1,  8, readOnly},
    { 63,  1,  8, writable,  15, 0x015},      // tSQVX_Output_Enable
    { 64,  1,  8, writable},
    { 65,  1, 32, writable,   8},
    { 66,  1, 32, readOnly},
    { 67,  1, 32, writable,   8, 0x028},      // tDIO_Direction
    { 68,  2,  8, writable},
    { 70,  2,  8, readOnly},
    { 72,  1,  8, writable},
    { 73,  1,  8, readOnly},
    { 74,  1,  8, writable},
    { 75,  1, 32, readOnly,   0, 0x01C},      // tAI_FIFO_Data
    { 76,  1, 16, writable,  17, 0x1A6},      // tAI_FIFO_Control
    { 77,  1,  8, writable,  19},
    { 78,  1, 16, writable},
    { 79,  1, 16, writable,  16},
    { 80,  1, 32, writable},
    { 81,  1, 16, writable,  18},
    { 82,  1, 16, writable},
    { 83,  1, 16, readOnly},
    { 84,  1,  8, writable,  20},
    { 85,  2,  8, writable},
    { 87,  5, 16, writable,  14, 0x1D0, 2},   // tTXF_Output_Select_1 to 5
    { 92,  1, 16, writable,  14, 0x1DA},      // tTXF_Output_Select_6
    { 93,  1, 16, readOnly},
    { 94,  1, 16, writable,   8},
    { 95,  1, 32, writable,  14, 0x0B0},      // tTXF_Filter
    { 96,  1, 32, writable,  14, 0x0B4},      // tVRSB_Filter
    { 97,  1, 16, writable,  11, 0x1C4},      // tClock_And_Fout2
    { 98,  1, 16, writable,  11},
    { 99,  1, 16, readOnly},
    {100,  1, 32, writable},
    {101,  1, 32, readOnly},
    {102,  1, 32, writable},
    {103,  1, 32, readOnly},
    {104,  1,  0, strobe},
    {105,  1, 32, writable,   6, 0x228},      // tCDI_Mode
    {106,  1, 32, writable,   7, 0x22C},      // tCDO_Mode
    {107,  3, 32, writable},
    {110,  1, 32, readOnly},
    {111,  1, 32, writable},
    {112,  1, 32, readOnly},
    {113,  4,  0, strobe},
    {117,  1,  8, writable},
    {118,  4,  8, writable,   0, 0x268, 1},
    {122, 16,  8, writable,   3, 0x0C2, 4},
    {138,  4,  8, writable,   3, 0x0C3, 4},
    {142, 16, 32, writable,   0, 0x0C0, 4},   // the converters of the outputs
    {158,  1, 32, writable},
    {159,  7, 16, writable,   0, 0x044, 2},
    {166,  1,  8, writable,  22, 0x064},      // tStatic_AI_Control
    {167,  7,  8, writable,  22, 0x261, 1},   // tStatic_AI_Control
};
// clang-format on

// Bits that fall back to 0 by themselves once they were written.
constexpr struct {
    u8 id;
    u32 bits;
} kSelfClearing[]{{0, 0xFFFF}, {16, 0x20}, {76, 1}};

// One register of the table.
struct tRegisterInfo {
    u16 offset = tRegisterRow::kNowhere;
    u8 bits = 0;
    tAccess access = writable;
    u8 group = 0;
    u32 selfClearing = 0;

    constexpr u32 mask() const { return bits ? 0xFFFFFFFFu >> (32 - bits) : 0; }
};

constexpr auto kRegisters = [] {
    std::array<tRegisterInfo, kRegisterCount> all{};
    for (const tRegisterRow& row : kRegisterRows)
        for (u32 n = 0; n < row.count; ++n)
            all[row.first + n] = {static_cast<u16>(row.offset + n * row.stride), row.bits, row.access, row.group};
    for (const auto& [id, bits] : kSelfClearing) all[id].selfClearing = bits;
    return all;
}();

}
