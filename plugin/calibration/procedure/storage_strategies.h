#pragma once
// From the data map to a staged constant. A scaling strategy hands each context to the formatting strategy that the
// context names; that one computes {offset, gain}, and stores the one that is asked for.

#include "framework/calibration/storage_strategy.h"
#include "plugin/calibration/procedure/device_link.h"
#include "plugin/calibration/procedure/points.h"

namespace nZVCALPR4QLR100 {

using nZVCAL110::iCalibrationStorage;

class tBaseScalingStorageStrategy
    : public tRegistered<tBaseScalingStorageStrategy, nZVCAL110::iCalibrationStorageStrategy> {
  public:
    void initialize(const tDriverProxy& proxy, tStatus2& status) override { device.connect(proxy, status); }
    void store(const tCalibrationContext& context, const tCalibrationDataMap& data, iCalibrationStorage& storage,
               tStatus2& status) override;
    // Only a formatting strategy has a parent; this base raises kUndefined.
    virtual void setParent(tBaseScalingStorageStrategy&, tStatus2& status) { raise(status, kUndefined); }
    // Returns the offset, then the gain.
    virtual std::vector<double> getValues(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                          tStatus2& status);

    static double evaluateScalingPolynomial(const tCalibrationContext& context, double x, tStatus2& status);
    // Stages the value as the context's data type. Whole numbers are cut off toward zero and keep their low bits.
    // Raises kOutOfRange for another type; raises kValueNotAllowed for a value that is not finite, or too large for the
    // 32 or 64 bits that it is cut from.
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
    // Raises kOutOfRange unless the context asks for the offset or the gain, kUndefined when there is none such.
    void store(const tCalibrationContext& context, const tCalibrationDataMap& data, iCalibrationStorage& storage,
               tStatus2& status) final;
    void setParent(tBaseScalingStorageStrategy& scaling, tStatus2& status) final;
    std::vector<double> getValues(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                  tStatus2& status) final;

  protected:
    virtual std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                         tStatus2& status) = 0;

    // Raises kNoCollectedData when the item was not measured at all.
    static tPoints getPoints(const tCalibrationContext& context, const tCalibrationDataMap& data, tStatus2& status);
    // Fits a line to the references over the measurements. Raises kUndefined when there are fewer than two points, or
    // one lacks a half, and kUnexpectedCalibrationData when different points have given the same reading, as on a dead
    // input, or when the points do not lie on a line.
    static std::vector<double> fit(tPoints points, tStatus2& status);
    // Raises kUndefined unless each measurement or output has its reference.
    static void requirePairs(const tPoints& points, tStatus2& status);

    // The values of the related context, which the parent computes; empty when there is no such context. Raises
    // kUndefined when nothing was measured for it: the context at hand has data, which must not be passed over in
    // silence.
    std::vector<double> getRelatedValues(const tCalibrationContext& context, u32 relation,
                                         const tCalibrationDataMap& data, tStatus2& status) const;

  private:
    tBaseScalingStorageStrategy* parent = nullptr;
};

// The data map holds the coefficients themselves: in the list at index 0, or else the one at index 1. A reference
// that is no number stands for constants that are not known. It raises kNoCollectedData, so that the stored ones stay.
class tPassThroughFormattingStorageStrategy
    : public tRegisteredDerived<tPassThroughFormattingStorageStrategy, tFormattingStorageStrategy> {
    std::vector<double> _compute(const tCalibrationContext& context, const tCalibrationDataMap& data,
                                 tStatus2& status) override;
};

}
