#include "plugin/calibration/procedure/info_provider.h"

#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/calibration/procedure_values.h"
#include "framework/devices/eeprom_layout.h"
#include "framework/status/report.h"
#include "plugin/support/text_conversion.h"

#include <algorithm>

namespace nZVQLR100 {
namespace {

using nBoards::tHeaderFlags;
using nZVCAL110::tContexts;

// clang-format off
constexpr struct {
    bool tHeaderFlags::*flag;
    u32 attribute;
    std::optional<i32> value;
} kHeaderContexts[]{
    {&tHeaderFlags::date,            kExternalCalibrationDate,        {}},
    {&tHeaderFlags::temperature,     kExternalCalibrationTemperature, {}},
    {&tHeaderFlags::informationText, kInformationItem,                kInformationText},
    {&tHeaderFlags::vendorText,      kInformationItem,                kVendorText},
    {&tHeaderFlags::password,        kInformationItem,                kCalibrationPassword}};
// clang-format on

// Stores the data of an attribute record as the value that stands for it.
struct tRecordStore {
    void operator()(std::monostate) const { raise(status, kOutOfRange, about(id)); }
    void operator()(std::u16string_view text) const { context.setValue(id, tText(text), status); }
    template <class Number> void operator()(Number number) const { context.setValue(id, number, status); }
    template <class T> void operator()(std::span<const T> list) const {
        if (!list.data()) return raise(status, kUndefined, about(id));
        using tElement = std::conditional_t<std::is_arithmetic_v<T>, T, tText>;
        context.setValue(id, std::vector<tElement>(list.begin(), list.end()), status);
    }

    tCalibrationContext& context;
    u32 id;
    tStatus2& status;
};

}

void tCalInfoProvider::initialize(u32 productID, tStatus2& status) {
    guarded(status, [&] { bind(findDeviceDescriptor(productID, status), status); });
}

void tCalInfoProvider::bind(const tDeviceDescriptor* board, tStatus2& status) {
    if (status.isFatal()) return;
    if (!board->calibration || !board->calibration->procedure) return raise(status, kUndefined);
    calibration = board->calibration;
    procedure = calibration->procedure;
}

bool tCalInfoProvider::isBound(tStatus2& status) const {
    if (!procedure) raise(status, kNullPointer);
    return status.isNotFatal();
}

const tCalibrationContext& tCalInfoProvider::getContext(const nBoards::tContextTemplate& records, tStatus2& status) {
    if (const auto known = cache.find(&records); known != cache.end()) return known->second;
    tCalibrationContext context;
    for (const auto& [id, data] : records) std::visit(tRecordStore{context, id, status}, data);
    return status.isFatal() ? empty : cache.emplace(&records, std::move(context)).first->second;
}

void tCalInfoProvider::getValue(const tCalibrationContext&, u32 id, iValue& value, tStatus2& status) {
    if (!isBound(status)) return;
    const auto answer = [&](u32 number) { value.assign(tValue(number), status); };
    guarded(status, [&] {
        switch (id) {
        case kSupportsSelfCalibration: return answer(calibration->supportsSelfCalibration);
        case kSupportsExternalCalibration: return answer(calibration->supportsExternalCalibration);
        case kCalibrationRecordValue: return answer(calibration->recordValue);
        case kDataCollectorClassName:
            return value.assign(tValue<tText>(convertToWideString(procedure->collectorClass, status)), status);
        case kLongestInformationText:
            if (procedure->header) return answer(procedure->header->longestInformationText);
        }
        raise(status, kOutOfRange, about(id));
    });
}

u32 tCalInfoProvider::chooseSetUp(const tCalibrationContext& setUp) const {
    tStatus2 dropped;
    if (setUp.contains(kCalibrationItem)) return setUp.getValue(kCalibrationItem, dropped);
    const auto steps = procedure->steps;
    if (!steps.empty() && std::ranges::all_of(steps, [&](const auto& step) { return step.setUp == steps[0].setUp; }))
        return steps[0].setUp;
    return setUp.contains(kCalibrationOutput) ? kOutputSetUp : kReadingSetUp;
}

tContexts tCalInfoProvider::getAcquisitionContexts(const tCalibrationContext& setUp, tStatus2& status) {
    if (!isBound(status)) return {};
    return guarded(status, [&] {
        const u32 wanted = chooseSetUp(setUp);
        tContexts contexts;
        for (const nBoards::tProcedureStep& step : procedure->steps)
            if (step.setUp == wanted) contexts.push_back(setUp.mergedWith(getContext(step.additions, status), status));
        if (contexts.empty()) raise(status, kUndefined, about(kCalibrationItem).refused(wanted));
        if (status.isFatal()) contexts.clear();
        return contexts;
    });
}

tContexts tCalInfoProvider::getStorageContexts(u32 area, tStatus2& status) {
    if (!isBound(status)) return {};
    if (area != kExternalCalibration && !(area == kSelfCalibration && calibration->supportsSelfCalibration))
        raise(status, kOutOfRange);
    return guarded(status, [&] {
        tContexts contexts;
        for (const auto& [flag, attribute, value] : kHeaderContexts) {
            if (!procedure->header || !(procedure->header->*flag)) continue;
            tCalibrationContext& context = contexts.emplace_back();
            value ? context.setValue(attribute, *value, status) : context.setEntry(attribute, nullptr, status);
        }
        for (const auto& constant : procedure->constants) contexts.push_back(getContext(constant, status));
        if (status.isFatal()) contexts.clear();
        return contexts;
    });
}

tCalibrationContext tCalInfoProvider::getCalDataContext(const tCalibrationContext& context, u32 relation,
                                                        tStatus2& status) {
    if (!isBound(status)) return {};
    return guarded(status, [&] {
        for (const nBoards::tRelatedContext& entry : procedure->related)
            if (entry.relation == relation && context.includes(getContext(entry.criteria, status), status))
                return context.mergedWith(getContext(entry.additions, status), status);
        return tCalibrationContext();
    });
}

}

REGISTER_CLASS(nZVQLR100, tCalInfoProvider);
