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

double getSpread(std::span<const double> values) {
    const auto [lowest, highest] = std::ranges::minmax(values);
    return highest - lowest;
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

tPoints tFormattingStorageStrategy::getPoints(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                              tStatus2& status) {
    tPoints points = tPoints::read(data, context, status);
    if (points.measured.empty() && points.reference.empty()) raise(status, kNoCollectedData);
    return points;
}

void tFormattingStorageStrategy::requirePairs(const tPoints& points, tStatus2& status) {
    if (points.measured.size() > points.reference.size())
        raise(status, kUndefined, because(u"A value is missing: fewer were stated than outputs set"));
    if (points.measured.size() < points.reference.size())
        raise(status, kUndefined, because(u"A value was stated without an output or a measurement"));
}

std::vector<double> tFormattingStorageStrategy::fit(tPoints points, tStatus2& status) {
    const bool areOutputs = points.noise == 0.0;
    if (areOutputs) points.pairOutputs();
    const auto& [x, y, noise] = points;
    requirePairs(points, status);
    if (status.isNotFatal() && x.size() < 2) raise(status, kUndefined, because(u"A second point is missing"));
    if (status.isFatal()) return {};
    if (getSpread(x) <= noise || getSpread(y) <= (areOutputs ? tPoints::kReadingError : 0.0))
        raise(status, kUnexpectedCalibrationData, because(u"Different points have the same reading"));
    if (status.isFatal()) return {};

    const tGainOffset line = fitLine(x, y);
    // Values that are stated with two digits are good enough.
    const double tolerance =
        areOutputs ? 2 * tPoints::kReadingError : 0.01 * getSpread(y) + noise * std::abs(line.gain);
    for (std::size_t i = 0; i < x.size(); ++i)
        if (const double expected = line(x[i]); std::abs(y[i] - expected) > tolerance)
            raise(status, kUnexpectedCalibrationData,
                  because(u"The points do not lie on a line, so one was misstated or forgotten")
                      .refused(y[i])
                      .between(expected - tolerance, expected + tolerance));
    if (status.isFatal()) return {};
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
        raise(status, kUndefined,
              because(u"A value that this constant needs was not stated")
                  .attributeID(kCalibrationItem)
                  .value(related.getValue(kCalibrationItem, status)));
    status.merge(computing);
    return values;
}

std::vector<double> tPassThroughFormattingStorageStrategy::_compute(const tCalibrationContext& context,
                                                                    const tCalibrationDataMap& data, tStatus2& status) {
    const tPoints points = getPoints(context, data, status);
    if (!points.measured.empty()) return points.measured;
    if (std::ranges::any_of(points.reference, [](double value) { return std::isnan(value); }))
        raise(status, kNoCollectedData);
    return points.reference;
}

}

REGISTER_CLASS(nZVCALPR4QLR100, tBaseScalingStorageStrategy);
REGISTER_CLASS(nZVCALPR4QLR100, tPassThroughFormattingStorageStrategy);
