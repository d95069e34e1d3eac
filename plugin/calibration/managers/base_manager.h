#pragma once
// What the calibration managers of the plug-in's own devices share. A manager is its own data collector, whose one step
// is the external adjustment.

#include "framework/calibration/data_collector.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLR100 {

// Operations on a manager that is not bound to a device give kNullPointer.
class tBaseQIOCalibrationManager : public tRegistered<tBaseQIOCalibrationManager, nZVCAL110::iCalibrationManager,
                                                      nZVCAL110::iCalibrationDataCollector> {
  public:
    void initialize(const tDriverProxy& device, tStatus2& status) final;
    // Binds the manager to a device whose product is known already. The descriptor must outlive the manager.
    void bind(const tDriverProxy& device, const tDeviceDescriptor& product, tStatus2& status);
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) override;

    // Adjusts the board against a reference of that many volts at the first input.
    virtual void adjustExternal(double referenceValue, tStatus2& status) = 0;

    u32 getInformationTextMaximumLength(tStatus2& status) override;
    bool isSelfCalibrationSupported(tStatus2& status) override;
    // This base only checks that self-calibration is supported, and raises kCalibrationNotSupported if not.
    void selfCalibrate(tStatus2& status) override;
    u32 getCalibrationRecordValue(tStatus2& status) override;

    // Raises kCalibrationNotSupported for a context that describes anything but an external adjustment.
    void acquire(const tCalibrationContext& context, tStatus2& status) override;
    void initializeCollector(const tDriverProxy&, tStatus2& status) override { raise(status, kUndefined); }
    void setContext(const tCalibrationContext&, tStatus2& status) override { raise(status, kUndefined); }
    void getContext(tCalibrationContext&, tStatus2& status) override { raise(status, kUndefined); }
    void clearCollectedData(tStatus2& status) override { raise(status, kUndefined); }
    void addDateAndTemperature(u32, tStatus2& status) override { raise(status, kUndefined); }
    void store(u32, tStatus2& status) override { raise(status, kUndefined); }

  protected:
    virtual void _initialize(const tDriverProxy& device, const tDeviceDescriptor& product, tStatus2& status) = 0;

    // Null on an error.
    const nBoards::tCalibration* getCalibration(tStatus2& status) const;
    // These raise kCalibrationNotSupported where they give false on a good status.
    bool checkExternalCalibration(tStatus2& status) const;
    bool checkAdjustment(const tCalibrationContext& context, tStatus2& status) const;

    const tDeviceDescriptor* board = nullptr;
};

}
