// The formatting strategies of the multimeter's resistance ranges and of the generator's square wave.
#include "plugin/calibration/procedure/storage_strategies.h"

#include "framework/attributes/catalogue/calibration.h"
#include "framework/calibration/procedure_values.h"
#include "framework/status/catalogue/calibration_procedure.h"
#include "plugin/boards/instrument_items.h"

namespace nZVQLR100 {
namespace {

using nZVCALPR4QLR100::tFormattingStorageStrategy, nZVCALPR4QLR100::tPoints;

// The multimeter sees each reference resistor in parallel with its own input resistance.
class tHarlo2DMMResistanceStorageStrategy final
    : public tRegisteredDerived<tHarlo2DMMResistanceStorageStrategy, tFormattingStorageStrategy> {
    std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) override {
        const tCalibrationContext key = tCalibrationDataMap::buildKey(context, status);
        if (const auto known = fits.find(key); known != fits.end()) return known->second;

        tPoints points = getPoints(context, data, status);
        if (points.measured.empty() || points.reference.empty()) raise(status, kNoCollectedData);
        const std::vector<double> input = getRelatedValues(context, nRelatedContext::kInputResistance, data, status);
        if (!input.empty() && (input.size() != 2 || input[1] == 0.0)) raise(status, kUndefined);
        if (status.isFatal()) return {};
        if (!input.empty())
            for (double& ohms : points.reference) {
                if (ohms + input[1] == 0.0) raise(status, kUndefined);
                ohms = ohms * input[1] / (ohms + input[1]);
            }

        const std::vector<double> line = fit(points, status);
        if (status.isNotFatal()) fits.emplace(key, line);
        return line;
    }

    std::map<tCalibrationContext, std::vector<double>, nZVCAL110::tKeyOrder> fits; // offset and gain share one
};

class tHarlo2FGenSquareWaveStorageStrategy final
    : public tRegisteredDerived<tHarlo2FGenSquareWaveStorageStrategy, tFormattingStorageStrategy> {
    std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) override {
        using namespace nInstrumentItem;
        const u32 item = context.getValue(kCalibrationItem, status);
        if (item != kSquareOffset && item != kSquareOffsetGain && item != kSquareAmplitude) raise(status, kOutOfRange);
        tPoints points = getPoints(context, data, status);
        if (points.measured.empty() || points.reference.empty()) raise(status, kNoCollectedData);
        if (status.isFatal()) return {};

        if (item == kSquareOffset) return {points.measured.front()};
        if (item == kSquareAmplitude) {
            const double volts = getOffsetAtMiddleCode(context, data, status);
            for (double& level : points.measured) level -= volts;
        }
        return fit(points, status);
    }

    // The amplitude is measured with the offset DAC at its middle code.
    double getOffsetAtMiddleCode(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) const {
        constexpr double kMiddleCode = 512.0;
        const std::vector<double> line = getRelatedValues(context, nRelatedContext::kGain, data, status);
        const std::vector<double> zero = getRelatedValues(context, nRelatedContext::kOffset, data, status);
        if (line.size() < 2 || line[1] == 0.0 || zero.empty()) raise(status, kUndefined);
        return status.isFatal() ? 0.0 : (kMiddleCode - zero[0]) / line[1];
    }
};

}
}

REGISTER_CLASS(nZVQLR100, tHarlo2DMMResistanceStorageStrategy);
REGISTER_CLASS(nZVQLR100, tHarlo2FGenSquareWaveStorageStrategy);
