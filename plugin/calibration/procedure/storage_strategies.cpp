#include "plugin/calibration/procedure/storage_strategies.h"

#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/calibration/analysis.h"
#include "framework/calibration/procedure_values.h"
#include "framework/status/catalogue/calibration_procedure.h"
#include "framework/status/catalogue/devices.h"
#include "framework/status/report.h"

#include <algorithm>
#include <cmath>

namespace nZVCALPR4QLR100 {
namespace {

// Null for a value that the intermediate type cannot hold.
template <class Stored, class Intermediate> tCalibrationContext::tValuePtr convert(double value) {
    using tLimits = std::numeric_limits<Intermediate>;
    const bool fits =
        std::is_floating_point_v<Intermediate>
            ? std::abs(value) <= static_cast<double>(tLimits::max())
            : std::trunc(value) >= static_cast<double>(tLimits::min()) && value < -static_cast<double>(tLimits::min());
    return fits ? makeValue(static_cast<Stored>(static_cast<Intermediate>(value))) : nullptr;
}

// clang-format off
constexpr struct tDataType {
    tStorageDataType type;
    tCalibrationContext::tValuePtr (*convert)(double value);
} kDataTypes[]{
    {tStorageDataType::unsigned8,       convert<u8, i64>},
    {tStorageDataType::unsigned16,      convert<u16, i64>},
    {tStorageDataType::signed16,        convert<i16, i32>},
    {tStorageDataType::unsigned32,      convert<u32, i64>},
    {tStorageDataType::otherUnsigned32, convert<u32, i64>},
    {tStorageDataType::signed32,        convert<i32, i32>},
    {tStorageDataType::float32,         convert<float, float>}};
// clang-format on

bool varies(std::span<const double> values) {
    return std::ranges::adjacent_find(values, std::not_equal_to()) != values.end();
}

// Between the measurements of any two references. Those within a tenth of the references' spread are one point that was
// measured again.
double getSmallestChange(std::span<const double> measured, std::span<const double> reference) {
    const auto [lowest, highest] = std::ranges::minmax(reference);
    double smallest = HUGE_VAL;
    for (std::size_t i = 0; i < measured.size(); ++i)
        for (std::size_t k = 0; k < i; ++k)
            if (std::abs(reference[i] - reference[k]) > (highest - lowest) / 10)
                smallest = std::min(smallest, std::abs(measured[i] - measured[k]));
    return smallest;
}

}

tBaseScalingStorageStrategy* tBaseScalingStorageStrategy::formatterFor(const tCalibrationContext& context,
                                                                       tStatus2& status) {
    return guarded(status, [&]() -> tBaseScalingStorageStrategy* {
        const tText name = context.getValue(kFormattingStrategyClassName, status);
        if (!device.check(status)) return nullptr;
        if (const auto known = formatters.find(name); known != formatters.end()) return known->second.get();
        auto created = createInstanceOf<tBaseScalingStorageStrategy>(narrowClassName(name), status);
        if (!created) return nullptr;
        created->initialize(device.getProxy(), status);
        created->setParent(*this, status);
        return status.isFatal() ? nullptr : formatters.emplace(name, std::move(created)).first->second.get();
    });
}

void tBaseScalingStorageStrategy::store(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                        iCalibrationStorage& storage, tStatus2& status) {
    if (auto* formatter = formatterFor(context, status)) formatter->store(context, data, storage, status);
}

std::vector<double> tBaseScalingStorageStrategy::getValues(const tCalibrationContext& context,
                                                           const tCalibrationDataMap& data, tStatus2& status) {
    auto* const formatter = formatterFor(context, status);
    return formatter ? formatter->getValues(context, data, status) : std::vector<double>();
}

double tBaseScalingStorageStrategy::evaluateScalingPolynomial(const tCalibrationContext& context, double x,
                                                              tStatus2& status) {
    double sum = 0.0, power = 0.0;
    for (const double coefficient : context.getValue(kStoragePolynomial, status))
        sum += std::pow(x, power++) * coefficient;
    return sum;
}

void tBaseScalingStorageStrategy::storeCoefficient(const tCalibrationContext& context, double value,
                                                   iCalibrationStorage& storage, tStatus2& status) {
    const tStorageDataType type = context.getValue(kStorageDataType, status);
    guarded(status, [&] {
        const auto* const known = std::ranges::find(kDataTypes, type, &tDataType::type);
        if (known == std::end(kDataTypes)) return raise(status, kOutOfRange, about(kStorageDataType).refused(type));
        const auto converted = known->convert(value);
        if (!converted) return raise(status, kValueNotAllowed, tReport().refused(value));
        storage.stageValue(context, *converted, status);
    });
}

void tFormattingStorageStrategy::store(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                       iCalibrationStorage& storage, tStatus2& status) {
    const std::vector<double> values = getValues(context, data, status);
    const u32 kind = context.getValue(kCoefficientKind, status);
    if (kind != kGainCoefficient && kind != kOffsetCoefficient) return raise(status, kOutOfRange);
    const std::size_t index = kind == kGainCoefficient;
    if (index >= values.size()) return raise(status, kUndefined);
    storeCoefficient(context, evaluateScalingPolynomial(context, values[index], status), storage, status);
}

void tFormattingStorageStrategy::setParent(tBaseScalingStorageStrategy& scaling, tStatus2& status) {
    if (status.isNotFatal()) parent = &scaling;
}

std::vector<double> tFormattingStorageStrategy::getValues(const tCalibrationContext& context,
                                                          const tCalibrationDataMap& data, tStatus2& status) {
    std::vector<double> values = guarded(status, [&] { return _compute(context, data, status); });
    if (status.isFatal()) values.clear();
    return values;
}

tFormattingStorageStrategy::tPoints tFormattingStorageStrategy::getPoints(const tCalibrationContext& context,
                                                                          const tCalibrationDataMap& data,
                                                                          tStatus2& status) {
    tPoints points{data.getValueAt(context, kMeasuredIndex, status), data.getValueAt(context, kReferenceIndex, status)};
    for (const double noise : data.getValueAt(context, kNoiseIndex, status))
        points.noise = std::max(points.noise, noise);
    if (points.measured.empty() && points.reference.empty()) raise(status, kNoCollectedData);
    return points;
}

std::vector<double> tFormattingStorageStrategy::fit(const tCalibrationContext& context, const tPoints& points,
                                                    tStatus2& status) {
    const auto& [x, y, noise] = points;
    if (x.size() != y.size() || !varies(y)) raise(status, kUndefined);
    if (status.isFatal()) return {};
    if (const double change = getSmallestChange(x, y); change < noise)
        raise(status, kUnexpectedCalibrationData,
              about(kCalibrationItem)
                  .value(context.getValue(kCalibrationItem, status))
                  .onChannel(context.getValue(kPhysicalChannel, status))
                  .refused(change)
                  .add(tReportKey::lowerBound, noise));
    if (!varies(x)) raise(status, kUndefined);
    if (status.isFatal()) return {};
    const tGainOffset line = fitLine(x, y);
    return {line.offset, line.gain};
}

std::vector<double> tFormattingStorageStrategy::getRelatedValues(const tCalibrationContext& context, u32 relation,
                                                                 const tCalibrationDataMap& data,
                                                                 tStatus2& status) const {
    if (!device.check(status)) return {};
    const tCalibrationContext related = device.getProvider().getCalDataContext(context, relation, status);
    if (related.getEntries().empty()) return {};
    if (!parent) {
        raise(status, kNullPointer);
        return {};
    }
    tStatus2 computing;
    std::vector<double> values = parent->getValues(related, data, computing);
    if (computing.getCode() == kNoCollectedData)
        raise(status, kUndefined, about(kCalibrationItem).value(related.getValue(kCalibrationItem, status)));
    status.merge(computing);
    return values;
}

std::vector<double> tPassThroughFormattingStorageStrategy::_compute(const tCalibrationContext& context,
                                                                    const tCalibrationDataMap& data, tStatus2& status) {
    const tPoints points = getPoints(context, data, status);
    return points.measured.empty() ? points.reference : points.measured;
}

}

REGISTER_CLASS(nZVCALPR4QLR100, tBaseScalingStorageStrategy);
REGISTER_CLASS(nZVCALPR4QLR100, tPassThroughFormattingStorageStrategy);
