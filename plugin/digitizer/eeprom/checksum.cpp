#include "plugin/digitizer/eeprom/checksum.h"

#include "plugin/support/crc_table.h"

namespace nZVHSDR4QLR100 {
namespace {

constexpr auto kCrc8Table = buildCrcTable(0x07), kCrc16Table = buildCrcTable(0x8005),
               kCrc32Table = buildCrcTable(0x04C11DB7);

}

tChecksumEngine::tChecksumEngine(tChecksumKind kind) {
    switch (kind) {
    case tChecksumKind::sum: mask = 0xFFFFFFFF; break;
    case tChecksumKind::crc8: table = kCrc8Table.data(), mask = 0xFF; break;
    case tChecksumKind::crc16: table = kCrc16Table.data(), mask = 0xFFFF; break;
    case tChecksumKind::crc32: table = kCrc32Table.data(), mask = inversion = state = 0xFFFFFFFF; break;
    }
}

void tChecksumEngine::feed(std::span<const u8> bytes) {
    for (const u8 byte : bytes) state = table ? table[state >> 24 ^ byte] ^ state << 8 : state + byte;
}

}
