#include "plugin/calibration/procedure/data_collector.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/calibration/calibration_date.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/calibration_procedure.h"
#include "framework/status/catalogue/devices.h"
#include "plugin/calibration/procedure/item_name.h"
#include "plugin/calibration/procedure/points.h"
#include "plugin/calibration/procedure/storage_strategies.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/hardware/eeprom/lab_content_map.h"

#include <algorithm>

namespace nZVCALPR4QLR100 {
namespace {

// The last step of a measurement states its reference. Leads that came off, or a reference that was misstated, show
// only then, and the wrong point must go although the step fails.
void settleMeasurement(const tCalibrationContext& step, tCalibrationDataMap& data, tStatus2& status) {
    if (!step.contains(kCalibrationReference) || !step.contains(kMinimum) || !step.contains(kMaximum)) return;
    const tCalibrationContext filing = tPoints::toFilingContext(step, status);
    tPoints points = tPoints::read(data, filing, status);
    if (points.noise == 0.0 || points.measured.size() != points.reference.size()) return;
    const double stated = points.reference.back();
    const auto contradicted = points.settleNewest(step.getValue(kMaximum, status) - step.getValue(kMinimum, status));
    points.store(data, filing, status);
    if (contradicted)
        raise(status, kUnexpectedCalibrationData,
              because(u"The measurement is the same as for another reference; neither point is kept, so repeat those "
                      u"that were right")
                  .refused(stated)
                  .add(tReportKey::earlierValue, *contradicted));
}

}

template <class T>
T* tDataCollector::tLastNamed<T>::get(const tText& wanted, const tDriverProxy& proxy, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (wanted == name.getText()) return object.get();
    *this = {};
    tLastNamed next{wanted, createInstanceOf<T>(narrowClassName(wanted), status)};
    if (next.object) next.object->initialize(proxy, status);
    if (status.isNotFatal()) *this = std::move(next);
    return object.get();
}

void tDataCollector::initializeCollector(const tDriverProxy& proxy, tStatus2& status) {
    guarded(status, [&] {
        storage = nullptr;
        device.connect(proxy, status);
        storage = device.queryStorage(status);
    });
}

nZVORB100::tObject* tDataCollector::queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) {
    return status.isNotFatal() && wanted.getName() == nZVCAL110::kDataMapClass ? &data : nullptr;
}

void tDataCollector::acquire(const tCalibrationContext& context, tStatus2& status) {
    if (!device.check(status)) return;
    guarded(status, [&] {
        tCalibrationDataMap extended = data;
        const auto steps = device.getProvider().getAcquisitionContexts(current.mergedWith(context, status), status);
        for (const tCalibrationContext& step : steps) {
            auto* const named = supplier.get(step.getValue(kDataSupplierClassName, status), device.getProxy(), status);
            named ? named->acquire(step, extended, status) : raise(status, kUndefined);
            if (status.isFatal()) return addItemToStatus(step, status);
        }
        if (status.isFatal()) return;
        data.swap(extended);
        settleMeasurement(steps.back(), data, status);
        addItemToStatus(steps.back(), status);
    });
}

void tDataCollector::clearCollectedData(tStatus2& status) {
    if (status.isFatal()) return;
    data.clear();
    supplier.object.reset();
    supplier.name = {};
}

void tDataCollector::addDateAndTemperature(u32 area, tStatus2& status) {
    const bool isExternal = area == kExternalCalibration;
    guarded(status, [&] {
        tCalibrationContext date, temperature;
        date.setEntry(isExternal ? kExternalCalibrationDate : kSelfCalibrationDate, nullptr, status);
        if (!data.findIncluding(date, status)) data.setEntry(date, {makeValue(currentCalibrationDate())}, status);

        temperature.setEntry(isExternal ? kExternalCalibrationTemperature : kSelfCalibrationTemperature, nullptr,
                             status);
        if (!device.check(status) || data.findIncluding(temperature, status)) return;
        // The sensor needs the analog input, which another task may be using.
        const auto stored = device.getProvider().getStorageContexts(area, status);
        if (std::ranges::none_of(stored,
                                 [](const auto& item) { return item.contains(kExternalCalibrationTemperature); }))
            return;
        auto* const sensor =
            device.query<nZVCAL100::iCalibrationTemperature>("nZVCAL100::iCalibrationTemperature", status);
        if (!sensor) return;
        tStatus2 reading;
        const double degrees = sensor->getTemperature(reading);
        if (reading.getCode() == kNoTemperature) return;
        status.merge(reading);
        data.setEntry(temperature, {makeValue(degrees)}, status);
    });
}

void tDataCollector::store(u32 area, tStatus2& status) {
    if (!storage) raise(status, kNullPointer);
    guarded(status, [&] {
        const auto contexts = device.getProvider().getStorageContexts(area, status);
        if (status.isFatal()) return;
        const auto open = nZVQLR100::openStorage(*storage, status);
        const auto writing = accessStorage(*storage, nZVQLR100::tAccess::writing, status);
        storage->setCalibrationArea(area, status);
        tStatus2 incomplete;
        const bool hasNewConstants = guarded(status, [&] { return stageAll(contexts, incomplete, status); });
        storage->commitStagedWrites(status);
        if (area == kExternalCalibration && hasNewConstants) storage->copyExternalToSelfArea(status);
        status.merge(incomplete);
    });
}

// Tells whether any constant is new.
bool tDataCollector::stageAll(const nZVCAL110::tContexts& contexts, tStatus2& incomplete, tStatus2& status) {
    tLastNamed<tBaseScalingStorageStrategy> strategy;
    bool hasNewConstants = false;
    for (const tCalibrationContext& context : contexts) {
        if (nZVQLP100::getHarlo2HeaderItemForContext(context) || context.contains(kInformationItem)) {
            const auto* values = data.findIncluding(context, status);
            if (values && !values->empty() && values->front()) storage->stageValue(context, *values->front(), status);
            continue;
        }
        auto* const named =
            strategy.get(context.getValue(kStorageStrategyClassName, status), device.getProxy(), status);
        // Computed before anything is staged, so that a failed write is not taken for incomplete data.
        tStatus2 computing;
        if (named) named->getValues(context, data, computing);
        if (isItemRefused(computing)) {
            addItemToStatus(context, computing);
            incomplete.merge(computing);
        } else if (computing.getCode() != kNoCollectedData) {
            status.merge(computing);
            named ? named->store(context, data, *storage, status) : raise(status, kUndefined);
            hasNewConstants = true;
        }
        addItemToStatus(context, status);
        if (status.isFatal()) break;
    }
    return hasNewConstants;
}

}

REGISTER_CLASS(nZVCALPR4QLR100, tDataCollector);
