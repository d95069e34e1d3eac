#include "simulation/analog_output/dac.h"

#include <algorithm>

namespace nSimulation {
namespace {

using nZVQLR100::tDACSource;

std::optional<double> findReference(i32 code) { return findVolts(nZVQLR100::kDACReferences, code); }
std::optional<double> findOffset(i32 code) { return findVolts(nZVQLR100::kDACOffsets, code); }

}

bool isSupported(const nBoards::tAnalogOutput& board, const tDACSetting& setting) {
    const auto has = [](std::span<const double> values, std::optional<double> volts) {
        return volts && std::ranges::count(values, *volts) != 0;
    };
    return (tDACSource::isExternal(setting.referenceCode)
                ? board.externalReference != 0.0
                : has(board.references, findReference(setting.referenceCode))) &&
           (tDACSource::isExternal(setting.offsetCode) ? board.offsets.size() > 1
                                                       : has(board.offsets, findOffset(setting.offsetCode)));
}

double tDAC::getOutput(const nBoards::tAnalogOutput& board, const std::function<double(i32)>& getExternal) const {
    if (!code) return 0.0;
    if (board.isCurrent) return isGrounded ? 0.0 : *code * (board.highest - board.lowest) / 65536.0;

    double reference = board.references.back(), offset = 0.0;
    if (setting) {
        const auto getVolts = [&](i32 source, std::optional<double> internal) {
            return tDACSource::isExternal(source) ? getExternal(source) : internal.value_or(0.0);
        };
        reference = getVolts(setting->referenceCode, findReference(setting->referenceCode));
        offset = getVolts(setting->offsetCode, findOffset(setting->offsetCode));
    }
    if (isGrounded) reference = 0.0;
    if (setting && !setting->isBipolar) return offset + reference * *code / 65536.0;
    const bool isOffsetBinary = setting ? setting->isOffsetBinary : board.dacKind == nBoards::tDACKind::offsetBinary;
    return offset + reference * (isOffsetBinary ? *code - 32768 : static_cast<i16>(*code)) / 32768.0;
}

}
