#include "simulation/lab_board/factory_constants.h"

#include "simulation/lab_board/nominal.h"

#include <bit>

namespace nSimulation {
namespace {

constexpr u32 kRevisionAddress = 4, kRevision = 13;
constexpr u32 kInputResistanceAddress = 1792;

// What a self-calibration can measure has a copy so many bytes behind the external constant.
constexpr u32 kFirstWithCopy = 1536, kLastWithCopy = 1727, kToCopy = 320;

constexpr tNominalLine range(double maximum) { return {-maximum, maximum / kMultimeterZeroCode}; }

// clang-format off
constexpr struct {
    u32 address; // of the offset; the gain follows
    tNominalLine pair;
} kPairs[]{
    {1536, kAmplitudeCodes}, {1544, kOffsetCodes},                                      // sine and triangle
    {1552, kAmplitudeCodes}, {1560, kDutyCycleCodes}, {1568, kOffsetCodes},             // square wave
    {1592, {0.0, 1.0}}, {1600, {0.0, 1.0}},                                             // oscilloscope
    {1624, range(0.1)}, {1632, range(1.0)}, {1656, range(10.0)}, {1664, range(60.0)},   // DC volts
    {1672, range(0.2)}, {1684, range(2.0)}, {1696, range(20.0)},                        // AC volts
    {1728, range(2.0)},                                                                 // DC amperes
    {1736, range(2.0)}, {1796, range(0.5)},                                             // AC amperes
    {1744, range(1e8)}, {1752, range(1e6)}, {1760, range(1e5)},                         // ohms
    {1768, range(1e4)}, {1776, range(1e3)}, {1784, range(1e2)},
    {1808, kSupplyVolts[0]}, {1824, kSupplyVolts[1]}};
// clang-format on

// Most significant byte first.
void writeConstant(std::span<u8> image, u32 address, double value) {
    const u32 bits = std::bit_cast<u32>(static_cast<float>(value));
    for (u32 i = 0; i < 4; ++i) image[address + i] = static_cast<u8>(bits >> (24 - 8 * i));
    if (address >= kFirstWithCopy && address <= kLastWithCopy) writeConstant(image, address + kToCopy, value);
}

}

void writeInstrumentConstants(std::span<u8> image) {
    image[kRevisionAddress] = kRevision;
    for (const auto& [address, pair] : kPairs) {
        writeConstant(image, address, pair.offset);
        writeConstant(image, address + 4, pair.gain);
    }
    writeConstant(image, kInputResistanceAddress, kMultimeterInputOhms);
}

}
