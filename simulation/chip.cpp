/*
 * Translates register accesses into calls on the converter and its analog model. Reads fetch
 * samples and state, writes start scans, clear flags or set outputs. Other offsets end in a plain
 * byte array behind its own lock, which peek reads back.
 */
#include "simulation/chip.h"

#include <cstring>

namespace nSimulation {
namespace {

constexpr u32 kFIFOData = 0x1C, kFirstOutput = 0xC0, kLastOutput = 0xFC;
constexpr u32 kStatus = 0x104, kAcknowledge = 0x104; // one to read, the other to write
constexpr u32 kStrobe = 0x108, kCommand = 0x110, kFIFOControl = 0x1A6;

}

u32 tChip::read(u32 offset, u32 bytes) {
    if (offset == kFIFOData) return converter.takeSample();
    if (offset != kStatus) return peek(offset, bytes);
    // getState first does what is due, so polling the status brings in new samples; reading the
    // FIFO does not.
    const auto [isEmpty, hasOverflow, hasOverrun] = converter.getState();
    return u32(isEmpty) << 12 | u32(hasOverrun) << 11 | u32(hasOverflow) << 10;
}

void tChip::write(u32 offset, u32 bytes, u32 value) {
    // The cases here return before the store at the end, so peek does not show what was written to
    // them.
    switch (offset) {
    case kAcknowledge:
        if (value & 1 << 11) converter.clearOverrun();
        return;
    case kStrobe: return converter.scan();
    case kCommand:
        if (value & 1) converter.scan();
        return;
    case kFIFOControl:
        if (value & 1) converter.clear();
        return;
    }
    // Outputs lie four bytes apart, so 0xC4 is output 1. The value is stored below as well, for
    // peek.
    if (offset >= kFirstOutput && offset <= kLastOutput && offset % 4 == 0)
        converter.analog.setOutput((offset - kFirstOutput) / 4, static_cast<u16>(value));
    const std::lock_guard guard(lock);
    // A write that would run past the array is dropped, and peek gives 0 for such a place. At most
    // 4 bytes can be asked for, the size of value.
    if (offset + bytes <= registers.size()) std::memcpy(&registers[offset], &value, bytes);
}

u32 tChip::peek(u32 offset, u32 bytes) {
    const std::lock_guard guard(lock);
    u32 value = 0;
    if (offset + bytes <= registers.size()) std::memcpy(&value, &registers[offset], bytes);
    return value;
}

}
