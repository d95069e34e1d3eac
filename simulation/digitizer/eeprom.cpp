#include "simulation/digitizer/eeprom.h"

#include "framework/values/utf.h"

#include <algorithm>
#include <cstring>

namespace nSimulation {
namespace {

constexpr std::size_t kRangeSize = 8; // offset and count

struct tModel {
    u16 productID, number;
    std::string_view name;
    u16 prefixChecksum;
};
constexpr tModel kModels[]{{0x73E7, 3306, "USB-3306", 0xFD8F}, {0x7314, 3305, "USB-3305", 0xD5CE}};

// Puts fields into an image, one behind the other.
struct tImageWriter {
    template <class... Numbers> void put(Numbers... numbers) {
        ((std::memcpy(&image[address], &numbers, sizeof numbers), address += sizeof numbers), ...);
    }
    template <class... Numbers> void repeat(int count, Numbers... numbers) {
        while (count-- > 0) put(numbers...);
    }
    void putWide(std::string_view text) {
        for (const char character : text) put(u8{0}, character);
    }
    tImageWriter& at(std::size_t next) { return address = next, *this; }

    std::span<u8> image;
    std::size_t address = 0;
};

// The constants of a perfect digitizer that was never calibrated.
void writeFactoryImage(const tModel& model, std::span<u8> image) {
    constexpr u16 extCal = 175, selfCal = 447, descriptor = 703, suffix = 729;
    tImageWriter out{image};
    out.put(u16{0x4A00}, u16{0x3A29}, u16{0x3100}, model.productID, u16{0x1234}, model.number); // module prefix
    out.at(20).put(u8{1}, u8{3}, descriptor);

    out.at(48).put(u8{2}); // type of the calibration table
    out.at(50).putWide("KOVR");
    out.at(60).putWide(toUtf8(kScopeFactoryPassword));
    out.at(80).put(u32{63072000});                             // seconds between calibrations
    out.at(101).put(u32{8388606}, u16{0x54AF});                // bytes of memory, checksum
    out.at(115).put(25.0f, u16{0xC69E}, extCal, u16{0x8D7F});  // external calibration: temperature, checksums
    out.at(133).put(25.0f, u16{0xF08A}, selfCal, u16{0xFD5F}); // self-calibration

    out.at(extCal).repeat(12, 3412.0f);                                                     // ranges of the offset DAC
    out.repeat(4, 0.0425f, 0.11f, 0.219f, 0.439f, 1.1f, 2.2f, 4.4f, 11.06f, 22.16f, 44.3f); // actual input ranges
    out.repeat(8, u32{15});                                                                 // trim capacitors
    out.at(selfCal).repeat(16, u32{2048});                                                  // codes of the offset DAC

    out.at(descriptor).put(u16{suffix - descriptor}, u16{0}, u16{100}, suffix, u16{16});
    out.putWide(model.name);
    out.put(model.prefixChecksum, u16{0xC5D7});
}

std::span<u8> takeRange(std::span<u8> bytes, tFixedSizeControlParameterBlock& in, tStatus2& status) {
    const u64 offset = in.readU32(status), count = in.readU32(status);
    if (offset + count > bytes.size()) raise(status, kOutOfRange);
    return status.isFatal() ? std::span<u8>() : bytes.subspan(offset, count);
}

}

std::optional<tDigitizerEEPROM> tDigitizerEEPROM::make(u32 productID, bool isBlank) {
    const auto* model = std::ranges::find(kModels, productID, &tModel::productID);
    if (model == std::end(kModels)) return {};
    tDigitizerEEPROM eeprom;
    if (!isBlank) writeFactoryImage(*model, eeprom.bytes);
    return eeprom;
}

void tDigitizerEEPROM::read(tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                            tStatus2& status) {
    if (!in || !out) return raise(status, kNullPointer);
    const auto range = takeRange(bytes, *in, status);
    if (in->getSize() != kRangeSize || out->getSize() != range.size()) raise(status, kOutOfRange);
    out->writeBytes(range, status);
}

void tDigitizerEEPROM::write(tFixedSizeControlParameterBlock* in, tStatus2& status) {
    if (!in) return raise(status, kNullPointer);
    const auto range = takeRange(bytes, *in, status);
    if (in->getSize() != kRangeSize + range.size()) raise(status, kOutOfRange);
    in->readBytes(range, status);
}

}
