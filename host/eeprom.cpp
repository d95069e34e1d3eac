// Reads and writes the EEPROM of a simulated board as a service tool does: through the plug-in's exported functions.

#include "framework/calibration/calibration_date.h"
#include "framework/devices/eeprom_layout.h"
#include "framework/status/report.h"
#include "host/numbers.h"
#include "host/scope_eeprom.h"
#include "host/simulated_board.h"
#include "host/verb.h"
#include "plugin/public/zvqlru_service.h"

#include <ctime>
#include <iomanip>
#include <iostream>
#include <sstream>

namespace {

struct tWrite {
    u32 address;
    std::vector<u8> bytes;
};

// "900=DE,AD,01"
tWrite toWrite(const std::string& word) {
    const auto [address, list] = split(word, '=', "ADDRESS=BYTE,BYTE...");
    tWrite write{toInteger(address), {}};
    std::istringstream bytes(list + ',');
    for (std::string byte; std::getline(bytes, byte, ',');) {
        if (byte.empty() || byte.size() > 2 || byte.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
            throw tUsageError("'" + byte + "' is no hexadecimal byte; expected: 00 to FF");
        write.bytes.push_back(static_cast<u8>(std::stoul(byte, nullptr, 16)));
    }
    return write;
}

class tServiceTool {
  public:
    tServiceTool(const tModule& plugin, u64 eepromSize, tStatus2& outcome)
        : readBytes(plugin.find<decltype(readEEPROM_MultiByte)>("readEEPROM_MultiByte", outcome)),
          writeBytes(plugin.find<decltype(writeEEPROM_MultiByte)>("writeEEPROM_MultiByte", outcome)), size(eepromSize),
          status(outcome) {}

    void write(const tWrite& wanted) {
        if (status.isFatal()) return;
        const tEEPROMLocation place{wanted.address, static_cast<u32>(wanted.bytes.size())};
        take(writeBytes(kDevice, place.address, wanted.bytes.data(), place.size), place);
    }
    std::vector<u8> read(tEEPROMLocation place) {
        if (place.size > 65536) take(kOutOfRange, place);
        std::vector<u8> bytes(status.isFatal() ? 0 : place.size);
        if (status.isNotFatal()) take(readBytes(kDevice, place.address, bytes.data(), place.size), place);
        return status.isFatal() ? std::vector<u8>() : bytes;
    }
    template <class T> T read(u32 address) {
        T value{};
        std::ranges::copy(read({address, sizeof value}), reinterpret_cast<u8*>(&value));
        return value;
    }
    tEEPROMLayout readLayout() {
        tEEPROMLayout layout;
        u32 address = tEEPROMLayout::kHeaderAddress;
        layout.header([&](auto&... words) { ((words = read<u16>(address), address += 2), ...); });
        return layout;
    }

  private:
    static constexpr const char* kDevice = "Dev1";

    void take(i32 code, tEEPROMLocation place) {
        if (code == kOutOfRange) {
            const u64 last = u64(place.address) + std::max(place.size, 1u) - 1;
            raise(status, code, aboutName("address").refused(last).between(u64(0), size - 1));
        } else if (code != 0) {
            raise(status, code);
        }
    }

    decltype(readEEPROM_MultiByte)* const readBytes;
    decltype(writeEEPROM_MultiByte)* const writeBytes;
    const u64 size; // of the EEPROM, in bytes
    tStatus2& status;
};

// Password and vendor text, which both open a calibration session. A header that was just changed names another place
// than the one where they were written.
bool isSecret(u32 address, const tEEPROMLayout& layout) {
    const auto isIn = [&](const tEEPROMLayout& header) { return address - header.textBase < header.textSize; };
    return isIn(tEEPROMLayout()) || isIn(layout);
}

void printBytes(u32 address, const std::vector<u8>& bytes, const tEEPROMLayout& layout) {
    for (u32 i = 0; i < bytes.size(); ++i) {
        char text[3] = "**";
        if (!isSecret(address + i, layout)) std::snprintf(text, sizeof text, "%02X", bytes[i]);
        if (i % 16 == 0) std::cout << address + i << ':';
        std::cout << ' ' << text;
        if (i % 16 == 15 || i + 1 == bytes.size()) std::cout << '\n';
    }
}

std::string toDateText(u64 date) {
    const auto time = static_cast<std::time_t>(date - static_cast<u64>(toAbsoluteTime({}).seconds));
    std::tm fields;
    if (date == 0 || !gmtime_r(&time, &fields)) return "none";
    return (std::ostringstream() << std::put_time(&fields, "%F %T UTC")).str();
}

void printArea(tServiceTool& tool, const tDeviceDescriptor& product, const tEEPROMLayout& layout, u32 area,
               tStatus2& status) {
    const auto at = [&](tEEPROMLocation place) { return layout.getAreaBase(area) + place.address; };
    const auto readFloat = [&](tEEPROMLocation place) {
        const bool isHidden = isSecret(at(place), layout) || isSecret(at(place) + 3, layout);
        return isHidden ? "**" : (std::ostringstream() << tool.read<float>(at(place))).str();
    };
    const u32 date = at(locateItem(kCalibrationDate, status));
    std::cout << (area == kSelfCalibration ? "Self-calibration" : "External calibration") << "\n  date         "
              << (isSecret(date, layout) || isSecret(date + 7, layout) ? "**" : toDateText(tool.read<u64>(date)))
              << "\n  temperature  " << readFloat(locateItem(kCalibrationTemperature, status)) << " C"
              << "\n  reference    " << readFloat(locateItem(kReferenceVoltage, status)) << " V\n";

    const auto printRange = [&](const std::string& name, u32 kind, u32 channel, const tSIRange& range, bool isCurrent) {
        std::ostringstream label;
        if (isCurrent)
            label << name << " 0.." << product.analogOutput->highest << " A";
        else
            label << name << ' ' << siValueToDouble(range.minimum) << ".." << siValueToDouble(range.maximum) << " V";
        std::cout << "  " << std::left << std::setw(18) << label.str() << "gain " << std::setw(13)
                  << readFloat(locateCoefficient({tCoefficient::kGain, kind, channel, range, 0}, status)) << "offset "
                  << readFloat(locateCoefficient({tCoefficient::kOffset, kind, channel, range, 0}, status)) << '\n';
    };
    for (const auto& limits : product.calibration->inputLimits)
        printRange("ai", tCoefficient::kInput, 0, limits.range, false);
    for (u32 output = 0; output < product.outputCount; ++output)
        for (const auto& limits : product.calibration->outputLimits)
            printRange("ao" + std::to_string(output), tCoefficient::kOutput, output, limits.getRange(),
                       product.analogOutput->isCurrent);
}

void eeprom(tWords words, tStatus2& status) {
    if (words.takeFlag("--scope")) return showScopeEEPROM(std::move(words), status);
    std::vector<tWrite> writes;
    std::vector<tEEPROMLocation> reads;
    while (const auto word = words.takeOption("--write")) writes.push_back(toWrite(*word));
    while (const auto word = words.takeOption("--read")) {
        const auto [address, count] = split(*word, ',', "ADDRESS,COUNT");
        reads.push_back({toInteger(address), toInteger(count)});
    }
    tSimulatedBoard simulated(words, status);
    words.end();

    tServiceTool tool(simulated.getPlugin(), simulated.getBoard().eeprom.bytes.size(), status);
    for (const tWrite& write : writes) tool.write(write);
    const tEEPROMLayout layout = tool.readLayout();
    for (const tEEPROMLocation place : reads) printBytes(place.address, tool.read(place), layout);
    if (!reads.empty() || status.isFatal()) return;

    std::cout << "Product ID 0x" << std::hex << std::uppercase << tool.read<u16>(tEEPROMLayout::kProductAddress)
              << std::dec << '\n';
    for (const u32 area : {kSelfCalibration, kExternalCalibration})
        if (status.isNotFatal()) printArea(tool, simulated.getProduct(), layout, area, status);
}

const tVerb
    verb("eeprom",
         "PRODUCT [--write ADDRESS=BYTE,BYTE...]... [--read ADDRESS,COUNT]...\n./run eeprom PRODUCT --scope "
         "[--store NAME=VALUE]...",
         "writes and reads the EEPROM of a simulated board, with decimal addresses and hexadecimal bytes;\n"
         "    without --read it lists both calibrations. With --scope it stores and lists the named entries of\n"
         "    the digitizer's EEPROM. The semicolons belong to the names: --store 'VendorID;=5'",
         eeprom);

}
