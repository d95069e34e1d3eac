#pragma once
// From the data map to a staged constant. A scaling strategy hands each context to the formatting strategy that the
// context names; that one computes {offset, gain}, and stores the one that is asked for.

#include "framework/calibration/storage_strategy.h"
#include "plugin/calibration/procedure/device_link.h"

namespace nZVCALPR4QLR100 {

using nZVCAL110::iCalibrationStorage;

class tBaseScalingStorageStrategy
    : public tRegistered<tBaseScalingStorageStrategy, nZVCAL110::iCalibrationStorageStrategy> {
  public:
    void initialize(const tDriverProxy& proxy, tStatus2& status) override { device.connect(proxy, status); }
    void store(const tCalibrationContext& context, const tCalibrationDataMap& data, iCalibrationStorage& storage,
               tStatus2& status) override;
    // Only a formatting strategy has one: -50150.
    virtual void setParent(tBaseScalingStorageStrategy&, tStatus2& status) { raise(status, kUndefined); }
    // The offset, then the gain.
    virtual std::vector<double> getValues(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                          tStatus2& status);

    static double evaluateScalingPolynomial(const tCalibrationContext& context, double x, tStatus2& status);
    // Stages it as the context's data type. Whole numbers are cut off toward zero and keep their low bits. -50003 for
    // another type; -200077 for a value that is not finite, or too large for the 32 or 64 bits that it is cut from.
    static void storeCoefficient(const tCalibrationContext& context, double value, iCalibrationStorage& storage,
                                 tStatus2& status);

  protected:
    tDeviceLink device;

  private:
    // Created on first request; null on an error.
    tBaseScalingStorageStrategy* formatterFor(const tCalibrationContext& context, tStatus2& status);

    std::map<tText, tOwned<tBaseScalingStorageStrategy>, std::less<>> formatters;
};

// The base of all formatting strategies.
class tFormattingStorageStrategy : public nZVORB100::tDerived<tFormattingStorageStrategy, tBaseScalingStorageStrategy> {
  public:
    // -50003 unless the context asks for the offset or the gain, -50150 when there is none such.
    void store(const tCalibrationContext& context, const tCalibrationDataMap& data, iCalibrationStorage& storage,
               tStatus2& status) final;
    void setParent(tBaseScalingStorageStrategy& scaling, tStatus2& status) final;
    std::vector<double> getValues(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                  tStatus2& status) final;

  protected:
    virtual std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                         tStatus2& status) = 0;

    struct tPoints {
        std::vector<double> measured, reference;
        double noise = 0.0; // measurements that lie closer together count as the same
    };
    // -225349 when there are neither.
    static tPoints getPoints(const tCalibrationContext& context, const tCalibrationDataMap& data, tStatus2& status);
    // The references over the measurements. -50150 unless they pair up, and both vary; -200157 when clearly different
    // references have given the same measurement, as on a dead input.
    static std::vector<double> fit(const tCalibrationContext& context, const tPoints& points, tStatus2& status);

    // Those of the related context, through the parent; empty when there is no such context. -50150 when nothing was
    // measured for it: the context at hand has data, which must not be passed over in silence.
    std::vector<double> getRelatedValues(const tCalibrationContext& context, u32 relation,
                                         const tCalibrationDataMap& data, tStatus2& status) const;

  private:
    tBaseScalingStorageStrategy* parent = nullptr;
};

// The coefficients are filed as they are: as the list at index 0, or else the one at index 1.
class tPassThroughFormattingStorageStrategy
    : public tRegisteredDerived<tPassThroughFormattingStorageStrategy, tFormattingStorageStrategy> {
    std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) override;
};

}
