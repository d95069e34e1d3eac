#include "plugin/boards/calibration.h"

namespace nBoards {

const tInputLimits* tCalRanges::findRange(const tCalibration* calibration, const tSIRange& range, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (!calibration) {
        raise(status, kNullPointer);
        return nullptr;
    }
    for (const tInputLimits& limits : calibration->inputLimits)
        if (siRangesEqual(limits.range, range, status)) return &limits;
    return nullptr;
}

}
