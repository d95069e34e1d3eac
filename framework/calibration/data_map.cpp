#include "framework/calibration/data_map.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/status/report.h"

#include <algorithm>

DEFINE_IDENTITY(nZVCAL110::tCalibrationDataMap);

namespace nZVCAL110 {
namespace {

// clang-format off
constexpr struct {
    u32 id, alternative;
    bool isRequired;
} kKeyAttributes[]{
    {kPhysicalChannel, 0,                true},
    {kRangeHigh,       kOutputRangeHigh, true},
    {kRangeLow,        kOutputRangeLow,  true},
    {kCalibrationItem, 0,                true},
    {kCoupling,        0,                false},
    {kSampleClockRate, 0,                false}};
// clang-format on

}

bool tKeyOrder::operator()(const tCalibrationContext& first, const tCalibrationContext& second) const {
    const auto &left = first.getEntries(), &right = second.getEntries();
    if (left.size() != right.size()) return left.size() < right.size();
    return std::ranges::lexicographical_compare(left, right, [](const auto& one, const auto& other) {
        if (one.first != other.first) return one.first > other.first;
        return one.second && other.second ? *one.second < *other.second : other.second != nullptr;
    });
}

tCalibrationContext tCalibrationDataMap::buildKey(const tCalibrationContext& context, tStatus2& status) {
    tCalibrationContext key;
    for (const auto& [id, alternative, isRequired] : kKeyAttributes) {
        const u32 taken = alternative != 0 && !context.contains(id) ? alternative : id;
        if (const auto found = context.getEntries().find(static_cast<i32>(taken)); found != context.getEntries().end())
            key.setEntry(taken, found->second.get(), status);
        else if (isRequired)
            guarded(status, [&, missing = id] { raise(status, kUndefined, about(missing)); });
    }
    if (status.isFatal()) key.clear();
    return key;
}

tCalibrationDataMap::tEntries::const_iterator tCalibrationDataMap::find(const tCalibrationContext& key,
                                                                        const tStatus2& status) const {
    return std::ranges::find_if(entries, [&](const auto& entry) { return entry.first.includes(key, status); });
}

const tCalibrationDataMap::tValues* tCalibrationDataMap::findIncluding(const tCalibrationContext& key,
                                                                       const tStatus2& status) const {
    const auto found = find(key, status);
    return found == entries.end() ? nullptr : &found->second;
}

const tCalibrationDataMap::tValues* tCalibrationDataMap::findEntry(const tCalibrationContext& context,
                                                                   tStatus2& status) const {
    return findIncluding(buildKey(context, status), status);
}

const iValue* tCalibrationDataMap::findValue(const tCalibrationContext& context, std::size_t index,
                                             tStatus2& status) const {
    const tValues* values = findEntry(context, status);
    return values && index < values->size() ? (*values)[index].get() : nullptr;
}

std::vector<double> tCalibrationDataMap::getValueAt(const tCalibrationContext& context, std::size_t index,
                                                    tStatus2& status) const {
    const iValue* value = findValue(context, index, status);
    if (!value) return {};
    return guarded(status, [&] {
        return value->isList() ? tValue<std::vector<double>>(*value, status).get()
                               : std::vector{tValue<double>(*value, status).get()};
    });
}

std::optional<float> tCalibrationDataMap::getFloatAt(const tCalibrationContext& context, std::size_t index,
                                                     tStatus2& status) const {
    const iValue* value = findValue(context, index, status);
    if (!value) return {};
    const float number = tValue<float>(*value, status).get();
    return status.isFatal() ? std::nullopt : std::optional(number);
}

void tCalibrationDataMap::setEntry(const tCalibrationContext& key, tValues values, tStatus2& status) {
    guarded(status, [&] {
        tEntries added{{key, std::move(values)}}; // first, so that a failure changes nothing
        if (const auto found = find(key, status); found != entries.end()) entries.erase(found);
        entries.merge(added);
        if (!added.empty()) raise(status, kUndefined);
    });
}

void tCalibrationDataMap::storeCalibrationValueList(const tCalibrationContext& context,
                                                    tCalibrationContext::tValuePtr value, std::size_t index,
                                                    tStatus2& status) {
    guarded(status, [&] {
        const tCalibrationContext key = buildKey(context, status);
        const tValues* earlier = findIncluding(key, status);
        tValues values = earlier ? *earlier : tValues();
        if (values.size() <= index) values.resize(index + 1);
        values[index] = std::move(value);
        setEntry(key, std::move(values), status);
    });
}

}

REGISTER_CLASS(nZVCAL110, tCalibrationDataMap);
