#include "plugin/lab_board/storage/coefficient_pair.h"

#include "framework/status/report.h"

#include <bit>
#include <cmath>

namespace nZVQLP100 {

double readCoefficient(const tEEPROMBytes& bytes, const tInstrumentConstant& wanted, tStatus2& status) {
    const u32 address = tHarloEEPROMContentMap().locateCalibrationItem(wanted, status).address;
    std::array<u8, 4> stored{}; // most significant byte first
    if (status.isNotFatal()) bytes(address, stored, status);
    u32 bits = 0;
    for (const u8 byte : stored) bits = bits << 8 | byte;
    return status.isFatal() ? 0.0 : std::bit_cast<float>(bits);
}

tCoefficientPair readCoefficientPair(const tEEPROMBytes& bytes, tInstrumentConstant wanted, tStatus2& status) {
    wanted.kind = tInstrumentConstant::kOffset;
    const double offset = readCoefficient(bytes, wanted, status);
    wanted.kind = tInstrumentConstant::kGain;
    return {offset, readCoefficient(bytes, wanted, status)};
}

}
