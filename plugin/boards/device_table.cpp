// The table of boards: one line for each product. Listings show them in this order.

#include "plugin/boards/tables/channels.h"
#include "plugin/boards/tables/families.h"
#include "plugin/boards/tables/lab_board_channels.h"

#include <algorithm>
#include <array>

namespace nBoards {
namespace {

constexpr std::span<const tInputChannel> inputsOf(const tFamily& family) {
    if (family.labBoard == tLabBoard::sharedConverter) return kLabInputs;
    if (family.labBoard == tLabBoard::digitizer) return kLabInputsWithDigitizer;
    if (family.analogInput->shunt != 0.0) return kCurrentInputChannels;
    if (family.analogInput->pairDistance == 4) return kEightInputChannels;
    return std::span(kInputs).first(family.inputCount);
}

constexpr std::span<const tChannel> outputsOf(const tFamily& family, bool isPlugIn) {
    if (!family.analogOutput) return {};
    if (family.analogOutput->isCurrent) return kCurrentOutputs;
    if (isPlugIn) return std::span(kOutputs).first(family.outputCount);
    return family.outputCount == 2 ? std::span<const tChannel>(kTwoOutputsAndImpedance) : kFourOutputsAndImpedance;
}

constexpr tChannels channelsOf(const tFamily& family, bool isPlugIn) {
    if (!family.analogInput) return {};
    tChannels channels{
        .inputs = inputsOf(family),
        .calibration = std::span(kCalibrationChannels).first(kOtherCalibrationChannels + family.outputCount),
        .internal = kInternalChannels,
        .outputs = outputsOf(family, isPlugIn),
        .digital = family.digital->channels,
        .counters = kCounters,
    };
    if (family.labBoard != tLabBoard::no) {
        channels.internal = kLabInternalChannels;
        channels.functionGenerators = kGeneratorChannels;
        channels.powerSupplies = kSupplyChannels;
    }
    return channels;
}

constexpr std::optional<tClockedDigital> clockedDigitalOf(const tFamily& family, bool isPlugIn) {
    if (!family.digital || !family.digital->isClocked(0)) return {};
    const double rate = family.digital->clockedRate;
    return tClockedDigital{.largestInputRate = isPlugIn ? rate : 1e6, // more does not get through over USB
                           .largestOutputRate = rate,
                           .sampleBytes = family.digital->ports[0].lines / 8,
                           .input = isPlugIn ? &kClockedInput : &kClockedUSBInput,
                           .output = isPlugIn ? &kClockedOutput : &kClockedUSBOutput,
                           .memoryMappedPorts = isPlugIn ? (1u << family.digital->ports.size()) - 1 : 0,
                           .usbRequests = isPlugIn ? std::nullopt : std::optional(tUSBRequestCounts())};
}

constexpr tDeviceDescriptor product(u32 productID, tBus bus, const tFamily& family, u8 marks) {
    const bool isPlugIn = bus != tBus::usb;
    tDeviceDescriptor board{family};
    board.productID = productID;
    board.bus = bus;
    board.marks = marks;
    if (!isPlugIn && family.connector && family.connector->onUSB) board.connector = family.connector->onUSB;
    if (family.analogInput) board.timebase = isPlugIn ? &kTimebaseWithReference : &kPlainTimebase;
    board.clockedDigital = clockedDigitalOf(family, isPlugIn);
    if (family.analogOutput)
        board.outputPath = !isPlugIn                         ? &kUSBOutputPath
                           : family.analogOutput->hasClock() ? &kPlugInOutputPath
                                                             : &kUnclockedOutputPath;
    board.channels = channelsOf(family, isPlugIn);
    if (board.isLabBoard()) board.slotSelector = std::optional(1u);
    return board;
}

constexpr tBus pci = tBus::pci, pxi = tBus::pxi, usb = tBus::usb, pcie = tBus::pciExpress, pxie = tBus::pxiExpress;

// clang-format off
constexpr tDeviceDescriptor kBoards[]{
    product(0x7171, pci,  kEntry,       0b10111110),
    product(0x70B0, pci,  kGood16,      0b11111111),
    product(0x70AF, pci,  kGood16x2,    0b11111111),
    product(0x71BC, pci,  kGood16x2,    0b11111111),
    product(0x70F2, pci,  kGood32,      0b11111111),
    product(0x716C, pci,  kGood80x2,    0b11111111),
    product(0x70AA, pci,  kGood32x4,    0b11111111),
    product(0x716B, pci,  kDSub16x2,    0b11111111),
    product(0x7279, pci,  kDSub8x2,     0b11111111),
    product(0x7209, pci,  kDSub8x2,     0b11111111),
    product(0x7281, pci,  kCurrentIn,   0b11111111),
    product(0x720B, pci,  kCurrents,    0b11111111),
    product(0x727B, pci,  kCurrents,    0b11111111),
    product(0x70B4, pci,  kBetter16,    0b11111111),
    product(0x70B8, pci,  kBetter16x2,  0b11111111),
    product(0x71BD, pci,  kBetter16x2,  0b11010011),
    product(0x70B7, pci,  kBetter32,    0b11111111),
    product(0x71E0, pci,  kBetter80x2,  0b11111111),
    product(0x70AB, pci,  kBetter32x4,  0b11111111),
    product(0x70B6, pci,  kBest16,      0b11111111),
    product(0x70BD, pci,  kBest16x2,    0b11111111),
    product(0x71BE, pci,  kBest16x2,    0b11010011),
    product(0x70BC, pci,  kBest32,      0b11111111),
    product(0x70AC, pci,  kBest32x4,    0b11111111),
    product(0x7307, pci,  kGood16x2,    0b01110011),
    product(0x7352, pci,  kGood16x2,    0b01110011),
    product(0x717D, pcie, kBetter16x2,  0b11111111),
    product(0x717F, pcie, kBetter32x4,  0b11111111),
    product(0x70AE, pxi,  kGood16,      0b11111111),
    product(0x70B5, pxi,  kGood16x2,    0b11111111),
    product(0x70F3, pxi,  kGood32,      0b11111111),
    product(0x716D, pxi,  kGood80x2,    0b11111111),
    product(0x70B1, pxi,  kGood32x4,    0b11111111),
    product(0x7177, pxi,  kDSub16x2,    0b11111111),
    product(0x727A, pxi,  kDSub8x2,     0b11111111),
    product(0x720A, pxi,  kDSub8x2,     0b11111111),
    product(0x7282, pxi,  kCurrentIn,   0b11111111),
    product(0x720C, pxi,  kCurrents,    0b11111111),
    product(0x727C, pxi,  kCurrents,    0b11111111),
    product(0x70B9, pxi,  kBetter16,    0b11111111),
    product(0x70AD, pxi,  kBetter16x2,  0b11111111),
    product(0x70BA, pxi,  kBetter32,    0b11111111),
    product(0x71E1, pxi,  kBetter80x2,  0b11111111),
    product(0x70B2, pxi,  kBetter32x4,  0b11111111),
    product(0x70BB, pxi,  kBest16,      0b11111111),
    product(0x70BF, pxi,  kBest16x2,    0b11111111),
    product(0x70BE, pxi,  kBest32,      0b11111111),
    product(0x70B3, pxi,  kBest32x4,    0b11111111),
    product(0x72E8, pxie, kBetter32x4,  0b11111111),
    product(0x72E9, pxie, kBetter32x4,  0b11111111),
    product(0x73A6, usb,  kLab,         0b01101111),
    product(0x7362, usb,  kLab,         0b01101011),
    product(0x73E7, usb,  kLabScope,    0b01101111),
    product(0x726F, usb,  kSorvath16,   0b11101111),
    product(0x72EB, usb,  kSorvath16,   0b01101001),
    product(0x7270, usb,  kSorvath16x2, 0b11101111),
    product(0x72EC, usb,  kSorvath16x2, 0b01101001),
    product(0x7339, usb,  kTolvo16x2,   0b11101111),
    product(0x73FC, usb,  kTolvo16x2,   0b11101111),
    product(0x7389, usb,  kTolvo16x2,   0b11101111),
    product(0x739F, usb,  kTolvo16x2,   0b01101011),
    product(0x7361, usb,  kTolvo16x2,   0b01101001),
    product(0x735C, usb,  kTolvo16x2,   0b01101011),
    product(0x7271, usb,  kSorvath32x2, 0b11101111),
    product(0x72ED, usb,  kSorvath32x2, 0b01101001),
    product(0x733B, usb,  kTolvo32x2,   0b11101111),
    product(0x73FD, usb,  kTolvo32x2,   0b11101111),
    product(0x738A, usb,  kTolvo32x2,   0b11101111),
    product(0x73A0, usb,  kTolvo32x2,   0b01101011),
    product(0x7360, usb,  kTolvo32x2,   0b01101001),
    product(0x735D, usb,  kTolvo32x2,   0b01101011),
    product(0x7272, usb,  kSorvathOEM,  0b11101111),
    product(0x73FE, usb,  kSorvathOEM,  0b11101111),
    product(0x72EE, usb,  kSorvathOEM,  0b01101001),
    product(0x7458, usb,  kSorvathOEM,  0b01101011),
    product(0x7269, usb,  kCarrier,     0b00001010),
    product(0x72DC, usb,  kGood16x2,    0b11101111),
    product(0x7345, usb,  kGood16x2,    0b11101111),
    product(0x72E4, usb,  kGood16x2,    0b01101011),
    product(0x72E0, usb,  kGood16x2,    0b01101001),
    product(0x732F, usb,  kGood80x2,    0b11101111),
    product(0x7330, usb,  kGood80x2,    0b11101111),
    product(0x735F, usb,  kGood80x2,    0b01101001),
    product(0x734F, usb,  kGood32x4,    0b01101011),
    product(0x72DE, usb,  kGood32x4,    0b11101111),
    product(0x7346, usb,  kGood32x4,    0b11101111),
    product(0x72E6, usb,  kGood32x4,    0b01101011),
    product(0x72E2, usb,  kGood32x4,    0b01101001),
    product(0x72E7, usb,  kGood32x4,    0b01101011),
    product(0x7252, usb,  kBetter16x2,  0b11101111),
    product(0x7347, usb,  kBetter16x2,  0b11101111),
    product(0x72A0, usb,  kBetter16x2,  0b11101111),
    product(0x729E, usb,  kBetter16x2,  0b01101001),
    product(0x732D, usb,  kBetter80x2,  0b11101111),
    product(0x732E, usb,  kBetter80x2,  0b11101111),
    product(0x735E, usb,  kBetter80x2,  0b01101001),
    product(0x734E, usb,  kBetter32x4,  0b01101011),
    product(0x7253, usb,  kBetter32x4,  0b11101111),
    product(0x7348, usb,  kBetter32x4,  0b11101111),
    product(0x72A1, usb,  kBetter32x4,  0b11101111),
    product(0x729F, usb,  kBetter32x4,  0b01101001),
    product(0x7287, usb,  kBetter32x4,  0b01101011),
    product(0x733F, usb,  kBest16x2,    0b11101111),
    product(0x7340, usb,  kBest16x2,    0b11101111),
    product(0x7363, usb,  kBest16x2,    0b01101001),
    product(0x7371, usb,  kBest16x2,    0b01101011),
    product(0x7343, usb,  kBest32x4,    0b11101111),
    product(0x7344, usb,  kBest32x4,    0b11101111),
    product(0x7364, usb,  kBest32x4,    0b01101001),
    product(0x7372, usb,  kBest32x4,    0b01101011),
};
// clang-format on

// The row of each product ID from the smallest to the largest.
constexpr auto kProductIDs = std::ranges::minmax(kBoards, {}, &tDeviceDescriptor::productID);
constexpr u32 kFirstID = kProductIDs.min.productID;
constexpr u8 kNoRow = 0xFF;
static_assert(std::size(kBoards) <= kNoRow, "the number of a row needs more than a byte");
constexpr auto kRows = [] {
    std::array<u8, kProductIDs.max.productID - kFirstID + 1> rows;
    rows.fill(kNoRow);
    for (u8 row = 0; row < std::size(kBoards); ++row) rows[kBoards[row].productID - kFirstID] = row;
    return rows;
}();
static_assert(std::ranges::count(kRows, kNoRow) == std::size(kRows) - std::size(kBoards), "a product stands twice");

}

std::span<const tDeviceDescriptor> getDeviceDescriptors() { return kBoards; }

const tDeviceDescriptor* findDeviceDescriptor(u32 productID, i32& status) {
    if (status < 0) return nullptr;
    const u32 place = productID - kFirstID;
    if (place < kRows.size() && kRows[place] != kNoRow) return &kBoards[kRows[place]];
    mergeCode(status, kUnknownProduct);
    return nullptr;
}

const tDeviceDescriptor* findDeviceDescriptor(u32 productID, tStatus2& status) {
    return findDeviceDescriptor(productID, status.plain());
}

}
