#pragma once
// Runs the two halves of a calibration procedure: data suppliers fill the data map, and storage strategies turn it
// into constants. The contexts of the info provider name both by class.

#include "framework/calibration/data_collector.h"
#include "framework/calibration/data_supplier.h"
#include "framework/calibration/storage_strategy.h"
#include "framework/status/catalogue/devices.h"
#include "plugin/calibration/procedure/device_link.h"

namespace nZVCALPR4QLR100 {

// Whether the data of an item are incomplete or contradictory. That does not keep other items from being stored.
inline bool isItemRefused(const tStatus2& status) {
    return status.getCode() == kUndefined || status.getCode() == kUnexpectedCalibrationData;
}

// Operations that need the device raise kNullPointer until the collector is initialised.
class tDataCollector : public tRegistered<tDataCollector, nZVCAL110::iCalibrationDataCollector> {
  public:
    void initializeCollector(const tDriverProxy& proxy, tStatus2& status) override;
    // The data map is available through this query.
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) override;

    void setContext(const tCalibrationContext& context, tStatus2& status) override { current.assign(context, status); }
    void getContext(tCalibrationContext& context, tStatus2& status) override { context.assign(current, status); }
    // Runs all steps of the set-up. If one fails, the data map is left as it was.
    void acquire(const tCalibrationContext& context, tStatus2& status) override;

    // Also ends the task that a supplier has left running.
    void clearCollectedData(tStatus2& status) override;
    // What the data map has already is kept. The temperature is measured only for a procedure that stores it.
    void addDateAndTemperature(u32 area, tStatus2& status) override;
    // Stages each constant that was measured, and commits once. An item with incomplete or contradictory data keeps its
    // constants, and the first such item is reported. New external constants replace those of the self-calibration.
    void store(u32 area, tStatus2& status) override;

  private:
    // The object that the last context has named. It is kept while the name stays the same.
    template <class T> struct tLastNamed {
        // Null on an error, and for an empty name while there is no object.
        T* get(const tText& wanted, const tDriverProxy& proxy, tStatus2& status);

        tText name;
        tOwned<T> object;
    };

    bool stageAll(const nZVCAL110::tContexts& contexts, tStatus2& incomplete, tStatus2& status);

    tDeviceLink device;
    nZVCAL110::iCalibrationStorage* storage = nullptr;
    tLastNamed<nZVCAL110::iCalibrationDataSupplier> supplier;
    tCalibrationContext current;
    tCalibrationDataMap data;
};

}
