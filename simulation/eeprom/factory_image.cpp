#include "simulation/eeprom/factory_image.h"

#include "framework/devices/eeprom_layout.h"
#include "simulation/lab_board/factory_constants.h"

#include <algorithm>
#include <bit>

namespace nSimulation {
namespace {

using nBoards::tDeviceDescriptor;

class tImageWriter {
  public:
    explicit tImageWriter(std::vector<u8>& image) : bytes(image) {}

    void write(u32 address, u64 value, u32 size) {
        for (u32 i = 0; i < size; ++i) bytes.at(address + i) = static_cast<u8>(value >> 8 * i);
    }
    void writeText(tEEPROMLocation place, std::u16string_view text) {
        for (u32 i = 0; i < std::min<u32>(kLongestText, static_cast<u32>(text.size())); ++i)
            write(place.address + 2 * i, text[i], 2);
    }
    void writeFloat(u32 areaBase, tEEPROMLocation place, double value) {
        write(areaBase + place.address, std::bit_cast<u32>(static_cast<float>(value)), 4);
    }

  private:
    std::vector<u8>& bytes;
};

double spanOf(const tSIRange& range) { return siValueToDouble(range.maximum) - siValueToDouble(range.minimum); }

// Volts a code.
double getInputGain(const tDeviceDescriptor& board, const tSIRange& range) {
    return getOverrange(board) * spanOf(range) / static_cast<double>(1 << board.analogInput->bits);
}

// Codes a volt, or an ampere.
double getOutputGain(const tDeviceDescriptor& board, const tSIRange& range) {
    const bool isCurrent = board.analogOutput && board.analogOutput->isCurrent;
    return (1 << nBoards::kOutputBits) / (isCurrent ? board.analogOutput->highest : spanOf(range));
}

// Outputs without a clock count their codes from the lowest voltage.
double getOutputOffset(const tDeviceDescriptor& board) {
    return board.analogOutput && !board.analogOutput->hasClock() ? 1 << (nBoards::kOutputBits - 1) : 0;
}

void writeArea(const tDeviceDescriptor& board, u32 area, const tEEPROMLayout& layout, tImageWriter& image) {
    const u32 base = layout.getAreaBase(area);
    tStatus2 status;
    image.write(base + locateItem(kCalibrationDate, status).address, 3'782'844'800, 8);
    image.writeFloat(base, locateItem(kCalibrationTemperature, status), 25.0);
    image.writeFloat(base, locateItem(kReferenceVoltage, status), kReference);

    const auto write = [&](u32 kind, u32 channel, u32 polynomials, std::size_t ranges, auto getGain, double offset) {
        for (u32 set = 1; set <= polynomials; ++set) { // x itself
            image.write(base + locateCoefficient({tCoefficient::kDegree, kind, channel, {}, set}, status).address,
                        nBoards::kPolynomialDegree, 1);
            image.writeFloat(base, locateCoefficient({tCoefficient::kLinear, kind, channel, {}, set}, status), 1.0);
        }
        for (const tSIRange& range : std::span(kCalibratedRanges).first(ranges)) {
            image.writeFloat(base, locateCoefficient({tCoefficient::kGain, kind, channel, range, 0}, status),
                             getGain(board, range));
            image.writeFloat(base, locateCoefficient({tCoefficient::kOffset, kind, channel, range, 0}, status), offset);
        }
    };
    write(tCoefficient::kInput, 0, 4, std::size(kCalibratedRanges), getInputGain, 0.0);
    for (u32 channel = 0; channel < kOutputBlocks; ++channel)
        write(tCoefficient::kOutput, channel, 1, 4, getOutputGain, getOutputOffset(board));
}

}

double getOverrange(const tDeviceDescriptor& board) {
    if (!board.calibration) return 1.0;
    if (board.calibration->boardCalibratorClass == "nZVQLR100::tQLBasicBoardCalibrator") return 1.11;
    if (board.calibration->boardCalibratorClass == "nZVQLR100::tQLBetterBoardCalibrator") return 1.01;
    return 1.0;
}

std::vector<u8> makeBlankImage(u32 productID) {
    tStatus2 status;
    const auto* board = findDeviceDescriptor(productID, status);
    return std::vector<u8>(board && board->isLabBoard() ? board->getEEPROMSize() : 1024);
}

std::vector<u8> makeFactoryImage(u32 productID) {
    std::vector<u8> bytes = makeBlankImage(productID);
    tStatus2 status;
    const auto* board = findDeviceDescriptor(productID, status);
    if (!board || !board->hasEEPROM()) return bytes;

    tImageWriter image(bytes);
    image.write(tEEPROMLayout::kProductAddress, productID, 2);
    tEEPROMLayout layout;
    u32 address = tEEPROMLayout::kHeaderAddress;
    layout.header([&](auto... words) { ((image.write(address, words, 2), address += 2), ...); });
    image.writeText(layout.locateText(kCalibrationPassword, status), kFactoryPassword);
    image.writeText(layout.locateText(kVendorText, status), u"SIM");
    for (const u32 area : {kSelfCalibration, kExternalCalibration}) writeArea(*board, area, layout, image);
    if (board->isLabBoard()) writeInstrumentConstants(bytes);
    return bytes;
}

}
