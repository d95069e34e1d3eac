#include "plugin/calibration/procedure/points.h"

#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace nZVCALPR4QLR100 {
namespace {

// Parts of the references' range. References that lie closer together than the first are one that was applied again;
// those that lie further apart than the second change the measurement by more than noise, except close to 100 megohms.
constexpr double kSameReference = 0.002, kClearChange = 0.02;

}

tCalibrationContext tPoints::toFilingContext(tCalibrationContext context, tStatus2& status) {
    context.remove(kSampleClockRate);
    if (context.contains(kFilingChannel))
        context.setValue(kPhysicalChannel, context.getValue(kFilingChannel, status), status);
    return context;
}

tPoints tPoints::read(const tCalibrationDataMap& data, const tCalibrationContext& filing, tStatus2& status) {
    tPoints points;
    points.measured = data.getValueAt(filing, kMeasuredIndex, status);
    points.reference = data.getValueAt(filing, kReferenceIndex, status);
    for (const double noise : data.getValueAt(filing, kNoiseIndex, status))
        points.noise = std::max(points.noise, noise);
    return points;
}

void tPoints::store(tCalibrationDataMap& data, const tCalibrationContext& filing, tStatus2& status) const {
    data.storeCalibrationValueList(filing, makeValue(measured), kMeasuredIndex, status);
    data.storeCalibrationValueList(filing, makeValue(reference), kReferenceIndex, status);
}

std::size_t tPoints::findFirst(double output) const {
    return static_cast<std::size_t>(std::ranges::find(measured, output) - measured.begin());
}

void tPoints::remove(std::size_t index) {
    measured.erase(measured.begin() + static_cast<std::ptrdiff_t>(index));
    reference.erase(reference.begin() + static_cast<std::ptrdiff_t>(index));
}

void tPoints::addOutput(double output) {
    if (!reference.empty()) pairOutputs();
    if (const std::size_t known = findFirst(output); known < std::min(measured.size(), reference.size())) remove(known);
    measured.push_back(output);
}

void tPoints::pairOutputs() {
    bool isSweep = measured.size() == reference.size();
    for (std::size_t i = 0; isSweep && i < measured.size(); ++i)
        isSweep = std::abs(reference[i] - reference[findFirst(measured[i])]) <= kReadingError;
    if (isSweep) {
        for (std::size_t i = measured.size(); i-- > 0;)
            if (findFirst(measured[i]) != i) remove(i);
        return;
    }
    for (const double output : std::exchange(measured, {})) {
        measured.resize(findFirst(output));
        measured.push_back(output);
    }
    if (measured.empty() || reference.size() <= measured.size()) return;
    reference[measured.size() - 1] = reference.back();
    reference.resize(measured.size());
}

void tPoints::dropReference(double value) {
    if (const auto found = std::ranges::find(reference, value); found != reference.end())
        remove(static_cast<std::size_t>(found - reference.begin()));
}

std::optional<double> tPoints::settleNewest(double range) {
    std::optional<double> contradicted;
    const double newestMeasured = measured.back(), newestReference = reference.back();
    for (std::size_t i = reference.size() - 1; i-- > 0;) {
        const double change = std::abs(reference[i] - newestReference) / range;
        const bool isSameMeasurement = std::abs(measured[i] - newestMeasured) < noise;
        if (!isSameMeasurement && change > kSameReference) continue;
        if (isSameMeasurement && change > kClearChange) contradicted = reference[i];
        remove(i);
    }
    if (contradicted) remove(reference.size() - 1);
    return contradicted;
}

}
