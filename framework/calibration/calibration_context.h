#pragma once
// Describes one step or constant of a calibration by attributes: its channel, its range, the reference that is applied.
//
//   context.setValue(kCalibrationReference, 7.0, status);
//   const double volts = context.getValue(kCalibrationReference, status);
//   const auto ranges = context.getValue<std::vector<double>>(id, status);

#include "framework/attributes/attribute_id.h"
#include "framework/status/guard.h"
#include "framework/values/value.h"

#include <map>

namespace nZVCAL100 {

class tCalibrationContext {
  public:
    // The pointer is null for an attribute that is present without a value. Values never change, so copies of a context
    // share them.
    using tValuePtr = std::shared_ptr<const iValue>;
    using tEntries = std::map<i32, tValuePtr>;

    // Stores a clone of the value, which may be null, in place of an earlier one.
    void setEntry(u32 id, const iValue* value, tStatus2& status);
    template <class T> void setValue(std::integral auto id, const T& value, tStatus2& status) {
        guarded(status, [&] {
            store(static_cast<u32>(id), std::make_shared<const tValue<tStored<T>>>(static_cast<tStored<T>>(value)));
        });
    }
    template <class T> void setValue(tAttributeID<T> id, const std::type_identity_t<T>& value, tStatus2& status) {
        setValue<T>(id.number, value, status);
    }

    // Raises kUndefined for an attribute that is absent or has a value that T cannot hold, kNullPointer for one without
    // a value. Without a value to convert, an integer result has all bits set, and any other result is zero or empty.
    template <class T> T getValue(u32 id, tStatus2& status) const {
        const iValue* value = getEntry(id, status);
        if (value) return guarded(status, [&] { return static_cast<T>(tValue<tStored<T>>(*value, status).get()); });
        if constexpr (std::is_integral_v<tStored<T>>) return static_cast<T>(-1);
        return T();
    }
    template <class T> T getValue(tAttributeID<T> id, tStatus2& status) const { return getValue<T>(id.number, status); }
    tText getStringValue(u32 id, tStatus2& status) const { return getValue<tText>(id, status); }

    bool contains(u32 id) const { return entries.contains(static_cast<i32>(id)); }
    // Whether every entry of the other context is here with an equal value; false on an error.
    bool includes(const tCalibrationContext& other, const tStatus2& status) const;

    const tEntries& getEntries() const { return entries; }
    // A copy in which the additions take the place of entries with the same ID; empty on an error.
    tCalibrationContext mergedWith(const tCalibrationContext& additions, tStatus2& status) const;

    void assign(const tCalibrationContext& other, tStatus2& status);
    void remove(u32 id) { entries.erase(static_cast<i32>(id)); }
    void clear() { entries.clear(); }

  private:
    void store(u32 id, tValuePtr value);
    const iValue* getEntry(u32 id, tStatus2& status) const;

    tEntries entries;
};

}

using nZVCAL100::tCalibrationContext;
