#pragma once
// How a calibration reads and writes the attributes of its task. An attribute that the task does not have is skipped.
//
//   const double rate = handler.get(kOfTiming, kOnboardTimebaseRate, status);
//   handler.apply({{tScope::timing, kSampleClockRate, rate}, {tScope::channel, kOffsetDacCode, kToDefault}},
//                 u"scopeCh0", status);

#include "framework/attributes/attribute.h"

#include <span>
#include <variant>

namespace nZVMEL200 {
class iDeviceExpertAccessor;
class iTimingExpert;
class tMeasurementTask;
}

namespace nZVHSDC4QLR100 {

enum class tScope : u32 { channel, timing, device };

// The part of the task that an attribute belongs to.
struct tPlace {
    tScope scope;
    std::u16string_view channel = {};
};
inline constexpr tPlace kOfTiming{tScope::timing}, kOfDevice{tScope::device};

inline constexpr struct tToDefault {
} kToDefault;

// A row of a step's table: the attribute gets the value, or goes back to its default.
struct tAttributeSetting {
    template <class T> using tHeld = std::conditional_t<std::is_same_v<T, tText>, std::u16string_view, tStored<T>>;

    template <class T> constexpr tAttributeSetting(tScope where, tAttributeID<T> attribute,
                                                   std::conditional_t<std::is_enum_v<T>, T, tHeld<T>> wanted)
        : scope(where), id(attribute), value(static_cast<tHeld<T>>(wanted)) {}
    template <class T> constexpr tAttributeSetting(tScope where, tAttributeID<T> attribute, tToDefault)
        : scope(where), id(attribute), value(tHeld<T>()), isReset(true) {}

    tScope scope;
    u32 id;
    std::variant<u32, i32, u64, double, std::u16string_view> value; // of a reset, only the type counts
    bool isReset = false;
};

// Raises kAttributeHandlerNotBound while it is not bound, kUnknownCalibrationScope for an unknown scope,
// kWrongInterface for an attribute of another type.
class tAttrHandler {
  public:
    // Raises kNoCalibrationTask without a task, kWrongInterface when it has no timing expert. The task's channels must
    // stay as they are.
    void bind(nZVMEL200::tMeasurementTask* wanted, tStatus2& status);
    void unbind() { *this = {}; }

    template <class T> tAttribute<tStored<T>>* find(const tPlace& place, tAttributeID<T> id, tStatus2& status) const {
        nZVMEL200::iAttribute* const found = findAny(place, id, status);
        return found ? castToAttribute<tAttribute<tStored<T>>>(found, status) : nullptr;
    }

    // The actual value, once the task is verified; 0 when there is none.
    template <class T> T get(const tPlace& place, tAttributeID<T> id, tStatus2& status) const {
        update(status);
        auto* const attribute = find(place, id, status);
        return attribute ? T(attribute->getActualValue(status)) : T();
    }

    // These two act as a user does: a task that is not running has to be committed again.
    template <class T, ValueOf<T> Value>
    void set(const tPlace& place, tAttributeID<T> id, Value value, tStatus2& status) const {
        store(tAttributeState::byUser, place, id, T{value}, status);
    }
    template <class T> void reset(const tPlace& place, tAttributeID<T> id, tStatus2& status) const {
        if (auto* const attribute = find(place, id, status)) attribute->restoreDefault(status);
    }
    // Sets an attribute that only the next fetch reads. The task keeps its runtime, and so the records of the last run.
    template <class T, ValueOf<T> Value> void setForFetch(tAttributeID<T> id, Value value, tStatus2& status) const {
        store(tAttributeState::byExpert, kOfDevice, id, T{value}, status);
    }

    // Applies the table row by row. The channel is used by the rows whose scope is a channel.
    void apply(std::span<const tAttributeSetting> table, std::u16string_view channel, tStatus2& status) const;
    void apply(std::initializer_list<tAttributeSetting> table, std::u16string_view channel, tStatus2& status) const {
        apply(std::span(table), channel, status);
    }
    void apply(std::span<const tAttributeSetting> table, tStatus2& status) const { apply(table, {}, status); }
    void apply(std::initializer_list<tAttributeSetting> table, tStatus2& status) const { apply(table, {}, status); }

  private:
    void update(tStatus2& status) const;
    nZVMEL200::iAttribute* findAny(const tPlace& place, u32 id, tStatus2& status) const;
    template <class T>
    void store(tAttributeState state, const tPlace& place, tAttributeID<T> id, const T& value, tStatus2& status) const {
        if (auto* const attribute = find(place, id, status)) attribute->setValue(state, tStored<T>(value), status);
    }

    nZVMEL200::tMeasurementTask* task = nullptr; // these three are set while the handler is bound
    nZVMEL200::iTimingExpert* timingExpert = nullptr;
    nZVMEL200::iDeviceExpertAccessor* deviceExpertAccessor = nullptr;
};

}
