#pragma once
// The data collector of a lab board. It forwards each step to the manager of the multifunction part, to that of the
// oscilloscope, or to the collector of the procedure.

#include "framework/calibration/data_collector.h"
#include "plugin/calibration/procedure/device_link.h"

namespace nZVHSDC4QLR100 {
class tLanvexCalibrationManager;
}

namespace nZVQLR100 {

// Operations give kNullPointer until it is initialised.
class tHarlo2DataCollector final : public tRegistered<tHarlo2DataCollector, nZVCAL110::iCalibrationDataCollector> {
  public:
    void initializeCollector(const tDriverProxy& proxy, tStatus2& status) override;
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) override;

    // Neither manager is owned. Steps for a manager that is not set give kUndefined.
    void setManager(nZVCAL110::iCalibrationDataCollector* ofBoard) { manager = ofBoard; }
    void setScopeCalibrationManager(nZVORB100::tObject* object, u32 token, tStatus2& status);
    // Whether a step of the oscilloscope has succeeded since its manager was set.
    bool isScopeAdjusted() const { return scopeAdjusted; }

    // The set-up of a shunt also switches it in, so that the user can apply the reference.
    void setContext(const tCalibrationContext& context, tStatus2& status) override;
    void getContext(tCalibrationContext& context, tStatus2& status) override;
    void acquire(const tCalibrationContext& context, tStatus2& status) override;

    void clearCollectedData(tStatus2& status) override;
    void addDateAndTemperature(u32 area, tStatus2& status) override;
    // Nothing is stored on a board that reports a fault.
    void store(u32 area, tStatus2& status) override;

  private:
    bool isReady(tStatus2& status) const;
    void switchShunt(const tCalibrationContext& setUp, tStatus2& status);
    bool isBoardAdjustment(const tCalibrationContext& context, tStatus2& status) const;
    void runScopeStep(const tCalibrationContext& context, tStatus2& status);

    nZVCALPR4QLR100::tDeviceLink device;
    tOwned<nZVCAL110::iCalibrationDataCollector> collector;
    nZVCAL110::iCalibrationDataCollector* manager = nullptr;
    nZVHSDC4QLR100::tLanvexCalibrationManager* scopeManager = nullptr;
    u32 scopeToken = 0;
    bool scopeAdjusted = false;
};

}
