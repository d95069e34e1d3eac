// The formatting strategies that any procedure can name.
#include "framework/calibration/analysis.h"
#include "framework/status/catalogue/calibration_procedure.h"
#include "framework/status/report.h"
#include "plugin/calibration/procedure/storage_strategies.h"

namespace nZVCALPR100 {
namespace {

using nZVCALG100::getMean;
using nZVCALPR4QLR100::tFormattingStorageStrategy, nZVCALPR4QLR100::tPoints;

class tLinearMeasuredVsCodesStorageStrategy final
    : public tRegisteredDerived<tLinearMeasuredVsCodesStorageStrategy, tFormattingStorageStrategy> {
    std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) override {
        return fit(getPoints(context, data, status), status);
    }
};

// A line through the origin.
class tDivideMeasuredByActualStorageStrategy final
    : public tRegisteredDerived<tDivideMeasuredByActualStorageStrategy, tFormattingStorageStrategy> {
    std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) override {
        const tPoints points = getPoints(context, data, status);
        const double actual = getMean(points.reference);
        requirePairs(points, status);
        if (actual == 0.0) raise(status, kUndefined, because(u"The stated value must not be 0"));
        if (status.isFatal()) return {};
        return {0.0, getMean(points.measured) / actual};
    }
};

// Offset and gain are filed as two single floats.
class tPassThroughStorageStrategy final
    : public tRegisteredDerived<tPassThroughStorageStrategy, tFormattingStorageStrategy> {
    std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) override {
        const auto offset = data.getFloatAt(context, 0, status), gain = data.getFloatAt(context, 1, status);
        if (offset && gain) return {*offset, *gain};
        raise(status, offset || gain ? kUndefined : kNoCollectedData);
        return {};
    }
};

}
}

REGISTER_CLASS(nZVCALPR100, tLinearMeasuredVsCodesStorageStrategy);
REGISTER_CLASS(nZVCALPR100, tDivideMeasuredByActualStorageStrategy);
REGISTER_CLASS(nZVCALPR100, tPassThroughStorageStrategy);
