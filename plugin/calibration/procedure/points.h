#pragma once
// The points from which a constant is computed. Each is a measurement or an output, and the value that the user states
// for it. What is entered again replaces what was entered before.

#include "framework/calibration/data_map.h"

#include <optional>

namespace nZVCALPR4QLR100 {

struct tPoints {
    // A key without the sample rate, so that all steps of an item meet in one entry, and with the channel that
    // kFilingChannel names.
    static tCalibrationContext toFilingContext(tCalibrationContext context, tStatus2& status);
    static tPoints read(const tCalibrationDataMap& data, const tCalibrationContext& filing, tStatus2& status);
    void store(tCalibrationDataMap& data, const tCalibrationContext& filing, tStatus2& status) const;

    // An output that has its value already begins anew, behind the others.
    void addOutput(double output);
    // Gives each output one value. Values belong to the outputs in their order, and one that is stated when none is
    // missing replaces the last. An output that was set again before its value was stated replaces itself and all that
    // followed it, unless there is a value for each time, as after a sweep up and down.
    void pairOutputs();
    // The measurement that was made for it goes, too.
    void dropReference(double value);
    // The newest measurement replaces that of nearly the same reference. If a clearly different reference has given the
    // same measurement, one of the two is wrong: both points are dropped, and that reference is returned. The range is
    // that of the references.
    std::optional<double> settleNewest(double range);

    static constexpr double kReadingError = 0.05; // V; how far a stated value may be off, by rounding above all

    std::vector<double> measured, reference;
    double noise = 0.0; // measurements that lie closer together count as the same; outputs have none

  private:
    std::size_t findFirst(double output) const; // the number of outputs if there is none
    void remove(std::size_t index);
};

}
