#pragma once
// The two points of an adjustment. They are stated in any order, and a wrong one is corrected by stating it again.

#include "framework/types.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace nZVHSDC4QLR100 {

struct tCalibrationPoint {
    double reading;     // a mean in codes, or a code of the offset DAC
    double stimulus;    // V
    u32 offsetCode = 0; // of the offset DAC, which shifts the reading
};

struct tTwoPoints {
    tCalibrationPoint low, high; // by their readings
};

class tPointPair {
  public:
    // Replaces the point with nearly the same stimulus, else, of two, the one whose reading is nearer: a voltage that
    // was stated wrongly reads the same again.
    void add(const tCalibrationPoint& point) {
        std::erase_if(points, [&](const tCalibrationPoint& known) {
            return isSameStimulus(known, point) || !isComparable(known, point);
        });
        if (points.size() == 2) {
            const auto distance = [&](std::size_t i) { return std::abs(points[i].reading - point.reading); };
            // A voltage that was corrected at once has two points, of which the older one is wrong and has to go. Noise
            // makes their distances differ, but by less than a tenth.
            points.erase(points.begin() + (distance(1) < 0.9 * distance(0)));
        }
        points.push_back(point);
    }
    std::optional<tTwoPoints> get() const {
        if (points.size() < 2) return {};
        const auto [low, high] = std::ranges::minmax(points, {}, &tCalibrationPoint::reading);
        return tTwoPoints{low, high};
    }
    void clear() { points.clear(); }

  private:
    // A source that is read again may have drifted.
    static bool isSameStimulus(const tCalibrationPoint& first, const tCalibrationPoint& second) {
        return std::abs(first.stimulus - second.stimulus) <= 0.02 * std::abs(second.stimulus);
    }
    // After a self-calibration between two readings, they differ by more than their voltages.
    static bool isComparable(const tCalibrationPoint& first, const tCalibrationPoint& second) {
        constexpr i32 kNegligibleStep = 8; // about one code of the converter
        return std::abs(static_cast<i32>(first.offsetCode - second.offsetCode)) <= kNegligibleStep;
    }

    std::vector<tCalibrationPoint> points; // the older one first
};

}
