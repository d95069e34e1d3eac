#pragma once
// The registers that the hardware primitives name, with the bits that they use. Anything else about a register follows
// from its ID.

#include "plugin/hardware/registers/register_table.h"

#include <type_traits>

namespace nZVQLRLP100::nTarsk {

// Some bits of a register, from the first to the last.
template <u32 ID, u32 First, u32 Last> struct tField {
    static constexpr u32 id = ID;
    static constexpr tRegisterInfo info = kRegisters[ID];
    static constexpr u32 shift = First;
    static constexpr u32 mask = (0xFFFFFFFFu >> (31 - Last + First)) << First;
    using tValue = std::conditional_t<info.bits == 8, u8, std::conditional_t<info.bits == 16, u16, u32>>;
    static_assert(Last < info.bits, "the register is not that wide");
};

template <u32 ID> struct tKnownRegister : tField<ID, 0, kRegisters[ID].bits - 1> {
    template <u32 First, u32 Last = First> using tBits = tField<ID, First, Last>;
};

struct tAI_Command : tKnownRegister<0> {
    using tConvert = tBits<0>;
};
struct tAI_Strobe : tKnownRegister<1> {};
struct tAI_Timing_Control : tKnownRegister<2> {
    using tHold = tBits<14, 15>;
};
struct tAI_FIFO_Mode : tKnownRegister<3> {
    using tRequest = tBits<6, 7>;
};
struct tAI_Status : tKnownRegister<15> {
    static constexpr u16 kOverflow = 1 << 10, kOverrun = 1 << 11, kFIFOEmpty = 1 << 12;
};
struct tInterrupt_A_Ack : tKnownRegister<39> {
    static constexpr u16 kOverrun = 1 << 11;
};
struct tAI_Timing_Strobe : tKnownRegister<45> {};
struct tAI_FIFO_Data : tKnownRegister<75> {};
struct tAI_FIFO_Control : tKnownRegister<76> {
    using tClear = tBits<0>;
};
struct tStatic_AI_Control : tKnownRegister<166> {
    using tEnable = tBits<0>;
};

}
