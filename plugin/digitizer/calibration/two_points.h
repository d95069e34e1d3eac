#pragma once
// Pairs the two measurements of an adjustment, which come in two calls.

#include "plugin/digitizer/calibration/yurn_manager.h"

namespace nZVHSDC4QLR100 {

struct tCalibrationPoint {
    double reading;  // a mean in codes, or a code of the offset DAC
    double stimulus; // V
};

struct tTwoPoints {
    tCalibrationPoint low, high; // by their readings
};

class tFirstPoints {
  public:
    // The first point of a path stays, and every later one is paired with it. A point with the same stimulus replaces
    // it.
    std::optional<tTwoPoints> add(const tInputPath& path, const tCalibrationPoint& point) {
        auto known = std::ranges::find(records, path, &tTwoPointRecord::path);
        if (known == records.end()) known = records.insert(known, {path, point});
        tCalibrationPoint& first = known->first;
        if (first.stimulus != point.stimulus)
            return first.reading < point.reading ? tTwoPoints{first, point} : tTwoPoints{point, first};
        first = point;
        return {};
    }
    // After a refused pair, of which either point may be the bad one. Pairs give no number until the first is repeated.
    void discardReadings(u32 channel, double range) {
        for (auto& [path, first] : records)
            if (path.channel == channel && path.range == range) first.reading = NAN;
    }
    void clear() { records.clear(); }

  private:
    struct tTwoPointRecord {
        tInputPath path;
        tCalibrationPoint first;
    };
    std::vector<tTwoPointRecord> records;
};

}
