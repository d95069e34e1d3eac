#include "plugin/calibration/constants_loader.h"

#include "framework/devices/configuration_store.h"
#include "framework/status/guard.h"
#include "framework/values/byte_order.h"

#include <ranges>

namespace nZVQLR100 {
namespace {

// The lab board keeps constants of its instruments in the second half of its EEPROM. The block shows them at the same
// place; what lies between stays 0.
constexpr u32 kInstruments = 1024;

class tConstants {
  public:
    tConstants(tQIOEEPROMRuntimeManager& source, tStatus2& outcome) : storage(source), status(outcome) {}

    // The words in the order in which experts know them: polynomials first, then gain and offset of each range, the
    // narrowest one first.
    void read(u32 kind, u32 channel, u32 polynomials, std::span<const tSIRange> ranges) {
        for (u32 set = 1; set <= polynomials; ++set)
            for (const u32 coefficient : {tCoefficient::kDegree, tCoefficient::kConstant, tCoefficient::kLinear,
                                          tCoefficient::kSquare, tCoefficient::kCubic})
                add({coefficient, kind, channel, {}, set});
        for (const tSIRange& range : ranges | std::views::reverse)
            for (const u32 coefficient : {tCoefficient::kGain, tCoefficient::kOffset})
                add({coefficient, kind, channel, range, 0});
    }

    std::vector<u8> bytes;

  private:
    void add(const tCoefficient& wanted) {
        const u32 word = storage.readCoefficient(wanted, status);
        bytes.resize(bytes.size() + sizeof word);
        writeLittleEndian(std::span(bytes).last(sizeof word), word);
    }

    tQIOEEPROMRuntimeManager& storage;
    tStatus2& status;
};

std::vector<u8> readConstants(tQIOEEPROMRuntimeManager& storage, const tDeviceDescriptor& board, tStatus2& status) {
    tConstants constants(storage, status);
    const std::span ranges(kCalibratedRanges);
    for (u32 group = 0; group < kInputGroups; ++group) constants.read(tCoefficient::kInput, group, 4, ranges);
    for (u32 channel = 0; channel < kOutputBlocks; ++channel)
        constants.read(tCoefficient::kOutput, channel, 1, ranges.first(4));
    if (board.isLabBoard()) {
        constants.bytes.resize(board.getEEPROMSize());
        storage.readBytes(std::span(constants.bytes).subspan(kInstruments), kInstruments, status);
    }
    return std::move(constants.bytes);
}

}

void tDCalWQSLoader::updateCalibrationBlob(const nZVORB100::tGUID& device, std::string_view hostName,
                                           tQIOEEPROMRuntimeManager& storage, const tDeviceDescriptor& board,
                                           tStatus2& status) {
    guarded(status, [&] {
        auto* store = tConfigurationStore::find(hostName, status);
        if (!store) return;
        // a device without a place for its constants is refused before they are read
        store->getProperty(device, kCalibrationCapability, kCalibrationConstants, status);
        storage.setCalibrationArea(kSelfCalibration, status);
        const std::vector<u8> constants = readConstants(storage, board, status);
        store->setProperty(device, kCalibrationCapability, kCalibrationConstants, constants, status);
    });
}

}

REGISTER_CLASS(nZVQLR100, tDCalWQSLoader);
