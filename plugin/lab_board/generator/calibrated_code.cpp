#include "plugin/lab_board/generator/calibrated_code.h"

#include "framework/status/catalogue/devices.h"

#include <cmath>

namespace nZVQLX100 {

u32 calibratedCode(double value, const nBoards::tGeneratorDAC& dac, const tCoefficientPair& toCode, tStatus2& status) {
    if (status.isFatal()) return 0;
    const double highestCode = (1u << dac.bits) - 1;
    for (const double end : {dac.lowest, dac.highest})
        if (const double code = std::round(toCode(end)); code < 0.0 || code > highestCode)
            raise(status, kConstantReplaced);
    return static_cast<u32>(std::clamp(std::round(toCode(value)), 0.0, highestCode));
}

}
