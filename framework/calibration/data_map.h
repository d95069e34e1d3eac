#pragma once
// What a calibration procedure has measured so far, filed by context. An entry is a list of values: measurements at
// index 0, references at index 1, and at index 2 how far noise may have moved each measurement.

#include "framework/calibration/calibration_context.h"

#include <optional>

namespace nZVCAL110 {

// Keys with fewer entries come first. Otherwise the first difference decides: the larger attribute ID comes first, or
// else the smaller value.
struct tKeyOrder {
    bool operator()(const tCalibrationContext& first, const tCalibrationContext& second) const;
};

constexpr std::size_t kMeasuredIndex = 0, kReferenceIndex = 1, kNoiseIndex = 2;

class tCalibrationDataMap final : public tRegistered<tCalibrationDataMap, nZVORB100::tObject> {
  public:
    using tValues = std::vector<tCalibrationContext::tValuePtr>; // null where nothing is filed

    // A key holds the channel, range and item of the context, and its coupling and sample rate if it has them. Raises
    // kUndefined and returns an empty context when one of the first three is missing.
    static tCalibrationContext buildKey(const tCalibrationContext& context, tStatus2& status);

    // The first entry whose key includes the given key, or the key of the context; null when there is none.
    const tValues* findIncluding(const tCalibrationContext& key, const tStatus2& status) const;
    const tValues* findEntry(const tCalibrationContext& context, tStatus2& status) const;
    // Returns an empty list when nothing is stored at the index. A single number counts as a list of one.
    std::vector<double> getValueAt(const tCalibrationContext& context, std::size_t index, tStatus2& status) const;
    std::optional<float> getFloatAt(const tCalibrationContext& context, std::size_t index, tStatus2& status) const;

    // Replaces the first entry whose key includes this key.
    void setEntry(const tCalibrationContext& key, tValues values, tStatus2& status);
    // Replaces one value of the context's entry, and leaves the others.
    void storeCalibrationValueList(const tCalibrationContext& context, tCalibrationContext::tValuePtr value,
                                   std::size_t index, tStatus2& status);

    std::size_t getSize() const { return entries.size(); }
    void clear() { entries.clear(); }
    void swap(tCalibrationDataMap& other) { entries.swap(other.entries); }

  private:
    using tEntries = std::map<tCalibrationContext, tValues, tKeyOrder>;

    tEntries::const_iterator find(const tCalibrationContext& key, const tStatus2& status) const;
    const iValue* findValue(const tCalibrationContext& context, std::size_t index, tStatus2& status) const;

    tEntries entries;
};

inline constexpr std::string_view kDataMapClass = "nZVCAL110::tCalibrationDataMap";

template <class T> tCalibrationContext::tValuePtr makeValue(T value) {
    return std::make_shared<const tValue<T>>(std::move(value));
}

}

DECLARE_IDENTITY(nZVCAL110::tCalibrationDataMap);

using nZVCAL110::kMeasuredIndex;
using nZVCAL110::kNoiseIndex;
using nZVCAL110::kReferenceIndex;
using nZVCAL110::makeValue;
using nZVCAL110::tCalibrationDataMap;
